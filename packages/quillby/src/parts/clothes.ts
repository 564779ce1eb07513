/** Building blocks of outfits: what covers the trunk, what covers the arms, and what sits on the head. */
import type { Arm, Figure, Part, Side, Slot } from '../figure';
import type { Layer, Paint } from '../paint';
import { between, directionOn, limb, line, loop, onCurve, type Path, type Vec } from '../shapes';
import type { Solid } from '../solid';
import { chinShadow } from './limbs';

export type Cloth = { fill: string; shade: string; edge: string };

/** What covers the trunk from the neck down to a hem, in degrees above its middle. */
export function wrap(trunk: Solid, hem: number, lift = 1.05): Path {
  const seen = (right: number, up: number): Vec => trunk.on([right - trunk.turn.yaw, up], lift);
  const across = [-90, -60, -30, 0, 30, 60, 90].map(right => seen(right, hem));
  const heights = [-20, 0, 20, 45, 70].filter(up => up > hem + 8);
  const right = heights.map(up => seen(90, up));
  const left = heights.map(up => seen(-90, up)).reverse();
  return loop([...across, ...right, seen(0, 90), ...left]);
}

/** A line around the trunk at a height, as far as it is seen. */
export function around(trunk: Solid, up: number, lift = 1.05): Path {
  const angles = [-90, -60, -30, 0, 30, 60, 90];
  return line(angles.map(right => trunk.on([right - trunk.turn.yaw, up], lift)));
}

/** The piece of an arm from one share of its length to another, widened by cloth. */
export function sleeve({ shoulder, elbow, paw }: Arm, from: number, to: number, width: number): Path {
  const knee = between(between(shoulder, elbow, from), between(elbow, paw, from), to);
  const [start, end] = [onCurve(shoulder, elbow, paw, from), onCurve(shoulder, elbow, paw, to)];
  return limb(start, knee, end, [width, width, width, width * 0.97]);
}

export type Shirt = {
  cloth: Cloth;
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
    const line = { colour: cloth.edge, width: 2.4 };
    const slots: Partial<Record<Slot, Layer[]>> = {
      shirt: [
        { path: shape, fill: downwards(y - 12, y + 32, cloth.fill, cloth.shade), line },
        ...(details?.(figure, shape) ?? []),
        ...(trim
          ? [
              {
                path: around(trunk, hem + 4),
                line: { colour: cloth.edge, width: 9 },
                within: shape,
                flat: true,
              },
            ]
          : []),
        ...(trim
          ? [{ path: around(trunk, hem + 3), line: { colour: trim, width: 7 }, within: shape, flat: true }]
          : []),
        chinShadow(head.outline, shape, cloth.edge),
      ],
    };
    for (const arm of arms) {
      const cuff = sleeve(arm, sleeves - 0.05, sleeves + 0.03, 16);
      slots[arm.slot] = [
        ...(slots[arm.slot] ?? []),
        { path: sleeve(arm, 0, sleeves, 15.5), fill: cloth.fill, line },
        ...(trim ? [{ path: cuff, fill: trim, line }] : []),
      ];
    }
    return slots;
  };
}

export const downwards = (from: number, to: number, light: string, dark: string): Paint => ({
  from: [0, from],
  to: [0, to],
  stops: [
    [0, light],
    [1, dark],
  ],
});

/**
 * Places on a hat, in radii of the head: across as the viewer sees it, above the middle of the head, and towards the
 * viewer. A hat is round, so it looks the same however far the head turns aside.
 */
export function onHat(head: Solid): (across: number, height: number, deep?: number) => Vec {
  const yaw = (head.turn.yaw * Math.PI) / 180;
  const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
  return (across, height, deep = 0) => {
    const [x, y] = head.place([across * cos - deep * sin, -height, across * sin + deep * cos]);
    return [x, y];
  };
}

/** The front half of a ring around the head, from left to right; it sags, as seen from slightly above. */
export function frontRing(head: Solid, height: number, radius: number, sag = 0.1): Vec[] {
  const at = onHat(head);
  return [-90, -60, -30, 0, 30, 60, 90].map(degrees => {
    const angle = (degrees * Math.PI) / 180;
    return at(Math.sin(angle) * radius, height - Math.cos(angle) * sag, Math.cos(angle) * radius);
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

/** A soft roll of fur or wool along a line. */
export const roll = (path: Path, colour: string, edge: string, width: number): Layer[] => [
  { path, line: { colour: edge, width: width + 2.4 } },
  { path, line: { colour, width }, flat: true },
];

/** The way in which a limb points at its end, in degrees. */
export function endAngle({ shoulder, elbow, paw }: Arm): number {
  const [x, y] = directionOn(shoulder, elbow, paw, 1);
  return (Math.atan2(y, x) * 180) / Math.PI;
}

export const bothSides = <T>(make: (side: Side) => T): T[] => [make(-1), make(1)];
