/*
 * Draws a robot with a box for a head, a screen for a face and a single wheel in place of feet.
 * `box` and `onFront` describe the same rounded solid, one as slices and the other as a mapping
 * for its front, so the screen and the lights on it follow the head as it turns. The antenna shows
 * the mood by its bend and its lamp. The wheel blends between a front and a side view, and its
 * radius also goes to `roll`, which supplies the scenes.
 */
import type { FaceColours } from '../colours';
import type { Part, Species } from '../figure';
import { roll } from '../gaits';
import { fade, type Layer, shaded } from '../paint';
import { arms, type SkinColours } from '../parts/limbs';
import {
  bend,
  ellipse,
  line,
  loop,
  type Mapping,
  mix,
  type Path,
  pinned,
  points,
  radians,
  trace,
  type Vec,
} from '../shapes';
import { flat, type Solid } from '../solid';

const metal = { light: '#f2796b', dark: '#c94b4f', edge: '#6e2233', pale: '#fff3ea', grey: '#8d93ad' };
/**
 * Eyes, mouth, chest lamp and the antenna's lamp in a good mood share this colour, which makes
 * them look lit from one source.
 */
const light = '#8ff5e0';
const glass = '#27304d';

const face: FaceColours = {
  skin: glass,
  shade: glass,
  ink: '#2b2038',
  iris: light,
  pupil: glass,
  blush: '#ff7d88',
  brow: light,
  nose: light,
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: metal.pale,
  shade: '#e3d3cf',
  belly: metal.pale,
  crease: metal.edge,
  foot: metal.grey,
  pad: metal.pale,
};

/**
 * The exponent of a superellipsoid: 2 would give a plain ellipsoid, and larger values make the
 * sides flatter and the corners tighter. `box` and `onFront` must use the same value, or the
 * screen would leave the surface.
 */
const rounded = 3.6;

/** A box with round corners, as a stack of slices from its back to its front. */
function box(body: Solid): Path[] {
  // The stack stops at 0.92 because a slice at 1 would shrink to a point. At 0.92 the slice still
  // has about 0.69 of its full size, and at 0 it has all of it.
  return [-0.92, -0.7, -0.4, 0, 0.4, 0.7, 0.92].map(depth => {
    const size = (1 - Math.abs(depth) ** rounded) ** (1 / rounded);
    const rim = Array.from({ length: 24 }, (_, step): Vec => {
      const angle = (step / 24) * 2 * Math.PI;
      const [x, y] = [Math.cos(angle), Math.sin(angle)];
      // Stretches each direction until it meets the rounded square. At 45 degrees and depth 0 the
      // point lands near 0.82, 0.82, where a circle would reach only 0.71.
      const reach = size / (Math.abs(x) ** rounded + Math.abs(y) ** rounded) ** (1 / rounded);
      return flat(body.place([x * reach, y * reach, depth]));
    });
    return loop(rim);
  });
}

/** The front of the box, from (-1, -1) to (1, 1). */
const onFront =
  (body: Solid): Mapping =>
  ([x, y]) => {
    // What x and y leave over becomes depth: the centre gets 1 and the rim 0. The lower bound of 0
    // matters outside the rim, since a negative number raised to a fraction is NaN and would break
    // the path.
    const rest = Math.max(0, 1 - Math.abs(x) ** rounded - Math.abs(y) ** rounded);
    return flat(body.place([x, y, rest ** (1 / rounded)]));
  };

/**
 * In the coordinates of `onFront`, with y growing downwards.
 */
const screenShape = loop(
  points(
    '-0.8 -0.2, -0.77 -0.62, -0.4 -0.7, 0.4 -0.7, 0.77 -0.62, 0.8 -0.2, 0.8 0.3, 0.76 0.66, 0.4 0.74, -0.4 0.74, -0.76 0.66, -0.8 0.3',
  ),
);

/**
 * Inside, `head` is the figure's solid and hides the constant of the same name. The fade and the
 * glint use the mapping too, so the glass turns as one piece.
 */
const head: Part = ({ head }) => {
  const [, y] = head.centre;
  const on = onFront(head);
  const screen = bend(screenShape, on);
  return {
    chin: [
      {
        path: box(head),
        fill: shaded(y - 36, y + 40, metal.light, metal.dark),
        line: { colour: metal.edge, width: 2.4 },
      },
      {
        path: screen,
        fill: fade(on([-0.6, -0.7]), on([0.5, 0.8]), [0, '#3d4a72'], [1, glass]),
        line: { colour: metal.edge, width: 2.4 },
        flat: true,
      },
      {
        path: bend(line(points('-0.64 0.1, -0.66 -0.4, -0.52 -0.55, -0.3 -0.58')), on),
        line: { colour: '#fff', width: 2.4 },
        opacity: 0.35,
        flat: true,
      },
    ],
  };
};

