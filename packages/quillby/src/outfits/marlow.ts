/** Marlow's wardrobe: on duty at a small station. */
import type { Part } from '../figure';
import { fade } from '../paint';
import { bowTie, brim, frontRing, onHat } from '../parts/clothes';
import { ellipse, line, loop } from '../shapes';
import { marlow } from '../species/marlow';
import type { Outfit } from './shared';

const edge = { colour: marlow.face.ink, width: 2.6 };
const cloth = { light: '#d9596a', dark: '#a93650' };
const gold = '#ffd166';

const cap: Part = ({ head }) => {
  const on = onHat(head);
  const base = frontRing(head, 0.78, 0.62);
  // After the base the points go on from the right side, over the top and down to the left. The
  // order has to match the direction of the base, or the outline would cross itself.
  const crown = loop([...base, on(0.74, 1.12), on(0.5, 1.3), on(0, 1.36), on(-0.5, 1.3), on(-0.74, 1.12)]);
  // The same line drawn twice makes the band: gold of 5 on ink of 10 leaves 2.5 of edge above and
  // below. The peak and the badge come later so that they lie over it.
  return {
    hat: [
      { path: crown, fill: fade(on(-0.5, 1.3), on(0.5, 0.9), [0, cloth.light], [1, cloth.dark]), line: edge },
      { path: line(base), line: { colour: edge.colour, width: 10 }, flat: true },
      { path: line(base), line: { colour: gold, width: 5 }, flat: true },
      { path: brim(head, 0.66, 0.6, 0.1), fill: '#2b3350', line: edge },
      { path: ellipse(...on(0, 1.04, 0.6), 5.5, 5.5), fill: gold, line: { ...edge, width: 2 }, flat: true },
    ],
  };
};

/**
 * The bow tie goes where the scarf was, so the scarf has to come off.
 */
export const marlowOutfits: Readonly<Record<string, Outfit>> = {
  station: { takesOff: ['scarf'], parts: [bowTie({ fill: cloth.light, shade: gold, edge: '#6b1f38' }), cap] },
};
