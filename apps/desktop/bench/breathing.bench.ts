/**
 * What a minute of breathing costs, and how smoothly the orb breathes, by what the screen shows. Beside it stands a bare window
 * with two pictures of the orb's size, which change as often.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import sharp from 'sharp';
import { createDefaultPet } from '../src/default-pet';
import type { DesktopWindow } from '../src/platform';
import { answerTo, xConnection } from '../src/platform/gtk/x-connection';
import { createPractices } from '../src/practice';
import { costOf, createPets } from './pets';

const seconds = 10;
/**
 * The pause between two looks at the screen. A gap can't be told more finely than this plus the
 * time of one look.
 */
const lookMs = 4;
/** Pages wake up more often for half a minute after they were opened. */
const settlingMs = 35_000;
/**
 * `cpu` is only printed beside the result, while `lateMs` also decides in `measure` which gaps
 * count as late.
 */
const atMost = { cpu: 25, lateMs: 50 };

const { state, platform, log, userDataPath, motion, petWindows, end } = await createPets();
const { client, root } = await xConnection();

const [side, frameMs] = [400, 33];
/**
 * Each picture is one flat colour, so every change alters all pixels of the line that `watch`
 * reads, and none can be missed for looking alike.
 */
const frames = await Promise.all(
  ['#2a4f9a', '#4a7fe0'].map(async (background, at) => {
    const path = `${userDataPath}/${at}.png`;
    await sharp({ create: { width: side, height: side, channels: 4, background } }).toFile(path);
    return path;
  }),
);
const bare = platform.windows.create({
  title: 'bare',
  kind: 'companion',
  bounds: { x: 100, y: 200, width: 460, height: 704 },
  page: { script: 'letter' },
});
await bare.page.loadUrl('data:text/html,');
bare.showInactive();
const place = { middle: 0, bottom: 30, width: side, height: side, mirrored: false, opacity: 1 };
// At 33 ms a picture, about 300 changes fall into the ten seconds of watching, which is a rate of
// 30.
bare.setMovingPictures([{ layer: 'under', frames, frameMs, startsAt: 0, ...place }]);
await sleep(settlingMs);
const baseline = await measure(bare);
// Gone before the pet appears, so that its pictures neither add to the pet's cost nor show up in
// front of it.
bare.destroy();

const pet = createDefaultPet({
  ...{ state, log, motion, petWindows },
  refreshTrayMenu() {},
  openExternalUrl: async () => {},
});
pet.showDefaultPet();
await sleep(settlingMs);
const practices = createPractices({
  platform,
  log,
  defaultPet: pet,
  signatureOf: () => undefined,
  soundsAllowed: () => false,
  readSound: async () => '',
  media: { resolveSessionMedia: async url => url },
  info: { show() {}, refresh() {}, close() {} },
});
// Nine cycles of 4 + 6 seconds last 90 seconds. The pause of 5 seconds, 10 of reckoning and 10 of
// watching take about 25, so the practice is still going when the last look is taken.
await practices.open(
  { pluginId: 'bench', signal: new AbortController().signal },
  {
    session: {
      kind: 'breathing',
      title: 'Breathe',
      autoStart: true,
      countdownSeconds: 0,
      patterns: [
        {
          id: 'calm',
          name: 'Calm',
          phases: [
            { kind: 'in', seconds: 4 },
            { kind: 'out', seconds: 6 },
          ],
          cycles: 9,
        },
      ],
      patternId: 'calm',
    },
    onEvent() {},
    onClosed() {},
  },
);
await sleep(5000);
/**
 * The orb is measured through the pet's own window, which exists since `showDefaultPet`.
 */
const breathing = await measure(pet.getDefaultPetWindow()!);

/**
 * The widths given to `padEnd` keep the columns in line, also where a figure has no limit and
 * passes an empty text.
 */
const figure = (name: string, value: string, most: string, bare: string) =>
  console.log(`  ${name.padEnd(20)}${value.padEnd(10)}${most.padEnd(14)}a bare window: ${bare}`);
console.log('A pet breathes with its user');
figure('CPU of a core', `${breathing.cpu} %`, `at most ${atMost.cpu}`, `${baseline.cpu} %`);
console.log(`${''.padEnd(22)}${breathing.parts}`);
figure('pictures a second', `${breathing.rate}`, '', `${baseline.rate}`);
figure(`later than ${atMost.lateMs} ms`, `${breathing.late}`, 'at most 0', `${baseline.late}`);
figure('longest rest', `${breathing.longest} ms`, '', `${baseline.longest} ms`);
end();

/** Looking costs something itself, so it comes after the reckoning. */
async function measure(window: DesktopWindow) {
  // The two halves follow each other, so one call takes about twice `seconds`, and the gaps come
  // from a later stretch than the CPU figure.
  const { cpu, cpuOf } = await costOf(seconds);
  const gaps = await watch(window);
  return {
    cpu: cpu.toFixed(0),
    parts: [...cpuOf].map(([name, share]) => `${name} ${share.toFixed(1)}`).join(', '),
    rate: (gaps.length / seconds).toFixed(0),
    late: gaps.filter(gap => gap > atMost.lateMs).length,
    longest: Math.max(...gaps).toFixed(0),
  };
}

/** How long each picture stayed, in milliseconds, on a line through the orb's left half. */
async function watch(window: DesktopWindow): Promise<number[]> {
  // Read once, so the window has to stay where it is while it is watched.
  const { x, y, height } = window.getBounds();
  const gaps: number[] = [];
  const until = performance.now() + seconds * 1000;
  let [seen, since] = ['', performance.now()];
  while (performance.now() < until) {
    // One row of 130 pixels, starting 50 to the right of the window's left edge and 200 above its
    // lower edge. It is read from the root window, so it holds what the screen shows and not what
    // the page believes it has drawn. The pictures have to cover this row.
    const { data } = await answerTo<{ data: Buffer }>(reply =>
      client.GetImage(2, root, x + 50, y + height - 200, 130, 1, 0xffffffff, reply),
    );
    // Latin-1 turns each byte into one character, so comparing the texts compares the pixels
    // exactly.
    const now = data.toString('latin1');
    // The first look always differs from the empty start and pushes a gap that no picture caused;
    // the `slice(1)` at the end drops it.
    if (now !== seen) {
      gaps.push(performance.now() - since);
      [seen, since] = [now, performance.now()];
    }
    await sleep(lookMs);
  }
  return gaps.slice(1);
}
