/** Other ways to get along than on two feet in turn. Each takes the run's frames and keeps its pace. */
import { type Scene, type State, scenes, stride } from './scenes';

type Gait = Record<Extract<State, `running-${string}`>, Scene>;

const { frames, cycleMs, stance } = scenes['running-right'] as Scene;

function gait(keys: Scene['keys'], own: Scene['stance'] = {}): Gait {
  const run = { frames, cycleMs, stance: { ...stance, ...own }, keys };
  return { 'running-right': run, 'running-left': run };
}

/** Both feet at once, two hops in a cycle. */
export const hop = (height: number): Gait =>
  gait(
    Array.from({ length: 8 }, (_, frame) => {
      const quarter = frame % 4;
      const foot = (apart: number) =>
        [
          apart + [stride / 2, -stride / 2, -10, 8][quarter]!,
          [0, 0, 3, 2][quarter]!,
          [0, 0, -38, 16][quarter]!,
        ] as const;
      return {
        at: frame,
        lift: [0, 0, height, height * 0.85][quarter]!,
        sink: [4, -3, -6, -2][quarter]!,
        stretch: [0.96, 1.03, 1.04, 1][quarter]!,
        headPitch: [-6, 4, 6, -2][quarter]!,
        mouth: [0.2, 0.4, 0.6, 0.5][quarter]!,
        perk: [-0.35, -0.1, 0.35, 0.5][quarter]!,
        leftPaw: [
          [-12, 8],
          [-14, 4],
          [-24, -12],
          [-22, -16],
        ][quarter] as [number, number],
        rightPaw: [
          [24, 8],
          [26, 4],
          [38, -12],
          [36, -16],
        ][quarter] as [number, number],
        leftFoot: foot(-7),
        rightFoot: foot(7),
      };
    }),
    { lean: 4, bodyRoll: 5, headShift: [3, 0] },
  );

/** On a wheel, whose angle stands in the feet's toes. */
export const roll = (radius: number): Gait =>
  gait(
    Array.from({ length: 8 }, (_, frame) => {
      const angle = (stride / radius) * frame * (180 / Math.PI);
      const swing = Math.sin((frame / 8) * 2 * Math.PI);
      return {
        at: frame,
        sink: [0, 2, 3, 1][frame % 4]!,
        lean: 11 + swing * 2,
        headPitch: -2 + swing * 2,
        headRoll: 2 - swing * 2,
        mouth: 0.4,
        leftPaw: [-22 - swing * 3, -4 + swing * 2],
        rightPaw: [8 - swing * 3, -6 - swing * 2],
        leftFoot: [0, 0, angle],
        rightFoot: [0, 0, angle],
      };
    }),
  );

/** Through the air, on a long wave. */
export const drift: Gait = gait(
  Array.from({ length: 8 }, (_, frame) => {
    const [rise, fall] = [Math.sin((frame / 8) * 2 * Math.PI), Math.cos((frame / 8) * 2 * Math.PI)];
    return {
      at: frame,
      lift: 8 + rise * 5,
      lean: 12,
      stretch: 1 + fall * 0.025,
      headPitch: fall * 4,
      headRoll: 2 + rise * 2,
      mouth: 0.4,
      leftPaw: [-30, 2 + fall * 5],
      rightPaw: [4, 4 - fall * 5],
    };
  }),
);

/** On wings that beat twice in a cycle, and lift the body as they come down. */
export const flutter: Gait = gait(
  Array.from({ length: 8 }, (_, frame) => ({
    at: frame,
    perk: [1.6, 0.6, -0.55, 0.4][frame % 4]!,
    lift: [12, 17, 24, 18][frame % 4]!,
    headPitch: [3, 0, -3, 0][frame % 4]!,
    mouth: 0.4,
    leftPaw: [-6, 8],
    rightPaw: [22, 6],
    leftFoot: [-18, 2, -34],
    rightFoot: [2, 2, -26],
  })),
);
