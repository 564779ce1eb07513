import type { Part } from '../figure';
import type { Layer } from '../paint';
import { bothSides, brim, type Cloth, frontRing, onHat, shirt } from '../parts/clothes';
import { bend, line, loop, type Path, type Vec } from '../shapes';
import { edge, type Outfit, underHat } from './shared';

const pumpkin: Cloth = { fill: '#ff9c3a', shade: '#ee7a1c', edge: '#a8460f' };
const felt = '#4a3f63';
const glow = '#5a2410';

const triangle = (side: number): Path => ({
  from: [-4.5, 3.4],
  curves: [
    [
      [-2, -0.5],
      [-1, -3.6],
      [side * -1, -4.2],
    ],
    [
      [2, -2],
      [4, 1],
      [4.5, 3.4],
    ],
    [
      [2, 4.4],
      [-2, 4.4],
      [-4.5, 3.4],
    ],
  ],
  closed: true,
});

const suit = shirt({
  cloth: pumpkin,
  hem: -46,
  sleeves: 0.5,
  details: ({ trunk }, cloth) => [
    ...[-52, -26, 26, 52].map(
      (right): Layer => ({
        path: line([44, 10, -20, -46].map(up => trunk.on([right * (1 - up / 200), up], 1.05))),
        line: { colour: '#d9661a', width: 2.2 },
        within: cloth,
        flat: true,
      }),
    ),
    ...bothSides(
      (side): Layer => ({
        path: bend(triangle(side), trunk.patch([side * 13, 8], 1.05)),
        fill: glow,
        flat: true,
      }),
    ),
    {
      path: bend(
        loop([
          [-11, -3],
          [-6, 0],
          [-2, -1],
          [0, 1.2],
          [2, -1],
          [6, 0],
          [11, -3],
          [6, 5.4],
          [0, 6.6],
          [-6, 5.4],
        ]),
        trunk.patch([0, -17], 1.05),
      ),
      fill: glow,
      flat: true,
    },
  ],
});

/** Leaves around the neck, where a pumpkin has its stalk. */
const collar: Part = ({ trunk }) => ({
  neck: [-64, -34, 34, 64, 0].map(right => {
    const on = trunk.patch([right, 40], 1.1);
    const leaf = loop([
      [-9, -4],
      [9, -4],
      [7, 4],
      [0, 10],
      [-7, 4],
    ]);
    return { path: bend(leaf, on), fill: '#7dbb55', line: { colour: '#3f6d35', width: 2.2 }, flat: true };
  }),
});

const witchHat: Part = ({ head, pose }) => {
  const on = onHat(head);
  const top = on(0.62, 1.36);
  const tip: Vec = [top[0] + pose.sway[0] * 1.3, top[1] + pose.sway[1]];
  const base = frontRing(head, 0.8, 0.56);
  const band = [...base, ...frontRing(head, 1.0, 0.49).reverse()];
  return {
    hat: [
      { path: brim(head, 0.78, 1.0, 0.1), fill: felt, line: edge },
      {
        path: loop([
          ...base,
          on(0.46, 1.1),
          on(0.4, 1.26),
          tip,
          on(0.3, 1.52),
          on(-0.06, 1.5),
          on(-0.34, 1.2),
        ]),
        fill: {
          from: on(-0.5, 1.2),
          to: on(0.5, 1),
          stops: [
            [0, '#66588a'],
            [1, felt],
          ],
        },
        line: edge,
      },
      { path: loop(band), fill: pumpkin.fill, line: { colour: '#382149', width: 2 }, flat: true },
    ],
  };
};

export const outfit: Outfit = {
  takesOff: underHat.takesOff,
  parts: [...underHat.parts, suit, collar, witchHat],
};
