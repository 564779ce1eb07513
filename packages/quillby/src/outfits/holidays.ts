import type { Part } from '../figure';
import { around, type Cloth, frontRing, onHat, roll, shirt } from '../parts/clothes';
import { bend, ellipse, line, loop, type Vec } from '../shapes';
import { edge, ink, type Outfit, underHat } from './shared';

const wool: Cloth = { fill: '#ec5560', shade: '#cf3a4b', edge: '#8c1f38' };
const fur = '#fffaf2';

const coat = shirt({
  cloth: wool,
  hem: -42,
  sleeves: 0.72,
  trim: fur,
  details: ({ trunk }, cloth) => {
    const buckle = trunk.patch([0, -12], 1.05);
    const box = (half: number): Vec[] => [
      [-half, -half * 0.8],
      [half, -half * 0.8],
      [half, half * 0.8],
      [-half, half * 0.8],
    ];
    return [
      {
        path: line([trunk.on([0, 60], 1.05), trunk.on([0, -40], 1.05)]),
        line: { colour: fur, width: 6 },
        within: cloth,
        flat: true,
      },
      { path: around(trunk, -12), line: { colour: '#4a2c3a', width: 7.5 }, within: cloth, flat: true },
      {
        path: bend(loop(box(6.5)), buckle),
        fill: '#ffd166',
        line: { colour: '#4a2c3a', width: 1.6 },
        flat: true,
      },
      { path: bend(loop(box(3)), buckle), fill: '#4a2c3a', flat: true },
    ];
  },
});

const hat: Part = ({ head, pose }) => {
  const on = onHat(head);
  const swing = ([x, y]: Vec, share: number): Vec => [x + pose.sway[0] * share, y + pose.sway[1] * share];
  const tip = swing(on(-1.02, 0.78), 1.6);
  const base = frontRing(head, 0.74, 0.74);
  return {
    hat: [
      {
        path: loop([
          ...base,
          on(0.62, 1.12),
          on(0.2, 1.46),
          on(-0.35, 1.5),
          swing(on(-0.85, 1.2), 0.8),
          tip,
          swing(on(-0.8, 0.95), 0.9),
        ]),
        fill: {
          from: on(-0.4, 1.4),
          to: on(0.5, 0.8),
          stops: [
            [0, wool.fill],
            [1, wool.shade],
          ],
        },
        line: edge,
      },
      ...roll(line(base), fur, ink, 13),
      { path: ellipse(tip[0], tip[1], 8.5, 8.5), fill: fur, line: edge },
    ],
  };
};

export const outfit: Outfit = { takesOff: underHat.takesOff, parts: [...underHat.parts, coat, hat] };