const lights: Part = ({ head, pose }) => {
  // The same mapping as the screen's, so the face stays on the glass at every turn of the head.
  const on = onFront(head);
  const { look, lids, squint, smile, mouth, worry, browLift, pupils } = pose;
  const stroke = (points: Vec[], width: number): Layer => ({
    path: bend(line(points), on),
    line: { colour: light, width },
    flat: true,
  });
  const eye = (side: -1 | 1): Layer => {
    const lid = lids[side < 0 ? 0 : 1];
    // There are no brows to raise, so `browLift` moves the whole eye up instead.
    const [x, y] = [side * 0.36 + look[0] * 0.12, -0.08 + look[1] * 0.12 - browLift * 0.015];
    if (lid < 0.4 || squint > 0.5) {
      // A squint arches the line upwards like a laughing eye, with its middle 0.2 above the
      // centre; a closed lid lets it sag by 0.1. If both apply, the squint wins.
      const bow = squint > 0.5 ? -0.2 : 0.1;
      return stroke(
        [
          [x - 0.17, y - bow * 0.4],
          [x, y + bow],
          [x + 0.17, y - bow * 0.4],
        ],
        5,
      );
    }
    // The lid changes the height alone, while `pupils` scales both directions: lid 0.5 with pupils
    // 1 gives 0.15 by 0.14.
    const [rx, ry] = [0.15 * pupils, 0.28 * lid * pupils];
    // Worry raises the inner top corner and lowers the outer one; `side` swaps the sign so that
    // both eyes slope away from the middle.
    const slant = worry * side * 0.07;
    return {
      path: bend(
        loop([
          [x - rx, y - ry * 0.5 - slant],
          [x, y - ry],
          [x + rx, y - ry * 0.5 + slant],
          [x + rx, y + ry * 0.5],
          [x, y + ry],
          [x - rx, y + ry * 0.5],
        ]),
        on,
      ),
      fill: light,
      flat: true,
    };
  };
  // A smile of 1 lifts the corners to 0.37 and drops the middle to 0.52. At -1 they are 0.47 and
  // 0.32, which turns the line into a frown. This affects the closed mouth only.
  const [corner, sag] = [0.42 - smile * 0.05, 0.42 + smile * 0.1];
  const lips: Layer =
    mouth > 0.12
      ? {
          path: bend(
            loop([
              [-0.15, 0.36],
              [0, 0.38],
              [0.15, 0.36],
              [0.1, 0.42 + mouth * 0.16],
              [0, 0.46 + mouth * 0.18],
              [-0.1, 0.42 + mouth * 0.16],
            ]),
            on,
          ),
          fill: light,
          flat: true,
        }
      : stroke(
          [
            [-0.13, corner],
            [0, sag],
            [0.13, corner],
          ],
          3.4,
        );
  // Blush reaches full strength at about 0.77. `toFixed` returns a string, so the plus turns it
  // back into a number.
  const cheeks = [-1, 1].map(
    (side): Layer => ({
      path: bend(ellipse(side * 0.6, 0.3, 0.11, 0.09), on),
      fill: face.blush,
      opacity: +Math.min(1, pose.blush * 1.3).toFixed(2),
      flat: true,
    }),
  );
  return { face: [...cheeks, eye(-1), eye(1), lips] };
};

/** Its lamp tells how it feels. */
const antenna: Part = ({ head, pose }) => {
  const root = flat(head.place([0, -0.94, 0]));
  const droop = Math.max(0, -pose.perk);
  // Upright, the tip stands 21 above the root. At `perk` -1 the offset becomes 30 to the side and
  // 4 up; `aim` turns it with the head before the sway is added.
  const [x, y] = head.aim([droop * 30 + pose.flutter * 0.3, -21 + droop * 17, 0]);
  const tip: Vec = [root[0] + x + pose.sway[0] * 1.4, root[1] + y + pose.sway[1]];
  // The middle point rises with the droop, so the wire arches over before it falls instead of
  // tilting stiffly.
  const wire = line([root, [root[0] + x * 0.35, mix(root[1], tip[1], 0.6) - droop * 13], tip]);
  const colour = droop > 0.5 ? '#ffb75c' : light;
  return {
    hat: [
      { path: wire, line: { colour: metal.edge, width: 7.4 }, flat: true },
      { path: wire, line: { colour: metal.grey, width: 2.8 }, flat: true },
      { path: ellipse(...tip, 7, 7), fill: colour, line: { colour: metal.edge, width: 2.4 } },
      { path: ellipse(tip[0] - 2, tip[1] - 2.4, 2.2, 1.8), fill: '#fff', opacity: 0.9, flat: true },
    ],
  };
};

