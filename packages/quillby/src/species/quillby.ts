/*
 * Puts together a hedgehog from shared builders, with no drawing code of its own. Palettes and
 * measures go in at the top, and `quillby` combines them into parts. `ears` and `coat` are
 * exported as well, so other modules can build the same ears at another spot or reuse the same
 * quills. One plum palette colours quills, fringe and ear edges, which keeps them matched.
 */
import type { FaceColours } from '../colours';
import type { Part, Species } from '../figure';
import { leaf, roundEars } from '../parts/ears';
import { cheeks, eyes, mask, snout } from '../parts/face';
import { arms, feet, type SkinColours, trunk } from '../parts/limbs';
import { type Coat, fringe, type QuillColours, quills } from '../parts/quills';
import type { Spot } from '../solid';

const plum: QuillColours = { root: '#533675', middle: '#8254a0', tip: '#ffb394', edge: '#402659' };

/**
 * `skin` below takes its first two colours from here, so face and limbs change together; `ink`
 * also draws the contour and goes to the leaf.
 */
const face: FaceColours = {
  skin: '#ffefdd',
  shade: '#f8d2b4',
  ink: '#382149',
  iris: '#8d66ba',
  pupil: '#2a1738',
  blush: '#ff9684',
  brow: '#8254a0',
  nose: '#4b2846',
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: face.skin,
  shade: face.shade,
  belly: '#fffaf1',
  crease: '#cc957c',
  foot: '#f5b999',
  pad: '#f59a8c',
};

/**
 * The spot is left to the caller because the ears may have to sit elsewhere; `quillby` itself puts
 * them at [63, 35].
 */
export const ears = (spot: Spot): Part =>
  roundEars({ outside: '#c79ac0', inside: skin.pad, edge: plum.edge }, spot, 10);

/** Lent to outfits, whose hats press it down. */
export const coat: Coat = {
  colours: plum,
  head: [
    { count: 11, away: 112, span: 124, length: 41, width: 33, outwards: 0.55 },
    { count: 9, away: 86, span: 104, length: 37, width: 34, outwards: 0.75 },
    { count: 5, away: 60, span: 62, length: 31, width: 34, outwards: 0.9 },
  ],
  back: { length: 30, width: 30 },
};

/**
 * Sets neither `manner` nor `scenes`, so this entry changes nothing about poses or timing.
 */
export const quillby: Species = {
  build: {
    trunk: { radii: [36, 32, 32], height: 33 },
    head: { radii: [54, 46, 50], above: 59 },
    eye: [25, -8],
    reach: 36,
    size: 0.93,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fff7ee', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  parts: {
    quills: quills(coat),
    feet: feet(skin),
    trunk: trunk(skin),
    arms: arms(skin),
    ears: ears([63, 35]),
    mask: mask(face, [
      [0, 21],
      [14, 32],
      [30, 44],
      [52, 56],
      [75, 64],
      [100, 74],
      [122, 92],
      [137, 104],
      [151, 112],
      [165, 118],
      [177, 120],
    ]),
    fringe: fringe(plum, [
      { spot: [-16, 49], aim: [-0.55, 0.7, 0.45], length: 19, width: 18 },
      { spot: [18, 48], aim: [0.6, 0.68, 0.45], length: 18, width: 18 },
      { spot: [1, 51], aim: [0.2, 0.8, 0.5], length: 31, width: 21 },
    ]),
    cheeks: cheeks(face, 42, -32),
    eyes: eyes(face, { right: 27, up: -10, rx: 11.5, ry: 13.5, brow: 19.5 }),
    snout: snout(face, -22),
    leaf: leaf([34, 66], face.ink),
  },
};
