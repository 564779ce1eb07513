/*
 * Draws flannel pajamas strewn with stars and a nightcap whose long end swings. Both are exported
 * on their own besides the finished outfit, because Muffin wears them too, with other things taken
 * off. They must therefore take what differs between wearers from the figure they are given.
 */
import type { Part } from '../figure';
import { fade } from '../paint';
import {
  bothSides,
  type Cloth,
  frontRing,
  onHat,
  print,
  roll,
  shirt,
  sided,
  swinging,
} from '../parts/clothes';
import { bend, ellipse, line, loop, type Path, pinned, points, polygon, type Vec } from '../shapes';
import { type Outfit, underHat } from './shared';

const flannel: Cloth = { fill: '#b3bbf5', shade: '#8f97e0', edge: '#5457a6' };
const moonlight = '#fff3b8';
const cream = '#fff8ec';

/**
 * Ten corners, alternately at the full radius and at half of it, make five points. The first lies
 * at -90 degrees: for a radius of 4.2 that is (0, -4.2), followed by one at a distance of 2.1.
 */
const star = (radius: number): Path => {
  const corners = Array.from({ length: 10 }, (_, index): Vec => {
    const angle = (index / 10) * 2 * Math.PI - Math.PI / 2;
    const reach = index % 2 ? radius * 0.5 : radius;
    return [Math.cos(angle) * reach, Math.sin(angle) * reach];
  });
  return polygon(corners);
};

const lapel = loop(points('0 -6, 14 -5, 11 4, 3 2'));

export const pajamas = shirt({
  cloth: flannel,
  hem: -38,
  sleeves: 0.72,
  trim: cream,
  details: figure => [
    ...points('0 4, -24 -20, 24 -20, 64 -6, -64 -6').map(spot => print(figure, star(4.2), spot, moonlight)),
    ...bothSides(side =>
      print(figure, sided(side, lapel), [0, 38], cream, { colour: flannel.edge, width: 2 }),
    ),
  ],
});

/** Its long end hangs beside the head and swings. */
export const nightcap: Part = figure => {
  const on = onHat(figure.head);
  // Read from the wearer instead of a constant, so that the outline suits whichever species has
  // the cap on.
  const { ink } = figure.species.face;
  const edge = { colour: ink, width: 2.6 };
  const swing = swinging(figure);
  const base = frontRing(figure.head, 0.74, 0.74);
  // Kept in a variable because the ball hangs from the same point, 2 units further down; worked
  // out separately, the two could drift apart.
  const tip = swing(on(1.16, 0.5), 1.6);
  const bag = loop([
    ...base,
    on(0.74, 0.95),
    swing(on(0.95, 0.78), 1),
    tip,
    swing(on(1.18, 0.95), 1.2),
    swing(on(0.85, 1.32), 0.6),
    on(0.3, 1.52),
    on(-0.3, 1.42),
    on(-0.66, 1.1),
  ]);
  // The roll follows the bag so that it covers the lower edge, and the ball comes last to hide the
  // tip.
  return {
    hat: [
      {
        path: bag,
        fill: fade(on(-0.5, 1.4), on(0.9, 0.8), [0, flannel.fill], [1, flannel.shade]),
        line: edge,
      },
      { path: bend(star(6), pinned(on(-0.1, 1.12), 0)), fill: moonlight, flat: true },
      ...roll(line(base), cream, ink, 10),
      { path: ellipse(tip[0], tip[1] + 2, 8, 8), fill: moonlight, line: edge },
    ],
  };
};

export const outfit: Outfit = { takesOff: underHat.takesOff, parts: [...underHat.parts, pajamas, nightcap] };
