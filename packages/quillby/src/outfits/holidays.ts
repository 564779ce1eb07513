/*
 * Dresses the figure in a belted winter coat with fur trim and a long hat that hangs to one side.
 * Both take their positions from the figure's trunk and head, so they follow its pose, and the end
 * of the hat swings as well. They come after the shared parts for wearing under a hat.
 */
import type { Part } from '../figure';
import { fade } from '../paint';
import {
  around,
  type Cloth,
  frontRing,
  onHat,
  print,
  roll,
  shirt,
  swinging,
  thickness,
} from '../parts/clothes';
import { ellipse, line, loop, type Path, points } from '../shapes';
import { edge, ink, type Outfit, underHat } from './shared';

const wool: Cloth = { fill: '#ec5560', shade: '#cf3a4b', edge: '#8c1f38' };
const fur = '#fffaf2';
const leather = '#4a2c3a';

/**
 * Four fifths as high as it is wide: a half of 6.5 gives 13 by 10.4. The buckle is such a box with
 * a smaller one in leather on top.
 */
const box = (half: number): Path => {
  const low = half * 0.8;
  return loop(points(`${-half} ${-low}, ${half} ${-low}, ${half} ${low}, ${-half} ${low}`));
};

const coat = shirt({
  cloth: wool,
  hem: -42,
  sleeves: 0.72,
  trim: fur,
  // Order matters here: the belt has to cross the fur strip, and the buckle has to lie on the
  // belt.
  details: (figure, cloth) => {
    const { trunk } = figure;
    const front = line([trunk.on([0, 60], thickness), trunk.on([0, -40], thickness)]);
    return [
      { path: front, line: { colour: fur, width: 6 }, within: cloth, flat: true },
      { path: around(trunk, -12), line: { colour: leather, width: 7.5 }, within: cloth, flat: true },
      print(figure, box(6.5), [0, -12], '#ffd166', { colour: leather, width: 1.6 }),
      print(figure, box(3), [0, -12], leather),
    ];
  },
});

const hat: Part = figure => {
  const on = onHat(figure.head);
  // The second argument grows from 0.8 to 1.6 towards the tip, while the points near the head do
  // not swing, so the bag bends without leaving its fur roll.
  const swing = swinging(figure);
  const base = frontRing(figure.head, 0.74, 0.74);
  const tip = swing(on(-1.04, 0.72), 1.6);
  const bag = loop([
    ...base,
    on(0.62, 1.12),
    on(0.2, 1.46),
    on(-0.35, 1.5),
    swing(on(-0.86, 1.24), 0.8),
    swing(on(-1.1, 0.94), 1.3),
    tip,
    swing(on(-0.9, 0.78), 1),
  ]);
  return {
    hat: [
      { path: bag, fill: fade(on(-0.4, 1.4), on(0.5, 0.8), [0, wool.fill], [1, wool.shade]), line: edge },
      ...roll(line(base), fur, ink, 13),
      { path: ellipse(...tip, 8.5, 8.5), fill: fur, line: edge },
    ],
  };
};

export const outfit: Outfit = { takesOff: underHat.takesOff, parts: [...underHat.parts, coat, hat] };
