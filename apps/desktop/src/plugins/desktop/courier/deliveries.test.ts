/*
 * Runs letters through the real queue and courier code, against a fake platform with two displays
 * and a clock that moves when a test ticks it. A test builds its own rig, sends letters as a
 * plugin would, then ticks, drags, clicks or changes displays. What people would see is read back
 * from the last message to a courier's page and from its window's place; what plugins would hear
 * gathers in one list. Sending must settle before anything is checked, since the courier loads its
 * page after the letter is queued. The tests share the courier's picture and a folder that goes at
 * the end.
 */
import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { basename, join } from 'node:path';
import { after, type TestContext, test } from 'node:test';
import { setImmediate as settle } from 'node:timers/promises';
import sharp from 'sharp';
import type { LetterEntry } from '../../../../protocol/control-center';
import { letterClicked, letterDragged, letterShown } from '../../../../protocol/letter';
import { createTestScreen } from '../../../default-pet/testing';
import { newFolder } from '../../../installs/testing';
import { createTestLog } from '../../../log/testing';
import type { MovingPicture, Rect } from '../../../platform';
import { createFakePlatform } from '../../../platform/testing';
import { createDeliveries } from './deliveries';

const folder = newFolder('courier');
after(() => rmSync(folder, { recursive: true }));
/**
 * Two frames of 64 by 64 stand side by side, so the picture below must be 128 wide and 64 high: 32
 * rows of white and 32 clear ones.
 */
const courier = {
  path: join(folder, 'bird.webp'),
  frameWidth: 64,
  frameHeight: 64,
  frames: 2,
  durationMs: 400,
};
/** Its lower half is clear. */
await sharp({ create: { width: 128, height: 32, channels: 4, background: '#fff' } })
  .extend({ bottom: 32, background: '#0000' })
  .webp()
  .toFile(courier.path);

/**
 * The displays touch at x 1920. What starts beyond the left edge of the right one would lie on
 * this one.
 */
const left = { id: 'left', ...screen(0, 1920, 1080) };
const right = { id: 'right', ...screen(1920, 1280, 1000) };
function screen(x: number, width: number, height: number) {
  const bounds = { x, y: 0, width, height };
  return { bounds, workArea: bounds, scale: 1 };
}

/** A courier with nothing more to bring fades away. */
const fadeMs = 200;

/**
 * Replaces timers and the date before anything is created, so that expiry, flight and fading run
 * on the mocked clock. setImmediate stays real, and so settling works while that clock stands
 * still.
 */
function createRig(t: TestContext) {
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'] });
  const { platform, desktop } = createFakePlatform({ displays: [left, right] });
  const { log } = createTestLog();
  const now = () => Date.now();
  const defaultPet = createTestScreen();
  const deliveries = createDeliveries({
    platform,
    petWindows: { keepAmongPets() {} },
    defaultPet,
    nameOf: pluginId => `The ${pluginId}`,
    // Without a signature the sender's line drops out of what is read out, which makes the title
    // its second line.
    signatureOf: () => undefined,
    log,
    folder: join(folder, t.name),
    now,
  });
  /** What plugins heard of their letters. */
  const heard: string[] = [];
  // The key defaults to the title, so two letters of one plugin with the same title replace each
  // other unless a test gives them keys.
  async function send(title: string, { pluginId = 'post', key = title, minutes = 60 } = {}) {
    const choices = [{ id: 'later', label: `${title} later` }];
    const letter = { key, courier, title, detail: '', choices, expiresAt: Date.now() + minutes * 60_000 };
    const plugin = { pluginId, signal: new AbortController().signal };
    const handle = await deliveries.register(plugin, letter, reason => heard.push(`${title}: ${reason}`));
    // Registering resolves once the letter is queued. The courier still has to load its page and
    // ask about reduced motion before its window appears.
    await settle();
    return handle;
  }
  // Includes a courier that is fading out, until its window is destroyed. The deliveries have
  // forgotten it by then.
  const windows = () => platform.windows.all();
  return {
    desktop,
    deliveries,
    heard,
    send,
    windows,
    letAppear: defaultPet.letAppear,
    sealLetters: defaultPet.sealLetters,
    tick: (ms: number) => t.mock.timers.tick(ms),
    /** The titles on the screen, by the places of their couriers. */
    shown: () =>
      windows().map(window => [
        desktop.sentTo(window.page, letterShown).at(-1)?.[0].title,
        window.getBounds().x,
      ]),
    click() {
      const { page } = windows()[0]!;
      // The courier ignores a click whose number isn't the one it shows, so this sends back the
      // latest number its page got.
      desktop.notify(page, letterClicked, desktop.sentTo(page, letterShown).at(-1)![0].number);
      // Six fading steps of 30 ms take 180 ms, so a courier that leaves after this click is gone
      // when the 200 ms are over.
      t.mock.timers.tick(fadeMs);
    },
  };
}

