/*
 * Draws a puppy whose ears and tail carry most of the mood. Both are built as limbs from a root on
 * the solid body, a knee and a tip, and the pose moves the tip more than the knee, so the ends
 * swing furthest. A high `perk` throws the ears up and a negative one lets the tail droop.
 * `manner` adds only a stronger head roll, and the remaining parts come from shared builders.
 */
import type { FaceColours } from '../colours';
import type { Part, Species } from '../figure';
import { type Layer, shaded } from '../paint';
import { bareHead } from '../parts/bald';
import { cheeks, eyes, mask, snout } from '../parts/face';
import { arms, bib, bySlot, feet, type SkinColours, trunk } from '../parts/limbs';
import { clamp, ellipse, limb, radians, type Vec } from '../shapes';
import type { Spot } from '../solid';

const coat = { light: '#9dabc0', dark: '#7886a0', edge: '#323c50', white: '#fbf7f1', ear: '#444e64' };

const face: FaceColours = {
  skin: coat.white,
  shade: '#e6ddd6',
  ink: '#272f42',
  iris: '#6f8fb8',
  pupil: '#1f2536',
  blush: '#ffa79a',
  brow: '#4d586e',
  nose: '#272f42',
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: coat.light,
  shade: coat.dark,
  belly: coat.white,
  crease: coat.edge,
  foot: coat.white,
  pad: '#f5a59a',
};

/** They hang below the chin and fly at every move. */
const ears: Part = ({ head, pose }) => {
  const { perk, sway } = pose;
  return bySlot(
    [-1, 1].map(side => {
      // Index 0 belongs to the left ear and 1 to the right, matching the order of `side`.
      const twitch = pose.ears[side < 0 ? 0 : 1];
      const spot: Spot = [side * 84, 36];
      const [x, y, depth] = head.at(spot, 0.95);
      // Flight is an angle added to the 19 degrees of a hanging ear. With `perk` 0.5 and nothing
      // else moving it is 0.25 * 340 = 85, so the ear points 104 degrees away from straight down,
      // just above level. The upper limit is reached near `perk` 0.57; the lower one lets downward
      // sway press the ear in by 4 at most.
      const flight = clamp(Math.max(0, perk - 0.25) * 340 + twitch * 1.5 - sway[1] * 6, -4, 110);
      const angle = radians(19 + flight);
      // A flying ear is drawn shorter: at a flight of 85 the reach drops from 56 to about 46.
      const reach = 56 - Math.max(0, flight) * 0.12;
      // The knee takes half of the sideways sway and the tip 1.6 times as much, while the root
      // stays on the head, so the ear bends instead of sliding.
      const knee: Vec = [x + side * (17 + flight * 0.06) + sway[0] * 0.5, y - flight * 0.12];
      const tip: Vec = [x + side * Math.sin(angle) * reach + sway[0] * 1.6, y + Math.cos(angle) * reach];
      const layer: Layer = {
        path: limb([x, y], knee, tip, [20, 23, 26, 28, 22]),
        fill: shaded(y - 10, y + 65, '#59657c', coat.ear),
        line: { colour: coat.edge, width: 2.4 },
      };
      // At rest a raised paw passes before them.
      return { slot: depth < -18 ? 'back' : depth > 14 ? 'face' : 'crown', layers: [layer] };
    }),
  );
};

/** Short, and never still. */
const tail: Part = ({ trunk, pose }) => {
  const way = pose.bodyYaw > 10 ? -1 : 1;
  const [x, y] = trunk.place([way * 0.5, 0.4, -0.8]);
  const wag = pose.headRoll * 1.6 + pose.flutter * 0.4 + pose.ears[0];
  // At `perk` -1 the tip comes down by 26, from 22 above the root to 4 below it, and moves in from
  // 38 to about 30. A positive `perk` has no effect.
  const droop = Math.max(0, -pose.perk) * 26;
  const tip: Vec = [x + way * (38 - droop * 0.3) + wag, y - 22 + droop - pose.sway[1]];
  const knee: Vec = [x + way * 32, y + 6];
  // Also serves as the bound for the white tip, whose disc would otherwise spill over the narrow
  // end.
  const brush = limb([x, y], knee, tip, [15, 15, 13, 9]);
  return {
    behind: [
      { path: brush, fill: coat.dark, line: { colour: coat.edge, width: 2.4 } },
      { path: ellipse(...tip, 9, 9), fill: coat.white, within: brush, flat: true },
    ],
  };
};

/** A puppy whose ears arrive a moment later. */
export const pebble: Species = {
  build: {
    trunk: { radii: [35, 32, 32], height: 33 },
    head: { radii: [49, 44, 46], above: 58 },
    eye: [26, -4],
    reach: 36,
    size: 0.93,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#f6f8ff', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  // `tail` and `ears` read the pose too, but of these two only the tail's wag uses `headRoll`.
  manner: pose => ({ ...pose, headRoll: pose.headRoll * 1.5 }),
  parts: {
    tail,
    feet: feet(skin),
    trunk: trunk(skin),
    bib: bib(coat.white, [21, 24]),
    arms: arms(skin),
    head: bareHead({ light: '#a6b3c7', dark: '#7f8da6', edge: coat.edge }),
    mask: mask(face, [
      [0, 62],
      [8, 40],
      [20, 16],
      [60, 12],
      [100, 26],
      [125, 50],
      [150, 62],
      [172, 66],
    ]),
    cheeks: cheeks(face, 40, -28),
    eyes: eyes(face, { right: 26, up: -4, rx: 10.5, ry: 12.5, brow: 18 }),
    snout: snout(face, -20),
    ears,
  },
};
