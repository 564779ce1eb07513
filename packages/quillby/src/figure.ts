/** The skeleton: where a pose puts trunk, head, arms and feet of a species, and in which order its parts are painted. */
import type { Contour, Layer } from './paint';
import type { Pose } from './pose';
import { clamp, type Mapping, type Vec } from './shapes';
import { type Solid, type Space, solid } from './solid';

export const frame = { width: 192, height: 208 };

/** The line on which every foot stands. */
export const ground = 199;

export const middle = frame.width / 2;

/** From the back to the front. */
export const slots = [
  'behind',
  'back',
  'farArm',
  'farLeg',
  'trunk',
  'shirt',
  'nearLeg',
  'nearArm',
  'neck',
  'skull',
  'crown',
  'face',
  'hat',
  'raisedArm',
  'front',
] as const;

export type Slot = (typeof slots)[number];

export type Part = (figure: Figure) => Partial<Record<Slot, readonly Layer[]>>;

export type Build = {
  trunk: { radii: Space; height: number };
  head: { radii: Space; above: number };
  /** Shoulder to paw, stretched out. */
  reach: number;
  /** Scale of the finished drawing; lines keep their width. */
  size: number;
};

export type Species = { build: Build; contour: Contour; parts: Readonly<Record<string, Part>> };

export type Side = -1 | 1;

export type Arm = { side: Side; shoulder: Vec; elbow: Vec; paw: Vec; palm: number; slot: Slot };

export type Foot = { side: Side; hip: Vec; ankle: Vec; toes: number; yaw: number; soles: number; slot: Slot };

export type Figure = {
  build: Build;
  pose: Pose;
  trunk: Solid;
  head: Solid;
  arms: readonly Arm[];
  feet: readonly Foot[];
};

export function stand(build: Build, pose: Pose): Figure {
  const bodyTurn = { yaw: pose.bodyYaw, pitch: 0, roll: pose.bodyRoll };
  const [rx, ry, rz] = build.trunk.radii;
  const flat = pose.sink / build.trunk.height;
  const trunk = solid(
    [middle, ground - build.trunk.height + pose.sink * 0.8],
    [rx * (1 + flat * 0.5), ry * (1 - flat * 0.6), rz * (1 + flat * 0.5)],
    bodyTurn,
  );
  const neck = trunk.aim([0, -build.head.above, 0]);
  const head = solid(
    [trunk.centre[0] + neck[0] + pose.headShift[0], trunk.centre[1] + neck[1] + pose.headShift[1]],
    build.head.radii,
    { yaw: pose.headYaw, pitch: pose.headPitch, roll: pose.headRoll },
  );
  return {
    build,
    pose,
    trunk,
    head,
    arms: ([-1, 1] as const).map(side => arm(build, pose, trunk, head, side)),
    feet: ([-1, 1] as const).map(side => foot(pose, trunk, side)),
  };
}

function arm(build: Build, pose: Pose, trunk: Solid, head: Solid, side: Side): Arm {
  const [x, y, depth] = trunk.at([side * 64, 32], 0.92);
  const [dx, dy] = side < 0 ? pose.leftPaw : pose.rightPaw;
  const paw: Vec = [trunk.centre[0] + dx, trunk.centre[1] + dy];
  const distance = Math.hypot(paw[0] - x, paw[1] - y) || 1;
  const bow = Math.sqrt(Math.max(0, build.reach ** 2 - distance ** 2)) * 0.8;
  const out: Vec = [((paw[1] - y) / distance) * side, (-(paw[0] - x) / distance) * side];
  const elbow: Vec = [(x + paw[0]) / 2 + out[0] * bow, (y + paw[1]) / 2 + out[1] * bow];
  const raised = paw[1] < head.centre[1] + build.head.radii[1] * 0.8;
  const slot = depth < -build.trunk.radii[2] * 0.3 ? 'farArm' : raised ? 'raisedArm' : 'nearArm';
  return { side, shoulder: [x, y], elbow, paw, palm: pose.palms[side < 0 ? 0 : 1], slot };
}

function foot(pose: Pose, trunk: Solid, side: Side): Foot {
  const [x, lift, toes] = side < 0 ? pose.leftFoot : pose.rightFoot;
  const hip = trunk.at([side * 40, -50], 0.7);
  const far = hip[2] < 0 || Math.abs(pose.bodyYaw) < 20;
  return {
    side,
    hip: [hip[0], hip[1]],
    ankle: [middle + x, ground - lift],
    toes,
    yaw: pose.bodyYaw,
    soles: pose.soles,
    slot: far ? 'farLeg' : 'nearLeg',
  };
}

/** Layers of all parts, from the back to the front. */
export function assemble(parts: readonly Part[], figure: Figure): Layer[] {
  const drawn = parts.map(part => part(figure));
  return slots.flatMap(slot => drawn.flatMap(layers => layers[slot] ?? []));
}

/** Bends the finished drawing: lean, stretch, and the place of the whole figure. */
export function posture({ size }: Build, { shift, lift, stretch, lean }: Pose): Mapping {
  const width = clamp(1 / Math.sqrt(stretch), 0.8, 1.25);
  return ([x, y]) => {
    // What hangs below the feet lies flat on the ground.
    const height = Math.max(0, (ground - y) * size);
    const bow = lean * Math.max(0, height / 150) ** 1.4;
    return [middle + (x - middle) * size * width + shift + bow, ground - height * stretch - lift];
  };
}
