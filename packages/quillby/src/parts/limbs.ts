/** Trunk, arms and feet. */
import type { Arm, Foot, Part } from '../figure';
import type { Layer } from '../paint';
import { bend, directionOn, ellipse, limb, line, loop, type Mapping } from '../shapes';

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

export function trunk(colours: SkinColours): Part {
  return ({ trunk, head }) => {
    const [, y] = trunk.centre;
    return {
      trunk: [
        {
          path: trunk.outline,
          fill: {
            from: [0, y - 30],
            to: [0, y + 33],
            stops: [
              [0, colours.shade],
              [0.5, colours.skin],
              [1, colours.shade],
            ],
          },
        },
        {
          path: bend(ellipse(0, 0, 23, 21), trunk.patch([0, -8])),
          fill: colours.belly,
          opacity: 0.75,
          flat: true,
        },
        chinShadow(head.outline, trunk.outline, colours.crease),
      ],
      // The chin stands out from the body, not from the quills beside it.
      chin: [
        {
          path: head.outline,
          line: { colour: colours.crease, width: 2.6 },
          within: bend(trunk.outline, ([x, v]) => [
            trunk.centre[0] + (x - trunk.centre[0]) * 1.1,
            trunk.centre[1] + (v - trunk.centre[1]) * 1.1,
          ]),
          flat: true,
        },
      ],
    };
  };
}

export const chinShadow = (head: Layer['path'], within: Layer['within'], colour: string): Layer => ({
  path: bend(head as never, ([x, y]) => [x, y + 5]),
  fill: colour,
  opacity: 0.35,
  flat: true,
  ...(within ? { within } : {}),
});

export function arms(colours: SkinColours): Part {
  return ({ arms }) => {
    const drawn = arms.map(arm => ({ slot: arm.slot, layers: armLayers(arm, colours) }));
    return bySlot(drawn);
  };
}

export function bySlot(drawn: readonly { slot: string; layers: readonly Layer[] }[]): ReturnType<Part> {
  const slots: Record<string, Layer[]> = {};
  for (const { slot, layers } of drawn) slots[slot] = [...(slots[slot] ?? []), ...layers];
  return slots;
}

function armLayers({ shoulder, elbow, paw, palm, slot }: Arm, colours: SkinColours): Layer[] {
  const [x, y] = paw;
  const size = 8 + palm * 2.6;
  const layers: Layer[] = [
    {
      path: [limb(shoulder, elbow, paw, [12, 13.5, 14, 15, 14]), ellipse(x, y, size, size * 0.95)],
      fill: colours.skin,
      line: { colour: colours.crease, width: 2.6 },
    },
  ];
  if (colours.discs && palm < 0.3) {
    const [dx, dy] = directionOn(shoulder, elbow, paw, 1);
    const fingers = [-1, 0, 1].map(spread => {
      const [cos, sin] = [Math.cos(spread) * 9, Math.sin(spread) * 9];
      return ellipse(x + dx * cos - dy * sin, y + dy * cos + dx * sin, 3.6, 3.6);
    });
    layers.push({ path: fingers, fill: colours.discs, line: { colour: colours.crease, width: 2 } });
  }
  // No crease where the arm grows out of the body.
  if (slot !== 'raisedArm')
    layers.push({ path: ellipse(shoulder[0], shoulder[1], 7.5, 7.5), fill: colours.skin, flat: true });
  if (palm < 0.3) return layers;
  const toes = [-5, 0, 5].map(dx => ellipse(x + dx, y - 4.2 + Math.abs(dx) * 0.35, 1.9, 2.2));
  return [...layers, { path: [ellipse(x, y + 2.6, 4.4, 3.6), ...toes], fill: colours.pad, flat: true }];
}

export function feet(colours: SkinColours): Part {
  return ({ feet }) =>
    bySlot(
      feet.flatMap(foot =>
        foot.soles > 0.5
          ? [{ slot: 'soles', layers: sole(foot, colours) }]
          : [
              { slot: 'farLeg', layers: [leg(foot, colours)] },
              { slot: foot.slot, layers: standing(foot, colours) },
            ],
      ),
    );
}

const around = ({ ankle }: Foot, degrees: number): Mapping => {
  const angle = (degrees * Math.PI) / 180;
  return ([u, v]) => [
    ankle[0] + u * Math.cos(angle) - v * Math.sin(angle),
    ankle[1] + u * Math.sin(angle) + v * Math.cos(angle),
  ];
};

const leg = (foot: Foot, colours: SkinColours): Layer => {
  const [x, y] = around(foot, 0)([0, -7]);
  return {
    path: limb(foot.hip, [(foot.hip[0] + x) / 2, (foot.hip[1] + y) / 2], [x, y], [18, 17, 16, 15]),
    fill: colours.shade,
    line: { colour: colours.crease, width: 2.4 },
  };
};

/** Seen from the front the foot is round; turned aside, it grows towards its toes. */
function standing(foot: Foot, colours: SkinColours): Layer[] {
  const turned = Math.sin((foot.yaw * Math.PI) / 180);
  const aside = Math.abs(turned);
  const way = aside > 0.2 ? Math.sign(turned) : foot.side;
  const tilt = around(foot, -foot.toes * way);
  const on: Mapping = ([x, y]) => tilt([x * way, y]);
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
  const creases = [-4, 4].map(dx =>
    line([
      [dx + aside * 9, -1],
      [dx * 0.9 + aside * 9, -4.6],
    ]),
  );
  const upper: Layer = {
    path: bend(shape, on),
    fill: colours.foot,
    line: { colour: colours.crease, width: 2.4 },
  };
  if (colours.discs) {
    const toes = [-10, 0, 10].map(dx =>
      bend(ellipse(dx + aside * 9, -4.4 + Math.abs(dx) * 0.06, 5, 4.4), on),
    );
    return [upper, { path: toes, fill: colours.discs, line: { colour: colours.crease, width: 2 } }];
  }
  return [
    upper,
    ...creases.map(crease => ({
      path: bend(crease, on),
      line: { colour: colours.crease, width: 1.6 },
      flat: true,
    })),
  ];
}

/** A seated pet shows its soles. */
function sole(foot: Foot, colours: SkinColours): Layer[] {
  const on = around(foot, foot.toes);
  const beans = [-7, 0, 7].map(dx => ellipse(dx, -21.5 + Math.abs(dx) * 0.45, 2.8, 3.1));
  return [
    {
      path: bend(ellipse(0, -13.5, 13.5, 14), on),
      fill: colours.foot,
      line: { colour: colours.crease, width: 2.6 },
    },
    { path: [ellipse(0, -10, 6.4, 5.4), ...beans].map(pad => bend(pad, on)), fill: colours.pad, flat: true },
  ];
}
