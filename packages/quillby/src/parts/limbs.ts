/** Trunk, arms and feet. */
import type { Arm, Figure, Foot, Part } from '../figure';

import type { Layer } from '../paint';
import { bend, ellipse, limb, line, loop, mix, type Vec } from '../shapes';

export type SkinColours = {
  skin: string;
  shade: string;
  belly: string;
  crease: string;
  foot: string;
  pad: string;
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

function armLayers({ shoulder, elbow, paw, palm }: Arm, colours: SkinColours): Layer[] {
  const [x, y] = paw;
  const layers: Layer[] = [
    {
      path: [
        limb(shoulder, elbow, paw, [12, 13, 13, 13, 12]),
        ellipse(x, y, 8 + palm * 1.5, 7.6 + palm * 1.5),
      ],
      fill: colours.skin,
      line: { colour: colours.crease, width: 2.6 },
    },
  ];
  if (palm > 0.3)
    layers.push(
      { path: ellipse(x, y + 2, 3.6, 3), fill: colours.pad, flat: true },
      ...[-4, 0, 4].map(dx => ({
        path: ellipse(x + dx, y - 3.2 + Math.abs(dx) * 0.3, 1.5, 1.7),
        fill: colours.pad,
        flat: true,
      })),
    );
  return layers;
}

export function feet(colours: SkinColours): Part {
  return figure =>
    bySlot(figure.feet.map(foot => ({ slot: foot.slot, layers: footLayers(figure, foot, colours) })));
}

function footLayers(_: Figure, { ankle, toes, yaw, hip, slot }: Foot, colours: SkinColours): Layer[] {
  const aside = Math.sin((yaw * Math.PI) / 180);
  const angle = (-toes * Math.sign(aside || 1) * Math.PI) / 180;
  const turn = ([u, v]: Vec): Vec => [
    ankle[0] + u * Math.cos(angle) - v * Math.sin(angle),
    ankle[1] + u * Math.sin(angle) + v * Math.cos(angle),
  ];
  const half = mix(14, 13, Math.abs(aside));
  const reach = aside * 5;
  const shape = loop([
    [-half + reach * 0.4, -6],
    [-half * 0.7 + reach * 0.2, -12.5],
    [0, -14.5],
    [half * 0.7 + reach, -12.5],
    [half + reach, -6],
    [half * 0.65 + reach, -0.6],
    [0, 0],
    [-half * 0.65 + reach * 0.4, -0.6],
  ]);
  const leg = limb(hip, [(hip[0] + ankle[0]) / 2, (hip[1] + ankle[1]) / 2], turn([0, -7]), [17, 16, 15, 15]);
  return [
    {
      path: slot === 'nearLeg' ? [leg, bend(shape, turn)] : bend(shape, turn),
      fill: colours.foot,
      line: { colour: colours.crease, width: 2.4 },
    },
    ...[-4, 4].map(dx => ({
      path: bend(
        line([
          [dx + reach * 1.6, -1],
          [dx * 0.9 + reach * 1.6, -4.6],
        ]),
        turn,
      ),
      line: { colour: colours.crease, width: 1.6 },
      flat: true,
    })),
  ];
}
