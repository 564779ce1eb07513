/** Rain on leaves: a soft hush, and single drops in it. */
import {
  createRandom,
  drop,
  filterRing,
  highPass,
  level,
  lowPass,
  noise,
  type Signal,
  type Stereo,
  sampleRate,
  silence,
  swell,
} from './signal';

const seconds = 24;
const dropsPerSecond = 90;
const heavyDropsPerSecond = 2.5;
/** The wind lets it fall thicker for a while. */
const gusts = [swell(2, 5, 6, seconds), swell(14.5, 3.5, 5, seconds)];

export function rain(): Stereo {
  const random = createRandom(7);
  const hush = (): Signal => {
    const near = filterRing(
      noise(seconds, random),
      highPass(700),
      highPass(700),
      lowPass(4800),
      lowPass(9000),
    );
    const far = filterRing(noise(seconds, random), highPass(120), highPass(120), lowPass(520), lowPass(520));
    return near.map((sample, at) => {
      const thickness = gusts.reduce((sum, gust) => sum + 0.45 * gust(at), 0.8);
      return thickness * sample + (far[at] as number);
    });
  };
  const sides: Stereo = [hush(), hush()];
  const ringLength = sides[0].length;
  for (let count = 0; count < seconds * dropsPerSecond; count++) {
    // Most are far away.
    const gain = 0.03 + 0.8 * random() ** 7;
    drop(sides, Math.floor(random() * ringLength), patter(1400 + 3200 * random(), 0.006), gain, random());
  }
  for (let count = 0; count < seconds * heavyDropsPerSecond; count++) {
    const gain = 0.08 + 0.4 * random() ** 3;
    drop(sides, Math.floor(random() * ringLength), patter(480 + 700 * random(), 0.022), gain, random());
  }
  return level(sides, -27);
}

/** One drop: a short tone that rises a little, as bubbles do. */
function patter(hertz: number, decaySeconds: number): Signal {
  return silence(decaySeconds * 7).map((_, at) => {
    const since = at / sampleRate;
    const attack = Math.min(1, since / 0.0015);
    return attack * Math.exp(-since / decaySeconds) * Math.sin(2 * Math.PI * hertz * since * (1 + since * 4));
  });
}
