/*
 * Describes one character as data: a few colour tables and one eye setting are handed to part
 * factories, and the results are gathered in a single species. Colours flow from face into skin,
 * the contour and the tail, so a change in face reaches those too.
 */
import type { FaceColours } from '../colours';
import type { Species } from '../figure';
import { bareHead } from '../parts/bald';
import { cheeks, type Eyes, eyes, wideMouth } from '../parts/face';
import { finnedTail, type GillColours, gills } from '../parts/gills';
import { arms, feet, type SkinColours, trunk } from '../parts/limbs';

const face: FaceColours = {
  skin: '#ffc4cf',
  shade: '#f79fb4',
  ink: '#5a2340',
  iris: '#c2557e',
  pupil: '#3d1530',
  blush: '#ff7f98',
  brow: '#d56a8c',
  nose: '#d56a8c',
  tongue: '#ff7f8e',
};

const skin: SkinColours = {
  skin: face.skin,
  shade: face.shade,
  belly: '#fff0ee',
  crease: '#cf6485',
  foot: '#fdb3c3',
  pad: '#ff8fa8',
};

/**
 * The edge colour also outlines the tail, which keeps gills and tail looking like one set.
 */
const water: GillColours = { stalk: '#f0628a', fringe: '#ff8fae', edge: '#9c2f5c' };

/**
 * The angles 36 and 2 are written again in build.eye, which does not follow a change made here.
 */
const gaze: Eyes = { right: 36, up: 2, rx: 8.5, ry: 10, brow: 15 };

/** An axolotl who finds everything lovely. */
export const coral: Species = {
  build: {
    trunk: { radii: [35, 32, 32], height: 33 },
    head: { radii: [57, 42, 48], above: 55 },
    eye: [36, 2],
    reach: 36,
    size: 0.95,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fff6f4', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  // Works on a copy of the pose. Lids are scaled, so a lid at 1 stops at 0.86 and one at 0 stays
  // at 0, while blush is 0.85 whatever the pose asks for.
  manner: pose => ({ ...pose, lids: [pose.lids[0] * 0.86, pose.lids[1] * 0.86], blush: 0.85 }),
  parts: {
    gills: gills(water),
    tail: finnedTail({ fin: '#ff9db4', spine: face.skin, edge: water.edge }),
    feet: feet(skin),
    trunk: trunk(skin),
    arms: arms(skin),
    head: bareHead({
      light: '#ffd3da',
      dark: '#fbb0c0',
      edge: skin.crease,
      marks: [
        [-14, 56],
        [6, 62],
        [20, 50],
      ],
    }),
    cheeks: cheeks(face, 45, -18),
    eyes: eyes(face, gaze),
    mouth: wideMouth(face, -8, 17),
  },
};
