/*
 * Checks when a pet's window becomes visible, and how pets keep their place above other windows
 * and among each other. The tests run on a fake platform, where the shared setup hands out windows
 * and a list of hint writes that stay pending until a test ends them. Showing goes on in promises,
 * so the tests let a turn of the event loop pass before they look at a window. The stacking tests
 * count or record calls of `setAlwaysOnTop` instead, and those that wait for a covered pet to come
 * back drive mocked timers.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { createTestLog } from '../log/testing';
import type { DesktopWindow } from '../platform';
import { createFakePlatform } from '../platform/testing';
import { createPetsOnTop, type PetStanding } from './on-top';
import { createPetShowing } from './showing';

/** A display server that writes the hints when the test lets it. */
function setUp() {
  const { platform, desktop } = createFakePlatform();
  const { log, messages } = createTestLog();
  let mayAppear = true;
  const writes: { done(): void; failed(error: Error): void; cancelled: boolean }[] = [];
  const showing = createPetShowing(
    platform,
    log,
    () => mayAppear,
    () => {
      // The empty functions are replaced before anybody can call them, as a promise runs its
      // executor at once. `Object.assign` keeps the same object, so the one in `writes` gets the
      // real ones too.
      const write = { done() {}, failed(_: Error) {}, cancelled: false };
      writes.push(write);
      const ready = new Promise<void>((resolve, reject) =>
        Object.assign(write, { done: resolve, failed: reject }),
      );
      // It resolves after a failure as well, while `ready` rejects.
      const finished = ready.catch(() => {});
      const cancel = () => {
        write.cancelled = true;
        // A cancelled write resolves `ready` like one that succeeded, so a pet hidden meanwhile
        // must not appear just because its write has ended.
        write.done();
      };
      return { ready, finished, cancel };
    },
  );
  const open = () =>
    platform.windows.create({
      title: 'pet',
      kind: 'companion',
      bounds: { x: 0, y: 0, width: 340, height: 420 },
      page: { script: 'pet' },
    });
  function letAppear(now: boolean): void {
    // The new value has to be there first, as `showing` asks for it through the function it was
    // given.
    mayAppear = now;
    showing.followMayAppear();
  }
  return { platform, desktop, log, messages, writes, showing, open, letAppear };
}

test('a pet appears once its hints are written, however often it is shown', async () => {
  const { writes, showing, open } = setUp();
  const pet = open();
  showing.showPetWindowInactive(pet);
  showing.showPetWindowInactive(pet);
  await turn();
  assert.deepEqual([writes.length, pet.isVisible()], [1, false]);
  writes[0]?.done();
  await turn();
  assert.ok(pet.isVisible());
});

test('a pet appears also when the window process ends just then', async t => {
  const { showing, open } = setUp();
  const pet = open();
  // No write is ended here, so the pet has to appear without one.
  t.mock.method(pet, 'nativeId', () => Promise.reject(new Error('The window process is gone')));
  showing.showPetWindowInactive(pet);
  await turn();
  assert.ok(pet.isVisible());
});

test('a pet that is hidden meanwhile stays hidden, and can be shown again', async () => {
  const { writes, showing, open } = setUp();
  const pet = open();
  showing.showPetWindowInactive(pet);
  await turn();
  showing.hidePetWindow(pet);
  await turn();
  assert.deepEqual([writes[0]?.cancelled, pet.isVisible()], [true, false]);
  showing.showPetWindowInactive(pet);
  await turn();
  // The second showing has a write of its own; the first was already settled when it was
  // cancelled.
  writes[1]?.done();
  await turn();
  assert.ok(pet.isVisible());
});

test('nobody who wants a clean screen sees a pet, and then come those that are still wanted', async () => {
  const { writes, showing, open, letAppear } = setUp();
  // One is visible when the screen has to be clean, one still waits for its hints, one is asked
  // for only during that time, and one is hidden during it.
  const [seen, coming, late, gone] = [open(), open(), open(), open()];
  const appears = async () => {
    await turn();
    // Ending a write again does nothing, so it can go through all of them each time.
    for (const write of writes) write.done();
    await turn();
    return [seen, coming, late, gone].map(pet => pet.isVisible());
  };
  showing.showPetWindowInactive(seen);
  showing.showPetWindowInactive(gone);
  await appears();
  showing.showPetWindowInactive(coming);
  letAppear(false);
  showing.showPetWindowInactive(late);
  showing.hidePetWindow(gone);
  assert.deepEqual(await appears(), [false, false, false, false]);
  letAppear(true);
  assert.deepEqual(await appears(), [true, true, true, false]);
});

