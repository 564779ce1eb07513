/** Water creatures: feathery gills beside the head and a finned tail. */
import type { Part } from '../figure';
import type { Layer } from '../paint';
import { between, ellipse, limb, onCurve, radians, type Vec } from '../shapes';
import { flat, rotation } from '../solid';

/**
 * Gills and tail share one way of bending: a limb runs from a fixed root over a knee to a tip, and
 * the pose's sway is added at the tip, so loose ends trail while roots stay put.
 */
export type GillColours = { stalk: string; fringe: string; edge: string };

/** Three on each side; they rise with the mood and trail behind every move. */
export function gills(colours: GillColours): Part {
  return ({ head, pose }) => {
    const { perk, ears, sway } = pose;
    // The stalks take over 60 percent of the head's yaw, so at a yaw of 30 they point as if it
    // were 18.
    const turn = rotation({ ...head.turn, yaw: head.turn.yaw * 0.6 });
    const stalks = [-1, 1].flatMap(side =>
      [34, 6, -22].map((up, index) => {
        const root = head.at([side * 78, up * 0.8], 0.86);
        // For the top gill (`up` 34) at rest this gives 42 degrees; a perk of 1 raises it to 58, a
        // perk of -1 drops it to -2.
        const angle = radians(
          up + 8 + perk * (perk < 0 ? 44 : 16 - index * 4) + ears[side < 0 ? 0 : 1] * 1.5,
        );
        const length = 31 - index * 3;
        // The sine is negated because y grows downwards.
        const [dx, dy] = turn([side * Math.cos(angle), -Math.sin(angle), -0.25]);
        const tip: Vec = [root[0] + dx * length + sway[0], root[1] + dy * length + sway[1]];
        return { depth: root[2], layers: gill(colours, flat(root), tip) };
      }),
    );
    return { back: stalks.sort((a, b) => a.depth - b.depth).flatMap(({ layers }) => layers) };
  };
}

function gill({ stalk, fringe, edge }: GillColours, root: Vec, tip: Vec): Layer[] {
  const [x, y] = between(root, tip, 0.5);
  const knee: Vec = [x, y + 4];
  const tassels = [0.45, 0.7, 0.95].map(share => {
    const radius = 8.5 - share * 2.5;
    return ellipse(...onCurve(root, knee, tip, share), radius, radius);
  });
  // Tassels come first, so the stalk covers their inner halves.
  return [
    { path: tassels, fill: fringe, line: { colour: edge, width: 2.2 } },
    { path: limb(root, knee, tip, [10, 9, 7, 5]), fill: stalk, flat: true },
  ];
}

/** Grows out of the back, so it shows beside the trunk, and behind it when the trunk is turned. */
export function finnedTail({ fin, spine, edge }: { fin: string; spine: string; edge: string }): Part {
  return ({ trunk, pose }) => {
    const turned = Math.sin(radians(trunk.turn.yaw));
    // Beyond a yaw of about 11.5 degrees the tail changes to the left side.
    const way = turned > 0.2 ? -1 : 1;
    const [x, y] = trunk.place([0, 0.45, -0.9]);
    const wag = pose.flutter * 0.3 + pose.perk * 6 - pose.sway[1];
    const knee: Vec = [x + way * 42, y + 10];
    const tip: Vec = [x + way * (56 - Math.abs(turned) * 10) + pose.sway[0], y - 20 - wag];
    // Fin and spine share one curve and differ in widths alone, which keeps the spine inside the
    // fin.
    const tapering = (widths: readonly number[]) => limb([x, y], knee, tip, widths);
    return {
      behind: [
        { path: tapering([22, 28, 28, 20, 9]), fill: fin, line: { colour: edge, width: 2.2 } },
        { path: tapering([18, 14, 10, 5]), fill: spine, flat: true },
      ],
    };
  };
}
