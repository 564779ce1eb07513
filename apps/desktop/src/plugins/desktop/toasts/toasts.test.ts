/*
 * Runs createToasts against a fake platform and reads the outcome from its windows: where they
 * stand, what they say and when they are gone. Each test has its own platform and passes in the
 * room that pets need and a screen that may forbid toasts. Tests about time mock setTimeout alone,
 * and let promises settle with real turns after each tick.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { type ToastContent, toastSays } from '../../../../protocol/toast';
import { createTestScreen } from '../../../default-pet/testing';
import { createFakePlatform } from '../../../platform/testing';
import { createToasts } from './toasts';

/**
 * With no room claimed by pets, toasts stand in the bottom right corner of the work area.
 */
const nobodySpeaks = { keepAmongPets() {}, whatPetsNeed: () => [] };

test('toasts stand above each other where the pointer is, and each goes by itself', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { platform, desktop } = createFakePlatform();
  const workArea = { x: 1920, y: 0, width: 1280, height: 984 };
  desktop.addDisplay({ id: '2', bounds: { ...workArea, height: 1024 }, workArea, scale: 1 });
  // This lies within the second display, which reaches from 1920 to 3200.
  desktop.movePointer({ x: 2000, y: 500 });
  const toast = createToasts(platform, nobodySpeaks, createTestScreen());
  const seen = () =>
    platform.windows
      .all()
      .filter(window => window.isVisible())
      .map(window => [desktop.optionsOf(window).page.argument, window.getBounds().x, window.getBounds().y]);

  // That is 316 from the right edge at 3200 and 80 from the bottom at 984. Each further toast
  // stands 72 higher.
  const first = [{ text: '<b>Hi</b>', locale: 'en', tone: 'info' }, 2884, 904];
  const second = [{ text: 'Full', locale: 'en', tone: 'error' }, 2884, 832];
  await Promise.all([
    toast({ text: '<b>Hi</b>' }),
    toast({ text: 'Full', tone: 'error', durationMs: 15_000 }),
  ]);
  assert.deepEqual(seen(), [first, second]);
  // A toast that names no duration has four seconds; the other one asked for fifteen.
  t.mock.timers.tick(4000);
  await turn();
  assert.deepEqual(seen(), [second]);
  // The lowest place, 904, is free by now, yet this one goes to 760, above the one still at 832.
  await toast({ text: '<b>Hi</b>' });
  assert.deepEqual(seen(), [second, [first[0], 2884, 760]], 'it covers none that is still read');
  for (let turns = 0; turns < 2; turns++) {
    t.mock.timers.tick(15_000);
    await turn();
  }
  await toast({ text: '<b>Hi</b>' });
  assert.deepEqual(seen(), [first], 'their places are free again');
});

test('a toast that could not be shown takes no place', async () => {
  const { platform, desktop } = createFakePlatform();
  const toast = createToasts(platform, nobodySpeaks, createTestScreen());
  desktop.holdLoads(true);
  // Not awaited yet, since its page is held and has to fail first. The promise then resolves all
  // the same.
  const shown = toast({ text: 'Hi' });
  desktop.failLoad(platform.windows.all()[0]!.page);
  await shown;
  assert.deepEqual(platform.windows.all(), []);
});

test('toasts stand beside a pet and its words, and only above them where there is no room', async () => {
  const { platform } = createFakePlatform();
  const { width, height } = platform.displays.primary().workArea;
  let pet = { x: width - 290, y: height - 270, width: 240, height: 250 };
  const toast = createToasts(platform, { ...nobodySpeaks, whatPetsNeed: () => [pet] }, createTestScreen());
  for (let count = 0; count < 2; count++) await toast({ text: 'Hi' });
  // whatPetsNeed reads this variable at each call, so the next toast already finds the whole width
  // taken.
  pet = { ...pet, x: 0, width };
  await toast({ text: 'Hi' });
  const places = platform.windows.all().map(window => window.getBounds());
  // Beside the pet, toasts start 308 left of its edge at 290, which makes 598. The last is back at
  // 316, but 368 up, clear of the pet's top at 270.
  assert.deepEqual(
    places.map(({ x, y }) => [width - x, height - y]),
    [
      [598, 80],
      [598, 152],
      [316, 368],
    ],
  );
});

test('who was away finds a toast, and has all of its time', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { platform, desktop } = createFakePlatform();
  const pass = async (ms: number) => {
    t.mock.timers.tick(ms);
    await turn();
    return platform.windows.all().length;
  };
  desktop.setIdleSeconds(3600);
  await createToasts(platform, nobodySpeaks, createTestScreen())({ text: 'Hi' });
  assert.equal(await pass(4000), 1);
  assert.equal(await pass(2000), 1);
  desktop.setIdleSeconds(0);
  // The time away doesn't count, nor do these two seconds: the full four, 3900 and 100, come after
  // them.
  assert.equal(await pass(2000), 1);
  assert.equal(await pass(3900), 1);
  assert.equal(await pass(100), 0);
});

test('one that takes the place of another has its own time, also for who was away', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { platform, desktop } = createFakePlatform();
  desktop.setIdleSeconds(3600);
  const toast = createToasts(platform, nobodySpeaks, createTestScreen());
  for (const text of ['one', 'two', 'three']) await toast({ text });
  await toast({ text: 'Read this', durationMs: 20_000 });
  const left: number[] = [];
  // The user is back after the second step. The two short toasts go in the fourth; the long one
  // has had 19,900 of its 20,000 ms after the fifth, and goes in the last.
  for (const ms of [20_000, 2000, 2000, 4000, 15_900, 2000]) {
    t.mock.timers.tick(ms);
    for (let turns = 0; turns < 5; turns++) await turn();
    left.push(platform.windows.all().length);
    if (left.length === 2) desktop.setIdleSeconds(0);
  }
  assert.deepEqual(left, [3, 3, 3, 1, 1, 0]);
});

test('of many toasts, the latest stay for who is away, and none push away another plugin’s', async () => {
  const { platform, desktop } = createFakePlatform();
  desktop.setIdleSeconds(3600);
  const toast = createToasts(platform, nobodySpeaks, createTestScreen());
  await toast({ text: 'The disk is full' }, 'watch');
  for (let count = 0; count < 60; count++) await toast({ text: String(count) }, 'flood');
  const texts = platform.windows.all().map(window => {
    // A window that is used again gets its new words by message, so the last message counts, and
    // the page's argument only where none was sent.
    const [said] = desktop.sentTo(window.page, toastSays).at(-1) ?? [desktop.optionsOf(window).page.argument];
    return (said as ToastContent).text;
  });
  assert.deepEqual(texts, ['The disk is full', '58', '59']);
  // As many rows as texts means that no two toasts cover each other.
  const rows = new Set(platform.windows.all().map(window => window.getBounds().y));
  assert.equal(rows.size, texts.length);
});

test('whoever wants a clean screen is rid of toasts at once', async () => {
  const { platform, desktop } = createFakePlatform();
  const screen = createTestScreen();
  await createToasts(platform, nobodySpeaks, screen)({ text: 'Hi' });
  const [toast] = platform.windows.all();
  // Until then, what lies below can be used.
  assert.deepEqual(
    desktop.callsOf(toast!).flatMap(({ name, args }) => (name === 'setClickThrough' ? args : [])),
    [true],
  );
  screen.letAppear(false);
  // Nothing is awaited in between, so the windows have to be gone when letAppear returns.
  assert.deepEqual(platform.windows.all(), []);
});
