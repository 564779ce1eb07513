/*
 * Draws a cat with a curling tail, white mitts and whiskers. The species first passes the pose
 * through `manner`, which tones down the expression and uses `settled` to bring idle paws to the
 * ground. The tail reads mood, ear twitches and sway from its pose, the mitts follow the paws of
 * the arms, and the whiskers follow the head. Most other parts come from shared builders that take
 * the palettes defined at the top.
 */
import type { FaceColours } from '../colours';
import type { Part, Species } from '../figure';
import { bareHead } from '../parts/bald';
import { pointedEars } from '../parts/ears';
import { cheeks, eyes, snout } from '../parts/face';
import { arms, bib, bySlot, feet, type SkinColours, trunk } from '../parts/limbs';
import { bend, between, clamp, ellipse, line, mix, onCurve, points, type Vec } from '../shapes';

const coat = { dark: '#383649', edge: '#1b1a27', white: '#fbf6f3' };

const face: FaceColours = {
  skin: coat.white,
  shade: '#ddd3d6',
  ink: '#1e1c2b',
  iris: '#fff0a3',
  pupil: '#f3c64b',
  slit: '#221f30',
  lashes: '#e9e4f5',
  blush: '#d8687c',
  brow: '#8d8aa5',
  nose: '#ef8f96',
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: '#4b495e',
  shade: coat.dark,
  belly: coat.white,
  crease: coat.edge,
  foot: coat.white,
  pad: '#ef9aa0',
};

/** It stands like a question mark, and its tip has an opinion of its own. */
const tail: Part = ({ trunk, pose }) => {
  // Once the body turns by more than 10 the tail changes sides; the same limit makes `manner`
  // treat the cat as busy.
  const way = pose.bodyYaw > 10 ? -1 : 1;
  const [x, y] = trunk.place([way * 0.4, 0.55, -0.8]);
  // Sadness flattens the tail: at `perk` -1 heights are multiplied by 0.25, so the point at 62
  // sinks to 15.5 while its sideways distance stays the same.
  const low = clamp(-pose.perk, 0, 1);
  // The flick reaches the tip in full and `crown` by 0.4, but not the four points before them, so
  // the lower tail holds still while its end moves.
  const flick = pose.flutter * 0.3 + pose.ears[0] * 0.7 + pose.sway[0];
  const at = (across: number, up: number): Vec => [x + way * across, y - up * (1 - low * 0.75)];
  const [root, heel, bow, top] = [at(0, 0), at(58, -16), at(34, 34), at(44, 62)];
  const [crown, tip] = [at(46 + flick * 0.4, 84), at(59 + flick, 63)];
  // Blending two quadratic curves with the same `t` gives a cubic one, the last step of de
  // Casteljau's construction.
  const cubic = (a: Vec, b: Vec, c: Vec, d: Vec, t: number): Vec =>
    between(onCurve(a, b, c, t), onCurve(b, c, d, t), t);
  // The first 60 percent of the steps follow the cubic and the rest a quadratic curve. Both pass
  // through `top`, so the pieces join without a gap; change that point in both or neither.
  const along = (t: number): Vec =>
    t < 0.6 ? cubic(root, heel, bow, top, t / 0.6) : onCurve(top, crown, tip, (t - 0.6) / 0.4);
  // Eighty overlapping discs form the tail, narrowing from a radius of 7.6 to about 5.6. Dividing
  // by 79 puts the last disc exactly on the tip.
  const path = Array.from({ length: 80 }, (_, step) => {
    const radius = 7.6 - step * 0.025;
    return ellipse(...along(step / 79), radius, radius);
  });
  return { behind: [{ path, fill: skin.skin, line: { colour: coat.edge, width: 2.4 } }] };
};

/**
 * Arms whose `palm` is 0.3 or more get no mitt, and the others get one in the same slot as the
 * arm, so both are layered together.
 */
const mitts: Part = ({ arms }) =>
  bySlot(
    arms
      .filter(({ palm }) => palm < 0.3)
      .map(({ paw: [x, y], slot }) => ({
        slot,
        layers: [
          { path: ellipse(x, y, 8.6, 7.8), fill: coat.white, line: { colour: coat.edge, width: 2.2 } },
        ],
      })),
  );

/**
 * Written once for one side; `hairs` mirrors them with `side` and turns y around, because spots on
 * the head count upwards.
 */
const whiskers = ['34 -2, 49 -5', '34 4, 49 5'].map(text => line(points(text)));

const hairs: Part = ({ head }) => ({
  face: [-1, 1].flatMap(side =>
    whiskers.map(hair => ({
      path: bend(hair, ([x, y]) => head.on([side * x * 1.35, -24 - y * 1.3], 1.02)),
      line: { colour: '#c9c5d8', width: 1.6 },
      flat: true,
    })),
  ),
});

/** Sits with its front paws on the ground, unless there is something to do. */
const settled = ([x, y]: Vec, side: number, busy: number): Vec => {
  // Paws at -20 or higher up, or 34 and more from the middle, stay put. For an idle paw at [24,
  // -10] on side 1, `low` is 0.5, which moves it halfway to x = 12 and down by 10, to [18, 0].
  const low = clamp((y + 20) / 20, 0, 1) * (Math.abs(x) < 34 ? 1 - busy : 0);
  return [mix(x, side * 12, low), y + low * 20];
};

/** A cat who has seen your code and says nothing. */
export const nori: Species = {
  build: {
    trunk: { radii: [38, 34, 34], height: 35 },
    head: { radii: [51, 40, 45], above: 57 },
    eye: [27, 0],
    reach: 38,
    size: 0.94,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#f6f2ff', rimWidth: 2, rimOpacity: 0.7 },
  face,
  manner: pose => {
    // When the body is not turned, `tongue` serves as a sliding scale: the further it is out, the
    // less the paws are pulled to the ground. A turn past 10 frees them completely.
    const busy = pose.bodyYaw > 10 ? 1 : pose.tongue;
    return {
      ...pose,
      lids: [pose.lids[0] * 0.8, pose.lids[1] * 0.8],
      smile: pose.smile * 0.7,
      mouth: pose.mouth * 0.7,
      headRoll: pose.headRoll * 0.6,
      blush: pose.blush * 0.8,
      leftPaw: settled(pose.leftPaw, -1, busy),
      rightPaw: pose.peering ? pose.rightPaw : settled(pose.rightPaw, 1, busy),
    };
  },
  parts: {
    tail,
    ears: pointedEars(
      { outside: '#4b495e', inside: '#ef9aa0', edge: coat.edge, tip: '#4b495e' },
      [46, 44],
      [37, 34],
    ),
    feet: feet(skin),
    trunk: trunk({ ...skin, belly: skin.skin }),
    bib: bib(coat.white, [13, 19]),
    arms: arms(skin),
    mitts,
    head: bareHead({ light: '#5d5b72', dark: '#403e52', edge: coat.edge }),
    hairs,
    cheeks: cheeks(face, 44, -24),
    eyes: eyes(face, { right: 27, up: 1, rx: 12, ry: 13.5, brow: 19 }),
    snout: snout(face, -19),
  },
};
