/** What a pet does in each row of an atlas. */
import type { Part } from './figure';
import type { Act } from './motion';
import { laptop, lens } from './parts/props';
import { atRest, type Pose } from './pose';
import type { Vec } from './shapes';

export type Scene = Act & { props?: readonly Part[] };

/**
 * How far the ground moves below a running pet from one frame to the next, so that its feet stay where they land: a
 * stroll of 80 pixels in 0.7 seconds, at three quarters of the frame's size.
 */
export const stride = ((80 / 0.7) * (1.06 / 8)) / 0.75 / 0.93;

/** One foot over a run's eight frames: three on the ground, five in the air. */
const scamper: readonly Pose['leftFoot'][] = [
  [stride, 0, 3],
  [0, 0, 0],
  [-stride, 0, -4],
  [-stride - 10, 9, -50],
  [-stride, 17, -55],
  [-4, 17, -30],
  [16, 12, 5],
  [stride + 8, 5, 22],
];

const run: Scene = {
  frames: 8,
  cycleMs: 1060,
  stance: {
    bodyYaw: 42,
    headYaw: 36,
    bodyRoll: 7,
    lean: 7,
    look: [0.35, 0.05],
    smile: 1,
    perk: -0.2,
    headShift: [5, 0],
  },
  keys: Array.from({ length: 8 }, (_, frame) => {
    const half = frame % 4;
    const swing = Math.cos(((frame - 1) / 8) * 2 * Math.PI);
    return {
      at: frame,
      lift: [0, 0, 1, 6][half]!,
      sink: [-7, -4, -8, -10][half]!,
      stretch: [0.99, 0.97, 1.01, 1.02][half]!,
      headPitch: [1, -4, 0, 4][half]!,
      headRoll: 2 + swing * 2,
      mouth: 0.4,
      rightFoot: scamper[frame]!,
      leftFoot: scamper[(frame + 4) % 8]!,
      leftPaw: [2 + swing * 27, 2 - Math.abs(swing) * 5] as Vec,
      rightPaw: [24 - swing * 20, 1 - Math.abs(swing) * 5] as Vec,
    };
  }),
};