test('a pet without its hints is shown all the same', async () => {
  const { writes, showing, open, messages } = setUp();
  const pet = open();
  showing.showPetWindowInactive(pet);
  await turn();
  writes[0]?.failed(new Error('no answer'));
  await turn();
  assert.ok(pet.isVisible());
  assert.deepEqual(messages(), ['showing pet after X11 shell exclusion failure']);
});

test('a covered pet comes back on top at once, but never fights for it', (t: TestContext) => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  let now = 0;
  t.mock.method(performance, 'now', () => now);
  const wait = (ms: number) => {
    // The clock goes first, so that whatever the timers run reads the new time.
    now += ms;
    t.mock.timers.tick(ms);
  };
  const { platform, desktop, log, open } = setUp();
  const { keepOnTop } = createPetsOnTop(platform, log, () => 'silent');
  const [pet, hidden] = [open(), open()];
  keepOnTop(pet);
  keepOnTop(hidden);
  pet.showInactive();
  const raisesOf = (window: DesktopWindow) =>
    desktop.callsOf(window).filter(({ name }) => name === 'setAlwaysOnTop').length;
  const before = [raisesOf(pet), raisesOf(hidden)] as const;
  wait(60_000);
  assert.equal(raisesOf(pet), before[0]);
  // The windows are restacked 30 times within 3 seconds, yet the pet is raised only twice, and the
  // hidden one not at all.
  for (let i = 0; i < 30; i++) {
    desktop.restackWindows();
    wait(100);
  }
  assert.deepEqual([raisesOf(pet), raisesOf(hidden)], [before[0] + 2, before[1]]);
});

test('a pet that comes after all others have gone is kept on top as well', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { platform, desktop, log, open } = setUp();
  const { keepOnTop } = createPetsOnTop(platform, log, () => 'silent');
  // The first pet is destroyed at the end of its round, so the second comes when none is left, and
  // has to be raised again after a restack.
  for (const _ of ['the first', 'the next']) {
    const pet = open();
    keepOnTop(pet);
    pet.showInactive();
    const raises = () => desktop.callsOf(pet).filter(({ name }) => name === 'setAlwaysOnTop').length;
    const before = raises();
    desktop.restackWindows();
    t.mock.timers.tick(2000);
    assert.equal(raises(), before + 1);
    pet.destroy();
  }
});

test('whoever is more pressing stands before the others, and of equals the latest', t => {
  const { platform, log, open } = setUp();
  const standing: Record<string, PetStanding> = { fern: 'silent', moss: 'silent' };
  const windows = { fern: open(), moss: open(), letter: open(), toast: open() };
  const nameOf = (window: DesktopWindow) =>
    Object.entries(windows).find(([, other]) => other === window)?.[0] as keyof typeof windows;
  const stack = createPetsOnTop(platform, log, pet => standing[nameOf(pet)] as PetStanding);
  // The toast comes first and a silent pet last, so the order below can't come from the order of
  // these calls.
  stack.keepAmongPets(windows.toast, 'toast');
  stack.keepOnTop(windows.fern);
  stack.keepAmongPets(windows.letter, 'letter');
  stack.keepOnTop(windows.moss);
  for (const window of Object.values(windows)) window.showInactive();
  const raised: string[] = [];
  // Only now, so that calls from keeping and showing the windows aren't recorded. The last name in
  // a result was raised last.
  for (const window of Object.values(windows))
    t.mock.method(window, 'setAlwaysOnTop', () => raised.push(nameOf(window)));
  const after = (act: () => void) => {
    raised.length = 0;
    act();
    return raised.join(' ');
  };
  const says = (name: 'fern' | 'moss', next: PetStanding) =>
    after(() => {
      standing[name] = next;
      stack.comeForward(windows[name]);
    });
  // Fern passes its equal moss, which needs no call, and then the more pressing ones are raised
  // over it again.
  assert.equal(says('fern', 'silent'), 'fern letter toast');
  assert.equal(says('moss', 'speaks'), 'moss toast');
  assert.equal(says('fern', 'asks'), 'fern toast');
  // Moss already stands right below fern, so it isn't raised itself, only those that belong before
  // it.
  assert.equal(says('moss', 'speaks'), 'fern toast', 'a window manager may have put it before them');
  standing.fern = 'silent';
  // Fern drops to the bottom without a call of its own: the others are raised past it, from the
  // least pressing to the most. A second time nothing has changed, so nothing is raised.
  assert.equal(after(stack.arrange), 'letter moss toast');
  assert.equal(after(stack.arrange), '');
});
