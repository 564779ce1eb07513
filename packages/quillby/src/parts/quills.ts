/** A coat of soft quills: wreaths around the face, tufts down the back, and a fringe on the forehead. */

import { mixColours } from '../colours';
import type { Figure, Part } from '../figure';
import type { Layer } from '../paint';
import { blade, clamp, mix, type Vec } from '../shapes';
import { add, direction, normal, type Space, type Spot, scale, towards } from '../solid';

export type QuillColours = { root: string; middle: string; tip: string; edge: string };

/** `outwards` 1 stands on end, 0 lies back. */
export type Wreath = {
  count: number;
  away: number;
  span: number;
  length: number;
  width: number;
  outwards: number;
};

/** `pressed` is how far a hat flattens the quills below it, from 0 to 1. */
export type Coat = {
  pressed?: number;
  colours: QuillColours;
  head: readonly Wreath[];
  back?: { length: number; width: number };
};

type Quill = { depth: number; layer: Layer };

export function quills(coat: Coat): Part {
  return figure => {
    const head = coat.head.flatMap(wreath => onHead(figure, coat, wreath)).sort(byDepth);
    const back = onBack(figure, coat).sort(byDepth);
    const skull = figure.head.outline;
    return {
      back: [...back, ...head.filter(quill => quill.depth < 0)].map(quill => quill.layer),
      skull: [{ path: skull, fill: coat.colours.root }],
      crown: head.filter(quill => quill.depth >= 0).map(quill => quill.layer),
    };
  };
}

const byDepth = (a: Quill, b: Quill): number => a.depth - b.depth;

function onHead({ head, pose }: Figure, { colours, pressed = 0 }: Coat, wreath: Wreath): Quill[] {
  const outwards = wreath.outwards + pose.perk * (pose.perk < 0 ? 0.35 : 0.2);
  return Array.from({ length: wreath.count }, (_, index) => {
    const t = (index / (wreath.count - 1)) * 2 - 1;
    const way = direction(towards(t * wreath.span, wreath.away));
    const root = head.place(scale(way, 0.78));
    const aim = head.aim(
      normal([
        way[0] * outwards,
        way[1] * outwards - 0.2 - pose.perk * (pose.perk < 0 ? 0.4 : 0.1),
        way[2] * outwards - (1 - outwards),
      ]),
    );
    const onTop = clamp((-way[1] - 0.45) / 0.3, 0, 1);
    const length = wreath.length * (1 - 0.12 * t * t) * (1 - pressed * onTop);
    return quill(root, aim, length, wreath.width, colours, pose.sway);
  });
}

function onBack({ trunk, pose }: Figure, { colours, back }: Coat): Quill[] {
  if (!back) return [];
  const columns = [100, 135, 170, -100, -135, -170];
  return columns.flatMap(right =>
    [34, 2, -28].map(up => {
      const way = direction([right, up]);
      const aim = trunk.aim(normal([way[0], way[1] * 0.5 - 0.05 - pose.perk * 0.25, way[2]]));
      return quill(
        trunk.place(scale(way, 0.75)),
        aim,
        back.length,
        back.width,
        colours,
        scaled(pose.sway, 0.6),
      );
    }),
  );
}

const scaled = ([x, y]: Vec, by: number): Vec => [x * by, y * by];

export function quill(
  root: Space,
  aim: Space,
  length: number,
  width: number,
  colours: QuillColours,
  sway: Vec,
): Quill {
  const tip = add(root, scale(aim, length));
  const from: Vec = [root[0], root[1]];
  const to: Vec = [tip[0] + sway[0], tip[1] + sway[1]];
  const knee: Vec = [mix(from[0], tip[0], 0.55), mix(from[1], tip[1], 0.55) + 2];
  // Light comes from the upper left.
  const light = -aim[0] * 0.35 - aim[1] * 0.5;
  const lit = (colour: string, by: number): string =>
    light > 0
      ? mixColours(colour, '#ffd9c8', light * by)
      : mixColours(colour, colours.edge, -light * by * 1.6);
  return {
    depth: root[2],
    layer: {
      path: blade(from, knee, to, width, 3.2),
      fill: {
        from,
        to,
        stops: [
          [0.15, lit(colours.root, 0.1)],
          [0.55, lit(colours.middle, 0.25)],
          [1.02, lit(colours.tip, 0.3)],
        ],
      },
      line: { colour: colours.edge, width: 2.2 },
    },
  };
}

/** Locks that fall onto the forehead. */
export function fringe(
  colours: QuillColours,
  locks: readonly { spot: Spot; aim: Space; length: number; width: number }[],
): Part {
  return ({ head, pose }) => ({
    face: locks.map(({ spot, aim, length, width }) => {
      const root = head.at(spot, 0.97);
      const way = head.aim(normal([aim[0], aim[1] - pose.perk * 0.15, aim[2]]));
      const { layer } = quill(root, way, length, width, colours, scaled(pose.sway, 0.5));
      const from: Vec = [root[0], root[1]];
      return {
        ...layer,
        flat: true,
        fill: {
          from,
          to: [from[0], from[1] + 24],
          stops: [
            [0, colours.root],
            [1, colours.middle],
          ],
        },
      };
    }),
  });
}
