/** Eyes, brows, cheeks, nose and mouth, laid on the head so that they turn with it. */
import type { FaceColours } from '../colours';
import type { Figure, Part, Side } from '../figure';
import type { Layer } from '../paint';
import { bend, ellipse, line, loop, type Mapping, mix, type Path, type Vec } from '../shapes';
import { type Solid, type Spot, solid, towards } from '../solid';

/** The pale mask: how far it reaches from the middle of the face, clockwise from the forehead to the chin. */
export function mask(
  colours: FaceColours,
  reach: readonly (readonly [clockwise: number, away: number])[],
): Part {
  return ({ head }) => {
    const half = reach.map(([clockwise, away]) => towards(clockwise, away));
    const spots = [
      ...half,
      ...half
        .slice(1)
        .reverse()
        .map(([right, up]): Spot => [-right, up]),
    ];
    const [, y] = head.centre;
    return {
      face: [
        {
          path: loop(spots.map(spot => head.on(spot, 1.012))),
          within: head.outline,
          fill: {
            from: [0, y - 10],
            to: [0, y + 50],
            stops: [
              [0.4, colours.skin],
              [1, colours.shade],
            ],
          },
        },
      ],
    };
  };
}

/** `brow` is how far above the eye it sits. `ball`: eyes stand on the head, on balls of this radius, instead of lying in it. */
export type Eyes = {
  right: number;
  up: number;
  rx: number;
  ry: number;
  ball?: number;
  brow?: number | 'none';
};

export function eyeballs({ head }: Figure, { right, up, ball = 0 }: Eyes): Solid[] {
  return [-1, 1].map(side => {
    const [x, y] = head.at([side * right, up], 1);
    return solid([x, y], [ball, ball, ball], head.turn);
  });
}

export function eyes(colours: FaceColours, form: Eyes): Part {
  return figure => {
    const [left, right] = form.ball
      ? eyeballs(figure, form).map(ball => ball.patch([0, 0], 1.02))
      : [-1, 1].map(side => inFace(figure.head, side * form.right, form.up));
    return { face: [...eye(figure, colours, form, -1, left!), ...eye(figure, colours, form, 1, right!)] };
  };
}

/** A turned head keeps its features towards the viewer a little: a true turn would hide the far eye too early. */
const inFace = (head: Solid, right: number, up: number): Mapping =>
  head.patch([right - head.turn.yaw * 0.14, up]);

export function cheeks(colours: FaceColours, right: number, up: number): Part {
  return ({ head, pose }) => ({
    face: [-1, 1].map(side => ({
      path: bend(ellipse(0, 0, 9.5, 6), inFace(head, side * right, up)),
      fill: colours.blush,
      opacity: +pose.blush.toFixed(2),
      within: head.outline,
      flat: true,
    })),
  });
}

function eye({ pose }: Figure, colours: FaceColours, form: Eyes, side: Side, on: Mapping): Layer[] {
  const { rx, ry } = form;
  const lid = pose.lids[side < 0 ? 0 : 1];
  const edge = lidEdges(rx, ry, lid, pose.squint, pose.worry * side);
  const { brow: above = ry + 8.5 } = form;
  const layers = above === 'none' ? [] : [brow(on, colours, side, above + pose.browLift, pose.worry)];
  if (!edge) {
    const depth = pose.squint > 0.5 ? -ry * 0.42 : ry * 0.3;
    const closed = line([
      [-rx * 0.9, 0],
      [-rx * 0.5, depth * 0.75],
      [0, depth],
      [rx * 0.5, depth * 0.75],
      [rx * 0.9, 0],
    ]);
    return [...layers, { path: bend(closed, on), line: { colour: colours.ink, width: 3 }, flat: true }];
  }
  const open = bend(loop([...edge.upper, ...edge.lower.slice(1, -1).reverse()]), on);
  const [x, y] = [pose.look[0] * rx * 0.42, pose.look[1] * ry * 0.4];
  // At rest nothing white shows; it appears where the eye looks away from.
  const size = pose.pupils * (1.12 - 0.12 * Math.min(1, Math.hypot(...pose.look)));
  const [gx, gy] = on([x * 0.95, y * 0.95]);
  const inside = (path: Path, fill: string, opacity?: number): Layer => ({
    path,
    fill,
    within: open,
    flat: true,
    ...(opacity === undefined ? {} : { opacity }),
  });
  return [
    ...layers,
    { path: open, fill: '#fffdf8', line: { colour: colours.ink, width: 2.4 }, flat: true },
    inside(bend(ellipse(x, y, rx * size, ry * size), on), colours.pupil),
    inside(bend(ellipse(x, y + ry * 0.5 * size, rx * 0.7 * size, ry * 0.4 * size), on), colours.iris),
    inside(ellipse(gx - rx * 0.28, gy - ry * 0.37, rx * 0.37, ry * 0.34), '#fff'),
    inside(ellipse(gx + rx * 0.35, gy + ry * 0.33, rx * 0.17, ry * 0.155), '#fff', 0.95),
    { path: bend(line(edge.upper), on), line: { colour: colours.ink, width: 2.6 }, flat: true },
  ];
}

