/** Ears, and the leaf that gives Quillby away. */
import type { Part } from '../figure';
import { bend, ellipse, line, type Path, type Vec } from '../shapes';
import type { Spot } from '../solid';

export function roundEars(
  colours: { outside: string; inside: string; edge: string },
  spot: Spot,
  radius: number,
): Part {
  return ({ head, pose }) => ({
    face: ([-1, 1] as const).flatMap(side => {
      const twitch = pose.ears[side < 0 ? 0 : 1] + pose.perk * 4;
      const place: Spot = [side * (spot[0] - twitch * 0.5), spot[1] + twitch];
      if (head.at(place)[2] < -6) return [];
      const on = head.plate(place, 1.02);
      return [
        {
          path: bend(ellipse(0, 0, radius, radius), on),
          fill: colours.outside,
          line: { colour: colours.edge, width: 2.4 },
        },
        { path: bend(ellipse(0, 1.6, radius * 0.6, radius * 0.62), on), fill: colours.inside, flat: true },
      ];
    }),
  });
}

/** A leaf that got caught in the quills. */
export function leaf(spot: Spot, edge: string): Part {
  return ({ head, pose }) => {
    const [x, y] = head.at(spot, 1.3);
    // It wilts and perks up with its owner.
    const wilted = Math.max(0, -pose.perk);
    const angle =
      ((28 + head.turn.roll + pose.sway[0] * 2 + pose.flutter - pose.perk * 14 + wilted * 62) * Math.PI) /
      180;
    const on = ([u, v]: Vec): Vec => [
      x + u * Math.cos(angle) - v * Math.sin(angle),
      y + u * Math.sin(angle) + v * Math.cos(angle),
    ];
    const blade: Path = {
      from: [0, 4],
      curves: [
        [
          [-11, -4],
          [-9, -16],
          [1, -22],
        ],
        [
          [11, -15],
          [10, -3],
          [0, 4],
        ],
      ],
      closed: true,
    };
    return {
      hat: [
        {
          path: bend(blade, on),
          fill: {
            from: on([-6, -10]),
            to: on([8, -8]),
            stops: [
              [0, '#b7e27c'],
              [1, '#6fbf5f'],
            ],
          },
          line: { colour: edge, width: 2.6 },
        },
        {
          path: bend(
            line([
              [0, 5],
              [0.5, -6],
              [1, -15],
            ]),
            on,
          ),
          line: { colour: '#4f9a4c', width: 1.8 },
          flat: true,
        },
      ],
    };
  };
}
