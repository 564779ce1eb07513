/*
 * Draws a tortoise as a trunk in front of a larger dome. `domeOf` derives the shell from the
 * trunk's position and turn, so `dome` follows the body without state of its own, and `plastron`
 * bends the belly plate onto the trunk. Eyes and glasses share one set of measures. The idle scene
 * swaps in its own keys, with the look moving from side to side, and `manner` slows the pose and
 * lets the head sink when the mood is low.
 */
import type { FaceColours } from '../colours';
import type { Figure, Part, Species } from '../figure';
import { type Layer, shaded } from '../paint';
import { bareHead } from '../parts/bald';
import { cheeks, type Eyes, eyes, glasses, wideMouth } from '../parts/face';
import { arms, feet, type SkinColours, trunk } from '../parts/limbs';
import { scenes } from '../scenes';
import { bend, ellipse, line, loop, points, radians, type Vec } from '../shapes';
import { type Solid, type Spot, solid } from '../solid';

/**
 * `rim` colours the outer band of the dome, `light` and `dark` shade its middle, and `plate` fills
 * the scales on top.
 */
const shell = { light: '#5fb3ab', dark: '#2d7f83', edge: '#1d5158', rim: '#8fd0bd', plate: '#7cc6b6' };

const face: FaceColours = {
  skin: '#ffe9bd',
  shade: '#f0cc92',
  ink: '#2a3b44',
  iris: '#b98543',
  pupil: '#2b2420',
  blush: '#f3a07c',
  brow: '#a98a52',
  nose: '#a98a52',
  tongue: '#ff8f8a',
};

const skin: SkinColours = {
  skin: '#f9dca6',
  shade: '#e8bf83',
  belly: '#fff6dd',
  crease: '#99703f',
  foot: '#f0cc92',
  pad: '#f3b08a',
};

/**
 * Used by both `eyes` and `glasses`, so the frames stay around the eyes when these numbers change.
 * `build.eye` repeats 29 and 7 as separate literals.
 */
const gaze: Eyes = { right: 29, up: 7, rx: 9.5, ry: 11, brow: 17.5 };

/** Bulges out of the back, and shows all around the trunk. */
const domeOf = ({ trunk }: Figure): Solid => {
  // The offset passes through `trunk.aim` before it is added to the centre, so the shell swings
  // with the body instead of staying behind it on the screen. Its radii exceed the trunk's in all
  // three directions, which leaves a visible border.
  const [x, y] = trunk.aim([0, -7, -17]);
  return solid([trunk.centre[0] + x, trunk.centre[1] + y], [61, 51, 42], trunk.turn);
};

/**
 * One scale around its own origin, 20 wide and 19 high; `body.patch` carries it to each spot.
 */
const plate = loop(points('-10 0, -5.5 -9.5, 5.5 -9.5, 10 0, 5.5 9.5, -5.5 9.5'));
/**
 * Spots for one side, as angles to the right and up. `dome` mirrors them, so seven entries make 14
 * plates. Values beyond 90 lie round the back and come into view as the body turns.
 */
const plates: readonly Spot[] = points('70 0, 84 36, 84 -34, 108 2, 132 32, 132 -28, 156 2');

