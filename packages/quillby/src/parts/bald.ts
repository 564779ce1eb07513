/** Heads without a coat: bare skin, with whatever grows on it. */
import type { Part } from '../figure';
import { bend, ellipse, line, type Path, type Vec } from '../shapes';
import type { Spot } from '../solid';
import { type Eyes, eyeballs } from './face';

export type Skin = {
  light: string;
  dark: string;
  edge: string;
  throat?: string;
  /** Spots of the darker colour. */
  marks?: readonly Spot[];
  /** Eyes that stand out of the head melt into its outline. */
  eyes?: Eyes;
};

export function bareHead({ light, dark, edge, throat, marks = [], eyes }: Skin): Part {
  return figure => {
    const { head } = figure;
    const balls = eyes ? eyeballs(figure, eyes).map(ball => ball.outline) : [];
    const [, y] = head.centre;
    const fill = {
      from: [0, y - 48] as Vec,
      to: [0, y + 40] as Vec,
      stops: [
        [0, light],
        [1, dark],
      ] as const,
    };
    const flecks = marks.map(spot => ({
      path: bend(ellipse(0, 0, 5, 4), head.patch(spot)),
      fill: dark,
      opacity: 0.7,
      within: head.outline,
      flat: true,
    }));
    const below = throat && {
      path: bend(ellipse(0, 0, 44, 25), head.patch([0, -46])),
      fill: throat,
      within: head.outline,
      flat: true,
    };
    // A raised arm comes from behind the head.
    return {
      chin: [
        { path: [head.outline, ...balls], fill, line: { colour: edge, width: 2.4 } },
        ...(below ? [below] : []),
        ...flecks,
      ],
    };
  };
}

/** A rolled fern frond, which unrolls when its owner is happy and hangs when it is not. */
export function frond(spot: Spot, ink: string): Part {
  return ({ head, pose }) => {
    const [x, y] = head.at(spot, 0.98);
    const droop = Math.max(0, -pose.perk);
    const lean =
      ((head.turn.roll + 4 - head.turn.yaw * 0.4 + pose.sway[0] * 3 + pose.flutter + droop * 165) * Math.PI) /
      180;
    const on = ([u, v]: Vec): Vec => [
      x + u * Math.cos(lean) - v * Math.sin(lean),
      y + u * Math.sin(lean) + v * Math.cos(lean),
    ];
    const curl = 4.4 - pose.perk * 0.8;
    const coil = Array.from({ length: 12 }, (_, step): Vec => {
      const angle = (step / 11) * curl;
      const radius = 8.5 * (1 - step / 15);
      return [8.5 - Math.cos(angle) * radius, -17 - Math.sin(angle) * radius];
    });
    const stem: Path = bend(line([[0, 3], [-1, -8], ...coil]), on);
    return {
      // Behind the eyes, which may stand higher than its root.
      chin: [
        { path: stem, line: { colour: ink, width: 9.4 } },
        { path: stem, line: { colour: '#b5d65a', width: 4.6 }, flat: true },
      ],
    };
  };
}
