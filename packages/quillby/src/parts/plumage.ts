/** Birds: wings in place of arms, tufts, a beak, and scalloped feathers on the breast. */
import type { FaceColours } from '../colours';
import type { Arm, Part } from '../figure';
import type { Layer } from '../paint';
import { bend, between, blade, ellipse, limb, line, loop, pinned, points, trace, type Vec } from '../shapes';
import { flat, type Spot } from '../solid';
import { bySlot, fingers } from './limbs';

/**
 * Wings reuse the arms' joints and slots, so a bird waves or reaches with the same poses as a pet
 * with paws. Breast and beak are flat shapes bent onto trunk and head, and the tufts answer to
 * perk, ears and sway.
 */
export type Feathers = { light: string; dark: string; edge: string; breast: string; scallop: string };

export function wings(colours: Feathers): Part {
  return ({ arms }) => bySlot(arms.map(arm => ({ slot: arm.slot, layers: wing(arm, colours) })));
}

function wing(arm: Arm, { light, dark, edge }: Feathers): Layer[] {
  const { shoulder, elbow, paw } = arm;
  const line = { colour: edge, width: 2.4 };
  const upper = [limb(shoulder, elbow, paw, [15, 18, 20, 19, 16]), ellipse(...paw, 8.5, 8.5)];
  // The feather tips come first and the wing covers their roots, the reverse of the finger discs
  // on an arm.
  return [
    { path: fingers(arm, 9, 0.95, 6), fill: dark, line },
    { path: upper, fill: light, line },
  ];
}

const scallop = line(points('-4.6 -2, 0 2.4, 4.6 -2'));
/**
 * Rows of three, two and one, each row set between the spots of the row above, so the pattern
 * narrows downwards.
 */
const scallops: readonly Spot[] = points('-22 6, 0 6, 22 6, -12 -12, 12 -12, 0 -30');

/** Overlapping feather tips on the breast. */
export function breast(colours: Feathers): Part {
  return ({ trunk }) => ({
    trunk: [
      {
        path: bend(ellipse(0, 0, 27, 24), trunk.patch([0, -8])),
        fill: colours.breast,
        within: trunk.outline,
        flat: true,
      },
      ...scallops.map(spot => ({
        path: bend(scallop, trunk.patch(spot)),
        line: { colour: colours.scallop, width: 2.2 },
        flat: true,
      })),
    ],
  });
}

/** Feathered horns, which say how a bird feels. */
export function tufts({ dark, breast, edge }: Feathers, spot: Spot): Part {
  return ({ head, pose }) => ({
    back: [-1, 1].flatMap((side): Layer[] => {
      const root = flat(head.at([side * spot[0], spot[1]], 0.8));
      const twitch = pose.ears[side < 0 ? 0 : 1];
      // Perk makes a tuft steeper: 24 aside and 17 up at -1, 17 and 26 at rest, 10 and 35 at 1. A
      // positive twitch tips it outwards and lowers it a little.
      const [across, up] = [side * (17 - pose.perk * 7 + twitch * 0.5), 26 + pose.perk * 9 - twitch * 0.3];
      // The tip rolls with the head about the root; sway is added afterwards, so trailing keeps to
      // the directions of the page.
      const [x, y] = pinned(root, head.turn.roll)([across, -up]);
      const tip: Vec = [x + pose.sway[0], y + pose.sway[1]];
      const knee: Vec = [root[0] + across * 0.15, root[1] - up * 0.55];
      return [
        { path: blade(root, knee, tip, 26, 3), fill: dark, line: { colour: edge, width: 2.2 } },
        { path: blade(root, knee, between(knee, tip, 0.6), 13, 2), fill: breast, flat: true },
      ];
    }),
  });
}

const upperBeak = trace('M-7 -3 C-5 -7 5 -7 7 -3 C6 2 2 6 0 8 C-2 6 -6 2 -7 -3 Z');

export function beak(colours: FaceColours, up: number): Part {
  return ({ head, pose }) => {
    const on = head.patch([0, up], 1.1);
    // The tongue alone can part the beak, by up to 3, where the mouth manages 7. The inside is
    // drawn above 1.5, so a mouth of 0.2 gives 1.4 and still looks shut, while 0.4 gives 2.8 and
    // shows it.
    const open = Math.max(pose.mouth * 7, pose.tongue * 3);
    // The upper corners stay in place and the other points drop by `open`, so the lower half hangs
    // from a fixed hinge.
    const lower = loop(points(`-4.5 1, 4.5 1, 3.4 ${5 + open}, 0 ${7 + open}, -3.4 ${5 + open}`));
    const line = { colour: colours.ink, width: 2.4 };
    const inside = [
      { path: bend(lower, on), fill: '#7a2746', line, flat: true },
      { path: bend(ellipse(0, 5 + open, 2.8, 2.4), on), fill: colours.tongue, flat: true },
    ];
    return {
      face: [
        ...(open > 1.5 ? inside : []),
        { path: bend(upperBeak, on), fill: colours.nose, line, flat: true },
        { path: bend(ellipse(-2, -3, 2, 1.3), on), fill: '#fff', opacity: 0.5, flat: true },
      ],
    };
  };
}