test('a courier flies in from beyond the edge, and waits at the other one', async t => {
  const { tick, desktop, send, windows } = createRig(t);
  await send('Hi');
  const window = windows()[0]!;
  const lastOrder = (name: string) => desktop.callsOf(window).findLast(call => call.name === name)?.args[0];
  const frames = () =>
    (lastOrder('setMovingPictures') as MovingPicture[])[0]?.frames.map(path => basename(path));
  const places = [window.getBounds()];
  assert.deepEqual([window.isVisible(), frames()], [true, ['0-0.png', '0-1.png']]);
  // 938 ticks of 16 ms make 15,008 ms, just past the flight's 15,000.
  for (let ms = 0; ms < 15_000; ms += 16) {
    tick(16);
    places.push(window.getBounds());
  }
  // It starts one window's width beyond the edge, at 0 - 480, and ends at 1920 - 480 - 16 = 1424.
  // Its height is 15% of 1080, which is 162.
  assert.deepEqual(
    [places[0], places.at(-1)],
    [
      { x: -480, y: 162, width: 480, height: 155 },
      { x: 1424, y: 162, width: 480, height: 155 },
    ],
  );
  // 1904 pixels in 15,000 ms are about 2.03 for 16 ms. In whole pixels that gives steps of 1 to 3,
  // and a larger one would be a jump.
  const steps = places.slice(1).map(({ x }, at) => x - places[at]!.x);
  assert.deepEqual([...new Set(steps)].sort(), [1, 2, 3], 'evenly');
  // While it waits, the last frame alone is left.
  assert.deepEqual(frames(), ['0-1.png']);

  const takesClicks = (x: number, y: number) =>
    (lastOrder('setInputShape') as Rect[]).some(
      box => x >= box.x && x < box.x + box.width && y >= box.y && y < box.y + box.height,
    );
  // The courier is centred at y 77 in the window, where its opaque half ends: 70 hits it and 90
  // falls through. The letter's paper begins at x 10, so 5 lies beside it.
  for (const [what, x, y, wanted] of [
    ['the letter', 200, 77, true],
    ['the courier', 454, 70, true],
    ['below the courier', 454, 90, false],
    ['beside the letter', 5, 77, false],
  ] as const)
    assert.equal(takesClicks(x, y), wanted, what);
});

test('a letter stays where people put it, wholly on its screen', async t => {
  const { send, windows, desktop, tick } = createRig(t);
  await send('Tea');
  tick(60_000);
  const [window] = windows();
  assert.ok(window);
  const { x, y } = window.getBounds();
  const place = () => [window.getBounds().x - x, window.getBounds().y - y];
  // A way counts from where the hand took hold, not from the last message, so the second leads to
  // -200 and not to -300. Letting go forgets that place: the last way counts from -200 and ends at
  // -210.
  for (const [way, wanted] of [
    [{ x: -100, y: 50, isOver: false }, [-100, 50]],
    [{ x: -200, y: 80, isOver: true }, [-200, 80]],
    [{ x: -10, y: 0, isOver: true }, [-210, 80]],
  ] as const) {
    desktop.notify(window.page, letterDragged, way);
    assert.deepEqual(place(), wanted);
  }
  tick(60_000);
  assert.deepEqual(place(), [-210, 80]);
  desktop.notify(window.page, letterDragged, { x: -9000, y: -9000, isOver: true });
  assert.ok(window.getBounds().x >= -window.getBounds().width / 2 && window.getBounds().y >= 0);
});

