/*
 * Derives a second species from quillby by reusing its build, contour and face. Only the head
 * radii and the two line widths are replaced, while the list of parts is its own and much shorter,
 * with no trunk, arms or feet in it.
 */
import type { Species } from '../figure';
import { leaf } from '../parts/ears';
import { eyes, mask, snout } from '../parts/face';
import { quills } from '../parts/quills';
import { coat, quillby } from './quillby';

/**
 * These objects belong to quillby as well, so badge spreads build and contour into new ones and
 * never writes to them.
 */
const { build, contour, face } = quillby;

/** Quillby's head for pictures of a few pixels: fewer and larger shapes, thick lines, no small ones. */
export const badge: Species = {
  build: { ...build, head: { ...build.head, radii: [50, 48, 50] } },
  contour: { ...contour, width: 4.5, rimWidth: 3 },
  face,
  parts: {
    quills: quills({
      colours: { ...coat.colours, middle: '#8c5aac', tip: '#ffa98a' },
      head: [
        { count: 9, away: 100, span: 116, length: 47, width: 44, outwards: 0.7 },
        { count: 3, away: 62, span: 42, length: 34, width: 44, outwards: 0.9 },
      ],
    }),
    mask: mask(face, [
      [0, 16],
      [18, 36],
      [36, 50],
      [55, 60],
      [78, 68],
      [100, 78],
      [122, 92],
      [137, 104],
      [151, 112],
      [165, 118],
      [177, 120],
    ]),
    eyes: eyes(face, { right: 28, up: -9, rx: 13, ry: 16.5, brow: 'none' }),
    snout: snout(face, -28),
    leaf: leaf([34, 66], face.ink),
  },
};
