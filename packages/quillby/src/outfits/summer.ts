/*
 * Dresses the figure for hot weather in a shirt strewn with flowers and a straw hat. Both are
 * parts that work out their shapes from the figure they are given. They join the flattened quills
 * and lowered ears of `underHat`, which make room for the hat.
 */
import type { Part } from '../figure';
import { fade, type Layer } from '../paint';
import { brim, type Cloth, frontRing, onHat, shirt, thickness } from '../parts/clothes';
import { bend, ellipse, line, loop, type Mapping, points } from '../shapes';
import { edge, type Outfit, underHat } from './shared';

const cotton: Cloth = { fill: '#5fd0c5', shade: '#3bb3ad', edge: '#1d7377' };
const straw = { light: '#ffe7a8', dark: '#efc76c', edge: '#b98634' };
const coral = '#ff7f6b';

/**
 * Five centres 72 degrees apart, starting at the top: the first lies at (0, -3.6), the next near
 * (3.42, -1.11).
 */
const petals = [0, 1, 2, 3, 4].map(petal => {
  const angle = (petal / 5) * 2 * Math.PI - Math.PI / 2;
  return ellipse(Math.cos(angle) * 3.6, Math.sin(angle) * 3.6, 2.7, 2.7);
});

const flower = (on: Mapping): Layer[] => [
  { path: petals.map(petal => bend(petal, on)), fill: '#fff6ea', flat: true },
  { path: bend(ellipse(0, 0, 2.16, 2.16), on), fill: coral, flat: true },
];

const alohaShirt = shirt({
  cloth: cotton,
  hem: -34,
  sleeves: 0.46,
  // Each spot gets its own patch, so the flowers follow the curve of the trunk, and the cloth
  // clips those that cross its edge.
  details: ({ trunk }, cloth) =>
    points('-34 4, 38 -10, -4 -20, 66 14, -68 -18').flatMap(spot =>
      flower(trunk.patch(spot, thickness)).map(layer => ({ ...layer, within: cloth })),
    ),
});

const strawHat: Part = ({ head }) => {
  const on = onHat(head);
  // The ring runs from left to right, so the points after it must climb on the right and come down
  // on the left, or the outline would cross itself.
  const crown = loop([
    ...frontRing(head, 0.8, 0.6),
    on(0.58, 1.1),
    on(0.42, 1.36),
    on(0, 1.46),
    on(-0.42, 1.36),
    on(-0.58, 1.1),
  ]);
  const sunlit = [
    [0, straw.light],
    [1, straw.dark],
  ] as const;
  return {
    hat: [
      { path: brim(head, 0.76, 1.14, 0.13), fill: fade(on(-1, 0.9), on(1, 0.7), ...sunlit), line: edge },
      {
        path: brim(head, 0.77, 0.92, 0.11),
        line: { colour: straw.edge, width: 1.3 },
        opacity: 0.6,
        flat: true,
      },
      { path: crown, fill: fade(on(-0.4, 1.4), on(0.5, 0.9), ...sunlit), line: edge },
      { path: line(frontRing(head, 0.9, 0.59)), line: { colour: coral, width: 7 }, flat: true },
    ],
  };
};

export const outfit: Outfit = {
  takesOff: underHat.takesOff,
  parts: [...underHat.parts, alohaShirt, strawHat],
};
