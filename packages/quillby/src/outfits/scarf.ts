/** A scarf in the colours of a company. It suits every species. */
import type { Part } from '../figure';
import { swinging } from '../parts/clothes';
import { between, line, loop, type Vec } from '../shapes';

const wool = { fill: '#ff8a65', stripe: '#fff1dc', edge: '#a83f2c' };

export const scarf: Part = figure => {
  const { trunk } = figure;
  // Lies at 33 degrees up in front and dips to 31.52 at 74 degrees aside, since 74 * 0.02 is 1.48.
  const collar = line(
    [-74, -40, 0, 40, 74].map(right => trunk.on([right, 33 - Math.abs(right) * 0.02], 1.1)),
  );
  const from = trunk.on([24, 30], 1.12);
  // Only the lower end swings while `from` stays at the collar, so a sway of [10, 0] shifts the
  // tail's tip by 7 and tilts the whole tail.
  const to = swinging(figure)(trunk.on([30, -22], 1.16), 0.7);
  // A level cut through the tail, `half` to either side of its middle.
  const across = (share: number, half: number): [Vec, Vec] => {
    const [x, y] = between(from, to, share);
    return [
      [x - half, y],
      [x + half, y],
    ];
  };
  const [left, right] = across(0, 6.5);
  const [lowerLeft, lowerRight] = across(1, 8.5);
  return {
    neck: [
      {
        path: loop([left, right, lowerRight, lowerLeft]),
        fill: wool.fill,
        line: { colour: wool.edge, width: 2.4 },
      },
      { path: line(across(0.78, 7.6)), line: { colour: wool.stripe, width: 4 }, flat: true },
      { path: collar, line: { colour: wool.edge, width: 15.5 }, flat: true },
      { path: collar, line: { colour: wool.fill, width: 12 }, flat: true },
    ],
  };
};
