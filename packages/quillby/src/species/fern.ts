/*
 * Describes one character as data, with colour tables and an eye setting passed to part factories
 * and a manner that adjusts each pose. The same eye setting goes to the head and to the eyes, so
 * both work from one position and size.
 */
import type { FaceColours } from '../colours';
import type { Species } from '../figure';
import { bareHead, frond } from '../parts/bald';
import { cheeks, type Eyes, eyes, nostrils, wideMouth } from '../parts/face';
import { arms, feet, type SkinColours, trunk } from '../parts/limbs';

const face: FaceColours = {
  skin: '#9ed36a',
  shade: '#6db54f',
  ink: '#1f3b3a',
  iris: '#f0a63c',
  pupil: '#152a2b',
  blush: '#f8b25f',
  brow: '#3d7f3f',
  nose: '#3d7f3f',
  tongue: '#ff8f8a',
};

/**
 * The skin colour repeats the one in face as its own text, so a new green has to be entered in
 * both tables. The shades differ.
 */
const skin: SkinColours = {
  skin: '#9ed36a',
  shade: '#74b954',
  belly: '#fdf6d8',
  crease: '#3f8046',
  foot: '#8cc95f',
  pad: '#ffb27d',
  discs: '#ffbf85',
};

/**
 * Shared by bareHead and eyes. The angles 37 and 48 stand in build.eye as separate numbers and
 * have to be moved along with these.
 */
const gaze: Eyes = { right: 37, up: 48, rx: 12.5, ry: 13.5, ball: 18.5, brow: 16 };

/** A tree frog who is glad about everything. */
export const fern: Species = {
  build: {
    trunk: { radii: [37, 32, 33], height: 33 },
    head: { radii: [57, 38, 48], above: 53 },
    eye: [37, 48],
    reach: 36,
    size: 0.96,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fbfff0', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  // A smile above 0 becomes a full one, so 0.2 turns into 1, while 0 and -0.4 stay as they are.
  manner: pose => ({ ...pose, smile: pose.smile > 0 ? 1 : pose.smile, browLift: pose.browLift + 1 }),
  parts: {
    head: bareHead({
      light: '#a8dc70',
      dark: '#7cc257',
      edge: skin.crease,
      throat: '#e4f0b4',
      eyes: gaze,
      marks: [
        [-8, 58],
        [12, 64],
        [4, 44],
      ],
    }),
    feet: feet(skin),
    trunk: trunk(skin),
    arms: arms(skin),
    cheeks: cheeks(face, 47, -10),
    eyes: eyes(face, gaze),
    nostrils: nostrils(face, 7, 14),
    mouth: wideMouth(face, -3, 21),
    frond: frond([2, 84], face.ink),
  },
};
