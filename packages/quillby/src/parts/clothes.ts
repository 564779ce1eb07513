/** Building blocks of outfits: what covers the trunk, what covers the arms, and what sits on the head. */
import type { Arm, Figure, Part, Slot } from '../figure';
import type { Layer, Paint } from '../paint';
import { between, ellipse, limb, loop, onCurve, type Path, type Vec } from '../shapes';
import type { Solid, Space } from '../solid';
import { chinShadow } from './limbs';

/** What covers the trunk down to a hem, in degrees above its middle. */
export function wrap(trunk: Solid, hem: number, lift = 1.05): Path {
  const seen = (right: number, up: number): Vec => trunk.on([right - trunk.turn.yaw, up], lift);
  const across = [-90, -60, -30, 0, 30, 60, 90].map(right => seen(right, hem));
  const right = [20, 45, 70].filter(up => up > hem + 8).map(up => seen(90, up));
  const left = [70, 45, 20].filter(up => up > hem + 8).map(up => seen(-90, up));
  return loop([...across, ...right, seen(0, 90), ...left]);
}

/** The upper part of an arm, a little wider than the arm itself. */
export function sleeve({ shoulder, elbow, paw }: Arm, length: number, width: number): Path {
  const cuff = onCurve(shoulder, elbow, paw, length);
  return limb(shoulder, between(shoulder, elbow, length), cuff, [width, width, width + 0.6, width + 1]);
}

/** A ring around the head, `height` up from its middle in radii. */
export function band(head: Solid, height: number, radius: number, tilt = 0): Path {
  const points = Array.from({ length: 16 }, (_, step): Space => {
    const angle = (step / 16) * 2 * Math.PI;
    return [Math.cos(angle) * radius, -height + Math.sin(angle) * tilt, Math.sin(angle) * radius];
  });
  return loop(points.map(point => head.place(point) as unknown as Vec));
}

export function shirt(
  { fill, edge, hem, sleeves }: { fill: string; edge: string; hem: number; sleeves: number },
  details: (figure: Figure, cloth: Path) => Layer[] = () => [],
): Part {
  return figure => {
    const cloth = wrap(figure.trunk, hem);
    const slots: Partial<Record<Slot, Layer[]>> = {
      shirt: [
        { path: cloth, fill, line: { colour: edge, width: 2.4 } },
        ...details(figure, cloth),
        chinShadow(figure.head.outline, cloth, edge),
      ],
    };
    for (const arm of figure.arms)
      slots[arm.slot] = [
        ...(slots[arm.slot] ?? []),
        { path: sleeve(arm, sleeves, 17), fill, line: { colour: edge, width: 2.4 } },
      ];
    return slots;
  };
}

export const dot = ([x, y]: Vec, radius: number, fill: Paint): Layer => ({
  path: ellipse(x, y, radius, radius),
  fill,
  flat: true,
});
