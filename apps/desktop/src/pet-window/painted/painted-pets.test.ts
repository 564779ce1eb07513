/*
 * Checks the way from the figures a page reports to the moving pictures its window shows, with a
 * faked desktop but real cutting of real picture files. A test speaks for the page through
 * `desktop.notify` and then polls the recorded calls, or the disk, since the cutting goes on in
 * another process and nothing here announces its end. What is cut lands below the test's user data
 * folder, so a second set of windows on the same folder plays the next start of the application.
 */
import assert from 'node:assert/strict';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath, pathToFileURL } from 'node:url';
import sharp from 'sharp';
import { type PetFigure, petDrawnPixels, petFigures, petStaysInPage } from '../../../protocol/pet-page';
import type { MovingPicture } from '../../platform';
import { createFakePlatform } from '../../platform/testing';
import { createPetWindowsOn, createTestPetWindows } from '../testing';

/**
 * Ends in a slash, as a folder's address does after `..`, so paths below are appended without one.
 */
const application = fileURLToPath(new URL('../../..', import.meta.url));
/**
 * Six frames of row 7, shown at three quarters of the size they are cut in: 144 wide instead of
 * 192. Tests spread it and change only what they are about.
 */
const running: PetFigure = {
  atlas: pathToFileURL(`${application}assets/default-pet-spritesheet.webp`).href,
  columns: 8,
  rows: 11,
  row: 7,
  column: 0,
  count: 6,
  frameMs: 137,
  startsAt: 0,
  middle: 0,
  bottom: 28,
  width: 144,
  height: 156,
  mirrored: false,
  opacity: 1,
};

/**
 * Makes windows of its own unless it is given some, which is how a test keeps hold of the user
 * data folder or opens a pet on one that was used before.
 */
function openPet(
  t: TestContext,
  { petWindows, desktop, userDataPath } = createTestPetWindows(t, { application }),
) {
  const window = petWindows.createAgentPetWindow({
    petId: 'builtin',
    displayName: 'Quillby',
    position: { x: 0, y: 0 },
    content: {},
    onCloseRequested() {},
  });
  // Reads the calls anew each time, so it can be polled. Each entry is the whole list of one call,
  // and an empty list means that the window shows nothing.
  const shown = () =>
    desktop
      .callsOf(window)
      .filter(({ name }) => name === 'setMovingPictures')
      .map(({ args }) => args[0] as MovingPicture[]);
  return { desktop, window, shown, userDataPath };
}

// The frames include the ground below the feet. At three quarters, 216 pixels become 162 rather
// than the page's 156, and the 6 more go below: the bottom sinks from 28 to 22.
test('a window shows what its page would, on the ground where the page has it', async t => {
  const { desktop, window, shown } = openPet(t);
  const leaping = { ...running, rounds: 2, startsAt: 5000, mirrored: true };
  desktop.notify(window.page, petFigures, { pet: leaping, busyDot: { middle: -31, bottom: 202, size: 8 } });
  while (shown().length === 0) await sleep(5);
  const [pet, dot] = shown()[0] as [MovingPicture, MovingPicture];
  const { atlas, columns, rows, row, column, count, ...asThePageHasIt } = leaping;
  assert.deepEqual(
    { ...pet, frames: pet.frames.length },
    { ...asThePageHasIt, layer: 'under', frames: 6, height: 162, bottom: 22 },
  );
  // Six frames share 820 ms, so one lasts a fraction and only the rounded sum can be compared. The
  // dot's bottom sinks from 202 to 198, by half its size of 8.
  const { frameMs, frames, ...light } = dot;
  assert.deepEqual([Math.round(frameMs * frames.length), frames.length], [820, 6]);
  assert.deepEqual(light, {
    ...{ layer: 'on', startsAt: 0, mirrored: false, opacity: 1 },
    ...{ middle: -31, bottom: 198, width: 8, height: 8 },
  });

  // The feet hide the shadow, which goes on below them.
  const { data, info } = await sharp(pet.frames[0]).raw().toBuffer({ resolveWithObject: true });
  // The pet's own cell ends at 208 rows, 156 / 0.75, so row 210 holds nothing but shadow: faint in
  // the middle, and gone at the edge.
  assert.deepEqual([info.width, info.height, info.channels], [192, 216, 4]);
  const alphaAt = (x: number, y: number) => data[(y * info.width + x) * 4 + 3] as number;
  assert.equal(alphaAt(96, 120), 255);
  assert.ok(alphaAt(96, 210) > 10 && alphaAt(96, 210) < 130, `${alphaAt(96, 210)}`);
  assert.equal(alphaAt(2, 210), 0);
});