test('a click meant for what a courier flies over goes there', async t => {
  const { tick, desktop, send, windows } = createRig(t);
  desktop.movePointer({ x: 900, y: 240 });
  await send('Hi');
  const takesClicks = () =>
    desktop.callsOf(windows()[0]!).findLast(({ name }) => name === 'setClickThrough')?.args[0] === false;
  // Goes in steps of 100 ms, as often as the courier looks at the pointer.
  const fly = (ms: number) => {
    for (let passed = 0; passed < ms; passed += 100) tick(100);
  };
  // After 9 of 15 seconds the window's left edge is near x 662, so it covers the pointer at 900.
  // The pointer hasn't moved, and clicks still go through.
  fly(9000);
  assert.equal(takesClicks(), false);
  desktop.movePointer({ x: 890, y: 236 });
  fly(100);
  assert.equal(takesClicks(), true, 'a hand has come to it');
  // The pointer leaves the flying courier, which makes it click-through again. Then the courier
  // comes to rest from 1424 to 1904, over a pointer that has not moved since.
  desktop.movePointer({ x: 1700, y: 240 });
  fly(6100);
  assert.equal(takesClicks(), false, 'it has come to the hand');
  // Once the flight is over, a pointer beside the window is enough to make it take clicks for
  // good.
  desktop.movePointer({ x: 1700, y: 600 });
  fly(100);
  assert.equal(takesClicks(), true);
});

test('a letter doesn’t lie over the window that lists it, and is there again afterwards', async t => {
  const { deliveries, send, tick, windows } = createRig(t);
  // Spans x 1000 to 1900 and so overlaps the courier waiting at 1424. Moved to x 0 it ends at 900
  // and leaves the courier free.
  const list = { x: 1000, y: 0, width: 900, height: 900 };
  await send('Hi');
  tick(15_000);
  const isSeen = (where: Rect | undefined) => {
    deliveries.areListedIn(where);
    return windows()[0]?.isVisible();
  };
  assert.deepEqual(
    [isSeen(list), isSeen({ ...list, x: 0 }), isSeen(list), isSeen(undefined)],
    [false, true, false, true],
  );
  // A courier called while the list is open learns of it before it arrives. It judges by the place
  // it is heading for, and stays hidden from the start.
  deliveries.areListedIn(list);
  deliveries.take(1);
  tick(fadeMs);
  await send('While somebody reads the list');
  assert.equal(windows()[0]?.isVisible(), false);
  assert.equal(isSeen(undefined), true);
});

test('whoever takes a letter finds the next one in its place', async t => {
  const { heard, send, shown, click, desktop, windows } = createRig(t);
  await send('one');
  await send('two');
  await send('three', { pluginId: 'other' });
  assert.deepEqual(shown(), [['one', -480]]);
  assert.deepEqual(
    desktop.readOut().map(words => words.split('\n')[1]),
    ['one', 'two', 'three'],
    'who can’t see them hears of each',
  );
  const { page } = windows()[0]!;
  // Kept from before the click, to send it again once the next letter is shown.
  const [{ number }] = desktop.sentTo(page, letterShown).at(-1)!;
  click();
  // A new letter for a courier in sight ends the flight at once, so the second one is shown at
  // 1424 although hardly any time has passed.
  assert.deepEqual(shown(), [['two', 1424]]);
  // A second press was on its way, and meant the first one.
  desktop.notify(page, letterClicked, number);
  assert.deepEqual(shown(), [['two', 1424]]);
  click();
  click();
  assert.deepEqual([shown(), heard], [[], ['one: click', 'two: click', 'three: click']]);
});

