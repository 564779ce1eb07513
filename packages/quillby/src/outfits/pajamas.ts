import type { Part } from '../figure';
import type { Layer } from '../paint';
import { bothSides, type Cloth, frontRing, onHat, roll, shirt } from '../parts/clothes';
import { bend, ellipse, line, loop, type Path, type Vec } from '../shapes';
import { edge, ink, type Outfit, underHat } from './shared';

const flannel: Cloth = { fill: '#b3bbf5', shade: '#8f97e0', edge: '#5457a6' };
const moonlight = '#fff3b8';
const cream = '#fff8ec';

export const star = (radius: number): Path => {
  const points = Array.from({ length: 10 }, (_, index): Vec => {
    const angle = (index / 10) * 2 * Math.PI - Math.PI / 2;
    const reach = index % 2 ? radius * 0.5 : radius;
    return [Math.cos(angle) * reach, Math.sin(angle) * reach];
  });
  return {
    from: points.at(-1)!,
    curves: points.map(point => [point, point, point] as const),
    closed: true,
  };
};

const pajamas = shirt({
  cloth: flannel,
  hem: -38,
  sleeves: 0.72,
  trim: cream,
  details: ({ trunk }, cloth) => [
    ...(
      [
        [0, 4],
        [-24, -20],
        [24, -20],
        [64, -6],
        [-64, -6],
      ] as const
    ).map(
      (spot): Layer => ({
        path: bend(star(4.2), trunk.patch(spot, 1.05)),
        fill: moonlight,
        within: cloth,
        flat: true,
      }),
    ),
    ...bothSides(
      (side): Layer => ({
        path: bend(
          loop([
            [0, -6],
            [side * 14, -5],
            [side * 11, 4],
            [side * 3, 2],
          ]),
          trunk.patch([0, 38], 1.05),
        ),
        fill: cream,
        line: { colour: flannel.edge, width: 2 },
        flat: true,
      }),
    ),
  ],
});

/** Its long end hangs beside the head and swings. */
const nightcap: Part = ({ head, pose }) => {
  const on = onHat(head);
  const swing = ([x, y]: Vec, share: number): Vec => [x + pose.sway[0] * share, y + pose.sway[1] * share];
  const tip = swing(on(1.16, 0.5), 1.6);
  const base = frontRing(head, 0.74, 0.74);
  return {
    hat: [
      {
        path: loop([
          ...base,
          on(0.74, 0.95),
          swing(on(0.95, 0.78), 1),
          tip,
          swing(on(1.18, 0.95), 1.2),
          swing(on(0.85, 1.32), 0.6),
          on(0.3, 1.52),
          on(-0.3, 1.42),
          on(-0.66, 1.1),
        ]),
        fill: {
          from: on(-0.5, 1.4),
          to: on(0.9, 0.8),
          stops: [
            [0, flannel.fill],
            [1, flannel.shade],
          ],
        },
        line: edge,
      },
      {
        path: bend(star(6), ([x, y]) => [on(-0.1, 1.12)[0] + x, on(-0.1, 1.12)[1] + y]),
        fill: moonlight,
        flat: true,
      },
      ...roll(line(base), cream, ink, 10),
      { path: ellipse(tip[0], tip[1] + 2, 8, 8), fill: moonlight, line: edge },
    ],
  };
};

export const outfit: Outfit = { takesOff: underHat.takesOff, parts: [...underHat.parts, pajamas, nightcap] };