const trunk: Part = ({ trunk }) => {
  const [, y] = trunk.centre;
  return {
    trunk: [
      {
        path: trunk.outline,
        fill: shaded(y - 26, y + 26, '#fff8f1', '#e6d2cd'),
        line: { colour: metal.edge, width: 2.4 },
      },
      {
        path: bend(ellipse(0, 0, 7, 7), trunk.patch([0, -8])),
        fill: light,
        line: { colour: metal.edge, width: 2 },
        flat: true,
      },
    ],
  };
};

/**
 * Shared by the wheel and the rolling scenes; a separate number in either could make the wheel
 * slip on the ground.
 */
const tyre = 18;

/** One wheel, below the middle of where others have their feet. */
const wheel: Part = ({ trunk, feet, pose }) => {
  // Needs two feet: with fewer, reading `ankle` would throw. Their midpoint places the wheel, and
  // the left one's `toes` turns the spokes.
  const [left, right] = feet;
  // 0 from the front and 1 from either side. At a yaw of 30 it is 0.5, which gives a half width of
  // 15.5 and a hub of 5.75.
  const turned = Math.abs(Math.sin(radians(pose.bodyYaw)));
  const x = (left!.ankle[0] + right!.ankle[0]) / 2;
  // Measured from the lower ankle, so the bottom of the tyre is level with it.
  const y = Math.max(left!.ankle[1], right!.ankle[1]) - tyre;
  const [rx, hub] = [mix(13, tyre, turned), mix(0, 11.5, turned)];
  // Facing straight ahead, the sign is 0 and falls back to 1, so that the spoke angle does not
  // lose its turn.
  const way = Math.sign(pose.bodyYaw) || 1;
  const spin = pinned([x + way * turned * 2, y], 0);
  // Five spokes, 72 degrees apart. They narrow with the hub sideways but keep their full height,
  // as a wheel seen at an angle does.
  const spokes = [0, 72, 144, 216, 288].map(angle => {
    const a = radians(angle + left!.toes * way);
    return {
      path: line([spin([0, 0]), spin([Math.cos(a) * hub, Math.sin(a) * 11.5])]),
      line: { colour: '#8d93ad', width: 2.4 },
      flat: true,
    };
  });
  // A tyre is flat from the front and round from the side.
  const square = mix(0.72, 0.555, turned);
  // A unit shape of four Bézier arcs, stretched to the wheel's size. With 0.555 they come very
  // close to a circle; 0.72 pushes them out towards a rounded block.
  const tread = bend(
    trace(
      `M1 0 C1 ${square} ${square} 1 0 1 C${-square} 1 -1 ${square} -1 0 ` +
        `C-1 ${-square} ${-square} -1 0 -1 C${square} -1 1 ${-square} 1 0 Z`,
    ),
    ([u, v]) => [x + u * rx, y + v * tyre],
  );
  const fork = line([flat(trunk.place([0, 0.8, 0])), [x, y]]);
  // The fork is stroked twice, wide and dark, then narrow and grey, which leaves an edge on both
  // sides. Above 0.2, a yaw of about 12 degrees, the hub and spokes show; below that, four grooves
  // across the tread take their place.
  return {
    farLeg: [
      { path: fork, line: { colour: metal.edge, width: 13 } },
      { path: fork, line: { colour: metal.grey, width: 8.4 }, flat: true },
      { path: tread, fill: '#4b5070', line: { colour: metal.edge, width: 2.4 } },
      ...(turned > 0.2
        ? [
            {
              path: bend(ellipse(0, 0, hub, 11.5), spin),
              fill: '#cfd3e6',
              line: { colour: metal.edge, width: 2 },
              flat: true,
            },
            ...spokes,
          ]
        : [-10, -2, 6, 13].map(dy => ({
            path: line([
              [x - rx * 0.7, y + dy],
              [x, y + dy + 1.5],
              [x + rx * 0.7, y + dy],
            ]),
            line: { colour: '#777da0', width: 2 },
            flat: true,
          }))),
    ],
  };
};

/** A robot that is glad to be plugged in. */
export const volta: Species = {
  build: {
    trunk: { radii: [34, 25, 29], height: 48 },
    head: { radii: [55, 40, 38], above: 55 },
    eye: [24, 0],
    reach: 34,
    size: 0.93,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fff6f2', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  scenes: roll(tyre),
  parts: { antenna, wheel, trunk, arms: arms(skin), head, lights },
};
