/** Things that a pet works with. */
import type { Part } from '../figure';
import { ground, underLens } from '../figure';
import type { Layer } from '../paint';
import { between, ellipse, line, type Path, type Vec } from '../shapes';

const polygon = (points: readonly Vec[], round = 3): Path => {
  const corner = (index: number): Vec => points[(index + points.length) % points.length]!;
  const towards = (from: Vec, to: Vec): Vec => {
    const length = Math.hypot(to[0] - from[0], to[1] - from[1]) || 1;
    return between(from, to, Math.min(0.5, round / length));
  };
  const curves = points.flatMap((point, index) => {
    const [before, after] = [towards(point, corner(index - 1)), towards(point, corner(index + 1))];
    const last = towards(corner(index - 1), point);
    return [
      [between(last, before, 0.33), between(last, before, 0.67), before],
      [between(before, point, 0.6), between(after, point, 0.6), after],
    ] as const;
  });
  return { from: towards(corner(-1), corner(0)), curves, closed: true };
};

/** A small portable computer, seen from behind its lid. */
export const laptop: Part = ({ trunk, species }) => {
  const x = trunk.centre[0];
  const ink = species.face.ink;
  const at = (points: readonly Vec[]): Vec[] => points.map(([u, v]) => [x + u, ground + v]);
  const edge = { colour: ink, width: 2.6 };
  const lid = at([
    [-33, -29],
    [33, -29],
    [37, -5],
    [-37, -5],
  ]);
  const leaf: Path = {
    from: [x - 1, ground - 11],
    curves: [
      [
        [x - 8, ground - 14],
        [x - 6, ground - 21],
        [x + 2, ground - 24],
      ],
      [
        [x + 7, ground - 19],
        [x + 6, ground - 12],
        [x - 1, ground - 11],
      ],
    ],
    closed: true,
  };
  return {
    front: [
      {
        path: polygon(lid, 6),
        fill: {
          from: [x - 30, ground - 30],
          to: [x + 30, ground - 4],
          stops: [
            [0, '#f3f4fb'],
            [1, '#c5cae0'],
          ],
        },
        line: edge,
      },
      { path: leaf, fill: '#8ccb6b', flat: true },
      {
        path: polygon(
          at([
            [-41, -6],
            [41, -6],
            [43, 0],
            [-43, 0],
          ]),
          3,
        ),
        fill: '#a9b0cc',
        line: edge,
      },
    ],
  };
};

/** A magnifying glass in the right paw, and the eye behind it. */
export const lens: Part = ({ arms, pose, species }) => {
  const colours = species.face;
  const [px, py] = arms[1]!.paw;
  const [x, y] = [px - underLens[0], py - underLens[1]];
  const glass = ellipse(x, y, 18, 18);
  const [lookX, lookY] = [x + pose.look[0] * 4.5, y + 1 + pose.look[1] * 4.5];
  const inside = (path: Path, fill: string): Layer => ({ path, fill, within: glass, flat: true });
  const handle = line([
    [px + 4, py + 5],
    [x + 10.5, y + 14.5],
  ]);
  return {
    held: [
      { path: handle, line: { colour: colours.ink, width: 9.5 } },
      { path: handle, line: { colour: '#c98a4b', width: 5 }, flat: true },
      { path: glass, fill: colours.skin, line: { colour: colours.ink, width: 9.5 } },
      inside(ellipse(x, y + 1, 14.5, 16), '#fffdf8'),
      inside(ellipse(lookX, lookY, 13, 14.5), colours.pupil),
      inside(ellipse(lookX, lookY + 7.5, 9, 5.6), colours.iris),
      inside(ellipse(lookX - 4.5, lookY - 5.5, 5, 5.2), '#fff'),
      inside(ellipse(lookX + 4.8, lookY + 5, 2.2, 2.2), '#fff'),
      {
        path: line([
          [x - 12, y + 6],
          [x - 14, y - 2],
          [x - 9, y - 11],
        ]),
        line: { colour: '#fff', width: 2.6 },
        opacity: 0.8,
        flat: true,
      },
      { path: glass, line: { colour: colours.ink, width: 6.2 }, flat: true },
      { path: glass, line: { colour: '#f2c14e', width: 3 }, flat: true },
    ],
  };
};
