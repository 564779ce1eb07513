import type { Species } from '../figure';
import { leaf, roundEars } from '../parts/extras';
import { eyes, type FaceColours, mask, snout } from '../parts/face';
import { arms, feet, type SkinColours, trunk } from '../parts/limbs';
import { fringe, type QuillColours, quills } from '../parts/quills';

const plum: QuillColours = { root: '#533675', middle: '#8254a0', tip: '#ffb394', edge: '#402659' };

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

export const quillby: Species = {
  build: {
    trunk: { radii: [36, 32, 32], height: 33 },
    head: { radii: [54, 46, 50], above: 59 },
    reach: 36,
    size: 0.93,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fff7ee', rimWidth: 1.8, rimOpacity: 0.8 },
  parts: {
    quills: quills({
      colours: plum,
      head: [
        { count: 11, away: 112, span: 124, length: 38, width: 32, outwards: 0.55 },
        { count: 9, away: 86, span: 104, length: 35, width: 33, outwards: 0.75 },
        { count: 5, away: 60, span: 62, length: 29, width: 33, outwards: 0.9 },
      ],
      back: { length: 27, width: 29 },
    }),
    feet: feet(skin),
    trunk: trunk(skin),
    arms: arms(skin),
    ears: roundEars({ outside: face.skin, inside: skin.pad, edge: plum.edge }, [60, 38], 9.5),
    mask: mask(face, [
      [0, 26],
      [16, 36],
      [34, 46],
      [55, 56],
      [78, 66],
      [100, 76],
      [122, 92],
      [145, 108],
      [165, 118],
    ]),
    fringe: fringe(plum, [
      { spot: [-21, 45], aim: [-0.3, 0.8, 0.5], length: 18 },
      { spot: [21, 45], aim: [0.3, 0.8, 0.5], length: 18 },
      { spot: [2, 50], aim: [0.08, 0.8, 0.5], length: 25 },
    ]),
    eyes: eyes(face, { right: 27, up: -10, rx: 11.5, ry: 13.5 }),
    snout: snout(face, -22),
    leaf: leaf([34, 66], face.ink),
  },
};