const dome: Part = figure => {
  const body = domeOf(figure);
  const [x, y] = body.centre;
  // The outline shrunk to 85 percent around the dome's centre. What remains outside it shows as
  // the rim, and it also bounds the plates.
  const inner = bend(body.outline, ([u, v]): Vec => [x + (u - x) * 0.85, y + (v - y) * 0.85]);
  const edge = { colour: shell.edge, width: 1.8 };
  // Keeps plates that clearly face the viewer. At a depth of 14 or less a plate sits near the edge
  // or on the far side, where it would show through or be squeezed to a sliver.
  const seen = ([right, up]: Spot): boolean => body.at([right, up])[2] > 14;
  return {
    behind: [
      { path: body.outline, fill: shell.rim, line: { colour: shell.edge, width: 2.4 } },
      // Seams of the rim.
      ...Array.from({ length: 18 }, (_, step): Layer => {
        const angle = radians(step * 20 + 10);
        // The seams run from 0.7 to 1.1 of nearly the dome's size. The inner end disappears under
        // the middle layer, which starts at 0.85, and the outer end overshoots, so `within` has to
        // cut it at the outline.
        const at = (reach: number): Vec => [
          x + Math.cos(angle) * 62 * reach,
          y + Math.sin(angle) * 52 * reach,
        ];
        return { path: line([at(0.7), at(1.1)]), line: edge, within: body.outline, flat: true };
      }),
      {
        path: inner,
        fill: shaded(y - 40, y + 45, shell.light, shell.dark),
        line: { ...edge, width: 2.2 },
        flat: true,
      },
      ...[-1, 1]
        .flatMap(side => plates.map(([right, up]): Spot => [side * right, up]))
        .filter(seen)
        .map(spot => ({
          path: bend(plate, body.patch(spot)),
          fill: shell.plate,
          line: edge,
          within: inner,
          flat: true,
        })),
    ],
  };
};

const plastron: Part = ({ trunk }) => {
  // Shape and seams go through the same patch, so the plate stays in one piece when the trunk
  // turns. `within` stops the shape at the trunk's outline and the seams at the shape.
  const on = trunk.patch([0, -8]);
  const shape = bend(ellipse(0, 0, 30, 31), on);
  const seam = (text: string): Layer => ({
    path: bend(line(points(text)), on),
    line: { colour: '#dcb877', width: 2 },
    within: shape,
    flat: true,
  });
  return {
    trunk: [
      { path: shape, fill: skin.belly, within: trunk.outline, flat: true },
      seam('-32 -10, 0 -7, 32 -10'),
      seam('-32 9, 0 12, 32 9'),
    ],
  };
};

/** An old tortoise who has read everything twice and is in no hurry to read it again. */
export const otto: Species = {
  build: {
    trunk: { radii: [43, 38, 36], height: 39 },
    head: { radii: [45, 37, 41], above: 62 },
    eye: [29, 7],
    reach: 36,
    size: 0.95,
  },
  contour: { colour: face.ink, width: 2.6, rim: '#fbfff4', rimWidth: 1.8, rimOpacity: 0.6 },
  face,
  scenes: {
    idle: {
      ...scenes.idle,
      // Reads a line, is pleased with it, and thinks it over.
      keys: [
        { at: 0 },
        { at: 1, look: [-0.8, 0.4] },
        { at: 2, look: [0, 0.5] },
        { at: 3, look: [0.8, 0.4] },
        { at: 4, lids: [0, 0], squint: 1, smile: 1, mouth: 0.35, blush: 0.95 },
        { at: 5, look: [0.4, -0.9], browLift: 2.5, leftPaw: [-12, 4] },
      ],
    },
  },
  // Most movements are cut to between 40 and 80 percent, `lift` the most. The head shift grows as
  // `perk` falls below 0: -0.5 lowers the head by 7.5 and -1 by 15, while a good mood adds
  // nothing.
  manner: pose => ({
    ...pose,
    lids: [pose.lids[0] * 0.8, pose.lids[1] * 0.8],
    lift: pose.lift * 0.4,
    headRoll: pose.headRoll * 0.5,
    lean: pose.lean * 0.5,
    mouth: pose.mouth * 0.7,
    smile: pose.smile * 0.7,
    // Sad tortoises go home.
    headShift: [pose.headShift[0], pose.headShift[1] + Math.max(0, -pose.perk) * 15],
  }),
  parts: {
    dome,
    feet: feet(skin),
    trunk: trunk(skin),
    plastron,
    arms: arms(skin),
    head: bareHead({
      light: '#ffeac0',
      dark: '#f3cf96',
      edge: skin.crease,
      marks: [
        [-12, 58],
        [8, 64],
        [24, 52],
      ],
    }),
    cheeks: cheeks(face, 47, -25),
    eyes: eyes(face, gaze),
    glasses: glasses(gaze, '#8a5a3c'),
    mouth: wideMouth(face, -34, 9),
  },
};
