/** Waves on a quiet shore: each comes in, breaks, and runs back over the sand. */
import {
  createRandom,
  filterRing,
  highPass,
  level,
  lowPass,
  noise,
  type Signal,
  type Stereo,
  swell,
} from './signal';

const seconds = 48;
/** When each begins, and how high it is. No two follow each other alike. */
const waves = [
  { at: 1, height: 0.8 },
  { at: 10.5, height: 0.55 },
  { at: 18.5, height: 1 },
  { at: 29.5, height: 0.65 },
  { at: 38, height: 0.85 },
];

export function shore(): Stereo {
  const random = createRandom(11);
  const sea = (side: number): Signal => {
    const deep = filterRing(noise(seconds, random), highPass(70), highPass(70), lowPass(200), lowPass(320));
    const body = filterRing(noise(seconds, random), highPass(180), lowPass(700), lowPass(1500));
    const foam = filterRing(noise(seconds, random), highPass(1300), lowPass(4200), lowPass(7500));
    // A wave comes along the shore, so one ear hears it earlier.
    const swells = waves.map(({ at, height }, count) => {
      const begins = at + (count % 2 ? side : 1 - side) * 0.35;
      return {
        height,
        roll: swell(begins, 3.6, 6, seconds),
        crash: swell(begins + 1.7, 2, 5, seconds),
        hiss: swell(begins + 2.6, 1.8, 7.5, seconds),
      };
    });
    return deep.map((rumble, at) => {
      let sample = 1.6 * rumble + 0.1 * (body[at] as number) + 0.04 * (foam[at] as number);
      for (const { height, roll, crash, hiss } of swells) {
        sample += height * 2 * roll(at) * rumble;
        sample += height * 1.05 * crash(at) ** 1.5 * (body[at] as number);
        sample += height * 0.8 * hiss(at) ** 2 * (foam[at] as number);
      }
      return sample;
    });
  };
  return level([sea(0), sea(1)], -27);
}
