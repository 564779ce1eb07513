/** How a character can hold itself. Lengths are pixels of a frame, angles degrees; left and right are the viewer's. */
import { mix, type Vec } from './shapes';

export type Pose = {
  /** The whole figure, to the right. */
  shift: number;
  /** The whole figure, above the ground. */
  lift: number;
  /** Height in relation to the rest; the width gives way. */
  stretch: number;
  /** How far the top leans to the right while the feet stay. */
  lean: number;

  bodyYaw: number;
  bodyRoll: number;
  /** How far the trunk sinks between the feet. */
  sink: number;

  headYaw: number;
  headPitch: number;
  headRoll: number;
  headShift: Vec;

  /** From (-1, -1), up and left, to (1, 1). */
  look: Vec;
  /** Upper lids of the left and the right eye: 1 open, 0 closed. */
  lids: Vec;
  /** Lower lids pushed up by the cheeks, 0 to 1. Closed eyes then curve upwards. */
  squint: number;
  pupils: number;
  browLift: number;
  /** Inner ends up: worried. Below 0: determined. */
  worry: number;
  /** From -1, corners down, to 1. */
  smile: number;
  /** How far the mouth is open, 0 to 1. */
  mouth: number;
  /** The nose lifted, 0 to 1. */
  sniff: number;
  /** Tip of the tongue between the lips, 0 to 1. */
  tongue: number;
  blush: number;

  /** Paws, from the middle of the trunk. */
  leftPaw: Vec;
  rightPaw: Vec;
  /** 1: the right paw holds something before the right eye; `rightPaw` then moves it a little. */
  peering: number;
  /** How far the palms show, 0 to 1. */
  palms: Vec;

  /** Feet: distance from the middle, height above the ground, toes up in degrees. */
  leftFoot: readonly [x: number, lift: number, toes: number];
  rightFoot: readonly [x: number, lift: number, toes: number];
  /** 1: seated, the soles towards the viewer. */
  soles: number;

  /** Spines, ears and whatever a species bristles with: -1 drooping, 1 on end. */
  perk: number;
  /** Twitches of the left and the right ear, in degrees upwards. */
  ears: Vec;
  /** What sits loosely on the head turns, in degrees. */
  flutter: number;
  /** Where loose tips trail to. */
  sway: Vec;
};

export const atRest: Pose = {
  shift: 0,
  lift: 0,
  stretch: 1,
  lean: 0,
  bodyYaw: 0,
  bodyRoll: 0,
  sink: 0,
  headYaw: 0,
  headPitch: 0,
  headRoll: 0,
  headShift: [0, 0],
  look: [0, 0],
  lids: [1, 1],
  squint: 0,
  pupils: 1,
  browLift: 0,
  worry: 0,
  smile: 0.5,
  mouth: 0,
  sniff: 0,
  tongue: 0,
  blush: 0.65,
  leftPaw: [-18, 5],
  rightPaw: [18, 5],
  peering: 0,
  palms: [0, 0],
  leftFoot: [-19, 0, 0],
  rightFoot: [19, 0, 0],
  soles: 0,
  perk: 0,
  ears: [0, 0],
  flutter: 0,
  sway: [0, 0],
};

export function mixPoses(a: Pose, b: Pose, t: number): Pose {
  const blend = (from: unknown, to: unknown): unknown =>
    typeof from === 'number'
      ? mix(from, to as number, t)
      : (from as number[]).map((value, index) => mix(value, (to as number[])[index] as number, t));
  return Object.fromEntries(
    Object.entries(a).map(([name, value]) => [name, blend(value, b[name as keyof Pose])]),
  ) as Pose;
}

/** The same pose seen in a mirror. */
export function mirrored(pose: Pose): Pose {
  const flip = ([x, y]: Vec): Vec => [-x, y];
  const swap = ([left, right]: Vec): Vec => [right, left];
  return {
    ...pose,
    shift: -pose.shift,
    lean: -pose.lean,
    bodyYaw: -pose.bodyYaw,
    bodyRoll: -pose.bodyRoll,
    headYaw: -pose.headYaw,
    headRoll: -pose.headRoll,
    headShift: flip(pose.headShift),
    look: flip(pose.look),
    lids: swap(pose.lids),
    ears: swap(pose.ears),
    leftPaw: flip(pose.rightPaw),
    rightPaw: flip(pose.leftPaw),
    palms: swap(pose.palms),
    leftFoot: [-pose.rightFoot[0], pose.rightFoot[1], pose.rightFoot[2]],
    rightFoot: [-pose.leftFoot[0], pose.leftFoot[1], pose.leftFoot[2]],
    sway: flip(pose.sway),
  };
}
