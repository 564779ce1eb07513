/** Heads without a coat: bare skin, with whatever grows on it. */
import type { Part } from '../figure';
import { shaded } from '../paint';
import { bend, ellipse, line, pinned, type Vec } from '../shapes';
import { flat, type Spot } from '../solid';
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
    const [, y] = head.centre;
    const balls = eyes ? eyeballs(figure, eyes).map(ball => ball.outline) : [];
    const patch = { within: head.outline, flat: true };
    return {
      // A raised arm comes from behind the head.
      chin: [
        {
          path: [head.outline, ...balls],
          fill: shaded(y - 48, y + 40, light, dark),
          line: { colour: edge, width: 2.4 },
        },
        ...(throat
          ? [{ path: bend(ellipse(0, 0, 44, 25), head.patch([0, -46])), fill: throat, ...patch }]
          : []),
        ...marks.map(spot => ({
          path: bend(ellipse(0, 0, 5, 4), head.patch(spot)),
          fill: dark,
          opacity: 0.7,
          ...patch,
        })),
      ],
    };
  };
}

/** A rolled fern frond, which unrolls when its owner is happy and hangs when it is not. */
export function frond(spot: Spot, ink: string): Part {
  return ({ head, pose }) => {
    const { roll, yaw } = head.turn;
    const droop = Math.max(0, -pose.perk) * 165;
    const on = pinned(
      flat(head.at(spot, 0.98)),
      roll + 4 - yaw * 0.4 + pose.sway[0] * 3 + pose.flutter + droop,
    );
    const curl = 4.4 - pose.perk * 0.8;
    const coil = Array.from({ length: 12 }, (_, step): Vec => {
      const angle = (step / 11) * curl;
      const radius = 8.5 * (1 - step / 15);
      return [8.5 - Math.cos(angle) * radius, -17 - Math.sin(angle) * radius];
    });
    const path = bend(line([[0, 3], [-1, -8], ...coil]), on);
    return {
      // Behind the eyes, which may stand higher than its root.
      chin: [
        { path, line: { colour: ink, width: 9.4 } },
        { path, line: { colour: '#b5d65a', width: 4.6 }, flat: true },
      ],
    };
  };
}
