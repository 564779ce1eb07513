/** From key poses to the frames of an animation: easing between them, and loose parts that follow late. */
import { posture, type Species, stand } from './figure';
import { atRest, mixPoses, type Pose } from './pose';
import { clamp, type Vec } from './shapes';
import { flat } from './solid';

/** How a pose is reached: gently, thrown (fast at first) or falling (fast at last). */
export type Ease = 'gentle' | 'thrown' | 'falling';

/** A key pose at a frame; what it leaves out is as in the act's own stance. */
export type Key = { at: number; ease?: Ease } & Partial<Pose>;

export type Act = { frames: number; cycleMs: number; stance?: Partial<Pose>; keys: readonly Key[] };

const eased: Record<Ease, (t: number) => number> = {
  gentle: t => t * t * (3 - 2 * t),
  thrown: t => 1 - (1 - t) ** 2,
  falling: t => t * t,
};

export function framesOf(species: Species, act: Act): Pose[] {
  const poses = Array.from({ length: act.frames }, (_, frame) => poseAt(act, frame));
  const sway = followThrough(species, act);
  return poses.map((pose, frame) => {
    const late = sway[frame] as Vec;
    const moved = { ...pose, sway: [pose.sway[0] + late[0], pose.sway[1] + late[1]] as const };
    return species.manner?.(moved) ?? moved;
  });
}

export function poseAt({ frames, stance, keys }: Act, time: number): Pose {
  const posed = keys.map(({ at, ease, ...pose }) => ({ at, ease, pose: { ...atRest, ...stance, ...pose } }));
  const cycle = ((time % frames) + frames) % frames;
  const next = posed.findIndex(key => key.at > cycle);
  const to = posed[next === -1 ? 0 : next]!;
  const from = posed.at(next === -1 ? -1 : next - 1)!;
  const span = (to.at - from.at + frames) % frames || frames;
  const passed = (cycle - from.at + frames) % frames;
  return mixPoses(from.pose, to.pose, eased[to.ease ?? 'gentle'](passed / span));
}

/** Tips hang on the head by a damped spring. A few cycles in, their motion repeats, so the loop closes. */
function followThrough(species: Species, act: Act): Vec[] {
  const steps = 24;
  const dt = act.cycleMs / 1000 / act.frames / steps;
  const [stiffness, damping] = [260, 15];
  const anchor = (time: number): Vec => {
    const pose = poseAt(act, time);
    return posture(species.build, pose)(flat(stand(species, pose).head.place([0, -1, 0])));
  };
  const path = Array.from({ length: act.frames * steps }, (_, step) => anchor(step / steps));
  let [x, y] = path[0] as Vec;
  let [vx, vy] = [0, 0];
  const late: Vec[] = [];
  for (let cycle = 0; cycle < 5; cycle++)
    for (const [step, [ax, ay]] of path.entries()) {
      if (step % steps === 0) late[step / steps] = [limit(x - ax), limit(y - ay)];
      vx += ((ax - x) * stiffness - vx * damping) * dt;
      vy += ((ay - y) * stiffness - vy * damping) * dt;
      x += vx * dt;
      y += vy * dt;
    }
  return late;
}

const limit = (value: number): number => clamp(value * 0.45, -7, 7);
