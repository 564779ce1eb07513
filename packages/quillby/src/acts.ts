/** What a pet does in each row of an atlas. */
import type { Part } from './figure';
import type { Act } from './motion';
import { lens, workbench } from './parts/props';
import { atRest, type Pose } from './pose';
import type { Vec } from './shapes';

/**
 * An act with the things drawn along with it. `props` is optional: of the rows below, only
 * `running` and `review` bring any, and a scene without them is a plain `Act`.
 */
export type Scene = Act & { props?: readonly Part[] };

/** Pixels that the ground moves below a running pet in one frame, so that its feet stay where they land. */
const stride = 21;

/**
 * Puts a foot in the order that `Pose` keeps: sideways place, height, turn of the toes. Toes left
 * out lie at 0.
 */
const foot = (x: number, lift: number, toes = 0): Pose['leftFoot'] => [x, lift, toes];

/**
 * Where one foot is in a running cycle of eight steps. Steps 0 to 2 are on the ground, and steps 3
 * to 7 carry the foot back to the front through the air.
 */
const scamper = (phase: number): Pose['leftFoot'] => {
  // On the ground x goes 21, 0, -21, exactly one `stride` a frame; with any other spacing the foot
  // would slide. In the air it goes from -30 to 27, highest at step 4 with 14.
  const step = [
    foot(stride, 0, 8),
    foot(0, 0),
    foot(-stride, 0, -12),
    foot(-stride - 9, 8, -40),
    foot(-16, 14, -45),
    foot(2, 13, -20),
    foot(17, 10, 10),
    foot(stride + 6, 4, 18),
  ];
  // Wraps the phase, so that a foot half a cycle ahead can ask past the end: 11 gives step 3.
  // Adding 8 first keeps phases down to -8 in range as well. Phases have to be whole numbers, or
  // no step is found.
  return step[(phase + 8) % 8]!;
};

/**
 * One cycle holds two strides, one for each foot. The keys are computed, so the body's bounce and
 * the feet must keep the same count of eight frames.
 */
const run: Scene = {
  frames: 8,
  cycleMs: 1060,
  stance: { bodyYaw: 48, headYaw: 40, lean: 9, look: [0.3, 0], smile: 1, perk: -0.2, headShift: [4, 0] },
  keys: Array.from({ length: 8 }, (_, frame) => {
    // The body bounces twice in a cycle, once for each foot. At 1 the foot on the ground is under
    // the body, which sinks most (5); at 3 both feet are in the air, and it is lifted by 6 and
    // stretched.
    const half = frame % 4;
    // Runs once in a cycle: 1 at frame 1, 0 at frame 3, -1 at frame 5. So the left paw's x goes
    // from 11 to -23 while the right one's goes from 2 to 30.
    const swing = Math.cos(((frame - 1) / 8) * 2 * Math.PI);
    // The left foot is four frames ahead, half a cycle, so one lands as the other is in mid-air.
    // `Math.abs` gives the paws the same height, -2, at both ends of their swing.
    return {
      at: frame,
      lift: [0, 0, 0, 6][half]!,
      sink: [2, 5, 1, -2][half]!,
      stretch: [1, 0.975, 1.01, 1.03][half]!,
      headPitch: [0, -3, 0, 3][half]!,
      headRoll: swing * 2.5,
      bodyRoll: 4 + swing * 3,
      mouth: 0.35,
      rightFoot: scamper(frame),
      leftFoot: scamper(frame + 4),
      leftPaw: [-6 + swing * 17, 2 - Math.abs(swing) * 4] as Vec,
      rightPaw: [16 - swing * 14, 2 - Math.abs(swing) * 4] as Vec,
    };
  }),
};

/**
 * Both sideways runs are the same object, so a change to `run` reaches both. `satisfies` checks
 * each row without widening the keys, which `State` needs. In each row `at` counts up from 0 and
 * stays below `frames`; `waiting` and `review` give only frames 0 and 3 of their six.
 */
