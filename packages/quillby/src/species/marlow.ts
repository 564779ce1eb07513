/*
 * Describes a penguin mostly through shared part factories, with flippers as the one part drawn
 * here. The coat table supplies the body colours and the flippers, and face supplies the mask,
 * cheeks, eyes and beak. There is no manner, so this species asks for no change to a pose.
 */
import type { FaceColours } from '../colours';
import type { Part, Species } from '../figure';
import { scarf } from '../outfits/scarf';
import { bareHead } from '../parts/bald';
import { cheeks, eyes, mask } from '../parts/face';
import { bib, bySlot, feet, type SkinColours, trunk } from '../parts/limbs';
import { beak } from '../parts/plumage';
import { ellipse, limb } from '../shapes';

/**
 * The belly colour serves both skin and the bib. The skin in face repeats it as separate text, so
 * change the two together to keep face and front alike.
 */
const coat = { light: '#4a6285', dark: '#2f4468', edge: '#1b2a45', belly: '#fffaf0' };

const face: FaceColours = {
  skin: '#fffaf0',
  shade: '#e9e4da',
  ink: '#1b2440',
  iris: '#4a7fb5',
  pupil: '#141c33',
  blush: '#ffab9a',
  brow: '#2f4468',
  nose: '#f7a540',
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: coat.light,
  shade: coat.dark,
  belly: coat.belly,
  crease: coat.edge,
  foot: '#f7a540',
  pad: '#ffbe68',
};

/**
 * Each flipper swells from 14 at the shoulder to 19 halfway and ends at 15. The circle of radius 8
 * around the paw is slightly larger than that end's half width of 7.5, so it rounds off the tip.
 * Both outlines sit in one layer and share fill and line, and slot passes through for bySlot to
 * sort by.
 */
const flippers: Part = ({ arms }) =>
  bySlot(
    arms.map(({ shoulder, elbow, paw, slot }) => ({
      slot,
      layers: [
        {
          path: [limb(shoulder, elbow, paw, [14, 17, 19, 18, 15]), ellipse(...paw, 8, 8)],
          fill: coat.dark,
          line: { colour: coat.edge, width: 2.4 },
        },
      ],
    })),
  );

/** A penguin who is never late and never in a hurry. */
export const marlow: Species = {
  build: {
    trunk: { radii: [40, 36, 36], height: 37 },
    head: { radii: [51, 43, 46], above: 59 },
    eye: [24, -3],
    reach: 33,
    size: 0.95,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#f4f8ff', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  parts: {
    feet: feet(skin),
    trunk: trunk(skin),
    belly: bib(coat.belly, [30, 31]),
    scarf,
    flippers,
    head: bareHead({ light: '#526c91', dark: '#354b70', edge: coat.edge }),
    mask: mask(face, [
      [0, 8],
      [18, 30],
      [40, 46],
      [68, 54],
      [95, 57],
      [125, 55],
      [150, 51],
      [172, 48],
    ]),
    cheeks: cheeks(face, 39, -25),
    eyes: eyes(face, { right: 24, up: -3, rx: 10.5, ry: 12.5, brow: 17 }),
    beak: beak(face, -19),
  },
};
