/** Building blocks of outfits: what covers the trunk, what covers the arms, and what sits on the head. */
import type { Arm, Figure, Part, Side } from '../figure';
import { type Layer, shaded } from '../paint';
import {
  bend,
  between,
  directionOn,
  ellipse,
  limb,
  line,
  loop,
  onCurve,
  type Path,
  points,
  polygon,
  radians,
  type Vec,
} from '../shapes';
import { flat, type Solid, type Spot } from '../solid';
import { bySlot, chinShadow } from './limbs';

export type Cloth = { fill: string; shade: string; edge: string };

/** Cloth lies this far above the body. */
export const thickness = 1.05;

export const bothSides = <T>(make: (side: Side) => T): T[] => [make(-1), make(1)];

export type Shirt = {
  cloth: Cloth;
  /** Where it ends, in degrees above the middle of the trunk. */
  hem: number;
  /** How much of the arms the sleeves cover, 0 to 1. */
  sleeves: number;
  /** Colour of the hem and the cuffs. */
  trim?: string;
  details?: (figure: Figure, cloth: Path) => Layer[];
};

export function shirt({ cloth, hem, sleeves, trim, details }: Shirt): Part {
  return figure => {
    const { trunk, head, arms } = figure;
    const [, y] = trunk.centre;
    const shape = wrap(trunk, hem);
    const edge = { colour: cloth.edge, width: 2.4 };
    const border = (up: number, colour: string, width: number): Layer => ({
      path: around(trunk, up),
      line: { colour, width },
      within: shape,
      flat: true,
    });
    const body: Layer[] = [
      { path: shape, fill: shaded(y - 12, y + 32, cloth.fill, cloth.shade), line: edge },
      ...(details?.(figure, shape) ?? []),
      ...(trim ? [border(hem + 4, cloth.edge, 9), border(hem + 3, trim, 7)] : []),
      chinShadow(head.outline, shape, cloth.edge),
    ];
    const sleeve = (arm: Arm): Layer[] => [
      { path: piece(arm, -0.12, trim ? sleeves - 0.14 : sleeves, 15.5), fill: cloth.fill, line: edge },
      ...(trim ? [{ path: cuff(arm, sleeves, 18), fill: trim, line: edge }] : []),
    ];
    return bySlot([
      { slot: 'shirt', layers: body },
      ...arms.map(arm => ({ slot: arm.slot, layers: sleeve(arm) })),
    ]);
  };
}

/** A flat shape on the cloth over the trunk. */
export const print = (
  { trunk }: Figure,
  shape: Path,
  spot: Spot,
  fill: string,
  line?: Layer['line'],
): Layer => ({
  path: bend(shape, trunk.patch(spot, thickness)),
  fill,
  flat: true,
  ...(line && { line }),
});

/** The shape for the left side of one that was drawn for the right. */
export const sided = (side: Side, shape: Path): Path => bend(shape, ([x, y]) => [x * side, y]);

/** What covers the trunk from the neck down to a hem. */
function wrap(trunk: Solid, hem: number): Path {
  const seen = (right: number, up: number): Vec => trunk.on([right - trunk.turn.yaw, up], thickness);
  const across = [-90, -60, -30, 0, 30, 60, 90].map(right => seen(right, hem));
  const heights = [-20, 0, 20, 45, 70].filter(up => up > hem + 8);
  const right = heights.map(up => seen(90, up));
  const left = heights.map(up => seen(-90, up)).reverse();
  return loop([...across, ...right, seen(0, 90), ...left]);
}

/** A line around the trunk at a height, as far as it is seen. */
export function around(trunk: Solid, up: number): Path {
  const angles = [-90, -60, -30, 0, 30, 60, 90];
  return line(angles.map(right => trunk.on([right - trunk.turn.yaw, up], thickness)));
}

/** The piece of an arm from one share of its length to another, widened by cloth. */
function piece({ shoulder, elbow, paw }: Arm, from: number, to: number, width: number): Path {
  const knee = between(between(shoulder, elbow, from), between(elbow, paw, from), to);
  const [start, end] = [onCurve(shoulder, elbow, paw, from), onCurve(shoulder, elbow, paw, to)];
  return limb(start, knee, end, [width, width, width, width * 0.97]);
}

/** A straight band across an arm. */
function cuff({ shoulder, elbow, paw }: Arm, at: number, width: number): Path {
  const [x, y] = onCurve(shoulder, elbow, paw, at);
  const [dx, dy] = directionOn(shoulder, elbow, paw, at);
  const [half, depth] = [width / 2, 3.6];
  const corner = (along: number, across: number): Vec => [
    x + dx * along - dy * across,
    y + dy * along + dx * across,
  ];
  return polygon([corner(-depth, -half), corner(depth, -half), corner(depth, half), corner(-depth, half)]);
}

/**
 * Places on a hat, in radii of the head: across as the viewer sees it, above the middle of the head, and towards the
 * viewer. A hat is round, so it looks the same however far the head turns aside.
 */
export function onHat(head: Solid): (across: number, height: number, deep?: number) => Vec {
  const yaw = radians(head.turn.yaw);
  const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
  return (across, height, deep = 0) =>
    flat(head.place([across * cos - deep * sin, -height, across * sin + deep * cos]));
}

/** The front half of a ring around the head, from left to right; it sags, as seen from slightly above. */
export function frontRing(head: Solid, height: number, radius: number): Vec[] {
  const at = onHat(head);
  return [-90, -60, -30, 0, 30, 60, 90].map(degrees => {
    const [across, deep] = [Math.sin(radians(degrees)), Math.cos(radians(degrees))];
    return at(across * radius, height - deep * 0.1, deep * radius);
  });
}

/** A flat brim; `dip` lowers its front, so that its upper side shows. */
export function brim(head: Solid, height: number, radius: number, dip: number): Path {
  const at = onHat(head);
  const points = Array.from({ length: 16 }, (_, step) => {
    const angle = (step / 16) * 2 * Math.PI;
    return at(Math.cos(angle) * radius, height - Math.sin(angle) * dip, Math.sin(angle) * radius);
  });
  return loop(points);
}

const bow = loop(points('0 0, 12 -7, 14 0, 12 7'));

/** A bow tie; `shade` is the colour of its knot. */
export const bowTie =
  ({ fill, shade, edge }: Cloth): Part =>
  ({ trunk }) => {
    const on = trunk.patch([0, 15], 1.1);
    const line = { colour: edge, width: 2.2 };
    return {
      neck: [
        ...bothSides(side => ({ path: bend(sided(side, bow), on), fill, line, flat: true })),
        { path: bend(ellipse(0, 0, 3.6, 4), on), fill: shade, line, flat: true },
      ],
    };
  };

/** A soft roll of fur or wool along a line. */
export const roll = (path: Path, colour: string, edge: string, width: number): Layer[] => [
  { path, line: { colour: edge, width: width + 2.4 } },
  { path, line: { colour, width }, flat: true },
];

/** Loose ends swing with the head, the further out the more. */
export const swinging =
  ({ pose }: Figure) =>
  ([x, y]: Vec, share: number): Vec => [x + pose.sway[0] * share, y + pose.sway[1] * share];
