/** How smoothly a courier flies, by what the screen shows, and what that costs. */

import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import sharp from 'sharp';
import { createTestScreen } from '../src/default-pet/testing';
import type { DesktopWindow } from '../src/platform';
import { answerTo, xConnection } from '../src/platform/gtk/x-connection';
import { createDeliveries } from '../src/plugins/desktop/courier';
import { costOf, createPets } from './pets';

const seconds = 6;
/**
 * The pause between looks, which limits how short a rest of the courier can be told apart.
 */
const lookMs = 3;
/** Of the screen, through the letter's paper. */
const row = 240;

const { platform, petWindows, log, userDataPath, end } = await createPets();
const { client, root } = await xConnection();

/**
 * Starts wholly to the left of the screen. From 162 to 317 in height, it covers the row that
 * `leftEdge` reads.
 */
const bare = platform.windows.create({
  title: 'bare',
  kind: 'companion',
  bounds: { x: -480, y: 162, width: 480, height: 155 },
  page: { script: 'letter' },
});
await bare.page.loadUrl('data:text/html,<body style="background:white">');
bare.showInactive();
const begunAt = performance.now();
/**
 * The place follows from the time that has passed, not from the number of ticks, so a late tick
 * makes a bigger step and not a slower flight. 1904 pixels in 15 seconds are about 2 for each tick
 * of 16 ms.
 */
const timer = setInterval(
  () => bare.setPosition({ x: ((performance.now() - begunAt) / 15_000) * 1904 - 480, y: 162 }),
  16,
);
const bareFlight = await watchFlight(bare);
// Stopped before the window goes, or the next tick would move a window that is destroyed.
clearInterval(timer);
bare.destroy();

const path = `${userDataPath}/courier.webp`;
// Cuts one row out of the atlas: 1536 pixels are 8 frames of 192, which the courier's description
// further down has to match.
await sharp(fileURLToPath(new URL('../assets/default-pet-spritesheet.webp', import.meta.url)))
  .extract({ left: 0, top: 208, width: 1536, height: 208 })
  .toFile(path);
const folder = `${userDataPath}/frames`;
const deliveries = createDeliveries({
  platform,
  petWindows,
  log,
  folder,
  now: () => performance.now(),
  defaultPet: createTestScreen(),
  nameOf: pluginId => pluginId,
  signatureOf: () => undefined,
});
const courier = { path, frameWidth: 192, frameHeight: 208, frames: 8, durationMs: 800 };
const letter = { key: 'a', courier, title: 'Hi', detail: '', expiresAt: Date.now() + 60_000 };
const plugin = { pluginId: 'bench', signal: new AbortController().signal };
// The flight's window is taken from the list right after this, so the registration has to be
// finished first.
await deliveries.register(plugin, letter, () => {});
const flight = await watchFlight(deliveries.windows()[0]!);

console.log('A courier on its way');
console.log(
  `  moves seen a second     ${flight.rate.toFixed(0)}  a bare window: ${bareFlight.rate.toFixed(0)}`,
);
console.log(
  `  longest rest            ${flight.longest.toFixed(0)} ms  a bare window: ${bareFlight.longest.toFixed(0)} ms`,
);
console.log(
  `  CPU of a core           ${flight.cpu.toFixed(0)} %  a bare window: ${bareFlight.cpu.toFixed(0)} %`,
);
end();

/** Once all of it is on the screen. */
async function watchFlight(window: DesktopWindow) {
  // The bare window gets from -480 to 20 in about 3.9 seconds. In the 6 seconds that follow it
  // moves some 760 pixels, so it stays wholly on the screen while it is watched.
  while (window.getBounds().x < 20) await sleep(lookMs);
  // Not awaited, so the cost is taken during the same seconds in which the loop looks at the
  // screen, and its end also ends the loop. Looking is thus part of both CPU figures, and only
  // their difference tells something about the courier.
  const cost = costOf(seconds);
  let isOver = false;
  void cost.then(() => {
    isOver = true;
  });
  const gaps: number[] = [];
  let [place, since] = [await leftEdge(), performance.now()];
  while (!isOver) {
    await sleep(lookMs);
    const now = await leftEdge();
    // The same edge as before means that no move has been seen yet, so the rest goes on and
    // `since` stays.
    if (now === place) continue;
    gaps.push(performance.now() - since);
    [place, since] = [now, performance.now()];
  }
  return { rate: gaps.length / seconds, longest: Math.max(...gaps), cpu: (await cost).cpu };
}

/** Of the first thing in the row that is as bright as paper, or -1. */
async function leftEdge(): Promise<number> {
  // One row over the full width of 1920, with four bytes for each pixel. The search goes from the
  // left, so anything else that bright further left would be taken for the courier.
  const { data } = await answerTo<{ data: Buffer }>(reply =>
    client.GetImage(2, root, 0, row, 1920, 1, 0xffffffff, reply),
  );
  for (let x = 0; x < 1920; x++) if (data[x * 4]! > 230 && data[x * 4 + 1]! > 230) return x;
  return -1;
}
