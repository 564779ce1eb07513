/*
 * Dresses the figure as a pumpkin with a witch's hat. The suit, the collar and the hat are
 * functions of the figure: they ask its trunk and head for positions, so they are worked out
 * afresh for whatever pose it has. The exported outfit puts them after the shared parts that
 * belong under a hat and takes over what those remove.
 */
import type { Part } from '../figure';
import { fade, type Layer } from '../paint';
import {
  bothSides,
  brim,
  type Cloth,
  frontRing,
  onHat,
  print,
  shirt,
  sided,
  swinging,
  thickness,
} from '../parts/clothes';
import { bend, line, loop, points, trace } from '../shapes';
import { edge, ink, type Outfit, underHat } from './shared';

const pumpkin: Cloth = { fill: '#ff9c3a', shade: '#ee7a1c', edge: '#a8460f' };
const felt = '#4a3f63';
const carving = '#5a2410';

const eye = trace('M-4.5 3.4 C-2 -0.5 -1 -3.6 -1 -4.2 C2 -2 4 1 4.5 3.4 C2 4.4 -2 4.4 -4.5 3.4 Z');
const grin = loop(points('-11 -3, -6 0, -2 -1, 0 1.2, 2 -1, 6 0, 11 -3, 6 5.4, 0 6.6, -6 5.4'));
/**
 * The collar lays this leaf around the neck with the middle one last, so that it covers its
 * neighbours.
 */
const leaf = loop(points('-9 -4, 9 -4, 7 4, 0 10, -7 4'));

const suit = shirt({
  cloth: pumpkin,
  hem: -46,
  sleeves: 0.5,
  // The ribs spread towards the hem: the one at 52 runs from 52 * 0.78 = 40.6 at height 44 to 52 *
  // 1.23 = 64 at -46.
  details: (figure, cloth) => [
    ...[-52, -26, 26, 52].map(
      (right): Layer => ({
        path: line([44, 10, -20, -46].map(up => figure.trunk.on([right * (1 - up / 200), up], thickness))),
        line: { colour: '#d9661a', width: 2.2 },
        within: cloth,
        flat: true,
      }),
    ),
    ...bothSides(side => print(figure, sided(side, eye), [side * 13, 8], carving)),
    print(figure, grin, [0, -17], carving),
  ],
});

/** Leaves around the neck, where a pumpkin has its stalk. */
const collar: Part = ({ trunk }) => ({
  neck: [-64, -34, 34, 64, 0].map(right => ({
    path: bend(leaf, trunk.patch([right, 40], 1.1)),
    fill: '#7dbb55',
    line: { colour: '#3f6d35', width: 2.2 },
    flat: true,
  })),
});

const witchHat: Part = figure => {
  const { head } = figure;
  const on = onHat(head);
  // Lower than the highest points of the cone and off to one side, so the hat is bent over. Its
  // neighbours do not swing, which leaves the movement to the end.
  const tip = swinging(figure)(on(0.62, 1.36), 1.2);
  const base = frontRing(head, 0.8, 0.56);
  const cone = loop([
    ...base,
    on(0.46, 1.1),
    on(0.4, 1.26),
    tip,
    on(0.3, 1.52),
    on(-0.06, 1.5),
    on(-0.34, 1.2),
  ]);
  // The second arc is reversed so that the outline runs back along it; otherwise the band would
  // cross itself.
  const band = loop([...base, ...frontRing(head, 1, 0.49).reverse()]);
  return {
    hat: [
      { path: brim(head, 0.78, 1, 0.1), fill: felt, line: edge },
      { path: cone, fill: fade(on(-0.5, 1.2), on(0.5, 1), [0, '#66588a'], [1, felt]), line: edge },
      { path: band, fill: pumpkin.fill, line: { colour: ink, width: 2 }, flat: true },
    ],
  };
};

export const outfit: Outfit = {
  takesOff: underHat.takesOff,
  parts: [...underHat.parts, suit, collar, witchHat],
};