export const scenes = {
  idle: {
    frames: 6,
    cycleMs: 5500,
    // Each frame stands for nearly a second: long enough to tell something, and for closed eyes to look like sleep
    // unless they laugh. Trunk and head keep still, or the whole pet would jump from frame to frame.
    keys: [
      { at: 0 },
      { at: 1, ears: [10, 0], look: [-0.6, -0.2], browLift: 1.5 },
      { at: 2, flutter: 26, look: [0.5, -0.7], browLift: 2.5, smile: 0.8 },
      {
        at: 3,
        lids: [0, 0],
        squint: 1,
        smile: 1,
        mouth: 0.35,
        blush: 0.95,
        leftPaw: [-10, 2],
        rightPaw: [10, 2],
      },
      { at: 4, leftPaw: [-43, -4], palms: [1, 0], smile: 1, browLift: 1.5 },
      { at: 5, sniff: 1, ears: [0, 5], smile: 0.8 },
    ],
  },
  'running-right': run,
  'running-left': run,
  waving: {
    frames: 4,
    cycleMs: 700,
    stance: {
      smile: 1,
      mouth: 0.75,
      browLift: 2.5,
      palms: [1, 0],
      perk: 0.2,
      rightPaw: [19, 4],
      bodyRoll: -2,
      headShift: [2, 0],
    },
    keys: [
      { at: 0, leftPaw: [-68, -66], headRoll: 5, lean: 2 },
      { at: 1, leftPaw: [-79, -54], headRoll: 7, lean: 4, stretch: 0.99 },
      { at: 2, leftPaw: [-70, -65], headRoll: 5, lean: 2 },
      { at: 3, leftPaw: [-56, -75], headRoll: 2, lean: -1, stretch: 1.01 },
    ],
  },
  jumping: {
    frames: 5,
    cycleMs: 840,
    stance: { smile: 1, mouth: 0.85, squint: 1, browLift: 2.5 },
    keys: [
      { at: 0, leftPaw: [-62, -50], rightPaw: [62, -50], palms: [1, 1], perk: 0.3 },
      {
        at: 1,
        sink: 12,
        stretch: 0.92,
        leftPaw: [-36, 16],
        rightPaw: [36, 16],
        squint: 0,
        perk: -0.4,
        mouth: 0.2,
        headPitch: -4,
        look: [0, -0.5],
      },
      {
        at: 2,
        ease: 'thrown',
        lift: 12,
        stretch: 1.08,
        leftPaw: [-60, -56],
        rightPaw: [60, -56],
        palms: [1, 1],
        sink: -8,
        leftFoot: [-14, 0, -30],
        rightFoot: [14, 0, -30],
        headPitch: 8,
      },
      {
        at: 3,
        ease: 'thrown',
        lift: 29,
        leftPaw: [-72, -58],
        rightPaw: [72, -58],
        palms: [1, 1],
        sink: -6,
        leftFoot: [-26, 2, 0],
        rightFoot: [26, 2, 0],
        perk: 0.5,
        headPitch: 6,
      },
      {
        at: 4,
        ease: 'falling',
        sink: 10,
        stretch: 0.92,
        leftPaw: [-52, -4],
        rightPaw: [52, -4],
        perk: 0.5,
        headPitch: -4,
      },
    ],
  },
  failed: {
    frames: 8,
    cycleMs: 1220,
    stance: {
      smile: -0.7,
      worry: 1.2,
      browLift: 1,
      headPitch: -7,
      look: [0, -0.6],
      perk: -1,
      pupils: 1.08,
      leftPaw: [-7, 0],
      rightPaw: [7, 0],
      headShift: [0, 3],
      sink: 2,
    },
    keys: [
      { at: 0 },
      { at: 1, headPitch: -12, sink: 4, look: [0, 0.1] },
      { at: 2, headPitch: -16, sink: 6, lids: [0, 0], headYaw: -6 },
      { at: 3, headPitch: -16, sink: 6, lids: [0, 0], headYaw: 8 },
      { at: 4, headPitch: -16, sink: 6, lids: [0, 0], headYaw: -7 },
      { at: 5, headPitch: -14, sink: 5, lids: [0.75, 0.75], headYaw: 3, look: [0, 0.3] },
      { at: 6, headPitch: -9, sink: 3, look: [0, -0.3] },
      { at: 7, headPitch: -6, sink: 1 },
    ],
  },
  waiting: {
    frames: 6,
    cycleMs: 1010,
    stance: {
      soles: 1,
      leftFoot: [-32, 0, -14],
      rightFoot: [32, 0, 14],
      sink: 9,
      browLift: 2.5,
      look: [0, -0.2],
      pupils: 1.06,
      leftPaw: [-10, 7],
      rightPaw: [10, 7],
      headRoll: -7,
      headShift: [-1, 1],
    },
    keys: [
      { at: 0 },
      { at: 1, leftFoot: [-32, 0, -27] },
      { at: 2, sniff: 1, ears: [4, 0] },
      { at: 3 },
      { at: 4, rightFoot: [32, 0, 27], sniff: 1 },
      { at: 5 },
    ],
  },
  running: {
    frames: 6,
    cycleMs: 820,
    stance: { headPitch: -8, look: [0, 0.75], worry: -0.8, smile: 0.5, tongue: 1, headShift: [0, -3] },
    props: [laptop],
    keys: [
      { at: 0, leftPaw: [-16, -11], rightPaw: [15, 4] },
      { at: 1, leftPaw: [-15, 4], rightPaw: [16, -9], headShift: [0, -1], headRoll: 1 },
      { at: 2, leftPaw: [-16, -8], rightPaw: [15, 4], headShift: [0, -1] },
      { at: 3, leftPaw: [-15, 4], rightPaw: [16, -11], headRoll: 2 },
      { at: 4, leftPaw: [-16, -9], rightPaw: [15, 4], headShift: [0, -1], headRoll: 1 },
      { at: 5, leftPaw: [-15, 4], rightPaw: [16, -8], headShift: [0, -1] },
    ],
  },
  review: {
    frames: 6,
    cycleMs: 1030,
    stance: { peering: 1, headRoll: -4, smile: 0.3, browLift: 2, leftPaw: [-15, 5] },
    props: [lens],
    keys: [
      { at: 0, headYaw: -5, look: [-0.5, 0.2], rightPaw: [0, 0] },
      { at: 3, headYaw: 6, look: [0.5, 0.2], rightPaw: [1, -1] },
    ],
  },
} satisfies Record<string, Scene>;

export type State = keyof typeof scenes;

/** Looking in one of sixteen directions, clockwise from straight up. */
export function gaze(index: number): Pose {
  const angle = (index / 16) * 2 * Math.PI;
  const [x, y] = [Math.sin(angle), -Math.cos(angle)];
  // A head turns further aside than up, so the way between has to be shared out for the nose to point it.
  const [aside, down] = [x / 1.15, y];
  const whole = Math.hypot(aside, down);
  return {
    ...atRest,
    headYaw: (aside / whole) * 22,
    headPitch: (-down / whole) * 19,
    look: [x, y],
    headShift: [x * 2.5, y * 2],
    browLift: -y * 1.2,
  };
}
