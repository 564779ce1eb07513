/*
 * Assembles a fox from shared parts plus a tail and cheek tufts drawn here. Tail and tufts take
 * their roots from the trunk and head solids and so follow the turned figure, with perk, flutter,
 * ears and sway moving the tail further. The manner shifts the whole pose away from the side where
 * the tail stands.
 */
import type { FaceColours } from '../colours';
import type { Part, Species } from '../figure';
import { fade } from '../paint';
import { bareHead } from '../parts/bald';
import { pointedEars } from '../parts/ears';
import { cheeks, eyes, mask, snout } from '../parts/face';
import { arms, feet, type SkinColours, trunk } from '../parts/limbs';
import { blade, limb, loop, onCurve, type Vec } from '../shapes';
import { flat } from '../solid';

const fur = { light: '#f59a4f', dark: '#dd7434', edge: '#8a3d20', white: '#fff6e8', sock: '#6b3a35' };

const face: FaceColours = {
  skin: fur.white,
  shade: '#f7dfc3',
  ink: '#46211f',
  iris: '#d88a2e',
  pupil: '#33191b',
  blush: '#ff9a7a',
  brow: '#a94f24',
  nose: '#46211f',
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: fur.light,
  shade: fur.dark,
  belly: fur.white,
  crease: fur.edge,
  foot: '#7d463c',
  pad: '#f59a8c',
};

/** As large as its owner; it stands beside the body, and trails behind on the way. */
const tail: Part = ({ trunk, pose }) => {
  // The sine is positive when the front turns to the viewer's right. Beyond 0.2, about 11.5
  // degrees of yaw, the tail changes to the left side; otherwise it stands on the right.
  const turned = Math.sin((trunk.turn.yaw * Math.PI) / 180);
  const way = turned > 0.2 ? -1 : 1;
  // Turned either way, the tail sinks: the knee moves in from 94 to 72, and the tip is 39 above
  // the root instead of 92.
  const low = Math.abs(turned) > 0.2 ? 22 : 0;
  // Only a negative perk counts, so -0.5 lowers the tip by 20 and a cheerful pose leaves it alone.
  const droop = Math.max(0, -pose.perk) * 40;
  const wag = pose.flutter * 0.35 + pose.ears[0] * 0.5;
  // Half a radius down and 0.8 back is about 0.94 from the centre, so the root starts just inside
  // the body.
  const [x, y] = trunk.place([0, 0.5, -0.8]);
  const knee: Vec = [x + way * (94 - low), y + 20 - low * 0.4];
  const tip: Vec = [
    x + way * (78 + low * 0.2 + wag) + pose.sway[0] * 1.6,
    y - 92 + low * 2.4 + droop + pose.sway[1] * 1.6,
  ];
  // The widths are spread evenly from root to tip, which puts the widest, 46, at 4/7 of the way.
  const brush = limb([x, y], knee, tip, [12, 26, 38, 45, 46, 40, 27, 8]);
  // Moves sideways in the picture, not across the curve; way mirrors the offset along with the
  // tail.
  const cut = (share: number, out: number): Vec => {
    const [px, py] = onCurve([x, y], knee, tip, share);
    return [px + out * way, py];
  };
  // The shares swing between about 0.7 and 0.83 to make a wavy border. The outer points reach past
  // the brush on purpose, since the layer takes the brush as its within.
  const white = loop([
    cut(0.72, -30),
    cut(0.83, -12),
    cut(0.7, 0),
    cut(0.82, 12),
    cut(0.7, 34),
    [tip[0] + 30 * way, tip[1] - 30],
    [tip[0] - 30 * way, tip[1] - 30],
  ]);
  return {
    behind: [
      {
        path: brush,
        fill: fade([x, y], tip, [0, fur.dark], [0.6, fur.light]),
        line: { colour: fur.edge, width: 2.4 },
      },
      { path: white, fill: fur.white, within: brush, flat: true },
    ],
  };
};

/** Cheeks that end in a tip; no line parts them from the face. */
const ruff: Part = ({ head }) => {
  // Called twice with the same roots and tips: a lined pair of 47, and an unlined pair of 46 that
  // stays within it.
  const tufts = (width: number) =>
    [-1, 1].map(side => {
      const root = flat(head.at([side * 52, -26], 0.72));
      const [dx, dy] = head.aim([side * 31, 6, 0]);
      const tip: Vec = [root[0] + dx, root[1] + dy];
      // The knee lies 0.6 along but 1.5 times the drop, so for a drop of 6 it sits at 9 instead of
      // 3.6 and the tuft sags before its tip.
      return blade(root, [root[0] + dx * 0.6, root[1] + dy * 1.5], tip, width, 2.6);
    });
  return {
    crown: [{ path: tufts(47), fill: fur.white, line: { colour: fur.edge, width: 2.4 } }],
    face: [{ path: tufts(46), fill: fur.white, flat: true }],
  };
};

/** A fox who has already thought of something. */
export const maple: Species = {
  build: {
    trunk: { radii: [33, 32, 31], height: 33 },
    head: { radii: [51, 40, 46], above: 56 },
    eye: [27, 0],
    reach: 36,
    size: 0.9,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fff8ee', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  // With the body at a yaw of 30 the shift grows by 12 and the tail is on the left; facing front
  // it falls by 9 and the tail is on the right. The left paw is drawn slightly towards the middle,
  // from -50 to -48.
  manner: pose => ({
    ...pose,
    // Makes room for the tail.
    shift: pose.shift + (pose.bodyYaw > 10 ? 12 : -9),
    headRoll: pose.headRoll + 2,
    leftPaw: [pose.leftPaw[0] * 0.96, pose.leftPaw[1]],
  }),
  parts: {
    tail,
    ears: pointedEars(
      { outside: fur.light, inside: '#ffe3cd', edge: fur.edge, tip: fur.sock },
      [48, 46],
      [40, 44],
    ),
    feet: feet(skin),
    trunk: trunk(skin),
    arms: arms({ ...skin, skin: fur.dark }),
    ruff,
    head: bareHead({ light: '#f8a65c', dark: '#ea8440', edge: fur.edge }),
    mask: mask(face, [
      [0, -16],
      [40, 10],
      [70, 34],
      [90, 62],
      [105, 80],
      [125, 92],
      [150, 92],
      [172, 90],
    ]),
    cheeks: cheeks(face, 44, -24),
    eyes: eyes(face, { right: 27, up: 0, rx: 10.5, ry: 12.5, brow: 18 }),
    snout: snout(face, -18),
  },
};
