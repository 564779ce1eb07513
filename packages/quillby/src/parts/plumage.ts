/** Birds: wings in place of arms, tufts, a beak, and scalloped feathers on the breast. */
import type { FaceColours } from '../colours';
import type { Arm, Part } from '../figure';
import type { Layer } from '../paint';
import { bend, between, blade, directionOn, ellipse, limb, line, loop, type Path, type Vec } from '../shapes';
import type { Spot } from '../solid';
import { bySlot } from './limbs';

export type Feathers = { light: string; dark: string; edge: string; breast: string; scallop: string };

export function wings(colours: Feathers): Part {
  return ({ arms }) => bySlot(arms.map(arm => ({ slot: arm.slot, layers: wing(arm, colours) })));
}

function wing({ shoulder, elbow, paw }: Arm, colours: Feathers): Layer[] {
  const [dx, dy] = directionOn(shoulder, elbow, paw, 1);
  const [x, y] = paw;
  const line = { colour: colours.edge, width: 2.4 };
  const feathers = [-0.95, 0, 0.95].map(spread => {
    const [cos, sin] = [Math.cos(spread) * 9, Math.sin(spread) * 9];
    return ellipse(x + dx * cos - dy * sin, y + dy * cos + dx * sin, 6, 6);
  });
  return [
    { path: feathers, fill: colours.dark, line },
    {
      path: [limb(shoulder, elbow, paw, [15, 18, 20, 19, 16]), ellipse(x, y, 8.5, 8.5)],
      fill: colours.light,
      line,
    },
  ];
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
  return ({ head, pose }) => {
    const horns = [-1, 1].map(side => {
      const [x, y] = head.at([side * spot[0], spot[1]], 0.8);
      const [across, up] = [side * (17 - pose.perk * 7), 26 + pose.perk * 9];
      const lean = (head.turn.roll * Math.PI) / 180;
      const tip: Vec = [
        x + across * Math.cos(lean) + up * Math.sin(lean) + pose.sway[0],
        y - up * Math.cos(lean) + across * Math.sin(lean) + pose.sway[1],
      ];
      const knee: Vec = [x + across * 0.15, y - up * 0.55];
      return { root: [x, y] as Vec, knee, tip };
    });
    return {
      back: horns.flatMap(({ root, knee, tip }): Layer[] => [
        {
          path: blade(root, knee, tip, 26, 3),
          fill: colours.dark,
          line: { colour: colours.edge, width: 2.2 },
        },
        { path: blade(root, knee, between(knee, tip, 0.6), 13, 2), fill: colours.breast, flat: true },
      ]),
    };
  };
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
