/*
 * Draws a moth with two pairs of wings, plumed antennae, a mop of down and a collar. Each ornament
 * is a flat outline around its own origin, which a mapping carries onto the trunk or head, so the
 * shapes can be edited without touching the movement. `perk` drives wings and antennae together:
 * both rise with the mood and sink in sorrow. The idle scene raises `perk` to 0.6 at its key 2,
 * which is enough to lift the wings once.
 */
import type { FaceColours } from '../colours';
import type { Part, Side, Species } from '../figure';
import { flutter } from '../gaits';
import { fade, type Layer } from '../paint';
import { bareHead } from '../parts/bald';
import { cheeks, eyes, wideMouth } from '../parts/face';
import { arms, feet, type SkinColours, trunk } from '../parts/limbs';
import { scenes } from '../scenes';
import { bend, ellipse, line, loop, type Mapping, mix, pinned, points } from '../shapes';
import { flat } from '../solid';

const wing = { light: '#d9efd0', dark: '#9fcfae', edge: '#4d7a68', rim: '#e79ab0', eye: '#fff4cf' };
const fluff = { light: '#fffaf0', dark: '#efdfd0', edge: '#a58a80' };

const face: FaceColours = {
  skin: fluff.light,
  shade: fluff.dark,
  ink: '#3d3a4a',
  iris: '#9a7fc2',
  pupil: '#2b2438',
  blush: '#ffa5a0',
  brow: '#c2a69a',
  nose: '#c2a69a',
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: '#fdf3e6',
  shade: fluff.dark,
  belly: '#ffffff',
  crease: fluff.edge,
  foot: '#e8c9bd',
  pad: '#f2a9a4',
};

/**
 * Both wings are drawn for the right side, starting near the root at the origin; `wings` mirrors
 * them for the left.
 */
const upper = loop(points('0 6, 12 -24, 42 -52, 68 -60, 78 -48, 70 -16, 50 12, 20 20'));
const lower = loop(points('0 4, 26 2, 48 12, 54 28, 46 44, 50 60, 41 63, 30 48, 12 30'));

/** Up with the mood, down in sorrow. */
const wings: Part = ({ trunk, pose }) => {
  // Reaches 1 at a body yaw of 42, and the narrowing below is measured against that.
  const turn = pose.bodyYaw / 42;
  return {
    behind: ([-1, 1] as Side[]).flatMap((side): Layer[] => {
      const root = flat(trunk.place([side * 0.25, -0.85, -0.9]));
      // Good moods lift more than bad ones lower: `perk` 0.6 gives 13.2 and -1 gives -14. A twitch
      // of the ear on the same side adds a small flap.
      const beat = pose.perk * (pose.perk < 0 ? 14 : 22) + pose.ears[side < 0 ? 0 : 1] * 0.4;
      const folded = 1 - Math.max(0, -pose.perk) * 0.2;
      // Turning narrows the two sides unequally. At a yaw of 42 the right wing shrinks to 0.5 and
      // the left to 0.85; at 21 they have 0.75 and 0.925. Sorrow folds both by up to another
      // fifth.
      const narrow = folded * mix(1, side * turn > 0 ? 0.5 : 0.85, Math.abs(turn));
      // Sway grows with the distance from the root, so the wing stays attached there while its tip
      // trails. Both the angle and x change sign with `side`, which makes the left wing a true
      // mirror image.
      const on =
        (lift: number): Mapping =>
        ([x, y]) =>
          pinned(
            [root[0] + pose.sway[0] * (x / 70), root[1] + pose.sway[1] * (x / 70)],
            -side * lift,
          )([side * x * narrow, y]);
      // The lower wing turns by half the beat, so the pair spreads as it rises. The eye spots
      // reuse the mapping of their own wing and stay in place on it.
      const [high, low] = [on(beat), on(beat * 0.5)];
      const edge = { colour: wing.edge, width: 2.4 };
      // The ends of the fade go through the wing's mapping as well, so the shading moves with the
      // wing.
      const shade = fade(high([10, 0]), high([66, -50]), [0, wing.dark], [1, wing.light]);
      return [
        { path: bend(lower, low), fill: wing.dark, line: edge },
        { path: bend(upper, high), fill: shade, line: edge },
        { path: bend(ellipse(54, -37, 9, 9), high), fill: wing.rim, flat: true },
        { path: bend(ellipse(54, -37, 5.5, 5.5), high), fill: wing.eye, flat: true },
        { path: bend(ellipse(38, 29, 4.6, 4.6), low), fill: wing.rim, flat: true },
      ];
    }),
  };
};

