/** Water creatures: feathery gills beside the head and a finned tail. */
import type { Part } from '../figure';
import type { Layer } from '../paint';
import { ellipse, limb, onCurve, type Vec } from '../shapes';
import { rotation } from '../solid';

export type GillColours = { stalk: string; fringe: string; edge: string };

/** Three on each side; they rise with the mood and trail behind every move. */
export function gills(colours: GillColours): Part {
  return ({ head, pose }) => {
    const stalks = [-1, 1].flatMap(side =>
      [34, 6, -22].map((up, index) => {
        const root = head.at([side * 78, up * 0.8], 0.86);
        const angle = ((up + 8 + pose.perk * (pose.perk < 0 ? 44 : 16 - index * 4)) * Math.PI) / 180;
        const length = 31 - index * 3;
        const way = rotation({ ...head.turn, yaw: head.turn.yaw * 0.6 })([
          side * Math.cos(angle),
          -Math.sin(angle),
          -0.25,
        ]);
        const from: Vec = [root[0], root[1]];
        const tip: Vec = [from[0] + way[0] * length + pose.sway[0], from[1] + way[1] * length + pose.sway[1]];
        const knee: Vec = [(from[0] + tip[0]) / 2, (from[1] + tip[1]) / 2 + 4];
        return { depth: root[2], layers: gill(colours, from, knee, tip) };
      }),
    );
    stalks.sort((a, b) => a.depth - b.depth);
    return { back: stalks.flatMap(stalk => stalk.layers) };
  };
}

function gill(colours: GillColours, from: Vec, knee: Vec, tip: Vec): Layer[] {
  const tassels = [0.45, 0.7, 0.95].flatMap(share => {
    const [x, y] = onCurve(from, knee, tip, share);
    return [ellipse(x, y, 8.5 - share * 2.5, 8.5 - share * 2.5)];
  });
  return [
    { path: tassels, fill: colours.fringe, line: { colour: colours.edge, width: 2.2 } },
    { path: limb(from, knee, tip, [10, 9, 7, 5]), fill: colours.stalk, flat: true },
  ];
}

/** Grows out of the back, so it shows beside the trunk, and behind it when the trunk is turned. */
export function finnedTail(colours: GillColours & { fin: string }): Part {
  return ({ trunk, pose }) => {
    const turned = Math.sin((trunk.turn.yaw * Math.PI) / 180);
    const way = turned > 0.2 ? -1 : 1;
    const [x, y] = trunk.place([0, 0.45, -0.9]);
    const wag = pose.flutter * 0.3 + pose.perk * 6 - pose.sway[1];
    const from: Vec = [x, y];
    const knee: Vec = [x + way * 42, y + 10];
    const tip: Vec = [x + way * (56 - Math.abs(turned) * 10) + pose.sway[0], y - 20 - wag];
    return {
      behind: [
        {
          path: limb(from, knee, tip, [22, 28, 28, 20, 9]),
          fill: colours.fin,
          line: { colour: colours.edge, width: 2.2 },
        },
        { path: limb(from, knee, tip, [18, 14, 10, 5]), fill: colours.stalk, flat: true },
      ],
    };
  };
}
