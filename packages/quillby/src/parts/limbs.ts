/** Trunk, arms and feet. */
import type { Arm, Foot, Part, Slot } from '../figure';
import { fade, type Layer } from '../paint';
import {
  bend,
  between,
  directionOn,
  ellipse,
  limb,
  line,
  loop,
  type Mapping,
  type Path,
  pinned,
  type Vec,
} from '../shapes';

/**
 * Each part here takes these colours and returns a function from the posed figure to layers by
 * slot. Arms and feet choose their slots from the pose, so `bySlot` gathers what they draw, while
 * the trunk names its slots directly.
 */
export type SkinColours = {
  skin: string;
  shade: string;
  belly: string;
  crease: string;
  foot: string;
  pad: string;
  /** Round discs at the ends of fingers and toes. */
  discs?: string;
};

export function trunk({ skin, shade, belly, crease }: SkinColours): Part {
  return ({ trunk, head, arms }) => {
    const [x, y] = trunk.centre;
    // The shade lies at both ends and the plain skin in the middle, which rounds the trunk from
    // top to bottom.
    const fill = fade([0, y - 30], [0, y + 33], [0, shade], [0.5, skin], [1, shade]);
    const bib = bend(ellipse(0, 0, 23, 21), trunk.patch([0, -8]));
    // The chin line may show within this area: the trunk enlarged by a tenth about its centre, so
    // a point 30 from the middle moves to 33, and the arms as plain limbs.
    const body = [
      bend(trunk.outline, ([u, v]) => [x + (u - x) * 1.1, y + (v - y) * 1.1]),
      ...arms.map(({ shoulder, elbow, paw }) => limb(shoulder, elbow, paw, [16, 16, 16])),
    ];
    return {
      trunk: [
        { path: trunk.outline, fill },
        { path: bib, fill: belly, opacity: 0.75, flat: true },
        chinShadow(head.outline, trunk.outline, crease),
      ],
      // The chin stands out from the body, not from the quills beside it.
      chin: [{ path: head.outline, line: { colour: crease, width: 2.6 }, within: body, flat: true }],
    };
  };
}

/** A patch of another colour on the belly. */
export const bib =
  (colour: string, [rx, ry]: Vec): Part =>
  ({ trunk }) => ({
    trunk: [
      {
        path: bend(ellipse(0, 0, rx, ry), trunk.patch([0, -6])),
        fill: colour,
        within: trunk.outline,
        flat: true,
      },
    ],
  });

/**
 * The head's outline, moved down by 5 and cut off at `within`. Once the head covers its own place,
 * a thin strip below the chin is left.
 */
export const chinShadow = (head: Path, within: Path, colour: string): Layer => ({
  path: bend(head, ([x, y]) => [x, y + 5]),
  fill: colour,
  opacity: 0.35,
  within,
  flat: true,
});

type Drawn = { slot: Slot; layers: readonly Layer[] };

export function bySlot(drawn: readonly Drawn[]): ReturnType<Part> {
  const slots: Partial<Record<Slot, Layer[]>> = {};
  // Both arms or both feet can share a slot, so layers are appended in the order given instead of
  // replacing the earlier ones. A slot that nobody draws in stays absent.
  for (const { slot, layers } of drawn) slots[slot] = [...(slots[slot] ?? []), ...layers];
  return slots;
}

export function arms(colours: SkinColours): Part {
  return ({ arms }) => bySlot(arms.map(arm => ({ slot: arm.slot, layers: armLayers(arm, colours) })));
}

function armLayers(arm: Arm, { skin, crease, discs, pad }: SkinColours): Layer[] {
  const { shoulder, elbow, paw, palm, slot } = arm;
  const [x, y] = paw;
  // The pads do not fade in: they appear as soon as `palm` passes 0.3, and the finger discs go at
  // the same moment. The paw itself grows steadily, from 8 to 10.6.
  const isPalm = palm > 0.3;
  const size = 8 + palm * 2.6;
  const sleeve = limb(shoulder, elbow, paw, [12, 13.5, 14, 15, 14]);
  const layers: Layer[] = [
    { path: [sleeve, ellipse(x, y, size, size * 0.95)], fill: skin, line: { colour: crease, width: 2.6 } },
  ];
  if (discs && !isPalm)
    layers.push({ path: fingers(arm, 9, 1, 3.6), fill: discs, line: { colour: crease, width: 2 } });
  // No crease where the arm grows out of the body.
  if (slot !== 'raisedArm') layers.push({ path: ellipse(...shoulder, 7.5, 7.5), fill: skin, flat: true });
  if (isPalm) {
    // The outer toes sit 1.75 lower than the middle one, which makes an arc above the pad.
    const toes = [-5, 0, 5].map(dx => ellipse(x + dx, y - 4.2 + Math.abs(dx) * 0.35, 1.9, 2.2));
    layers.push({ path: [ellipse(x, y + 2.6, 4.4, 3.6), ...toes], fill: pad, flat: true });
  }
  return layers;
}

