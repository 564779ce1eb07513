/** Birds: wings in place of arms, tufts, a beak, and scalloped feathers on the breast. */
import type { FaceColours } from '../colours';
import type { Arm, Part } from '../figure';
import type { Layer } from '../paint';
import { bend, blade, directionOn, ellipse, limb, line, loop, mix, type Path, type Vec } from '../shapes';
import type { Spot } from '../solid';
import { bySlot } from './limbs';

export type Feathers = { light: string; dark: string; edge: string; breast: string; scallop: string };

export function wings(colours: Feathers): Part {
  return ({ arms }) => bySlot(arms.map(arm => ({ slot: arm.slot, layers: wing(arm, colours) })));
}

function wing({ shoulder, elbow, paw, side }: Arm, colours: Feathers): Layer[] {
  const [dx, dy] = directionOn(shoulder, elbow, paw, 1);
  const tip: Vec = [paw[0] + dx * 9, paw[1] + dy * 9];
  const line = { colour: colours.edge, width: 2.4 };
  const feathers = [0.5, 0.25, 0].map(share => {
    const root: Vec = [mix(elbow[0], tip[0], 0.3), mix(elbow[1], tip[1], 0.3)];
    const fall: Vec = [
      tip[0] - dx * share * 22 - dy * side * share * 18,
      tip[1] - dy * share * 22 + dx * side * share * 18,
    ];
    return {
      path: blade(root, [(root[0] + fall[0]) / 2, (root[1] + fall[1]) / 2], fall, 14, 4),
      fill: colours.dark,
      line,
    };
  });
  return [...feathers, { path: limb(shoulder, elbow, paw, [15, 19, 20, 17, 12]), fill: colours.light, line }];
}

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
      ...(
        [
          [-22, 6],
          [0, 6],
          [22, 6],
          [-12, -12],
          [12, -12],
          [0, -30],
        ] as const
      ).map(
        (spot): Layer => ({
          path: bend(
            line([
              [-4.6, -2],
              [0, 2.4],
              [4.6, -2],
            ]),
            trunk.patch(spot),
          ),
          line: { colour: colours.scallop, width: 2.2 },
          flat: true,
        }),
      ),
    ],
  });
}

/** Feathered horns, which say how a bird feels. */
export function tufts(colours: Feathers, spot: Spot): Part {
  return ({ head, pose }) => ({
    back: [-1, 1].map(side => {
      const place: Spot = [side * spot[0], spot[1]];
      const [x, y] = head.at(place, 0.82);
      const rise = 30 + pose.perk * 8;
      const spread = side * (12 - pose.perk * 8) + pose.sway[0] + head.turn.roll * 0.4;
      const tip: Vec = [x + spread + side * 4, y - rise + pose.sway[1]];
      return {
        path: blade([x, y], [x + spread * 0.2, y - rise * 0.5], tip, 24, 3),
        fill: {
          from: [x, y],
          to: tip,
          stops: [
            [0.2, colours.light],
            [1, colours.dark],
          ],
        },
        line: { colour: colours.edge, width: 2.2 },
      };
    }),
  });
}

export function beak(colours: FaceColours, up: number): Part {
  return ({ head, pose }) => {
    const on = head.patch([0, up], 1.1);
    const open = Math.max(pose.mouth * 7, pose.tongue * 3);
    const upper: Path = {
      from: [-7, -3],
      curves: [
        [
          [-5, -7],
          [5, -7],
          [7, -3],
        ],
        [
          [6, 2],
          [2, 6],
          [0, 8],
        ],
        [
          [-2, 6],
          [-6, 2],
          [-7, -3],
        ],
      ],
      closed: true,
    };
    const lower = loop([
      [-4.5, 1],
      [4.5, 1],
      [3.4, 5 + open],
      [0, 7 + open],
      [-3.4, 5 + open],
    ]);
    const line = { colour: colours.ink, width: 2.4 };
    return {
      face: [
        ...(open > 1.5
          ? [
              { path: bend(lower, on), fill: '#7a2746', line, flat: true },
              { path: bend(ellipse(0, 5 + open, 2.8, 2.4), on), fill: colours.tongue, flat: true },
            ]
          : []),
        { path: bend(upper, on), fill: colours.nose, line, flat: true },
        { path: bend(ellipse(-2, -3, 2, 1.3), on), fill: '#fff', opacity: 0.5, flat: true },
      ],
    };
  };
}
