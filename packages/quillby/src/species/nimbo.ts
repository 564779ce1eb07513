/*
 * Draws a cloud whose weather follows its mood. `billows` places eight circles around trunk and
 * head, `body` passes them to `mass` and adds three inner folds, and `hands` adds puffs or arms. A
 * falling `perk` first darkens the body and then brings rain, while an open mouth together with
 * squinting eyes brings out the rainbow. `manner` lifts the cloud and lowers the paws but leaves
 * `perk` alone, so `isRaining` gives the same answer there and in `rain`.
 */
import { type FaceColours, mixColours } from '../colours';
import { type Figure, middle, type Part, type Species } from '../figure';
import { drift } from '../gaits';
import type { Layer } from '../paint';
import { cheeks, eyes, wideMouth } from '../parts/face';
import { bySlot } from '../parts/limbs';
import { mass } from '../parts/mass';
import type { Pose } from '../pose';
import { scenes } from '../scenes';
import { bend, clamp, ellipse, limb, line, mix, type Path, radians, trace, type Vec } from '../shapes';

const vapour = { light: '#ffffff', dark: '#b9cdf3', edge: '#7d95c9' };

const face: FaceColours = {
  skin: '#f4f8ff',
  shade: vapour.dark,
  ink: '#34466f',
  iris: '#6f9be0',
  pupil: '#26345a',
  blush: '#ffb0b8',
  brow: '#8ea6d6',
  nose: '#8ea6d6',
  tongue: '#ff8f9a',
};

/**
 * Centre first, then radius; `fold` and `body` both unpack it by position.
 */
type Billow = readonly [x: number, y: number, radius: number];

/** Around the rim, from the left over the top to the right, and along the bottom. */
const billows = ({ trunk, head, pose }: Figure): Billow[] => {
  // The order matters beyond this list: `body` picks entries 0, 2 and 4 by index for its folds, so
  // a billow inserted before them moves the folds to other puffs.
  const [x, y] = trunk.centre;
  const [u, v] = head.centre;
  // Sway moves the upper puffs by different shares and leaves the four around the trunk where they
  // are. A sway of 10 to the side shifts the outer head puffs by 4 and the two top ones by 7, so
  // the cloud wobbles over a steady base.
  const [dx, dy] = pose.sway;
  return [
    [x - 45, y + 6, 24],
    [u - 37 + dx * 0.4, v + 8, 26],
    [u - 13 + dx * 0.7, v - 23 + dy * 0.7, 25],
    [u + 19 + dx * 0.7, v - 18 + dy * 0.7, 23],
    [u + 38 + dx * 0.4, v + 11, 24],
    [x + 46, y + 8, 22],
    [x + 17, y + 13, 22],
    [x - 17, y + 13, 22],
  ];
};

/** A soft line inside a billow, along its upper rim. */
const fold = ([x, y, radius]: Billow, from: number, to: number): Path =>
  line(
    [0, 0.25, 0.5, 0.75, 1].map((t): Vec => {
      // Angles are in degrees and count from the right over the top. Since y grows downwards, the
      // sine is subtracted: 185 to 110 runs from the left edge up towards the top. The factor 0.68
      // keeps the line well inside the rim.
      const angle = radians(mix(from, to, t));
      return [x + Math.cos(angle) * radius * 0.68, y - Math.sin(angle) * radius * 0.68];
    }),
  );

/** The darker, the sadder. */
const body: Part = figure => {
  // Nothing happens until `perk` drops below -0.5. At -0.75 the clamp gives 0.5 and the gloom is
  // 0.3; at -1 it reaches its limit of 0.6, so the darker colours are mixed in but do not replace
  // the cloud's own.
  const gloom = clamp(-figure.pose.perk * 2 - 1, 0, 1) * 0.6;
  const rim = billows(figure);
  return mass({
    light: mixColours(vapour.light, '#aab4cc', gloom),
    dark: mixColours(vapour.dark, '#7787ad', gloom),
    edge: vapour.edge,
    lumps: () => rim.map(([x, y, radius]) => ellipse(x, y, radius, radius * 0.94)),
    details: () =>
      [fold(rim[0]!, 185, 110), fold(rim[2]!, 165, 85), fold(rim[4]!, 60, -10)].map(path => ({
        path,
        line: { colour: vapour.dark, width: 2.6 },
        flat: true,
      })),
  })(figure);
};