/** The edges of the open eye from its left to its right corner, or nothing when it is as good as closed. */
function lidEdges(rx: number, ry: number, lid: number, squint: number, slant: number) {
  const closed = ry * 0.35;
  const top = mix(closed, -ry, lid);
  const bottom = mix(mix(closed, ry, Math.min(1, lid * 2)), -ry * 0.3, squint);
  if (bottom - top < ry * (squint > 0.5 ? 0.75 : 0.35)) return undefined;
  const steps = [0, 1, 2, 3, 4, 5, 6, 7, 8].map(step => (step / 8) * Math.PI);
  const at = (height: number, drop: number): Vec[] =>
    steps.map(angle => [-Math.cos(angle) * rx, Math.sin(angle) * (height - Math.cos(angle) * drop)]);
  // Worried lids hang towards the outside, determined ones towards the nose.
  return { upper: at(top, slant * (1.15 - lid) * ry), lower: at(bottom, 0) };
}

/** An arc over the eye, `above` its middle. */
function brow(on: Mapping, colours: FaceColours, side: Side, above: number, worry: number): Layer {
  const slope = worry * 3.2;
  const inner: Vec = [-side * 6.2, 1 - above - slope];
  const outer: Vec = [side * 4.6, 1.4 - above + slope * 0.8];
  const top = -1.6 - above - Math.abs(slope) * 0.1;
  const arc: Path = { from: inner, curves: [[[-side * 3.6, top], [side * 1.6, top], outer]], closed: false };
  return { path: bend(arc, on), line: { colour: colours.brow, width: 2.8 }, flat: true };
}

/** A short snout with the nose on its tip. */
export function snout(colours: FaceColours, up: number): Part {
  return ({ head, pose }) => {
    const nose = head.patch([0, up], 1.2);
    // From the side the snout stands out of the head; from the front it melts into the face.
    const [x, y] = head.at([0, up - 4], 1.2);
    const button = loop([
      [-6, -2.2],
      [0, -4.4],
      [6, -2.2],
      [3.8, 2.8],
      [0, 4.2],
      [-3.8, 2.8],
    ]);
    const lips = head.patch([0, up - 10], 1.16);
    return {
      face: [
        { path: ellipse(x, y, 13.5, 11.5), fill: colours.skin },
        { path: ellipse(x, y + 0.5, 13, 9.5), fill: '#fffaf3', opacity: 0.85, flat: true },
        ...mouth(lips, colours, pose.smile, pose.mouth, pose.tongue),
        { path: bend(button, nose), fill: colours.nose, flat: true },
        { path: bend(ellipse(-1.8, -1.7, 2, 1.1), nose), fill: '#fff', opacity: 0.7, flat: true },
      ],
    };
  };
}