/** Three round tips, fanned out at the end of an arm by `spread` radians. */
export function fingers(
  { shoulder, elbow, paw }: Arm,
  reach: number,
  spread: number,
  radius: number,
): Path[] {
  // The fan is turned to the direction in which the arm ends. For an arm pointing straight down,
  // (0, 1), with reach 9 and spread 1, the middle tip lies 9 below the paw and the outer ones
  // about 7.6 aside and 4.9 below.
  const [dx, dy] = directionOn(shoulder, elbow, paw, 1);
  return [-spread, 0, spread].map(angle => {
    const [cos, sin] = [Math.cos(angle) * reach, Math.sin(angle) * reach];
    return ellipse(paw[0] + dx * cos - dy * sin, paw[1] + dy * cos + dx * sin, radius, radius);
  });
}

export function feet(colours: SkinColours): Part {
  // The two views do not blend: above 0.5 a foot is a sole without a leg, otherwise a leg and a
  // standing foot in separate slots.
  return ({ feet }) =>
    bySlot(
      feet.flatMap((foot): Drawn[] =>
        foot.soles > 0.5
          ? [{ slot: 'soles', layers: sole(foot, colours) }]
          : [
              { slot: 'farLeg', layers: [leg(foot, colours)] },
              { slot: foot.slot, layers: standing(foot, colours) },
            ],
      ),
    );
}

function leg({ hip, ankle: [x, y] }: Foot, { shade, crease }: SkinColours): Layer {
  // The leg ends 7 above the ankle, half the height of a foot seen from the front, so the foot can
  // hide its end.
  const ankle: Vec = [x, y - 7];
  const path = limb(hip, between(hip, ankle, 0.5), ankle, [18, 17, 16, 15]);
  return { path, fill: shade, line: { colour: crease, width: 2.4 } };
}

/** Seen from the front the foot is round; turned aside, it grows towards its toes. */
function standing({ ankle, yaw, side, toes }: Foot, { foot, crease, discs }: SkinColours): Layer[] {
  const turned = Math.sin((yaw * Math.PI) / 180);
  const aside = Math.abs(turned);
  // Up to about 11.5 degrees of yaw a foot is mirrored according to its own side; beyond that both
  // point where the body turns.
  const way = aside > 0.2 ? Math.sign(turned) : side;
  // `on` mirrors first and tilts afterwards, so the angle needs `way` as well. Without it, the
  // same `toes` would lift one foot's toes and lower those of its mirrored twin.
  const tilt = pinned(ankle, -toes * way);
  const on: Mapping = ([x, y]) => tilt([x * way, y]);
  // The origin is the ankle on the sole line, with negative y upwards. Points at the heel stay
  // fixed while `aside` pushes the toe end out from 13 to as much as 19.
  const shape = loop([
    [-13, -5.5],
    [-9.5, -11.5],
    [aside * 2.4, -14 + aside * 1.5],
    [9.5 + aside * 4.2, -11.5 + aside * 2],
    [13 + aside * 6, -5.5],
    [9 + aside * 6, -0.5],
    [0, 0],
    [-9, -0.5],
  ]);
  const upper: Layer = { path: bend(shape, on), fill: foot, line: { colour: crease, width: 2.4 } };
  if (discs) {
    const tips = [-10, 0, 10].map(dx => ellipse(dx + aside * 9, -4.4 + Math.abs(dx) * 0.06, 5, 4.4));
    return [upper, { path: tips.map(tip => bend(tip, on)), fill: discs, line: { colour: crease, width: 2 } }];
  }
  // Feet without discs get two short creases between the toes, moved along with the toe end by the
  // same `aside * 9` as the discs.
  const creases = [-4, 4].map(dx => {
    const [from, to]: Vec[] = [
      [dx + aside * 9, -1],
      [dx * 0.9 + aside * 9, -4.6],
    ];
    return { path: bend(line([from!, to!]), on), line: { colour: crease, width: 1.6 }, flat: true };
  });
  return [upper, ...creases];
}

/** A seated pet shows its soles. */
function sole({ ankle, toes }: Foot, { foot, crease, pad }: SkinColours): Layer[] {
  // Nothing is mirrored here, so the feet need opposite signs to fan out evenly, as with -14 and
  // 14 in the `waiting` scene.
  const on = pinned(ankle, toes);
  const beans = [-7, 0, 7].map(dx => ellipse(dx, -21.5 + Math.abs(dx) * 0.45, 2.8, 3.1));
  const pads = [ellipse(0, -10, 6.4, 5.4), ...beans].map(one => bend(one, on));
  return [
    { path: bend(ellipse(0, -13.5, 13.5, 14), on), fill: foot, line: { colour: crease, width: 2.6 } },
    { path: pads, fill: pad, flat: true },
  ];
}
