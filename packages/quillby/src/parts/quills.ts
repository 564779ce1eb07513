/** A coat of soft quills: wreaths around the face, tufts down the back, and a fringe on the forehead. */
import { mixColours } from '../colours';
import type { Figure, Part } from '../figure';
import { fade, type Layer } from '../paint';
import { blade, clamp, mix, type Vec } from '../shapes';
import { add, direction, flat, normal, type Space, type Spot, scale, towards } from '../solid';

/**
 * Head, back and forehead all build their quills with `quill`, which takes a root and an aim in
 * space and returns a flat layer with its depth. The depth then decides the painting order and
 * whether a quill on the head goes behind the skull or in front of it.
 */
export type QuillColours = { root: string; middle: string; tip: string; edge: string };

/** Quills on an arc over the face, `away` degrees from its middle. `outwards` 1 stands on end, 0 lies back. */
export type Wreath = {
  /**
   * At least 2, because the quills are spread from end to end by dividing by `count - 1`.
   */
  count: number;
  away: number;
  /**
   * The arc runs from `-span` to `span`, so it covers twice this angle.
   */
  span: number;
  length: number;
  width: number;
  outwards: number;
};

export type Coat = {
  colours: QuillColours;
  head: readonly Wreath[];
  back?: { length: number; width: number };
  /** How far a hat flattens the quills below it, from 0 to 1. */
  pressed?: number;
};

type Quill = { depth: number; layer: Layer };

export function quills(coat: Coat): Part {
  return figure => {
    // Sorted by depth, so that nearer quills overlap those further off. The skull lies between the
    // two halves, and a depth of exactly 0 counts as front.
    const head = coat.head.flatMap(wreath => onHead(figure, coat, wreath)).sort(byDepth);
    const back = onBack(figure, coat).sort(byDepth);
    return {
      back: [...back, ...head.filter(({ depth }) => depth < 0)].map(({ layer }) => layer),
      skull: [{ path: figure.head.outline, fill: coat.colours.root }],
      crown: head.filter(({ depth }) => depth >= 0).map(({ layer }) => layer),
    };
  };
}

const byDepth = (a: Quill, b: Quill): number => a.depth - b.depth;

function onHead({ head, pose }: Figure, { colours, pressed = 0 }: Coat, wreath: Wreath): Quill[] {
  const droops = pose.perk < 0;
  // Drooping acts more strongly than bristling: a perk of -1 takes 0.35 from `outwards` and turns
  // the rise from 0.2 to -0.2, while a perk of 1 adds 0.2 and lifts the rise to 0.3.
  const outwards = wreath.outwards + pose.perk * (droops ? 0.35 : 0.2);
  const rise = 0.2 + pose.perk * (droops ? 0.4 : 0.1);
  return Array.from({ length: wreath.count }, (_, index) => {
    // Runs from -1 to 1 along the arc; five quills get -1, -0.5, 0, 0.5 and 1.
    const t = (index / (wreath.count - 1)) * 2 - 1;
    const way = direction(towards(t * wreath.span, wreath.away));
    const [x, y, z] = scale(way, outwards);
    // With `outwards` at 1 the quill follows its own direction from the centre; at 0 that part
    // vanishes and it points straight back, apart from the rise.
    const aim = head.aim(normal([x, y - rise, z - (1 - outwards)]));
    // 0 up to a height of 0.45, 1 from 0.75 on, so a hat shortens the quills on top and spares
    // those at the sides.
    const onTop = clamp((-way[1] - 0.45) / 0.3, 0, 1);
    // Quills at the ends of the arc are 12 percent shorter than the one in the middle.
    const length = wreath.length * (1 - 0.12 * t * t) * (1 - pressed * onTop);
    return quill(head.place(scale(way, 0.78)), aim, length, wreath.width, colours, pose.sway);
  });
}

function onBack({ trunk, pose }: Figure, { colours, back }: Coat): Quill[] {
  if (!back) return [];
  const { length, width } = back;
  const [swayX, swayY] = pose.sway;
  return [100, 135, 170, -100, -135, -170].flatMap(right =>
    [34, 2, -28].map(up => {
      const way = direction([right, up]);
      // Halving the height keeps the quills from spreading too far up and down; perk then lifts
      // them all by the same amount before the aim is made a unit again.
      const aim = trunk.aim(normal([way[0], way[1] * 0.5 - 0.05 - pose.perk * 0.25, way[2]]));
      return quill(trunk.place(scale(way, 0.75)), aim, length, width, colours, [swayX * 0.6, swayY * 0.6]);
    }),
  );
}

function quill(
  root: Space,
  aim: Space,
  length: number,
  width: number,
  colours: QuillColours,
  sway: Vec,
): Quill {
  const from = flat(root);
  // The length is laid out in space and the depth then dropped, so a quill pointing at the viewer
  // looks short.
  const [x, y] = add(root, scale(aim, length));
  // The knee is taken before sway is added and sits 2 lower, so the quill sags slightly and bends
  // when its tip trails.
  const knee: Vec = [mix(from[0], x, 0.55), mix(from[1], y, 0.55) + 2];
  const to: Vec = [x + sway[0], y + sway[1]];
  // Light comes from the upper left.
  const light = -aim[0] * 0.35 - aim[1] * 0.5;
  // An aim of (-0.6, -0.8, 0) gives a light of 0.61, so the tip takes 18 percent of the warm tint.
  // The opposite aim mixes in 29 percent of the edge colour, as shadows count 1.6 times.
  const lit = (colour: string, by: number): string =>
    light > 0
      ? mixColours(colour, '#ffd9c8', light * by)
      : mixColours(colour, colours.edge, -light * by * 1.6);
  const { root: dark, middle, tip, edge } = colours;
  return {
    depth: root[2],
    layer: {
      path: blade(from, knee, to, width, 3.2),
      fill: fade(from, to, [0.15, lit(dark, 0.1)], [0.55, lit(middle, 0.25)], [1.02, lit(tip, 0.3)]),
      line: { colour: edge, width: 2.2 },
    },
  };
}

export type Lock = { spot: Spot; aim: Space; length: number; width: number };

/** Locks that fall onto the forehead. */
export function fringe(colours: QuillColours, locks: readonly Lock[]): Part {
  return ({ head, pose }) => ({
    face: locks.map(({ spot, aim, length, width }) => {
      const root = head.at(spot, 0.97);
      const way = head.aim(normal([aim[0], aim[1] - pose.perk * 0.15, aim[2]]));
      // Path and outline are kept, but the lit fill is replaced by a fade over the first 24 pixels
      // below the root. The depth is dropped, so locks overlap in the order they are listed.
      const { layer } = quill(root, way, length, width, colours, [pose.sway[0] * 0.5, pose.sway[1] * 0.5]);
      const [x, y] = root;
      return {
        ...layer,
        fill: fade([x, y], [x, y + 24], [0, colours.root], [1, colours.middle]),
        flat: true,
      };
    }),
  });
}