test('where people have put a letter, the next ones wait as well', async t => {
  const { send, windows, desktop, tick, click } = createRig(t);
  const place = () => [windows()[0]?.getBounds().x, windows()[0]?.getBounds().y];
  await send('one');
  await send('two');
  tick(60_000);
  desktop.notify(windows()[0]!.page, letterDragged, { x: -600, y: 400, isOver: true });
  // 1424 - 600 and 162 + 400.
  const wanted = [824, 562];
  assert.deepEqual(place(), wanted);
  click();
  assert.deepEqual(place(), wanted);
  click();
  assert.equal(windows().length, 0);
  // The courier that was dragged is gone. The place outlives it, as the deliveries keep it by
  // display and hand it to the next courier.
  await send('three');
  tick(60_000);
  assert.deepEqual(place(), wanted);
});

test('letters wait until anything may appear, and then a courier flies in with the first', async t => {
  const { letAppear, tick, send, shown, windows } = createRig(t);
  await send('one');
  // The courier leaves, but its letter keeps its turn in the queue and comes first again later.
  letAppear(false);
  tick(fadeMs);
  await send('two');
  assert.deepEqual(windows(), []);
  letAppear(true);
  await settle();
  assert.deepEqual(shown(), [['one', -480]]);
});

test('a sealed letter says who it is from, and the rest to whoever opens it', async t => {
  const { sealLetters, heard, send, shown, click } = createRig(t);
  const read = () => shown().map(([title]) => title);
  await send('Job interview');
  assert.deepEqual(read(), ['Job interview']);
  sealLetters(true);
  assert.deepEqual(read(), ['The post']);
  click();
  // The first click only opens the letter, so its plugin hears nothing yet. The click after the
  // next letter's arrival ends it.
  assert.deepEqual([read(), heard], [['Job interview'], []]);
  await send('another');
  click();
  assert.deepEqual([read(), heard], [['The post'], ['Job interview: click']]);
  sealLetters(false);
  assert.deepEqual(read(), ['another']);
});

test('a courier whose page has crashed takes only its own letter along', async t => {
  const { desktop, heard, send, windows, shown } = createRig(t);
  await send('one');
  await send('two');
  // Without a promise to load again, a lost page ends the courier and expires the letter it
  // showed. A new courier starts from beyond the edge with the next one.
  desktop.emitPage(windows()[0]!.page, 'process-gone', { reason: 'crashed' });
  await settle();
  assert.deepEqual([shown(), heard], [[['two', -480]], ['one: expired']]);
});

test('a letter replaces the one with its key, and withdrawing that one changes nothing', async t => {
  const { heard, send, shown } = createRig(t);
  // Sent without waiting for the first. Registrations of one plugin run in turn, so the later
  // letter can't be overtaken by the one it replaces.
  const old = send('old', { key: 'news' });
  const latest = send('new', { key: 'news' });
  await send('other');
  // The replaced letter is no longer in the queue, and its handle finds nothing to end.
  await (await old).dismiss();
  assert.deepEqual(shown(), [['new', 1424]]);
  await (await latest).dismiss();
  assert.deepEqual([shown(), heard], [[['other', 1424]], ['new: manual']]);
});

test('a letter that is written anew lies where it was, and in sight when its screen has shrunk', async t => {
  const { desktop, tick, send, shown, windows } = createRig(t);
  await send('old', { key: 'news' });
  tick(60_000);
  const { x } = windows()[0]!.getBounds();
  // A new letter would go to the display with the pointer, here the right one. One that replaces
  // another stays on that one's display.
  desktop.movePointer({ x: 2000, y: 10 });
  await send('new', { key: 'news' });
  assert.deepEqual(shown(), [['new', x]]);
  // The courier moves to 1280 - 480 - 16 = 784, and so ends at 1264.
  desktop.changeDisplay('left', screen(0, 1280, 800));
  tick(60_000);
  const bounds = windows()[0]!.getBounds();
  assert.ok(bounds.x >= 0 && bounds.x + bounds.width <= 1280, JSON.stringify(bounds));
});