/**
 * Grows upwards from the origin, where it is pinned to the head. The barbs use the same
 * coordinates and must be changed along with it.
 */
const plume = loop(points('-2 2, -7 -8, -8 -20, -3 -32, 6 -41, 9 -31, 8 -19, 6 -8, 2 2'));
const barbs = ['0 0, 0 -20, 4 -34', '-5 -13, 0 -9, 5 -13', '-4 -23, 1 -19, 6 -23'].map(text =>
  line(points(text)),
);

/** Soft plumes; moths smell with them. */
const antennae: Part = ({ head, pose }) => ({
  back: [-1, 1].flatMap((side): Layer[] => {
    const root = flat(head.at([side * 30, 62], 0.92));
    const droop = Math.max(0, -pose.perk) * 42;
    // At rest each plume leans 30 degrees outwards. `perk` 1 straightens it to 25, and -1 bends it
    // to 30 + 42 + 5 = 77. The sway term has no `side`, so both plumes lean the same way in it.
    const turned = pinned(root, head.turn.roll + side * (30 + droop - pose.perk * 5) + pose.sway[0] * 2.5);
    const on: Mapping = ([x, y]) => turned([side * x, y]);
    return [
      { path: bend(plume, on), fill: '#dcb8d6', line: { colour: fluff.edge, width: 2.2 } },
      { path: barbs.map(barb => bend(barb, on)), line: { colour: '#a87fa6', width: 1.6 }, flat: true },
    ];
  }),
});

const curls = loop(
  points('-17 7, -19 -3, -10 -5, -8 -14, 0 -8, 7 -15, 10 -5, 19 -4, 17 7, 8 12, 0 8, -8 12'),
);

/** Down between the antennae. */
const mop: Part = ({ head }) => ({
  hat: [
    {
      path: bend(curls, pinned(flat(head.at([0, 80], 0.97)), head.turn.roll)),
      fill: '#ffffff',
      line: { colour: fluff.edge, width: 2.2 },
    },
  ],
});

const tuft = loop(
  points('-33 -6, -20 -11, 0 -12, 20 -11, 33 -6, 29 5, 19 4, 14 12, 5 8, 0 15, -5 8, -14 12, -19 4, -29 5'),
);

/**
 * The patch bends the tuft around the trunk, so the collar turns with the body, unlike the mop,
 * which is pinned flat and only rolls with the head.
 */
const collar: Part = ({ trunk }) => ({
  neck: [
    {
      path: bend(tuft, trunk.patch([0, 34], 1.12)),
      fill: '#ffffff',
      line: { colour: fluff.edge, width: 2.2 },
    },
  ],
});

/** A moth who comes for the light of your screen. */
export const vela: Species = {
  build: {
    trunk: { radii: [30, 31, 30], height: 32 },
    head: { radii: [47, 39, 43], above: 55 },
    eye: [28, -4],
    reach: 34,
    size: 0.94,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fdfff6', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  scenes: {
    idle: {
      ...scenes.idle,
      // Airs its wings once a round.
      keys: scenes.idle.keys.map(key => (key.at === 2 ? { ...key, perk: 0.6 } : key)),
    },
    ...flutter,
  },
  parts: {
    wings,
    antennae,
    feet: feet(skin),
    trunk: trunk(skin),
    arms: arms(skin),
    collar,
    head: bareHead({ light: '#fffaf0', dark: '#f3e4d6', edge: fluff.edge }),
    cheeks: cheeks(face, 46, -24),
    eyes: eyes(face, { right: 29, up: -3, rx: 11, ry: 13, brow: 18.5 }),
    mouth: wideMouth(face, -27, 8),
    mop,
  },
};