/** At rest two puffs are enough; an arm takes shape when one is needed. */
const hands: Part = ({ arms, trunk }) =>
  bySlot(
    arms.map(({ side, shoulder, elbow, paw, slot }) => {
      const edge = { colour: vapour.edge, width: 2.2 };
      if (slot === 'nearArm') {
        // The resting puff follows the paw's height by 70 percent and otherwise keeps to a level
        // 29 below the trunk's centre, so small paw movements look calmer here.
        const [x, y] = [paw[0] + side * 4, mix(trunk.centre[1] + 29, paw[1], 0.7)];
        const toes = [-3, 3].map(toe =>
          line([
            [x + toe, y + 6.5],
            [x + toe, y + 3],
          ]),
        );
        return {
          slot,
          layers: [
            { path: ellipse(x, y, 10, 7.5), fill: '#ffffff', line: edge },
            { path: toes, line: { ...edge, width: 1.8 }, flat: true },
          ],
        };
      }
      const aside = slot === 'raisedArm';
      // A raised hand is kept at least 72 from the middle, on its own side, so that it shows
      // beside the wide body. With side -1 and a paw 20 left of the middle, the larger of 20 and
      // 72 wins and the hand lands 72 to the left. It also moves to the `back` slot below.
      const hand: Vec = aside ? [side * Math.max(side * (paw[0] - middle), 72) + middle, paw[1]] : paw;
      const path = [limb(shoulder, elbow, hand, [14, 15, 16, 18]), ellipse(...hand, 10, 9.5)];
      return { slot: aside ? 'back' : slot, layers: [{ path, fill: '#ffffff', line: edge }] };
    }),
  );

/**
 * Drawn around its own origin, with the point at the top, so that `rain` can place it by plain
 * addition.
 */
const drop = trace('M0 -8 C2 -3 5 0 5 3.5 C5 7 2.5 9 0 9 C-2.5 9 -5 7 -5 3.5 C-5 0 -2 -3 0 -8 Z');

/** It rains when something went wrong; the drops fall as far as `flutter` has turned. */
const rain: Part = ({ trunk, pose }) => ({
  behind: !isRaining(pose)
    ? []
    : [-39, -13, 13, 39].map((x, index): Layer => {
        // Each drop starts at another stage of the fall: with `flutter` at 0 the four stand at 0,
        // 0.375, 0.75 and 0.125. A full turn of 360 brings each back to where it began, so the
        // loop has no jump. The `failed` scene below adds 90 per unit of `at`, a full fall in four
        // units.
        const fallen = (pose.flutter / 360 + index * 0.375) % 1;
        const [left, top] = [trunk.centre[0] + x, trunk.centre[1] + 29 + fallen * 13];
        return {
          path: bend(drop, ([u, v]) => [left + u, top + v]),
          fill: '#7fb4f2',
          line: { colour: '#4a7cc0', width: 2 },
        };
      }),
});

const colours = ['#ff8f8a', '#ffc65c', '#8ed27a', '#7fb4f2'];

/** And a rainbow comes out when it laughs. */
const rainbow: Part = ({ head, pose }) => {
  // The product needs both an open mouth and a squint. Mouth 1 with squint 0.7 gives 0.3 * 2.4 =
  // 0.72, and the outer band then has a radius of about 57.6. Below 0.1 nothing is drawn, which
  // avoids a rainbow that barely peeks out.
  const joy = clamp((pose.mouth * pose.squint - 0.4) * 2.4, 0, 1);
  if (joy < 0.1) return {};
  const [x, y] = head.centre;
  // Half an oval from left to right, 20 taller than its radius. The bands lie 5.5 apart but are
  // 6.5 wide, so they overlap and leave no gaps.
  const arc = (radius: number): Path =>
    line(
      Array.from({ length: 9 }, (_, step): Vec => {
        const angle = Math.PI * (1 - step / 8);
        return [x + Math.cos(angle) * radius, y + 24 - Math.sin(angle) * (radius + 20)];
      }),
    );
  return {
    behind: [
      { path: arc(41 + joy * 23 - 20), fill: '#e8f3ff' },
      ...colours.map((colour, band) => ({
        path: arc(41 + joy * 23 - band * 5.5),
        line: { colour, width: 6.5 },
      })),
    ],
  };
};

/** What others hold before the chest would be before this one's face. */
const lowered = ([x, y]: Vec): Vec => [x, y > -20 && Math.abs(x) < 40 ? 12 + y * 0.5 : y];

/**
 * This one threshold decides both the drops and the extra height in `manner`, which keeps the two
 * in step.
 */
const isRaining = (pose: Pose): boolean => pose.perk < -0.6;

/** A small cloud that came in through the window and stayed. */
export const nimbo: Species = {
  build: {
    trunk: { radii: [52, 26, 36], height: 44 },
    head: { radii: [45, 36, 40], above: 30 },
    eye: [24, -14],
    reach: 34,
    size: 0.95,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#ffffff', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  scenes: {
    failed: {
      ...scenes.failed,
      keys: scenes.failed.keys.map(key => ({ ...key, flutter: key.at * 90 })),
    },
    ...drift,
  },
  // The cloud hovers 8 higher than the pose asks, and 18 when it rains, which leaves room for the
  // drops underneath. While peering, the right paw stays exactly where the pose put it.
  manner: pose => ({
    ...pose,
    lift: pose.lift + (isRaining(pose) ? 18 : 8),
    leftPaw: lowered(pose.leftPaw),
    rightPaw: pose.peering ? pose.rightPaw : lowered(pose.rightPaw),
  }),
  parts: {
    rainbow,
    rain,
    body,
    hands,
    cheeks: cheeks(face, 44, -32),
    eyes: eyes(face, { right: 26, up: -12, rx: 9, ry: 11, brow: 17 }),
    mouth: wideMouth(face, -34, 8),
  },
};
