/** Eyes, brows, cheeks, nose and mouth, laid on the head so that they turn with it. */
import type { FaceColours } from '../colours';
import type { Figure, Part, Side } from '../figure';
import { fade, type Layer } from '../paint';
import { bend, ellipse, line, loop, type Mapping, mix, type Path, points, trace, type Vec } from '../shapes';
import { flat, type Solid, type Spot, solid, towards } from '../solid';

const white = '#fffdf8';
const throat = '#7a2746';

/** The pale mask: how far it reaches from the middle of the face, clockwise from the forehead to the chin. */
export function mask(
  colours: FaceColours,
  reach: readonly (readonly [clockwise: number, away: number])[],
): Part {
  // Only half the mask is given. Its mirror image leaves out the first point, which belongs to
  // both halves, and runs backwards, so that the loop goes down one side and up the other without
  // crossing itself.
  const half = reach.map(([clockwise, away]) => towards(clockwise, away));
  const mirrored = half.slice(1).map(([right, up]): Spot => [-right, up]);
  const spots = [...half, ...mirrored.reverse()];
  return ({ head }) => {
    const [, y] = head.centre;
    const path = loop(spots.map(spot => head.on(spot, 1.012)));
    // The skin colour stays pure for the first 0.4 of the way, down to y + 14, and then runs into
    // the shade.
    const fill = fade([0, y - 10], [0, y + 50], [0.4, colours.skin], [1, colours.shade]);
    return { face: [{ path, fill, within: head.outline }] };
  };
}

/**
 * One form serves `eyeballs`, `eyes` and `glasses`, so passing the same one keeps them aligned.
 * `right` and `up` are degrees on the head, `rx` and `ry` half the width and height of the eye.
 */
export type Eyes = {
  right: number;
  up: number;
  rx: number;
  ry: number;
  /** Eyes that stand on the head have balls of this radius; others lie in it. */
  ball?: number;
  /** How far above the middle of the eye the brow sits. */
  brow?: number | 'none';
};

/**
 * Left ball first, then right, an order `eyes` counts on. The balls take the head's turn, so the
 * eyes on them face where the head does.
 */
export function eyeballs({ head }: Figure, { right, up, ball = 0 }: Eyes): Solid[] {
  return [-1, 1].map(side => solid(flat(head.at([side * right, up])), [ball, ball, ball], head.turn));
}

export function eyes(colours: FaceColours, form: Eyes): Part {
  return figure => {
    // The balls themselves are drawn by `bareHead`; here they only give the surface. Eyes that lie
    // in the face shift against the turn: with `right` at 30 and a yaw of 20, the right one sits
    // at 27.2.
    const [left, right] = form.ball
      ? eyeballs(figure, form).map(ball => ball.patch([0, 0], 1.02))
      : [-1, 1].map(side => inFace(figure.head, side * form.right, form.up));
    return { face: [...eye(figure, colours, form, -1, left!), ...eye(figure, colours, form, 1, right!)] };
  };
}

/** A turned head keeps its features towards the viewer a little: a true turn would hide the far eye too early. */
const inFace = (head: Solid, right: number, up: number, lift = 1): Mapping =>
  head.patch([right - head.turn.yaw * 0.14, up], lift);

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
  const { rx, ry, brow: above = ry + 8.5 } = form;
  const brows = above === 'none' ? [] : [brow(on, colours, side, above + pose.browLift, pose.worry)];
  const edges = lidEdges(rx, ry, pose.lids[side < 0 ? 0 : 1], pose.squint, pose.worry * side);
  if (!edges) {
    // Positive is down: a closed lid sags by 0.3 of `ry`, while a strong squint arches the line
    // upwards by 0.42, as in a laugh.
    const depth = pose.squint > 0.5 ? -ry * 0.42 : ry * 0.3;
    const lashes = [
      [-0.9, 0],
      [-0.5, 0.75],
      [0, 1],
      [0.5, 0.75],
      [0.9, 0],
    ].map(([x, y]): Vec => [x! * rx, y! * depth]);
    return [
      ...brows,
      { path: bend(line(lashes), on), line: { colour: colours.lashes ?? colours.ink, width: 3 }, flat: true },
    ];
  }
  // The upper edge from left to right, then the lower one back; the lower one drops its ends
  // because both edges share their corners.
  const open = bend(loop([...edges.upper, ...edges.lower.slice(1, -1).reverse()]), on);
  // A full look aside shifts the pupil by 0.42 of `rx`. With `pupils` at 1 it also shrinks from
  // 1.12 to 1 times the eye, which bares the white behind it.
  const [x, y] = [pose.look[0] * rx * 0.42, pose.look[1] * ry * 0.4];
  // At rest nothing white shows; it appears where the eye looks away from.
  const size = pose.pupils * (1.12 - 0.12 * Math.min(1, Math.hypot(...pose.look)));
  // Only the middle of the glints goes through `on`. Their offsets are added in the drawing
  // itself, so the big one stays at the upper left even when the head rolls.
  const [glintX, glintY] = on([x * 0.95, y * 0.95]);
  const inside = (path: Path, fill: string): Layer => ({ path, fill, within: open, flat: true });
  return [
    ...brows,
    { path: open, fill: white, line: { colour: colours.ink, width: 2.4 }, flat: true },
    inside(bend(ellipse(x, y, rx * size, ry * size), on), colours.pupil),
    inside(bend(ellipse(x, y + ry * 0.5 * size, rx * 0.7 * size, ry * 0.4 * size), on), colours.iris),
    ...(colours.slit
      ? [inside(bend(ellipse(x, y, rx * 0.66 * size, ry * 0.8 * size), on), colours.slit)]
      : []),
    inside(ellipse(glintX - rx * 0.28, glintY - ry * 0.37, rx * 0.37, ry * 0.34), '#fff'),
    inside(ellipse(glintX + rx * 0.35, glintY + ry * 0.33, rx * 0.17, ry * 0.155), white),
    { path: bend(line(edges.upper), on), line: { colour: colours.ink, width: 2.6 }, flat: true },
  ];
}