// The first wish is still waiting for its frames when the empty one overtakes it, and must not
// show up afterwards. The missing atlas then empties the window again and hands the pet back to
// its page, which makes two empty lists.
test('the latest wish wins, and a pet without a picture stays in its page', async t => {
  const { desktop, window, shown } = openPet(t);
  desktop.notify(window.page, petFigures, { pet: running });
  desktop.notify(window.page, petFigures, {});
  while (shown().length === 0) await sleep(5);
  const missing = { ...running, atlas: pathToFileURL(`${application}assets/none.webp`).href };
  desktop.notify(window.page, petFigures, { pet: missing });
  while (desktop.sentTo(window.page, petStaysInPage).length === 0) await sleep(5);
  assert.deepEqual(shown(), [[], []]);
});

// A failed cut must not stay remembered under its atlas, or the second wish would get the same
// failure although the file is there by now.
test('a picture that couldn’t be read once is tried again', async t => {
  const test = createTestPetWindows(t, { application });
  const { desktop, window, shown } = openPet(t, test);
  const path = join(test.userDataPath, 'late.webp');
  const late = { ...running, atlas: pathToFileURL(path).href };
  desktop.notify(window.page, petFigures, { pet: late });
  while (desktop.sentTo(window.page, petStaysInPage).length === 0) await sleep(5);
  copyFileSync(fileURLToPath(running.atlas), path);
  desktop.notify(window.page, petFigures, { pet: late });
  // The failure may have left an empty list behind, so this waits for one with a picture in it.
  while (!shown().at(-1)?.length) await sleep(5);
});

test('a pet that is paused fades', async t => {
  const { desktop, window, shown } = openPet(t);
  const opacities = () => shown().map(([pet]) => pet?.opacity as number);
  desktop.notify(window.page, petFigures, { pet: running });
  while (opacities().at(-1) !== 1) await sleep(5);
  desktop.notify(window.page, petFigures, { pet: { ...running, opacity: 0.4 } });
  while (opacities().at(-1) !== 0.4) await sleep(5);
  // Steps of a tenth add up to inexact fractions, hence the rounding. The last one has to be
  // exactly 0.4, or the loop above would never end.
  assert.deepEqual(
    opacities().map(opacity => opacity.toFixed(1)),
    ['1.0', '0.9', '0.8', '0.7', '0.6', '0.5', '0.4'],
  );
});

test('a pet that was shown before is there without being cut again', async t => {
  const first = createTestPetWindows(t, { application });
  const frameOf = async ({ desktop, window, shown }: ReturnType<typeof openPet>) => {
    desktop.notify(window.page, petFigures, { pet: running });
    while (shown().length === 0) await sleep(5);
    return shown()[0]?.[0]?.frames[0] as string;
  };
  const frame = await frameOf(openPet(t, first));
  // `size.json` is written last, and a folder without it counts as unfinished and would be cut
  // again.
  while (!existsSync(join(dirname(frame), 'size.json'))) await sleep(5);
  // A new cut would write over this text, so finding it later proves that the file was left alone.
  writeFileSync(frame, 'as it was left');

  const { platform, desktop } = createFakePlatform({ userData: first.userDataPath, application });
  const next = { ...createPetWindowsOn(t, platform, first), desktop };
  assert.equal(await frameOf(openPet(t, next)), frame);
  assert.equal(readFileSync(frame, 'utf8'), 'as it was left');
});

