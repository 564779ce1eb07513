/** Pebble's wardrobe, for walks in the snow. */
import type { Part } from '../figure';
import { fade } from '../paint';
import { type Cloth, frontRing, onHat, print, roll, shirt, swinging } from '../parts/clothes';
import { ellipse, line, loop, points } from '../shapes';
import { pebble } from '../species/pebble';
import type { Outfit } from './shared';

const edge = { colour: pebble.face.ink, width: 2.6 };
const wool: Cloth = { fill: '#f2c14e', shade: '#dc9f35', edge: '#8a5a1c' };
const cream = '#fff6e4';

const sweater = shirt({
  cloth: wool,
  hem: -38,
  sleeves: 0.74,
  trim: cream,
  // The heights alternate between 6 and -2, so the dots zigzag across the chest.
  details: figure =>
    points('-48 6, -24 -2, 0 6, 24 -2, 48 6').map(spot =>
      print(figure, ellipse(0, 0, 3.4, 3.4), spot, cream),
    ),
});

const bobbleHat: Part = figure => {
  const on = onHat(figure.head);
  const base = frontRing(figure.head, 0.7, 0.76);
  // Just the bobble swings; the bag ends in fixed points at 1.3. The bobble is drawn first, so the
  // bag covers its lower part and the two still look joined when it moves.
  const tip = swinging(figure)(on(0, 1.42), 0.8);
  const bag = loop([...base, on(0.62, 1.06), on(0.3, 1.3), on(-0.3, 1.3), on(-0.62, 1.06)]);
  return {
    hat: [
      { path: ellipse(...tip, 10, 10), fill: cream, line: edge },
      { path: bag, fill: fade(on(-0.4, 1.3), on(0.5, 0.8), [0, wool.fill], [1, wool.shade]), line: edge },
      ...roll(line(base), cream, edge.colour, 11),
    ],
  };
};

/**
 * Sweater and hat go over everything Pebble has, so nothing is taken off.
 */
export const pebbleOutfits: Readonly<Record<string, Outfit>> = {
  winter: { takesOff: [], parts: [sweater, bobbleHat] },
};
