/*
 * Dresses the figure in a hoodie with a pocket, a hood lying around the neck, and headphones. The
 * three parts share the fleece colours and take their shapes from the turned head or trunk. The
 * headphones first settle which side is out of sight, then stack the layers of both sides
 * together.
 */
import type { Part, Side } from '../figure';
import { bothSides, type Cloth, print, shirt } from '../parts/clothes';
import { bend, ellipse, line, loop, type Path, points, radians } from '../shapes';
import { flat, type Solid } from '../solid';
import { edge, ink, type Outfit } from './shared';

const fleece: Cloth = { fill: '#6db0f2', shade: '#4a8bd8', edge: '#285591' };
const white = '#fdfcff';

const pocket = loop(points('-13 -4, 0 -5, 13 -4, 17 8, 0 9, -17 8'));

const hoodie = shirt({
  cloth: fleece,
  hem: -38,
  sleeves: 0.76,
  trim: fleece.shade,
  details: figure => [print(figure, pocket, [0, -20], '#5a9ce4', { colour: fleece.edge, width: 2 })],
});

/** The hood lies around the neck, its cords hang down. */
const hood: Part = ({ trunk }) => {
  const collar = line(
    [-70, -40, 0, 40, 70].map(right => trunk.on([right, 40 - Math.abs(right) * 0.04], 1.12)),
  );
  const cord = (side: Side): Path => line([trunk.on([side * 15, 30], 1.1), trunk.on([side * 17, 8], 1.12)]);
  return {
    neck: [
      { path: collar, line: { colour: fleece.edge, width: 15 }, flat: true },
      { path: collar, line: { colour: fleece.fill, width: 12.6 }, flat: true },
      ...bothSides(side => ({ path: cord(side), line: { colour: white, width: 3 }, flat: true })),
    ],
  };
};

const headphones: Part = ({ head }) => {
  const sides = bothSides(side => {
    // A depth below -14 means that this side has turned away from the viewer: it loses its cup,
    // and its band stops at 54 degrees instead of 88.
    const isHidden = head.at([side * 86, 2], 1.08)[2] < -14;
    const cup = head.plate([side * 86, 2], 1.08);
    return {
      band: halfBand(head, side, isHidden),
      cup: isHidden
        ? []
        : [
            { path: bend(ellipse(0, 0, 9.5, 15), cup), fill: fleece.fill, line: edge },
            { path: bend(ellipse(side * 1.5, 0, 5, 9), cup), fill: white, flat: true },
          ],
    };
  });
  // Both dark bands come before both white ones: the halves overlap at the crown, where each
  // starts 6 degrees past the middle, and a later dark one would cut through the white. The cups
  // come last to cover the ends of the band.
  return {
    hat: [
      ...sides.map(({ band }) => ({ path: band, line: { colour: ink, width: 9.6 } })),
      ...sides.map(({ band }) => ({ path: band, line: { colour: white, width: 5 }, flat: true })),
      ...sides.flatMap(({ cup }) => cup),
    ],
  };
};

/** One side of the band, from the crown to the ear, or to where it vanishes among the quills. */
const halfBand = (head: Solid, side: Side, isHidden: boolean): Path =>
  line(
    (isHidden ? [-6, 14, 34, 54] : [-6, 20, 44, 66, 88]).map(degrees => {
      // At 0 degrees the band is 1.25 head radii above the middle; at 88 degrees it is 1.08 aside
      // and about 0.09 above.
      const angle = radians(degrees);
      return flat(head.place([side * Math.sin(angle) * 1.08, -Math.cos(angle) * 1.2 - 0.05, 0]));
    }),
  );

export const outfit: Outfit = { takesOff: ['leaf', 'ears'], parts: [hoodie, hood, headphones] };
