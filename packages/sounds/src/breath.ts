/** The two short sounds that begin a breath: a soft bowl that rises, and one that sinks. */
import { type Signal, sampleRate, silence } from './signal';

const seconds = 2.4;
/** How high above its note a bowl rings along, how loud, and how soon that fades. */
const overtones = [
  { ratio: 1, gain: 1, fadeSeconds: 0.62 },
  { ratio: 2.003, gain: 0.22, fadeSeconds: 0.38 },
  { ratio: 2.99, gain: 0.07, fadeSeconds: 0.22 },
];
const notes = { g: 392, c: 523.25 };
const peak = 0.42;

export const inhale = (): Signal => bowl([notes.g, notes.c]);
export const exhale = (): Signal => bowl([notes.c, notes.g]);

/** The second note joins the first before that has died away. */
function bowl([first, second]: [number, number]): Signal {
  const sound = silence(seconds).map((_, at) => {
    const since = at / sampleRate;
    return 0.8 * strike(first, since) + strike(second, since - 0.22);
  });
  const loudest = sound.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  // To nothing at the end.
  return sound.map((sample, at) => (sample * peak * Math.min(1, (sound.length - at) / 4000)) / loudest);
}

function strike(hertz: number, since: number): number {
  if (since < 0) return 0;
  const attack = Math.sin((Math.PI / 2) * Math.min(1, since / 0.07)) ** 2;
  return (
    overtones.reduce(
      (sum, { ratio, gain, fadeSeconds }) =>
        sum + gain * Math.exp(-since / fadeSeconds) * Math.sin(2 * Math.PI * hertz * ratio * since),
      0,
    ) * attack
  );
}