function mouth(on: Mapping, colours: FaceColours, smile: number, open: number, tongue: number): Layer[] {
  const width = 6.6 + open * 2;
  const corner = -1.2 * smile - 0.4;
  if (open < 0.12) {
    const sag = smile >= 0 ? 1.6 + smile * 3 : 0;
    const lips: Path =
      smile >= 0
        ? {
            from: [-width, corner],
            curves: [
              [
                [-width * 0.85, sag],
                [-1.2, sag + 0.4],
                [0, -0.6],
              ],
              [
                [1.2, sag + 0.4],
                [width * 0.85, sag],
                [width, corner],
              ],
            ],
            closed: false,
          }
        : {
            from: [-5.4, 2.4],
            curves: [
              [
                [-3, -1.2 + smile],
                [3, -1.2 + smile],
                [5.4, 2.4],
              ],
            ],
            closed: false,
          };
    const tip: Path = {
      from: [0.6, 1.6],
      curves: [
        [
          [0.6, 2 + tongue * 6],
          [6.4, 2 + tongue * 6],
          [6.2, 1.4],
        ],
        [
          [4, 3],
          [2, 2.6],
          [0.6, 1.6],
        ],
      ],
      closed: true,
    };
    return [
      ...(tongue > 0.2
        ? [
            {
              path: bend(tip, on),
              fill: colours.tongue,
              line: { colour: colours.ink, width: 2.6 },
              flat: true,
            },
          ]
        : []),
      { path: bend(lips, on), line: { colour: colours.ink, width: 2.2 }, flat: true },
    ];
  }
  const depth = 3 + open * 9;
  const hole: Path = {
    from: [-width, corner],
    curves: [
      [
        [-width * 0.6, 1.4],
        [-1.4, 1.4],
        [0, -0.2],
      ],
      [
        [1.4, 1.4],
        [width * 0.6, 1.4],
        [width, corner],
      ],
      [
        [width * 0.95, depth * 0.75],
        [width * 0.5, depth],
        [0, depth],
      ],
      [
        [-width * 0.5, depth],
        [-width * 0.95, depth * 0.75],
        [-width, corner],
      ],
    ],
    closed: true,
  };
  const shape = bend(hole, on);
  return [
    { path: shape, fill: '#7a2746', line: { colour: colours.ink, width: 2.8 }, flat: true },
    {
      path: bend(ellipse(0, depth * 0.95, width * 0.62, depth * 0.42), on),
      fill: colours.tongue,
      within: shape,
      flat: true,
    },
  ];
}

/** A wide mouth without lips, for faces without a snout. */
export function wideMouth(colours: FaceColours, up: number, width: number): Part {
  return ({ head, pose }) => {
    const on = head.patch([0, up], 1.01);
    const corner = -pose.smile * 5;
    const sag = pose.smile > 0 ? 2 + pose.smile * 2 : pose.smile * 5;
    const lips: Path = {
      from: [-width, corner],
      curves: [
        [
          [-width * 0.75, sag],
          [-width * 0.35, sag + 1.5],
          [0, sag + 1.5],
        ],
        [
          [width * 0.35, sag + 1.5],
          [width * 0.75, sag],
          [width, corner],
        ],
      ],
      closed: false,
    };
    const lipLine = { path: bend(lips, on), line: { colour: colours.ink, width: 2.4 }, flat: true };
    if (pose.mouth < 0.12 && pose.tongue < 0.2) return { face: [lipLine] };
    const depth = sag + 2 + Math.max(pose.mouth * 11, pose.tongue * 5);
    const reach = width * (pose.mouth < 0.12 ? 0.3 : 0.82);
    const hole: Path = {
      from: [-reach, sag],
      curves: [
        [
          [-reach * 0.4, sag + 1.5],
          [reach * 0.4, sag + 1.5],
          [reach, sag],
        ],
        [
          [reach * 0.9, depth],
          [reach * 0.45, depth + 1],
          [0, depth + 1],
        ],
        [
          [-reach * 0.45, depth + 1],
          [-reach * 0.9, depth],
          [-reach, sag],
        ],
      ],
      closed: true,
    };
    const shape = bend(hole, on);
    return {
      face: [
        { path: shape, fill: '#7a2746', line: { colour: colours.ink, width: 2.6 }, flat: true },
        {
          path: bend(ellipse(0, depth, reach * 0.7, pose.mouth < 0.12 ? depth : 5.5), on),
          fill: colours.tongue,
          within: shape,
          flat: true,
        },
        lipLine,
      ],
    };
  };
}

export function nostrils(colours: FaceColours, right: number, up: number): Part {
  return ({ head }) => ({
    face: [-1, 1].map(side => ({
      path: bend(ellipse(0, 0, 1.6, 1.1), head.patch([side * right, up])),
      fill: colours.nose,
      flat: true,
    })),
  });
}
