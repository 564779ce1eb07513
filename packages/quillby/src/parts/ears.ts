/** Ears, and the leaf that gives Quillby away. */
import type { Part } from '../figure';
import { fade } from '../paint';
import { bend, ellipse, line, pinned, points, trace, type Vec } from '../shapes';
import { flat, type Spot } from '../solid';

export type EarColours = { outside: string; inside: string; edge: string };

export function roundEars({ outside, inside, edge }: EarColours, spot: Spot, radius: number): Part {
  return ({ head, pose }) => ({
    face: [-1, 1].flatMap(side => {
      // With `spot` at [75, 24] and a twitch of 4 the right ear moves to [73, 28]: up by the
      // twitch and inwards by half of it.
      const twitch = pose.ears[side < 0 ? 0 : 1] + pose.perk * 4;
      const place: Spot = [side * (spot[0] - twitch * 0.5), spot[1] + twitch];
      // An ear that has turned this far away from the viewer is left out altogether.
      if (head.at(place)[2] < -6) return [];
      const on = head.plate(place, 1.02);
      const disc = (size: number, down: number) => bend(ellipse(0, down, radius * size, radius * size), on);
      return [
        { path: disc(1, 0), fill: outside, line: { colour: edge, width: 2.4 } },
        { path: disc(0.61, 1.6), fill: inside, flat: true },
      ];
    }),
  });
}

/**
 * Drawn at unit size with its root near the origin, so that `pointedEars` can scale it by width
 * and height and tilt it about the root.
 */
const pointed = trace(
  'M-0.5 0.14 C-0.5 -0.4 -0.26 -0.82 -0.08 -0.97 C-0.03 -1 0.03 -1 0.08 -0.97 C0.26 -0.82 0.5 -0.4 0.5 0.14 C0.2 0.3 -0.2 0.3 -0.5 0.14 Z',
);

/** Upright ears behind the head; they lie down when their owner is sad. */
export function pointedEars(
  { outside, inside, edge, tip }: EarColours & { tip: string },
  spot: Spot,
  [width, height]: Vec,
): Part {
  return ({ head, pose }) => ({
    back: [-1, 1].flatMap(side => {
      const { perk, ears, sway } = pose;
      const [x] = head.at([side * spot[0], spot[1]], 0.84);
      // A bowed head would hide them behind its top.
      const [, y] = head.at([side * spot[0], spot[1] - head.turn.pitch * 0.9], 0.84);
      // Degrees of lean away from the middle: 18 at rest, 10 at a perk of 1, 70 at a perk of -1,
      // less the ear's own twitch.
      const aside = 18 - (perk < 0 ? perk * 52 : perk * 8) - ears[side < 0 ? 0 : 1];
      const on = pinned([x, y], head.turn.roll + side * aside + sway[0]);
      const shape = (size: number, down = 0) =>
        bend(pointed, ([u, v]) => on([u * width * size, v * height * size + down]));
      // Also clips the coloured tip, whose ellipse is twice as wide as the ear and would spill
      // over its sides.
      const whole = shape(1);
      return [
        { path: whole, fill: outside, line: { colour: edge, width: 2.4 } },
        { path: bend(ellipse(0, -height, width, height * 0.4), on), fill: tip, within: whole, flat: true },
        { path: shape(0.62, -1), fill: inside, flat: true },
      ];
    }),
  });
}

const blade = trace('M0 4 C-11 -4 -9 -16 1 -22 C11 -15 10 -3 0 4 Z');
const vein = line(points('0 5, 0.5 -6, 1 -15'));

/** A leaf that got caught in the quills. It wilts and perks up with its owner. */
export function leaf(spot: Spot, edge: string): Part {
  return ({ head, pose }) => {
    const { perk, flutter, sway } = pose;
    // Taken off the resting tilt of 28 degrees: a perk of -1 gives 104, so the leaf hangs, and a
    // perk of 1 gives 14.
    const mood = perk < 0 ? perk * 76 : perk * 14;
    const on = pinned(flat(head.at(spot, 1.3)), 28 + head.turn.roll + sway[0] * 2 + flutter - mood);
    // The ends pass through `on` too, so the light stays on the same side of the leaf however it
    // tilts.
    const fill = fade(on([-6, -10]), on([8, -8]), [0, '#b7e27c'], [1, '#6fbf5f']);
    return {
      hat: [
        { path: bend(blade, on), fill, line: { colour: edge, width: 2.6 } },
        { path: bend(vein, on), line: { colour: '#4f9a4c', width: 1.8 }, flat: true },
      ],
    };
  };
}
