/** Eyes, brows, cheeks, nose and mouth, laid on the head so that they turn with it. */
import type { Figure, Part } from '../figure';
import type { Layer } from '../paint';
import { bend, ellipse, line, loop, type Mapping, mix, type Path, type Vec } from '../shapes';
import { type Spot, towards } from '../solid';

export type FaceColours = {
  skin: string;
  shade: string;
  ink: string;
  iris: string;
  pupil: string;
  blush: string;
  brow: string;
  nose: string;
  tongue: string;
};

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

export type Eyes = { right: number; up: number; rx: number; ry: number };

export function eyes(colours: FaceColours, form: Eyes): Part {
  return figure => ({ face: ([-1, 1] as const).flatMap(side => eye(figure, colours, form, side)) });
}

function eye(
  { head, pose }: Figure,
  colours: FaceColours,
  { right, up, rx, ry }: Eyes,
  side: -1 | 1,
): Layer[] {
  // A turned head keeps both eyes towards the viewer a little: a true turn would hide the far one too early.
  const slide = -head.turn.yaw * 0.14;
  const on = head.patch([side * right + slide, up]);
  const cheek = head.patch([side * (right + 15) + slide, up - 22]);
  const lid = pose.lids[side < 0 ? 0 : 1];
  const edge = lidEdges(rx, ry, lid, pose.squint);
  const layers: Layer[] = [
    {
      path: bend(ellipse(0, 0, 9.5, 6), cheek),
      fill: colours.blush,
      opacity: +pose.blush.toFixed(2),
      within: head.outline,
      flat: true,
    },
    brow(head.patch([side * (right - 1) + slide, up + 22]), colours, side, pose.browLift, pose.worry),
  ];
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
  const size = pose.pupils;
  const [gx, gy] = on([x * 0.7, y * 0.7]);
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
    inside(bend(ellipse(x, y, rx * 0.97 * size, ry * 0.97 * size), on), colours.pupil),
    inside(bend(ellipse(x, y + ry * 0.5 * size, rx * 0.7 * size, ry * 0.4 * size), on), colours.iris),
    inside(ellipse(gx - rx * 0.28, gy - ry * 0.37, rx * 0.37, ry * 0.34), '#fff'),
    inside(ellipse(gx + rx * 0.35, gy + ry * 0.33, rx * 0.17, ry * 0.155), '#fff', 0.95),
    { path: bend(line(edge.upper), on), line: { colour: colours.ink, width: 2.6 }, flat: true },
  ];
}

/** The edges of the open eye from its left to its right corner, or nothing when it is as good as closed. */
function lidEdges(rx: number, ry: number, lid: number, squint: number) {
  const closed = ry * 0.35;
  const top = mix(closed, -ry, lid);
  const bottom = mix(mix(closed, ry, Math.min(1, lid * 2)), -ry * 0.3, squint);
  if (bottom - top < ry * (squint > 0.5 ? 0.75 : 0.35)) return undefined;
  const steps = [0, 1, 2, 3, 4, 5, 6, 7, 8].map(step => (step / 8) * Math.PI);
  const at = (height: number): Vec[] => steps.map(angle => [-Math.cos(angle) * rx, Math.sin(angle) * height]);
  return { upper: at(top), lower: at(bottom) };
}

function brow(on: Mapping, colours: FaceColours, side: number, lift: number, worry: number): Layer {
  const slope = worry * 3.2;
  const inner: Vec = [-side * 5.2, 1 - lift - slope];
  const outer: Vec = [side * 5.6, 1.4 - lift + slope * 0.8];
  const top: Vec = [0, -1.6 - lift - Math.abs(slope) * 0.1];
  const arc: Path = {
    from: inner,
    curves: [[[-side * 2.6, top[1]], [side * 2.6, top[1]], outer]],
    closed: false,
  };
  return { path: bend(arc, on), line: { colour: colours.brow, width: 2.8 }, flat: true };
}

/** A short snout with the nose on its tip. */
export function snout(colours: FaceColours, up: number): Part {
  return ({ head, pose }) => {
    const nose = head.patch([0, up], 1.14);
    const [x, y] = head.at([0, up - 5], 1.12);
    const button = loop([
      [-6, -2.2],
      [0, -4.4],
      [6, -2.2],
      [3.8, 2.8],
      [0, 4.2],
      [-3.8, 2.8],
    ]);
    const lips = head.patch([0, up - 10], 1.07);
    return {
      face: [
        { path: ellipse(x, y, 15, 10.5), fill: '#fffaf3', opacity: 0.8, flat: true },
        ...mouth(lips, colours, pose.smile, pose.mouth),
        { path: bend(button, nose), fill: colours.nose, flat: true },
        { path: bend(ellipse(-1.8, -1.7, 2, 1.1), nose), fill: '#fff', opacity: 0.7, flat: true },
      ],
    };
  };
}

function mouth(on: Mapping, colours: FaceColours, smile: number, open: number): Layer[] {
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
    return [{ path: bend(lips, on), line: { colour: colours.ink, width: 2.2 }, flat: true }];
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
