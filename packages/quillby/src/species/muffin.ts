/*
 * Describes an owl through shared part factories, with no drawing of its own. One feather table
 * colours the tufts, breast and wings and also feeds the skin table, so plumage, trunk and feet
 * change together. The manner gives every pose a drowsy, slightly worried look.
 */
import type { FaceColours } from '../colours';
import type { Species } from '../figure';
import { bareHead } from '../parts/bald';
import { cheeks, eyes, mask } from '../parts/face';
import { feet, type SkinColours, trunk } from '../parts/limbs';
import { beak, breast, type Feathers, tufts, wings } from '../parts/plumage';

/**
 * The edge colour is used for the head's outline too, but the light and dark of the head are
 * separate values and do not follow this table.
 */
const feathers: Feathers = {
  light: '#b98a62',
  dark: '#8a5d42',
  edge: '#5a3a2e',
  breast: '#f7e3c4',
  scallop: '#c9a078',
};

const face: FaceColours = {
  skin: '#fbeed8',
  shade: '#f0d5ae',
  ink: '#41291f',
  iris: '#f2a93b',
  pupil: '#2e1b17',
  blush: '#f7a088',
  brow: '#8a5d42',
  nose: '#f2a24a',
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: feathers.light,
  shade: feathers.dark,
  belly: feathers.breast,
  crease: feathers.edge,
  foot: '#f2a24a',
  pad: '#f5ac55',
};

/** A little owl who works by day and would rather sleep. */
export const muffin: Species = {
  build: {
    trunk: { radii: [41, 35, 36], height: 36 },
    head: { radii: [53, 44, 47], above: 52 },
    eye: [25, -2],
    reach: 34,
    size: 0.95,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fff8ec', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  // Lids are scaled to 0.72, so they never open as far as the pose asks, yet 0 stays 0. A worry
  // above 0 passes unchanged; anything else is squeezed and raised, so 0 becomes 0.3 and -1
  // becomes 0. The mouth keeps four fifths of its opening.
  manner: pose => ({
    ...pose,
    lids: [pose.lids[0] * 0.72, pose.lids[1] * 0.72],
    browLift: pose.browLift + 1,
    worry: pose.worry > 0 ? pose.worry : 0.3 + pose.worry * 0.3,
    mouth: pose.mouth * 0.8,
  }),
  parts: {
    tufts: tufts(feathers, [42, 52]),
    feet: feet(skin),
    trunk: trunk(skin),
    breast: breast(feathers),
    wings: wings(feathers),
    head: bareHead({ light: '#c39469', dark: '#9c6d4c', edge: feathers.edge }),
    mask: mask(face, [
      [0, 14],
      [20, 34],
      [42, 48],
      [68, 58],
      [95, 60],
      [125, 56],
      [150, 51],
      [172, 48],
    ]),
    cheeks: cheeks(face, 40, -26),
    eyes: eyes(face, { right: 25, up: -2, rx: 13, ry: 14.5 }),
    beak: beak(face, -20),
  },
};