/** The edges of the open eye from its left to its right corner, or nothing when it is as good as closed. */
function lidEdges(rx: number, ry: number, lid: number, squint: number, slant: number) {
  // The height where the lids meet, a little below the middle. With an `ry` of 10 and no squint, a
  // `lid` of 1 spans -10 to 10; a `lid` of 0.1 spans 2.15 to 4.8, which is less than the 3.5
  // required and counts as closed.
  const closed = ry * 0.35;
  const top = mix(closed, -ry, lid);
  // The lower lid is fully down from a `lid` of 0.5 on. A squint pushes it up: at 1 it leaves a
  // wide eye 7 of its 20, below the 7.5 that a strong squint needs to stay open.
  const bottom = mix(mix(closed, ry, Math.min(1, lid * 2)), -ry * 0.3, squint);
  if (bottom - top < ry * (squint > 0.5 ? 0.75 : 0.35)) return undefined;
  const edge = (height: number, drop: number): Vec[] =>
    Array.from({ length: 9 }, (_, step) => {
      // The sine pins both ends to the corners; a positive `drop` lifts the left half of the edge
      // and lowers the right.
      const angle = (step / 8) * Math.PI;
      return [-Math.cos(angle) * rx, Math.sin(angle) * (height - Math.cos(angle) * drop)];
    });
  // Worried lids hang towards the outside, determined ones towards the nose.
  return { upper: edge(top, slant * (1.15 - lid) * ry), lower: edge(bottom, 0) };
}

/** An arc over the eye, `above` its middle. */
function brow(on: Mapping, colours: FaceColours, side: Side, above: number, worry: number): Layer {
  // A worry of 1 raises the end at the nose by 3.2 and lowers the outer end by 2.56; a negative
  // worry does the reverse.
  const slope = worry * 3.2;
  const top = -1.6 - above - Math.abs(slope) * 0.1;
  const arc = trace(
    `M${-side * 6.2} ${1 - above - slope} ` +
      `C${-side * 3.6} ${top} ${side * 1.6} ${top} ${side * 4.6} ${1.4 - above + slope * 0.8}`,
  );
  return { path: bend(arc, on), line: { colour: colours.brow, width: 2.8 }, flat: true };
}

/** A short snout with the nose on its tip. */
export function snout(colours: FaceColours, up: number): Part {
  const button = loop(points('-6 -2.2, 0 -4.4, 6 -2.2, 3.8 2.8, 0 4.2, -3.8 2.8'));
  return ({ head, pose }) => {
    const nose = head.patch([0, up + pose.sniff * 2.2], 1.2);
    // The mouth lies 10 degrees below the nose and leaves out the sniff, so that only the nose
    // twitches.
    const lips = head.patch([0, up - 10], 1.16);
    // From the side the snout stands out of the head; from the front it melts into the face.
    const [x, y] = head.at([0, up - 4], 1.2);
    return {
      face: [
        { path: ellipse(x, y, 13.5, 11.5), fill: colours.skin },
        { path: ellipse(x, y + 0.5, 13, 9.5), fill: '#fffaf3', opacity: 0.85, flat: true },
        ...(pose.mouth < 0.12
          ? closedLips(lips, colours, pose.smile, pose.tongue)
          : openLips(lips, colours, pose.smile, pose.mouth)),
        { path: bend(button, nose), fill: colours.nose, flat: true },
        { path: bend(ellipse(-1.8, -1.7, 2, 1.1), nose), fill: '#fff', opacity: 0.7, flat: true },
      ],
    };
  };
}

function closedLips(on: Mapping, colours: FaceColours, smile: number, tongue: number): Layer[] {
  // A smile of 1 lifts the corners to -1.6 and pulls the lips down towards 4.6. A negative smile
  // takes a single arch with fixed corners instead.
  const [corner, sag] = [-1.2 * smile - 0.4, 1.6 + smile * 3];
  const lips = trace(
    smile < 0
      ? `M-5.4 2.4 C-3 ${smile - 1.2} 3 ${smile - 1.2} 5.4 2.4`
      : `M-6.6 ${corner} C-5.61 ${sag} -1.2 ${sag + 0.4} 0 -0.6 C1.2 ${sag + 0.4} 5.61 ${sag} 6.6 ${corner}`,
  );
  const lipLine = { path: bend(lips, on), line: { colour: colours.ink, width: 2.2 }, flat: true };
  if (tongue < 0.2) return [lipLine];
  const depth = 2 + tongue * 6;
  const tip = trace(`M0.6 1.6 C0.6 ${depth} 6.4 ${depth} 6.2 1.4 C4 3 2 2.6 0.6 1.6 Z`);
  const line = { colour: colours.ink, width: 2.6 };
  return [{ path: bend(tip, on), fill: colours.tongue, line, flat: true }, lipLine];
}

