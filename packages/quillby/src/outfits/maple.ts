/** Maple's wardrobe: a hat has to fit between the ears. */
import type { Part } from '../figure';
import { fade, type Layer } from '../paint';
import { around, type Cloth, onHat, shirt } from '../parts/clothes';
import { ellipse, line, loop } from '../shapes';
import { maple } from '../species/maple';
import type { Outfit } from './shared';

const edge = { colour: maple.face.ink, width: 2.6 };
const linen: Cloth = { fill: '#fdfaf3', shade: '#e4dfe6', edge: '#5a5f86' };
const felt = { light: '#5f79d6', dark: '#3d52a8' };

const stripes = shirt({
  cloth: linen,
  hem: -38,
  sleeves: 0.72,
  // The lowest stripe, at -25, stays clear of the hem at -38.
  details: ({ trunk }, cloth) =>
    [34, 14, -6, -25].map(
      (up): Layer => ({
        path: around(trunk, up),
        line: { colour: '#4a5fb4', width: 4.6 },
        within: cloth,
        flat: true,
      }),
    ),
});

/** Pulled to one side, as painters do. */
const beret: Part = ({ head }) => {
  const on = onHat(head);
  // Reaches to -0.62 on one side but just 0.42 on the other, which gives the beret its slant.
  const felted = loop([
    on(-0.46, 0.86),
    on(-0.62, 1.04),
    on(-0.42, 1.24),
    on(0.02, 1.3),
    on(0.36, 1.16),
    on(0.42, 0.94),
    on(0, 0.86, 0.4),
  ]);
  // Starts slightly below the top edge of the felt, which is drawn later and hides the foot of the
  // stalk.
  const stalk = line([on(-0.06, 1.28), on(-0.02, 1.4)]);
  // The stalk is one line drawn twice: 2.6 of felt on 6.4 of ink leaves an outline of 1.9 on
  // either side.
  return {
    hat: [
      { path: stalk, line: { colour: edge.colour, width: 6.4 } },
      { path: stalk, line: { colour: felt.dark, width: 2.6 }, flat: true },
      { path: felted, fill: fade(on(-0.5, 1.2), on(0.4, 0.9), [0, felt.light], [1, felt.dark]), line: edge },
      { path: ellipse(...on(-0.3, 1.12), 6, 2.6), fill: '#fff', opacity: 0.25, flat: true },
    ],
  };
};

/**
 * Nothing comes off, since the beret sits between the ears.
 */
export const mapleOutfits: Readonly<Record<string, Outfit>> = {
  painter: { takesOff: [], parts: [stripes, beret] },
};