export const scenes = {
  idle: {
    frames: 6,
    cycleMs: 5500,
    keys: [
      { at: 0 },
      { at: 1, stretch: 1.012, headShift: [0, -1], perk: 0.15 },
      { at: 2, headRoll: 3, headYaw: -6, look: [-0.5, 0], stretch: 1.004 },
      { at: 3, lids: [0, 0], headShift: [0, 1], smile: 0.8, stretch: 0.994, perk: -0.1 },
      { at: 4, headYaw: 4, headPitch: 4, look: [0.3, -0.2] },
      { at: 5, stretch: 1.01, headShift: [0, -1], perk: 0.12 },
    ],
  },
  'running-right': run,
  'running-left': run,
  waving: {
    frames: 4,
    cycleMs: 700,
    stance: { smile: 1, mouth: 0.75, browLift: 2, palms: [1, 0], perk: 0.2, rightPaw: [20, 4] },
    keys: [
      { at: 0, leftPaw: [-62, -44], headRoll: 4, lean: 2 },
      { at: 1, leftPaw: [-72, -34], headRoll: 6, lean: 4 },
      { at: 2, leftPaw: [-60, -47], headRoll: 4, lean: 2 },
      { at: 3, leftPaw: [-50, -50], headRoll: 2, lean: 0 },
    ],
  },
  jumping: {
    frames: 5,
    cycleMs: 840,
    stance: { smile: 1, mouth: 0.8, squint: 1, browLift: 2.5 },
    keys: [
      { at: 0, leftPaw: [-50, -30], rightPaw: [50, -30], palms: [1, 1], perk: 0.3 },
      {
        at: 1,
        sink: 12,
        stretch: 0.92,
        leftPaw: [-34, 14],
        rightPaw: [34, 14],
        squint: 0,
        perk: -0.3,
        mouth: 0.2,
      },
      {
        at: 2,
        lift: 20,
        stretch: 1.07,
        leftPaw: [-46, -38],
        rightPaw: [46, -38],
        palms: [1, 1],
        leftFoot: [-15, -2, -30],
        rightFoot: [15, -2, -30],
      },
      {
        at: 3,
        lift: 34,
        stretch: 1.0,
        leftPaw: [-56, -44],
        rightPaw: [56, -44],
        palms: [1, 1],
        leftFoot: [-24, 8, 20],
        rightFoot: [24, 8, 20],
        perk: 0.5,
      },
      { at: 4, sink: 9, stretch: 0.93, leftPaw: [-48, 0], rightPaw: [48, 0], perk: 0.4 },
    ],
  },
  failed: {
    frames: 8,
    cycleMs: 1220,
    stance: {
      smile: -0.6,
      worry: 1,
      browLift: 1,
      headPitch: -8,
      look: [0, -0.55],
      perk: -0.9,
      pupils: 1.05,
      leftPaw: [-7, 2],
      rightPaw: [7, 2],
      headShift: [0, 3],
    },
    keys: [
      { at: 0 },
      { at: 1, headPitch: -12, sink: 3, look: [0, 0.1] },
      { at: 2, headPitch: -16, sink: 5, lids: [0, 0], headYaw: -5 },
      { at: 3, headPitch: -16, sink: 5, lids: [0, 0], headYaw: 7 },
      { at: 4, headPitch: -16, sink: 5, lids: [0.5, 0.5], headYaw: -6, look: [0, 0.6] },
      { at: 5, headPitch: -14, sink: 3, lids: [0.8, 0.8], headYaw: 3, look: [0, 0.3] },
      { at: 6, headPitch: -9, sink: 1, look: [0, -0.3] },
      { at: 7, headPitch: -7 },
    ],
  },
  waiting: {
    frames: 6,
    cycleMs: 1010,
    stance: {
      soles: 1,
      sink: 14,
      leftFoot: [-26, 0, 0],
      rightFoot: [26, 0, 0],
      browLift: 2,
      look: [0, -0.15],
      pupils: 1.05,
      leftPaw: [-14, 8],
      rightPaw: [14, 8],
    },
    keys: [
      { at: 0, headRoll: -6, leftFoot: [-26, 0, 10], rightFoot: [26, 0, -8] },
      { at: 3, headRoll: -4, leftFoot: [-26, 0, -10], rightFoot: [26, 0, 10] },
    ],
  },
  running: {
    frames: 6,
    cycleMs: 820,
    stance: { headPitch: -10, look: [0, 0.7], worry: -0.7, smile: 0.3 },
    props: [workbench()],
    keys: [
      { at: 0, leftPaw: [-13, 8], rightPaw: [13, 3], headShift: [0, 0] },
      { at: 1, leftPaw: [-13, 3], rightPaw: [13, 8], headShift: [0, 1] },
      { at: 2, leftPaw: [-13, 8], rightPaw: [13, 3], headShift: [0, 0] },
      { at: 3, leftPaw: [-13, 3], rightPaw: [13, 8], headShift: [0, 1] },
      { at: 4, leftPaw: [-13, 8], rightPaw: [13, 3], headShift: [0, 0] },
      { at: 5, leftPaw: [-13, 3], rightPaw: [13, 8], headShift: [0, 1] },
    ],
  },
  review: {
    frames: 6,
    cycleMs: 1030,
    stance: { rightPaw: [34, -26], headRoll: 4, smile: 0.3, browLift: 1.5, leftPaw: [-16, 4] },
    props: [lens()],
    keys: [
      { at: 0, headYaw: -4, look: [-0.4, 0.2] },
      { at: 3, headYaw: 6, look: [0.5, 0.2] },
    ],
  },
} satisfies Record<string, Scene>;

/**
 * Follows the rows by itself: a new one in `scenes` becomes a state. Had `scenes` been annotated
 * as a `Record<string, Scene>`, this would be any string.
 */
export type State = keyof typeof scenes;

/** Looking in one of sixteen directions, clockwise from straight up. */
export function gaze(index: number): Pose {
  // Each index is 22.5 degrees further; 16 comes round to 0 again.
  const angle = (index / 16) * 2 * Math.PI;
  // Sine and cosine are swapped from their usual places to begin at the top and go clockwise, with
  // y growing downwards: 0 gives [0, -1], 4 gives [1, 0] but for rounding.
  const [x, y] = [Math.sin(angle), -Math.cos(angle)];
  // `atRest` comes first, so that what follows replaces its values and the rest of the body stays
  // still. Looking straight up, y is -1: the pitch is 17, the brows rise by 1.2 and the head
  // shifts by -1.5.
  return {
    ...atRest,
    headYaw: x * 24,
    headPitch: -y * 17,
    look: [x, y],
    headShift: [x * 2.5, y * 1.5],
    browLift: -y * 1.2,
  };
}
