import type { Part } from '../figure';
import { bothSides, type Cloth, onHat, shirt } from '../parts/clothes';
import { bend, ellipse, line, loop, type Vec } from '../shapes';
import { edge, ink, type Outfit } from './shared';

const fleece: Cloth = { fill: '#6db0f2', shade: '#4a8bd8', edge: '#285591' };
const white = '#fdfcff';

const hoodie = shirt({
  cloth: fleece,
  hem: -38,
  sleeves: 0.76,
  trim: '#4a8bd8',
  details: ({ trunk }, cloth) => [
    {
      path: bend(
        loop([
          [-13, -4],
          [0, -5],
          [13, -4],
          [17, 8],
          [0, 9],
          [-17, 8],
        ]),
        trunk.patch([0, -20], 1.05),
      ),
      fill: '#5a9ce4',
      line: { colour: fleece.edge, width: 2 },
      within: cloth,
      flat: true,
    },
  ],
});

/** The hood lies around the neck, its cords hang down. */
const hood: Part = ({ trunk }) => {
  const collar = [-70, -40, 0, 40, 70].map(right => trunk.on([right, 40 - Math.abs(right) * 0.04], 1.12));
  return {
    neck: [
      { path: line(collar), line: { colour: fleece.edge, width: 15 }, flat: true },
      { path: line(collar), line: { colour: fleece.fill, width: 12.6 }, flat: true },
      ...bothSides(side => {
        const cord = line([trunk.on([side * 15, 30], 1.1), trunk.on([side * 17, 8], 1.12)]);
        return { path: cord, line: { colour: white, width: 3 }, flat: true };
      }),
    ],
  };
};

const headphones: Part = ({ head }) => {
  const on = onHat(head);
  const arc: Vec[] = [-88, -66, -44, -22, 0, 22, 44, 66, 88].map(degrees => {
    const angle = (degrees * Math.PI) / 180;
    return on(Math.sin(angle) * 1.08, Math.cos(angle) * 1.2 + 0.05);
  });
  return {
    hat: [
      { path: line(arc), line: { colour: ink, width: 9.6 } },
      { path: line(arc), line: { colour: white, width: 5 }, flat: true },
      ...bothSides(side => {
        const place = head.at([side * 86, 2], 1.08);
        if (place[2] < -20) return [];
        const plate = head.plate([side * 86, 2], 1.08);
        return [
          { path: bend(ellipse(0, 0, 9.5, 15), plate), fill: fleece.fill, line: edge },
          { path: bend(ellipse(side * 1.5, 0, 5, 9), plate), fill: white, flat: true },
        ];
      }).flat(),
    ],
  };
};

export const outfit: Outfit = { takesOff: ['leaf', 'ears'], parts: [hoodie, hood, headphones] };
