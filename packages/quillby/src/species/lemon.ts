/*
 * Assembles a round bird whose body, wings and crest are drawn here, while feet, cheeks, eyes and
 * beak come from shared factories. The drawing functions receive the posed figure and take their
 * anchor points from its solids, so wings and crest follow every turn of trunk and head. The
 * manner exaggerates the pose, and the scenes add an idle of its own and hops.
 */
import type { FaceColours } from '../colours';
import type { Part, Species } from '../figure';
import { hop } from '../gaits';
import type { Layer } from '../paint';
import { cheeks, eyes } from '../parts/face';
import { bySlot, feet, type SkinColours } from '../parts/limbs';
import { mass } from '../parts/mass';
import { beak } from '../parts/plumage';
import { scenes } from '../scenes';
import { bend, blade, clamp, ellipse, line, mix, type Vec } from '../shapes';
import { flat } from '../solid';

const down = { light: '#ffe58a', dark: '#f8c654', edge: '#a8701f', belly: '#fff6d4' };
const wing = { light: '#b4c6d8', dark: '#8ea6bf', edge: '#4b617c' };

const face: FaceColours = {
  skin: down.belly,
  shade: '#ffe7a6',
  ink: '#453024',
  iris: '#8a5a2c',
  pupil: '#2e1d12',
  blush: '#ff8d5c',
  brow: '#c9922f',
  nose: '#f2a08a',
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: down.light,
  shade: '#e58f78',
  belly: down.belly,
  crease: '#94483a',
  foot: '#f2a08a',
  pad: '#ffc2ae',
};

const body = mass({
  ...down,
  // The patch treats pixels divided by the radii as angles. With trunk radii of 51 and 43, the
  // ellipse reaches 34 / 51, about 0.67 radians or 38 degrees, to each side, and 36 degrees up and
  // down from a spot 22 degrees below the middle.
  details: ({ trunk }, within) => [
    {
      path: bend(ellipse(0, 0, 34, 27), trunk.patch([0, -22])),
      fill: down.belly,
      opacity: 0.85,
      within,
      flat: true,
    },
  ],
});

/** Too short to reach anything: at rest they lie at the sides. */
const wings: Part = ({ arms, trunk }) =>
  bySlot(
    arms.map(({ side, paw, slot }) => {
      // A lift of 0.97 sinks the root a little under the surface, so the blade grows out of the
      // body.
      const [x, y] = trunk.on([side * 74, 22], 0.97);
      // Seen from the front with a depth radius of 46, the root lies about 12 towards the viewer.
      // It takes a yaw of roughly 20 degrees to bring one wing past -4 and onto the far side.
      const far = trunk.at([side * 74, 22])[2] < -4;
      // Tells how far the wing is at rest: 0 with the paw 20 or more above the root, 1 with it 10
      // or more below. A paw 5 above gives 15 / 30, or 0.5.
      const low = clamp((paw[1] - y + 20) / 30, 0, 1);
      // At low 0 the tip is the paw itself. At low 1 it lies just outside the root and 16 below
      // the trunk's centre, and takes over only 0.4 of the paw's height.
      const tip: Vec = [
        mix(paw[0], trunk.centre[0] + (x - trunk.centre[0]) * 1.04, low),
        mix(paw[1], trunk.centre[1] + 16 + (paw[1] - trunk.centre[1]) * 0.4, low),
      ];
      // Pushing the middle 7 outwards bows the curve by half of that, 3.5, at its centre.
      const knee: Vec = [(x + tip[0]) / 2 + side * 7, (y + tip[1]) / 2];
      const edge = { colour: wing.edge, width: 2.2 };
      const layers: Layer[] = [
        { path: blade([x, y], knee, tip, 27, 5), fill: wing.light, line: edge },
        {
          path: line([
            [mix(x, tip[0], 0.55), mix(y, tip[1], 0.55)],
            [mix(x, tip[0], 0.85), mix(y, tip[1], 0.85)],
          ]),
          line: { colour: wing.dark, width: 2.4 },
          flat: true,
        },
      ];
      return { slot: far ? 'farArm' : slot, layers };
    }),
  );

/** Rises with the mood and bends backwards. */
const crest: Part = ({ head, pose }) => ({
  back: [1, -1, 0].map(way => {
    const root = flat(head.at([way * 9, 78], 0.92));
    // The middle feather is 30 long and the outer two 23; a perk of 0.5 adds 3 to each.
    const length = 30 - Math.abs(way) * 7 + pose.perk * 6;
    // The direction turns with the head. Up is negative y, and the negative z leans the feather
    // away from the viewer.
    const [x, y] = head.aim([way * 12 + 6 - pose.flutter * 0.15, -length, -8]);
    // Sway is added after the turn, so it moves the tip in picture directions however the head is
    // held.
    const tip: Vec = [root[0] + x + pose.sway[0] * 1.4, root[1] + y + pose.sway[1] * 1.4];
    const knee: Vec = [root[0] + way * 3 - 3, root[1] + y * 0.6];
    return {
      path: blade(root, knee, tip, 13, 2.6),
      fill: down.light,
      line: { colour: down.edge, width: 2.2 },
    };
  }),
});

/** A bird as round as its name, who can't sit still. */
export const lemon: Species = {
  build: {
    trunk: { radii: [51, 43, 46], height: 48 },
    head: { radii: [46, 39, 43], above: 38 },
    eye: [28, -2],
    reach: 30,
    size: 0.95,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fffbe8', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  scenes: {
    idle: {
      ...scenes.idle,
      keys: [
        { at: 0 },
        { at: 1, perk: 0.4, look: [-0.7, -0.5], browLift: 2 },
        { at: 2, leftPaw: [-62, -34], rightPaw: [62, -34], perk: 0.3, smile: 1, mouth: 0.3 },
        { at: 3, lids: [0, 0], squint: 1, mouth: 0.5, perk: 0.2 },
        { at: 4, look: [0.8, 0.2], flutter: 30 },
        { at: 5, look: [0.2, 0.6], perk: -0.2 },
      ],
    },
    ...hop(16),
  },
  // Stretch is scaled around 1, so a body at rest keeps its shape while 1.1 becomes 1.14 and 0.9
  // becomes 0.86.
  manner: pose => ({
    ...pose,
    lift: pose.lift * 1.25,
    stretch: 1 + (pose.stretch - 1) * 1.4,
    blush: 0.95,
  }),
  parts: {
    crest,
    feet: feet(skin),
    body,
    wings,
    cheeks: cheeks(face, 47, -25),
    eyes: eyes(face, { right: 28, up: -2, rx: 9.5, ry: 11.5, brow: 17 }),
    beak: beak(face, -21),
  },
};
