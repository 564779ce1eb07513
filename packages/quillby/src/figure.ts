/** The skeleton: where a pose puts trunk, head, arms and feet of a species, and in which order its parts are painted. */
import type { FaceColours } from './colours';
import type { Contour, Layer } from './paint';
import type { Pose } from './pose';
import type { Scene, State } from './scenes';
import { clamp, type Mapping, type Vec } from './shapes';
import { type Solid, type Space, type Spot, solid } from './solid';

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
  'soles',
  'neck',
  'skull',
  'crown',
  'raisedArm',
  'chin',
  'face',
  'hat',
  'held',
  'pawBeforeFace',
  'front',
] as const;

export type Slot = (typeof slots)[number];

export type Part = (figure: Figure) => Partial<Record<Slot, readonly Layer[]>>;

export type Build = {
  trunk: { radii: Space; height: number };
  head: { radii: Space; above: number };
  /** Where the right eye looks out of the head. */
  eye: Spot;
  /** Shoulder to paw, stretched out. */
  reach: number;
  /** Scale of the finished drawing; lines keep their width. */
  size: number;
};

export type Species = {
  build: Build;
  contour: Contour;
  face: FaceColours;
  parts: Readonly<Record<string, Part>>;
  /** How this character does what all do. */
  manner?: (pose: Pose) => Pose;
  /** What it does in a way of its own. */
  scenes?: Partial<Record<State, Scene>>;
};

export type Side = -1 | 1;

export type Arm = { side: Side; shoulder: Vec; elbow: Vec; paw: Vec; palm: number; slot: Slot };

export type Foot = { side: Side; hip: Vec; ankle: Vec; toes: number; yaw: number; soles: number; slot: Slot };

export type Figure = {
  species: Species;
  pose: Pose;
  trunk: Solid;
  head: Solid;
  arms: readonly Arm[];
  feet: readonly Foot[];
};

export function stand(species: Species, pose: Pose): Figure {
  const { build } = species;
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
    species,
    pose,
    trunk,
    head,
    arms: ([-1, 1] as const).map(side => arm(build, pose, trunk, head, side)),
    feet: ([-1, 1] as const).map(side => foot(pose, trunk, side)),
  };
}

/** From the middle of a lens to the paw that holds it. */
export const underLens: Vec = [17, 25];

function arm(build: Build, pose: Pose, trunk: Solid, head: Solid, side: Side): Arm {
  const [dx, dy] = side < 0 ? pose.leftPaw : pose.rightPaw;
  const paw: Vec =
    side > 0 && pose.peering > 0.5
      ? [head.at(build.eye)[0] + underLens[0] + dx, head.at(build.eye)[1] + underLens[1] + dy]
      : [trunk.centre[0] + dx, trunk.centre[1] + dy];
  const beside = !pose.peering && Math.abs(paw[0] - head.centre[0]) > build.head.radii[0] * 0.9;
  const low = paw[1] > head.centre[1] + build.head.radii[1] * 0.8;
  const before = !low && !beside;
  // The chin hides where an arm begins, unless the arm comes before the face.
  const [x, y, depth] = trunk.at([side * (before ? 56 : 78), before ? 8 : 52], 0.98);
  const far = depth < -build.trunk.radii[2] * 0.3;
  const distance = Math.hypot(paw[0] - x, paw[1] - y) || 1;
  // Elbows point outwards and down, and an arm on its way from one to the other is straight.
  const across: Vec = [(paw[1] - y) / distance, -(paw[0] - x) / distance];
  const slack = clamp(
    Math.sqrt(Math.max(0, build.reach ** 2 - distance ** 2)),
    before ? distance * 0.12 : 0,
    14,
  );
  const bow = slack * (across[0] * side + across[1] * 0.8);
  return {
    side,
    shoulder: [x, y],
    elbow: [(x + paw[0]) / 2 + across[0] * bow, (y + paw[1]) / 2 + across[1] * bow],
    paw,
    palm: pose.palms[side < 0 ? 0 : 1],
    slot: far ? 'farArm' : low ? 'nearArm' : beside ? 'raisedArm' : 'pawBeforeFace',
  };
}

function foot(pose: Pose, trunk: Solid, side: Side): Foot {
  const [x, lift, toes] = side < 0 ? pose.leftFoot : pose.rightFoot;
  const hip = trunk.at([side * 55, -42], 0.62);
  const near = Math.abs(pose.bodyYaw) > 20 && side * pose.bodyYaw < 0;
  return {
    side,
    hip: [hip[0], hip[1]],
    ankle: [middle + x, ground - lift],
    toes,
    yaw: pose.bodyYaw,
    soles: pose.soles,
    slot: near ? 'nearLeg' : 'farLeg',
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
    // Nothing reaches below the ground: what would, lies flat on it.
    const height = Math.max(-lift, (ground - y) * size);
    const bow = lean * Math.max(0, height / 150) ** 1.4;
    return [middle + (x - middle) * size * width + shift + bow, ground - height * stretch - lift];
  };
}