test('the next start shows the resting pet before its page is there, unless it looks otherwise by now', async t => {
  const open = ({
    petWindows,
    desktop,
  }: Pick<ReturnType<typeof createTestPetWindows>, 'petWindows' | 'desktop'>) => {
    const window = petWindows.createDefaultPetWindow({
      position: { x: 0, y: 0 },
      content: { paused: false },
      onHideRequested() {},
      onWindowCloseRequested() {},
    });
    const shown = () => desktop.callsOf(window).filter(({ name }) => name === 'setMovingPictures');
    return { window, shown };
  };
  const first = createTestPetWindows(t, { application });
  const { window } = open(first);
  const kept = join(first.userDataPath, 'cache', 'pet-frames', 'last-rest.json');
  while (!window.page.getUrl()) await sleep(5);
  first.desktop.notify(window.page, petFigures, { pet: { ...running, row: 0 } });
  while (!existsSync(kept)) await sleep(5);

  // A fresh desktop has no calls recorded yet, so whatever is shown comes from this start, for
  // which no page has reported a figure.
  const startAgain = () => {
    const { platform, desktop } = createFakePlatform({ userData: first.userDataPath, application });
    return open({ ...createPetWindowsOn(t, platform, first), desktop });
  };
  const next = startAgain();
  while (next.shown().length === 0) await sleep(5);
  const [pet] = next.shown()[0]!.args[0] as MovingPicture[];
  assert.deepEqual([pet?.frames.length, pet?.width, pet?.opacity], [1, 144, 1]);

  // The picture that was kept no longer fits a mirrored pet. Nothing tells that a picture won't
  // come, so the test gives it a moment.
  first.state.togglePetHorizontalFlip('builtin');
  const mirrored = startAgain();
  await sleep(100);
  assert.equal(mirrored.shown().length, 0);
});

test('a pet’s pictures are there before somebody chooses it', async t => {
  const { petWindows, userDataPath } = createTestPetWindows(t, { application });
  const folder = join(userDataPath, 'cache', 'pet-frames', 'atlases');
  petWindows.prepareInstalledPet('builtin');
  // Reading a folder that isn't there would throw, so that is asked first. An empty one keeps the
  // loop going too, as `every` holds for no names.
  while (
    !existsSync(folder) ||
    readdirSync(folder).every(name => !existsSync(join(folder, name, 'size.json')))
  )
    await sleep(5);
});

test('what nobody has shown for long makes room', async t => {
  const { desktop, window, shown, userDataPath } = openPet(t);
  const folder = join(userDataPath, 'cache', 'pet-frames', 'atlases');
  // Dates the folders 1 to 25 seconds after 1970. With 24 kept, only the oldest goes. Tidying
  // comes before the new cut makes its folder, which would otherwise push out `2` as well.
  for (let age = 1; age <= 25; age++) {
    const look = join(folder, `${age}`);
    mkdirSync(look, { recursive: true });
    utimesSync(look, age, age);
  }
  desktop.notify(window.page, petFigures, { pet: running });
  while (shown().length === 0) await sleep(5);
  assert.deepEqual(
    ['1', '2', '25'].map(name => existsSync(join(folder, name))),
    [false, true, true],
  );
});

test('a drawing is cut for fine screens', async t => {
  const { desktop, window, shown, userDataPath } = openPet(t);
  const path = join(userDataPath, 'atlas.svg');
  writeFileSync(path, '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"/>');
  const pet = { ...running, atlas: pathToFileURL(path).href, columns: 2, rows: 1, row: 0, count: 2 };
  desktop.notify(window.page, petFigures, { pet });
  while (shown().length === 0) await sleep(5);
  const { width } = await sharp(shown()[0]?.[0]?.frames[1]).metadata();
  // Drawn at twice the usual density, the 40 wide drawing becomes 80, and each of its two columns
  // 40.
  assert.equal(width, 40);
});

test('a page learns which pixels of its picture are drawn, from a quarter of full alpha on', async t => {
  const { desktop, window, userDataPath } = openPet(t);
  const path = join(userDataPath, 'strip.png');
  const rgba = new Uint8Array(16 * 4 * 4);
  rgba[(1 * 16 + 3) * 4 + 3] = 64;
  rgba[(1 * 16 + 9) * 4 + 3] = 63;
  await sharp(rgba, { raw: { width: 16, height: 4, channels: 4 } }).toFile(path);
  const ask = (atlas: string) => desktop.request(window.page, petDrawnPixels, { atlas, columns: 4, rows: 1 });
  // One bit a pixel, lowest first: the pixel at 3, 1 is number 1 × 16 + 3 = 19, so bit 3 of byte
  // 2. Number 25, with an alpha of 63, stays unset.
  const bits = new Uint8Array([0, 0, 1 << 3, 0, 0, 0, 0, 0]);
  assert.deepEqual(await ask(pathToFileURL(path).href), { width: 16, height: 4, bits });
  // Whoever asks about a file that is no picture, or isn't there, gets null instead of an error.
  assert.equal(await ask(pathToFileURL('/etc/hostname').href), null);
  assert.equal(await ask(pathToFileURL(`${path}.png`).href), null);
});