function openLips(on: Mapping, colours: FaceColours, smile: number, open: number): Layer[] {
  // `snout` calls this from an opening of 0.12 on; at 1 the mouth reaches 8.6 to either side and
  // is 12 deep.
  const [width, depth, corner] = [6.6 + open * 2, 3 + open * 9, -1.2 * smile - 0.4];
  const hole = bend(
    trace(
      `M${-width} ${corner} C${-width * 0.6} 1.4 -1.4 1.4 0 -0.2 C1.4 1.4 ${width * 0.6} 1.4 ${width} ${corner} ` +
        `C${width * 0.95} ${depth * 0.75} ${width * 0.5} ${depth} 0 ${depth} ` +
        `C${-width * 0.5} ${depth} ${-width * 0.95} ${depth * 0.75} ${-width} ${corner} Z`,
    ),
    on,
  );
  const tongue = bend(ellipse(0, depth * 0.95, width * 0.62, depth * 0.42), on);
  return [
    { path: hole, fill: throat, line: { colour: colours.ink, width: 2.8 }, flat: true },
    { path: tongue, fill: colours.tongue, within: hole, flat: true },
  ];
}

/** A wide mouth without lips, for faces without a snout. */
export function wideMouth(colours: FaceColours, up: number, width: number): Part {
  return ({ head, pose }) => {
    const { smile, mouth, tongue } = pose;
    const on = inFace(head, 0, up, 1.01);
    // The corners rise with the smile, by at most 5 for a smile of 1, and by less in a narrow
    // mouth: 3.6 for a width of 10.
    const corner = -smile * Math.min(5, width * 0.36);
    const sag = smile > 0 ? 2 + smile * 2 : smile * 5;
    const [far, near, low] = [width * 0.75, width * 0.35, sag + 1.5];
    const lips = trace(
      `M${-width} ${corner} C${-far} ${sag} ${-near} ${low} 0 ${low} C${near} ${low} ${far} ${sag} ${width} ${corner}`,
    );
    const lipLine = { path: bend(lips, on), line: { colour: colours.ink, width: 2.4 }, flat: true };
    // A closed mouth can still put out its tongue, through a gap of 0.3 of the width instead of
    // 0.82.
    const isOpen = mouth >= 0.12;
    if (!isOpen && tongue < 0.2) return { face: [lipLine] };
    const depth = sag + 2 + Math.max(mouth * 11, tongue * 5);
    const reach = width * (isOpen ? 0.82 : 0.3);
    const hole = bend(
      trace(
        `M${-reach} ${sag} C${-reach * 0.4} ${low} ${reach * 0.4} ${low} ${reach} ${sag} ` +
          `C${reach * 0.9} ${depth} ${reach * 0.45} ${depth + 1} 0 ${depth + 1} ` +
          `C${-reach * 0.45} ${depth + 1} ${-reach * 0.9} ${depth} ${-reach} ${sag} Z`,
      ),
      on,
    );
    const tip = bend(ellipse(0, depth, reach * 0.7, isOpen ? 5.5 : depth), on);
    return {
      face: [
        { path: hole, fill: throat, line: { colour: colours.ink, width: 2.6 }, flat: true },
        { path: tip, fill: colours.tongue, within: hole, flat: true },
        lipLine,
      ],
    };
  };
}

/**
 * Laid on without the shift of `inFace`, so the nostrils follow the turn of the head fully.
 */
export function nostrils(colours: FaceColours, right: number, up: number): Part {
  return ({ head }) => ({
    face: [-1, 1].map(side => ({
      path: bend(ellipse(0, 0, 1.6, 1.1), head.patch([side * right, up])),
      fill: colours.nose,
      flat: true,
    })),
  });
}

/** Round spectacles. */
export function glasses({ right, up, rx, ry }: Eyes, colour: string): Part {
  return ({ head }) => {
    const [left, far] = [-1, 1].map(side => inFace(head, side * right, up, 1.05));
    const ring = ellipse(0, 0, rx + 4, ry + 3);
    // Runs from the inner edge of one ring to that of the other; its middle point stands further
    // out from the head, so the wire arches over the nose.
    const bridge = line([left!([rx + 4, -2]), inFace(head, 0, up + 4, 1.1)([0, 0]), far!([-rx - 4, -2])]);
    const wire = { line: { colour, width: 2.6 }, flat: true };
    return {
      face: [left!, far!].map(on => ({ path: bend(ring, on), ...wire })).concat({ path: bridge, ...wire }),
    };
  };
}
