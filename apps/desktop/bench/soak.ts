/**
 * Plays a day's work of the window process in minutes: a million messages, among them moves, bubbles, loads, menus and
 * new windows. It must answer all the time, lose no window, and need no more memory at the end than at half-time.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { notice, push, request } from '../protocol/bridge';
import { ownCheck } from '../protocol/check';
import type { DesktopWindow } from '../src/platform';
import { childOf, startRig } from '../src/platform/gtk/test-rig';
import { memoryOf } from './processes';

/**
 * A smaller number as the first argument makes a shorter run.
 */
const messagesWanted = Number(process.argv[2] ?? 1_000_000);
const pets = 8;
const anything = ownCheck<unknown[]>();

/**
 * Counted by the text of the warning, so this must match the platform's wording.
 */
let lost = 0;
let longestAnswerMs = 0;
const { platform, stop } = await startRig({
  warn: (_, message) => {
    if (message === 'window process ended') lost++;
  },
});
const page = join(platform.app.paths.home, 'soak.html');
writeFileSync(
  page,
  `<!doctype html><style>
    .sprite { width: 140px; height: 140px; border-radius: 50%; background: orange; animation: hop 1s steps(8) infinite }
    @keyframes hop { to { transform: translateY(40px) } }
  </style><div class="bubble"></div><div class="sprite"></div>`,
);

/**
 * Counts both directions. A notice is one message; a request is two, with its answer.
 */
let messages = 0;
platform.bridge.on(notice('contract:echo', ownCheck<[]>()), () => messages++);
platform.bridge.handle(request<unknown>()('soak:ask', ownCheck<[unknown]>()), (_, value) => {
  messages += 2;
  return value;
});

/**
 * Windows stand 120 apart and are 340 wide, so neighbours overlap. All share one process group for
 * their pages.
 */
async function open(at: number): Promise<DesktopWindow> {
  const window = platform.windows.create({
    title: `Soak ${at}`,
    kind: 'companion',
    bounds: { x: at * 120, y: 100, width: 340, height: 420 },
    page: { script: 'contract', processGroup: 'soak' },
  });
  window.showInactive();
  await window.page.loadFile(page);
  return window;
}

const windows = await Promise.all(Array.from({ length: pets }, (_, at) => open(at)));
/**
 * Looked up once the windows are open, since the samples below need both processes. The pages'
 * process is a child of the window process, not of this one.
 */
const gjs = childOf(process.pid, 'gjs');
const web = childOf(gjs, 'WebKitWeb');
const samples: { messages: number; gjs: number; web: number }[] = [];
const started = performance.now();

/**
 * Runs beside the load and asks four times a second for something that needs an answer. The
 * longest wait shows whether the window process stalled at any moment, not just on average.
 */
const watch = setInterval(async () => {
  const asked = performance.now();
  await windows[0]?.nativeId();
  longestAnswerMs = Math.max(longestAnswerMs, performance.now() - asked);
}, 250);

let step = 0;
// Each step sends 10 moves and 2 pushes to each of 8 windows, 96 messages, and one question with
// its answer, 98 in all. What pages send back is added by the handlers above as it arrives.
while (messages < messagesWanted) {
  step++;
  for (const [at, window] of windows.entries()) {
    // Every move has another x than the one before, so none repeats a position that is already
    // set.
    for (let move = 0; move < 10; move++, messages++)
      window.setPosition({ x: at * 120 + (step % 50) + move, y: 100 + (step % 30) });
    // The texts change in length from step to step, up to 199 characters here and 2,999 in the
    // question below, so that buffers of many sizes come and go.
    window.page.send(push('contract:heard', anything), 'a bubble', step, 'x'.repeat(step % 200));
    window.page.send(push('contract:ask', anything), step, 'soak:ask', ['y'.repeat(step % 3000)]);
    messages += 2;
  }
  // Answers come back at their own pace; running far ahead of them would only measure the queue.
  await windows[step % pets]?.nativeId();
  messages += 2;
  // Takes the windows in turn: step 100 changes window 1, step 800 window 0. The query makes each
  // load a different address, and the script then reads it back into the bubble.
  if (step % 100 === 0) {
    const window = windows[(step / 100) % pets] as DesktopWindow;
    window.hide();
    window.setInputShape([{ x: 0, y: 0, width: 100 + (step % 100), height: 200 }]);
    window.showInactive();
    await window.page.loadFile(page, { step: String(step) });
    await window.page.runScript('document.querySelector(".bubble").textContent = location.search');
  }
  // Replaces one window in turn, step 500 window 1, step 4,000 window 0. The new one takes the
  // same place in the list, so the number stays at 8. The capture makes the new page deliver a
  // picture as well.
  if (step % 500 === 0) {
    const at = (step / 500) % pets;
    windows[at]?.destroy();
    windows[at] = await open(at);
    await windows[at].page.capture();
  }
  // Samples are taken by steps and not by time, so a slow machine gets as many as a fast one for
  // the same steps.
  if (step % 200 === 0) {
    const sample = { messages, gjs: memoryOf([gjs]), web: memoryOf([web]) };
    samples.push(sample);
    if (samples.length % 10 === 0)
      console.log(
        `${messages} messages, window process ${sample.gjs.toFixed()} MiB, pages ${sample.web.toFixed()} MiB`,
      );
  }
}
// Stopped before the rig is, or it would go on asking windows that are gone. The pause lets late
// answers arrive.
clearInterval(watch);
await sleep(500);

/** Between two collections memory goes up and down; a leak raises the floor. */
const floor = (part: typeof samples, process: 'gjs' | 'web') =>
  Math.min(...part.map(sample => sample[process]));
/**
 * Compares the lowest value of the last fifth with that of the fifth just before half-time. With
 * 50 samples these are samples 40 to 49 and 15 to 24, so growth while everything warms up does not
 * count.
 */
const grown = (process: 'gjs' | 'web') => {
  const fifth = Math.ceil(samples.length / 5);
  const halfTime = samples.length >> 1;
  return floor(samples.slice(-fifth), process) - floor(samples.slice(halfTime - fifth, halfTime), process);
};
/**
 * A hidden window does not count, so one that failed to come back after hide() shows here too.
 */
const windowsLeft = platform.windows.all().filter(window => window.isVisible()).length;
console.log(`
${messages} messages in ${((performance.now() - started) / 60_000).toFixed(1)} minutes
  window process lost      ${lost} times (must be 0)
  windows left             ${windowsLeft} of ${pets}
  longest answer           ${longestAnswerMs.toFixed()} ms
  window process grew by   ${grown('gjs').toFixed(1)} MiB
  pages grew by            ${grown('web').toFixed(1)} MiB`);
await stop();
/**
 * The figures are printed first, so a failed run still tells which limit it broke. The exit code
 * is 0 only if the window process also grew by less than 20 MiB and the pages by less than 50.
 */
const isSound = lost === 0 && windowsLeft === pets && longestAnswerMs < 1_000;
process.exit(isSound && grown('gjs') < 20 && grown('web') < 50 ? 0 : 1);
