/** Things that a pet holds. */
import type { Part } from '../figure';
import { ellipse, line, loop, type Vec } from '../shapes';

/** A small portable computer, seen from behind its lid. */
export function workbench(): Part {
  return ({ trunk }) => {
    const [x, y] = [trunk.centre[0], 199];
    const lid: Vec[] = [
      [-28, -32],
      [0, -32.6],
      [28, -32],
      [31, -29],
      [32.4, -4],
      [0, -3.4],
      [-32.4, -4],
      [-31, -29],
    ];
    return {
      front: [
        {
          path: loop(lid.map(([u, v]) => [x + u, y + v])),
          fill: '#dfe3ee',
          line: { colour: '#382149', width: 3 },
        },
        {
          path: loop(
            [
              [-36, -5],
              [36, -5],
              [37, -1.6],
              [34, 0],
              [-34, 0],
              [-37, -1.6],
            ].map(([u, v]) => [x + u!, y + v!]),
          ),
          fill: '#b9bfd2',
          line: { colour: '#382149', width: 3 },
        },
        { path: ellipse(x, y - 18, 5, 5), fill: '#8cc96a', flat: true },
      ],
    };
  };
}

/** A magnifying glass in the right paw. */
export function lens(): Part {
  return ({ arms }) => {
    const [x, y] = arms[1]!.paw;
    return {
      front: [
        {
          path: line([
            [x, y + 6],
            [x - 6, y - 10],
          ]),
          line: { colour: '#382149', width: 6 },
        },
        {
          path: ellipse(x - 13, y - 26, 18, 18),
          line: { colour: '#382149', width: 6 },
          fill: '#d9f1ff',
          opacity: 0.5,
        },
      ],
    };
  };
}
