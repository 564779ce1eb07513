/*
 * Runs the fake platform through the same contracts as other platforms can be held to, then tests
 * what a fake has to get right by itself. For the contracts, an adapter turns each thing a person
 * would do into a call on `desktop`, while the contract works on `platform`; both come from one
 * `createFakePlatform` call and share its state. The later tests use the same pair directly: they
 * act through one side and check what the other saw. Each test makes its own pair, so nothing
 * carries over between them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { notice, push, request } from '../../protocol/bridge';
import { params, text } from '../../protocol/check';
import { until } from '../testing';
import { keepsTheContract } from './contract';
import type { Page } from './platform';
import { keepsTheSoundContract } from './sound-contract';
import { createFakePlatform, fakeMicrophone, fakeSpeaker } from './testing';

keepsTheContract('the fake', async () => {
  const { platform, desktop } = createFakePlatform();
  return {
    platform,
    people: {
      ask: desktop.requestRaw,
      askNow: desktop.requestRaw,
      tell: desktop.notifyRaw,
      // Waits for the next message, not one already sent. With two sent before, it waits until the
      // count changes and then reads index 2, which is the third.
      async heard(page) {
        const before = desktop.sentTo(page).length;
        await until(() => desktop.sentTo(page).length !== before);
        return desktop.sentTo(page)[before]?.params ?? [];
      },
      keep: async (page, text) => void desktop.storageOf(page).set('kept', text),
      kept: async page => desktop.storageOf(page).get('kept'),
      reaches: async (page, url) => desktop.mayLoad(page, url),
      hang: page => desktop.emitPage(page, 'unresponsive'),
      fastest: async pages => pages.find(desktop.keepsPace) as Page,
      moveWindow: desktop.moveWindow,
      closeWindow: desktop.closeWindow,
      movePointer: desktop.movePointer,
      // Two points are enough for a stroke: the start 9 ms ago and the end 1 ms ago, so the move
      // took 8 ms.
      drag: (from, to) =>
        desktop.stroke([
          { ...from, agoMs: 9 },
          { ...to, agoMs: 1 },
        ]),
      resizeDisplay: size =>
        desktop.changeDisplay(platform.displays.primary().id, { bounds: { x: 0, y: 0, ...size } }),
      // Without labels the menu opened last is closed with nothing chosen; if none is open,
      // nothing happens.
      chooseMenu: async (_items, ...labels) =>
        labels.length > 0 ? desktop.chooseMenu(...labels) : desktop.openMenus().at(-1)?.close(),
      chooseTray: async (...labels) => desktop.chooseTray(...labels),
      // Only 'default' presses a button, the one labelled 'Install'. Other answers pass undefined,
      // so no label is chosen.
      answerBox: async answer => desktop.answerNext(answer === 'default' ? 'Install' : undefined),
      pressShortcut: desktop.pressShortcut,
      changeBattery: async battery => desktop.setMachine({ battery }),
      async fill(page, colour) {
        const { width, height } = await page.capture();
        // Four bytes for each pixel, repeating `colour`. A page of 2 by 1 gets 8 bytes, and byte 5
        // takes `colour[1]`. Channels that are left out become 0.
        const data = Uint8Array.from({ length: width * height * 4 }, (_, at) => colour[at % 4] ?? 0);
        desktop.paint(page, { width, height, scale: 1, data });
      },
      felt: async window => desktop.touchesOf(window).map(({ kind, at }) => `${kind} ${at.x},${at.y}`),
      async colourAt({ x, y }) {
        // Gives work that is already queued a turn to run before the frame is read.
        await new Promise(setImmediate);
        // Keeps only the file name without its ending: '/icons/red.png' becomes 'red'. Where no
        // frame is seen, the answer is 'nothing'.
        return desktop.seenFrame({ x, y })?.replace(/^.*\/|\.png$/g, '') ?? 'nothing';
      },
      rest: async () => {},
    },
    stop: async () => {},
  };
});

keepsTheSoundContract('the fake', async () => {
  const { platform, desktop } = createFakePlatform();
  const { setDevices, played, said } = desktop.sound;
  return {
    sound: platform.sound,
    // Unplugging hands over a list with only the speaker, so microphones still open are lost while
    // playing goes on.
    plugMicrophone: async isIn => setDevices(isIn ? [fakeMicrophone, fakeSpeaker] : [fakeSpeaker]),
    hum: () => () => {},
    // The lists are read in the microtask, so an entry added just before it runs still counts.
    // Texts come after clips, so once anything was said, the last text is the one that ends.
    letEnd: () => queueMicrotask(() => [...played(), ...said()].at(-1)?.end()),
    stop: async () => {},
  };
});

const companion = {
  title: 'Pet',
  kind: 'companion',
  bounds: { x: 10, y: 20, width: 340, height: 420 },
  page: { script: 'pet' },
} as const;

test('a window changes at once, tells its listeners and is gone after closing', async () => {
  const { platform, desktop } = createFakePlatform();
  const window = platform.windows.create(companion);
  const seen: string[] = [];
  for (const event of ['show', 'move', 'hide', 'closed'] as const) window.on(event, () => seen.push(event));
  platform.app.onAllWindowsClosed(() => seen.push('all closed'));

  window.showInactive();
  // The half pixel is dropped from the position, -50.5 becoming -50, and the size stays as it was
  // created.
  window.setPosition({ x: -50.5, y: 7 });
  assert.deepEqual(window.getBounds(), { x: -50, y: 7, width: 340, height: 420 });
  window.hide();
  // While this listener refuses, closing leaves the window alive and sends no 'closed'. After
  // `stop` the same call goes through, which is why 'closed' is seen just once below.
  const stop = window.on('close-request', close => close.refuse());
  desktop.closeWindow(window);
  assert.equal(window.isDestroyed(), false);
  stop();
  desktop.closeWindow(window);
  assert.deepEqual(seen, ['show', 'move', 'hide', 'closed', 'all closed']);
  assert.ok(window.page.isDestroyed());
  // Holds what the host called on the window. The two closings came through `desktop`, so they are
  // not in it.
  assert.deepEqual(
    desktop.callsOf(window).map(({ name }) => name),
    ['showInactive', 'setPosition', 'hide'],
  );
});

test('pages and host exchange messages; the sender is the page itself', async () => {
  const { platform, desktop } = createFakePlatform();
  const { page } = platform.windows.create(companion);
  const greet = request<string>()('test:greet', params(text(10)));
  const wave = notice('test:wave', params(text()));
  const answer = push('test:answer', params(text()));

  platform.bridge.handle(greet, async (sender, name) => {
    if (name === 'nobody') throw new Error('Nobody is there');
    // Puts the comparison into the answer, so 'true Ada' proves that the handler got the very same
    // page object.
    return `${sender === page} ${name}`;
  });
  platform.bridge.on(wave, (sender, name) => sender.send(answer, `bye ${name}`));

  assert.equal(await desktop.request(page, greet, 'Ada'), 'true Ada');
  await assert.rejects(desktop.request(page, greet, 'nobody'), { message: 'Nobody is there' });
  // A number is not text, so the request is turned down before the handler could answer it.
  await assert.rejects(desktop.requestRaw(page, 'test:greet', 5), /Invalid parameters/);
  await assert.rejects(desktop.requestRaw(page, 'test:unknown'), /No handler registered for 'test:unknown'/);
  desktop.notify(page, wave, 'Ada');
  // A notice has no reply that could fail. That the bad one did not reach the listener shows in
  // the single answer below.
  desktop.notifyRaw(page, 'test:wave', 5);
  assert.deepEqual(desktop.sentTo(page, answer), [['bye Ada']]);
});

test('a newer load takes over, and a failed one says why', async () => {
  const { platform, desktop } = createFakePlatform();
  const { page } = platform.windows.create(companion);
  // Holding keeps the first load under way, so the second one has something to take over from.
  desktop.holdLoads(true);
  const first = page.loadFile('/one.html');
  const second = page.loadFile('/two.html', { route: 'pets' });
  await assert.rejects(first, /newer load/);
  // The address is that of the newer load even while it is still held, with its parameters as the
  // query.
  assert.equal(page.getUrl(), 'file:///two.html?route=pets');
  desktop.failLoad(page);
  await assert.rejects(second, /refused by the test/);
  assert.equal(page.isLoading(), false);
});
