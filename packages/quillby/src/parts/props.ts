/** Things that a pet works with. */
import { ground, type Part, underLens } from '../figure';
import { fade, type Layer } from '../paint';
import { bend, ellipse, line, type Path, pinned, points, trace } from '../shapes';

/**
 * The shapes here are traced around an origin of their own and then pinned to the figure: the
 * laptop to the ground below the trunk, the lens to the right paw. Both are pinned at angle 0, so
 * they stay upright however the pet leans or rolls.
 */
const lid = trace(
  'M-37 -5 C-36 -11 -35 -17 -33.8 -24 C-33.2 -28 -31.5 -29 -27 -29 C-10 -29 10 -29 27 -29 ' +
    'C31.5 -29 33.2 -28 33.8 -24 C35 -17 36 -11 37 -5 C12 -5 -12 -5 -37 -5 Z',
);
const badge = trace('M-1 -11 C-8 -14 -6 -21 2 -24 C7 -19 6 -12 -1 -11 Z');
/**
 * Its top edge at -6 overlaps the lid's lower edge at -5, so the keyboard has to be drawn after
 * the lid to hide the joint.
 */
const keyboard = trace(
  'M-39 -6 C-13 -6 13 -6 39 -6 C41.5 -6 42 -5 42.5 -2.5 C43 -0.6 42 0 40 0 ' +
    'C13 0 -13 0 -40 0 C-42 0 -43 -0.6 -42.5 -2.5 C-42 -5 -41.5 -6 -39 -6 Z',
);

/** A small portable computer, seen from behind its lid. */
export const laptop: Part = ({ trunk, species }) => {
  // The laptop follows the trunk sideways but never leaves the ground.
  const on = pinned([trunk.centre[0], ground], 0);
  const edge = { colour: species.face.ink, width: 2.6 };
  return {
    front: [
      {
        path: bend(lid, on),
        fill: fade(on([-30, -30]), on([30, -4]), [0, '#f3f4fb'], [1, '#c5cae0']),
        line: edge,
      },
      { path: bend(badge, on), fill: '#8ccb6b', flat: true },
      { path: bend(keyboard, on), fill: '#a9b0cc', line: edge },
    ],
  };
};

const shine = line(points('-12 6, -14 -2, -9 -11'));

/** A magnifying glass in the right paw, and the eye behind it. */
export const lens: Part = ({ arms, pose, species }) => {
  const { ink, skin, pupil, iris, slit } = species.face;
  const [pawX, pawY] = arms[1]!.paw;
  // Subtracting `underLens` puts the middle of the glass where the paw ends up at exactly that
  // offset from it.
  const on = pinned([pawX - underLens[0], pawY - underLens[1]], 0);
  const disc = (x: number, y: number, rx: number, ry: number): Path => bend(ellipse(x, y, rx, ry), on);
  const glass = disc(0, 0, 18, 18);
  const handle = bend(line(points('10.5 14.5, 21 30')), on);
  // Looking fully down moves the pupil's centre to 5.5; with its half height of 14.5 it reaches
  // 20, past the glass radius of 18, which is why the eye is clipped.
  const [x, y] = [pose.look[0] * 4.5, 1 + pose.look[1] * 4.5];
  const inside = (path: Path, fill: string): Layer => ({ path, fill, within: glass, flat: true });
  // Order matters: the ring is stroked again after the eye, to cover the clipped edges. Wide ink
  // below a narrower colour leaves a dark rim, 2.25 on either side of the handle.
  return {
    held: [
      { path: handle, line: { colour: ink, width: 9.5 } },
      { path: handle, line: { colour: '#c98a4b', width: 5 }, flat: true },
      { path: glass, fill: skin, line: { colour: ink, width: 9.5 } },
      inside(disc(0, 1, 14.5, 16), '#fffdf8'),
      inside(disc(x, y, 13, 14.5), pupil),
      inside(disc(x, y + 7.5, 9, 5.6), iris),
      ...(slit ? [inside(disc(x, y, 8.6, 11.6), slit)] : []),
      inside(disc(x - 4.5, y - 5.5, 5, 5.2), '#fff'),
      inside(disc(x + 4.8, y + 5, 2.2, 2.2), '#fff'),
      { path: bend(shine, on), line: { colour: '#fff', width: 2.6 }, opacity: 0.8, flat: true },
      { path: glass, line: { colour: ink, width: 6.2 }, flat: true },
      { path: glass, line: { colour: '#f2c14e', width: 3 }, flat: true },
    ],
  };
};
