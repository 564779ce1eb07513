import type { Part } from '../figure';
import type { Layer } from '../paint';
import { brim, type Cloth, frontRing, onHat, shirt } from '../parts/clothes';
import { bend, ellipse, line, loop } from '../shapes';
import { edge, type Outfit, underHat } from './shared';

const cotton: Cloth = { fill: '#5fd0c5', shade: '#3bb3ad', edge: '#1d7377' };
const straw = { light: '#ffe7a8', dark: '#efc76c', edge: '#b98634' };
const coral = '#ff7f6b';

const flower = (
  on: (point: readonly [number, number]) => readonly [number, number],
  size: number,
): Layer[] => [
  {
    path: [0, 1, 2, 3, 4].map(petal => {
      const angle = (petal / 5) * 2 * Math.PI - Math.PI / 2;
      return bend(ellipse(Math.cos(angle) * size, Math.sin(angle) * size, size * 0.75, size * 0.75), on);
    }),
    fill: '#fff6ea',
    flat: true,
  },
  { path: bend(ellipse(0, 0, size * 0.6, size * 0.6), on), fill: coral, flat: true },
];

const alohaShirt = shirt({
  cloth: cotton,
  hem: -34,
  sleeves: 0.46,
  details: ({ trunk }, cloth) => [
    ...(
      [
        [-34, 4],
        [38, -10],
        [-4, -20],
        [66, 14],
        [-68, -18],
      ] as const
    ).flatMap(spot => flower(trunk.patch(spot, 1.05), 3.6).map(layer => ({ ...layer, within: cloth }))),
  ],
});

const strawHat: Part = ({ head }) => {
  const on = onHat(head);
  const base = frontRing(head, 0.8, 0.6);
  return {
    hat: [
      {
        path: brim(head, 0.76, 1.14, 0.13),
        fill: {
          from: on(-1, 0.9),
          to: on(1, 0.7),
          stops: [
            [0, straw.light],
            [1, straw.dark],
          ],
        },
        line: edge,
      },
      {
        path: brim(head, 0.77, 0.92, 0.11),
        line: { colour: straw.edge, width: 1.3 },
        opacity: 0.6,
        flat: true,
      },
      {
        path: loop([...base, on(0.58, 1.1), on(0.42, 1.36), on(0, 1.46), on(-0.42, 1.36), on(-0.58, 1.1)]),
        fill: {
          from: on(-0.4, 1.4),
          to: on(0.5, 0.9),
          stops: [
            [0, straw.light],
            [1, straw.dark],
          ],
        },
        line: edge,
      },
      { path: line(frontRing(head, 0.9, 0.59)), line: { colour: coral, width: 7 }, flat: true },
    ],
  };
};

export const outfit: Outfit = {
  takesOff: underHat.takesOff,
  parts: [...underHat.parts, alohaShirt, strawHat],
};