test('letters go when their time is over, or their plugin', async t => {
  const { deliveries, tick, heard, send, shown } = createRig(t);
  await send('soon', { minutes: 1.5 });
  await send('late', { pluginId: 'other' });
  // Timers last a minute at most: the first one finds nothing to expire and sets another for the
  // 30 seconds that are left.
  tick(60_000);
  tick(30_000);
  assert.deepEqual([shown(), heard], [[['late', 1424]], ['soon: expired']]);
  // Letters of a plugin that is torn down go without a word to it, so the count of what was heard
  // stays at 1.
  deliveries.teardown('other');
  tick(fadeMs);
  assert.deepEqual([shown(), heard.length], [[], 1]);
});

test('a letter whose time was over while the machine slept goes within a minute', async t => {
  const { tick, heard, send } = createRig(t);
  await send('lunch', { minutes: 180 });
  // Moves the date alone and fires no timer, as a sleeping machine would. The timer of at most a
  // minute that is already set then finds the letter overdue.
  t.mock.timers.setTime(Date.now() + 200 * 60_000);
  tick(60_000);
  assert.deepEqual(heard, ['lunch: expired']);
});

test('whoever has no pointer opens letters and puts them away from a list', async t => {
  const { deliveries, heard, send, sealLetters } = createRig(t);
  let changes = 0;
  deliveries.subscribe(() => changes++);
  await send('lunch');
  await send('dinner');
  const listed = () =>
    deliveries.letters().map(({ title, isSealed, choices }) => {
      assert.equal(choices.length, isSealed ? 0 : 1, 'they tell what it is about');
      return [title, isSealed];
    });
  sealLetters(true);
  assert.deepEqual(listed(), [
    ['The post', true],
    ['The post', true],
  ]);
  const [, { number: dinner }] = deliveries.letters() as [LetterEntry, LetterEntry];
  deliveries.take(dinner);
  assert.deepEqual(listed()[1], ['dinner', false]);
  deliveries.take(dinner);
  deliveries.take(dinner);
  // Five changes: two letters sent, the sealing, the opening and the taking. The last take finds
  // no letter and tells nobody.
  assert.deepEqual([listed().length, heard, changes], [1, ['dinner: click'], 5]);
});

test('letters move to another display with their courier', async t => {
  const { desktop, tick, heard, send, shown } = createRig(t);
  // Two plugins send five each, which stays below the limits for a single plugin.
  for (let at = 0; at < 10; at++) await send(`left ${at}`, { pluginId: `plugin ${at % 2}` });
  desktop.movePointer({ x: 2000, y: 10 });
  for (let at = 0; at < 10; at++) await send(`right ${at}`, { pluginId: `plugin ${2 + (at % 2)}` });
  desktop.changeDisplay('right', screen(1920, 1600, 1000));
  desktop.removeDisplay('left');
  tick(fadeMs);
  assert.deepEqual(
    shown().map(([title]) => title),
    ['right 0'],
  );
  // Ten letters wait on the right display, which leaves room for 6 of 16. The first six from the
  // left queue up behind them, and the last four expire.
  assert.deepEqual(heard, ['left 6: expired', 'left 7: expired', 'left 8: expired', 'left 9: expired']);
});

// One plugin sends ten times: eight letters, then two replacements, of which the second breaks the
// rate. Three plugins would send nine times each, but two of them already fill the display with 2
// × 8 letters, and the third fails at its first. Without replacements the limit of eight for a
// plugin would come first.
for (const [what, plugins, each, message] of [
  ['nine letters a minute', 1, 9, 'Rate limit exceeded for plugin: plugin 0. Max 9 requests per minute.'],
  ['sixteen letters on a display', 3, 8, 'Display left queue capacity limit (16) reached.'],
] as const)
  test(`there are at most ${what}`, async t => {
    const { send } = createRig(t);
    const sendAll = async () => {
      for (let plugin = 0; plugin < plugins; plugin++)
        for (let at = 0; at <= each; at++) {
          // The ninth of a plugin replaces its eighth.
          await send(`letter ${Math.min(at, 7)}`, { pluginId: `plugin ${plugin}` });
        }
    };
    // The clock stands still meanwhile, so the sends count as one minute's.
    await assert.rejects(sendAll, { message });
  });
