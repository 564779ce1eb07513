/** Twelve pets that never come to rest: what their moves cost, and how many of their steps come late. */
import { setTimeout as sleep } from 'node:timers/promises';
import type { DesktopWindow } from '../src/platform';
import { createPets } from './pets';
import { cpuSeconds, familyOf, nameOf } from './processes';

const stepMs = 16;
/** Half a step later than it should be, which eyes begin to see. */
const lateMs = stepMs * 1.5;
const seconds = 8;

const pets = await createPets();
const windows: DesktopWindow[] = [];
// Columns repeat after six and rows after four, so the twelve places all differ: pet 1 stands at
// 330, 160 and pet 7 at 330, 280.
for (let at = 0; at < 12; at++) windows.push(await pets.open(40 + (at % 6) * 290, 100 + (at % 4) * 60));
await sleep(3000);

const [windowProcess] = familyOf(process.pid).filter(pid => nameOf(pid) === 'gjs') as [number];
/**
 * Measured while the pets are open but not yet set in motion, this shows how late timers come on
 * this machine anyway. The processor time is read only afterwards, so the bare timer isn't counted
 * in it.
 */
const bare = await lateShare(step => {
  const timer = setInterval(step, stepMs);
  return () => clearInterval(timer);
});
const before = [cpuSeconds([process.pid]), cpuSeconds([windowProcess])] as const;
const moving = await lateShare(step => {
  for (const [at, window] of windows.entries())
    pets.motion.engine.motionSetPhysics(`pet-${at}`, () => window, { gravity: true, bounce: 1 });
  // Only the first pet's moves are timed, while all twelve are in motion. The rate is therefore
  // that of one pet and compares directly with the one timer.
  return (windows[0] as DesktopWindow).on('move', step);
});
const [host, gtk] = [cpuSeconds([process.pid]) - before[0], cpuSeconds([windowProcess]) - before[1]];

const share = (part: number) => `${(part * 100).toFixed(1)} %`;
console.log('12 pets in motion');
console.log(`  steps later than ${lateMs} ms  ${share(moving.late)}  a bare timer: ${share(bare.late)}`);
console.log(`  steps a second         ${moving.rate.toFixed(0)}  a bare timer: ${bare.rate.toFixed(0)}`);
console.log(`  CPU of a core          host ${share(host / seconds)}, window process ${share(gtk / seconds)}`);
pets.end();

/**
 * `start` gets the function to call at each step and answers with the one that stops it. The first
 * gap runs from the start to the first step. Without a single step the rate is 0 and the share is
 * not a number.
 */
async function lateShare(start: (step: () => void) => () => void): Promise<{ late: number; rate: number }> {
  const gaps: number[] = [];
  let last = performance.now();
  const stop = start(() => {
    const now = performance.now();
    gaps.push(now - last);
    last = now;
  });
  await sleep(seconds * 1000);
  stop();
  return { late: gaps.filter(gap => gap > lateMs).length / gaps.length, rate: gaps.length / seconds };
}
