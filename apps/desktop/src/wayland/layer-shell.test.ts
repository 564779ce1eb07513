/*
 * Runs the layer shell against helper programs that are small shell scripts, while the test itself
 * speaks the helper's side of the socket. Timers stand still until a test ticks them, but
 * processes, files and sockets are real, so what they cause has to be waited for. A test adopts a
 * window of the fake platform, takes the next started helper, says it is ready, and compares the
 * bytes that cross with encoded messages. Starts are handed out in order through a counter that
 * belongs to one set-up.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { petMenuClose } from '../../protocol/pet-page';
import { createTestLog } from '../log/testing';
import { type Bitmap, isProcessAlive, type OffscreenWindow, type Point } from '../platform';
import { createFakePlatform } from '../platform/testing';
import { until } from '../testing';
import { createLayerShell } from '.';
import {
  encodeFrame,
  encodeHide,
  encodeMove,
  encodeQuit,
  encodeScale,
  encodeShow,
} from './wayland-layer-protocol';

/**
 * Four bytes of length come first, the lowest byte in front, then the message itself: here one
 * byte follows.
 */
const ready = '01000000 81';
const bytes = (hex: string) => Buffer.from(hex.replaceAll(' ', ''), 'hex');
const size = { width: 340, height: 420 };

/** A picture with one pixel, and the message in which it crosses. */
function pixel({ x, y }: Point, red = 1): { picture: Bitmap; frame: Buffer } {
  const picture: Bitmap = { ...size, scale: 1, data: new Uint8Array(size.width * size.height * 4) };
  picture.data.set([red, 2, 3, 255], (y * size.width + x) * 4);
  // Cropping leaves four clear pixels on each side of the coloured one, so it lies in the middle
  // of nine by nine. A pixel at 100, 200 gives a frame whose corner is at 96, 196.
  const bitmap = new Uint8Array(9 * 9 * 4);
  bitmap.set([red, 2, 3, 255], (4 * 9 + 4) * 4);
  return {
    picture,
    frame: encodeFrame({ offsetX: x - 4, offsetY: y - 4, width: 9, height: 9, stride: 36, bitmap }),
  };
}

/** A pet whose helpers are programs that only live; the test speaks and hears for them. */
function setUp(t: TestContext, { tellsPictures = true, program: does = 'exec sleep 600' } = {}) {
  // From here on no retry, poll or time limit of the host runs out by itself. setImmediate isn't
  // among the mocked ones and still takes its turn.
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'] });
  const folder = mkdtempSync(join(tmpdir(), 'layer-shell-'));
  const program = join(folder, 'helper');
  // Each start appends a line with its process id and arguments. The exec keeps that id for the
  // sleeping program, so a kill by the noted id ends the very process the host has launched.
  writeFileSync(program, `#!/bin/sh\necho "$$ $*" >>"$0.starts"\n${does}`, { mode: 0o755 });
  const { log, messages } = createTestLog();
  const { platform, desktop } = createFakePlatform();
  const shell = createLayerShell({
    paths: platform.app.paths,
    environment: { ...process.env, XDG_RUNTIME_DIR: folder, BURROWLY_WAYLAND_HELPER: program },
    log,
  });
  const starts = () => {
    const lines = existsSync(`${program}.starts`) ? readFileSync(`${program}.starts`, 'utf8') : '';
    // What follows the last line break is dropped: it is empty, or a line that isn't fully written
    // yet.
    return lines.split('\n').slice(0, -1);
  };
  const attached = () => messages().filter(message => message === 'frame streaming attached').length;
  // How many starts have been handed out. nextStart and nextHelper share it, so a test has to ask
  // for helpers in the order in which they start.
  let seen = 0;

  function adopt(position: Point = { x: 10, y: -20 }) {
    const offscreen = platform.windows.createOffscreen({
      title: 'Pet',
      kind: 'companion',
      bounds: { ...position, ...size },
      page: { script: 'pet' },
    });
    const fatal = t.mock.fn();
    // A window that takes the listener but never calls it leaves the stream waiting, until its
    // probe runs out and it captures the page.
    const watched: OffscreenWindow = tellsPictures ? offscreen : { ...offscreen, onPicture: () => () => {} };
    shell.adoptPetWindowForLayerShell(watched, position).onFatal = fatal;
    offscreen.window.showInactive();
    t.after(() => offscreen.window.destroy());
    return { window: offscreen.window, fatal };
  }

  /** The next helper that has been started. */
  async function nextStart() {
    await until(() => starts().length > seen);
    // The line is split at spaces, so the socket's path must not contain one. It is the second
    // argument, after the name of its option.
    const [pid, ...args] = (starts()[seen++] as string).split(' ');
    return { pid: Number(pid), args, socketPath: args[1] as string, kill: () => process.kill(Number(pid)) };
  }

  /** The same, listening. */
  async function nextHelper() {
    const start = await nextStart();
    // The host has seen by then that nobody listens yet.
    for (let turn = 0; turn < 2; turn++) await new Promise(setImmediate);
    let heard = Buffer.alloc(0);
    const server = createServer();
    let connected: Socket | undefined;
    server.once('connection', socket => (connected = socket));
    // The host's first attempt has failed by now and its retry waits on a mocked timer of 50 ms.
    // The tick must come after listening has begun, or the retry would be refused as well. These
    // 50 ms also count towards the host's other limits.
    server.listen(start.socketPath, () => t.mock.timers.tick(50));
    await until(() => connected);
    const socket = connected as unknown as Socket;
    socket.on('data', chunk => {
      heard = Buffer.concat([heard, chunk]);
    });
    // The host may destroy its end at any moment, and an error without a listener would be thrown.
    socket.on('error', () => {});
    // Takes no further connections; the one that is there stays open.
    server.close();
    t.after(() => socket.destroy());
    return {
      ...start,
      socket,
      say: (hex: string) => socket.write(bytes(hex)),
      async getReady() {
        // Counted before the message goes out, since the log keeps the entries of earlier helpers
        // too.
        const before = attached();
        socket.write(bytes(ready));
        await until(() => attached() > before);
      },
      async hears(...expected: Buffer[]) {
        const all = Buffer.concat(expected);
        // Chunks may be cut anywhere, so what has come is compared with the beginning of what is
        // expected. The first wrong or surplus byte ends the waiting, and the assertion then shows
        // the difference.
        const isAsExpected = () => heard.equals(all.subarray(0, heard.length));
        await until(() => heard.length >= all.length || !isAsExpected());
        assert.deepEqual(heard, all);
        // The next call begins with what comes after this, so a message nobody expected fails
        // there.
        heard = Buffer.alloc(0);
      },
    };
  }

  return {
    starts,
    desktop,
    folder,
    messages,
    adopt,
    nextStart,
    nextHelper,
    tick: (ms: number) => t.mock.timers.tick(ms),
  };
}

test('a pet is carried: its pictures, its place and its sight', async t => {
  const { adopt, nextHelper, desktop } = setUp(t);
  const { window } = adopt();
  const first = pixel({ x: 100, y: 200 });
  desktop.paint(window.page, first.picture);
  const helper = await nextHelper();
  assert.deepEqual(helper.args.slice(2), ['--width', '340', '--height', '420', '--x', '10', '--y', '-20']);

  helper.say(ready);
  await helper.hears(first.frame);
  // The same again says nothing. The same pixels elsewhere do.
  const moved = pixel({ x: 101, y: 200 });
  // Equal to the last frame, so it is skipped. The next one has the same nine by nine pixels, but
  // its corner is at 97 instead of 96, which makes it a new frame.
  desktop.paint(window.page, first.picture);
  desktop.paint(window.page, moved.picture);
  await helper.hears(moved.frame);

  window.setPosition({ x: 30, y: 40 });
  window.setPosition({ x: 30, y: 40 });
  window.setBounds({ x: 30, y: 50, width: 900, height: 900 });
  window.hide();
  window.hide();
  desktop.paint(window.page, first.picture);
  window.showInactive();
  // The repeated place and the repeated hide leave no message. The picture painted while hidden
  // crosses before the window is shown again, and it counts as new because the moved one was the
  // last to be written.
  await helper.hears(encodeMove(30, 40), encodeMove(30, 50), encodeHide(), first.frame, encodeShow());
  // The place of setBounds is taken, its size of 900 by 900 is not.
  assert.deepEqual(window.getBounds(), { x: 30, y: 50, ...size });
});

test('a hidden pet stays hidden when its helper is killed, and a shown one comes back', async t => {
  const { adopt, nextHelper, desktop, folder } = setUp(t);
  const { window, fatal } = adopt();
  const { picture, frame } = pixel({ x: 100, y: 200 });
  desktop.paint(window.page, picture);
  const first = await nextHelper();
  first.say(ready);
  await first.hears(frame);
  window.setPosition({ x: 500, y: 600 });
  window.hide();
  first.kill();

  const second = await nextHelper();
  assert.deepEqual(second.args.slice(6), ['--x', '500', '--y', '600']);
  second.say(ready);
  // The hide was queued at launch, before the helper listened, and is the first thing it hears.
  await second.hears(encodeHide());
  window.showInactive();
  // The first helper has had this very picture. It crosses again because attaching forgets the
  // last frame.
  await second.hears(frame, encodeShow());

  second.kill();
  const third = await nextHelper();
  // The second ready must change nothing. If it attached the stream again, the frame would cross
  // twice and the next comparison would fail.
  third.say(ready + ready);
  await third.hears(frame);
  window.destroy();
  await third.hears(encodeQuit());
  await until(() => !isProcessAlive(third.pid));
  assert.deepEqual(
    readdirSync(folder).filter(name => name.endsWith('.sock')),
    [],
  );
  // Two kills are two restarts, which is still within the limit.
  assert.equal(fatal.mock.callCount(), 0);
});

test('the third exit is the last, unless a helper has run for half a minute', async t => {
  const { adopt, nextHelper, nextStart, starts, tick } = setUp(t);
  const { fatal } = adopt();
  const end = async () => (await nextStart()).kill();
  await end();
  await end();
  const stable = await nextHelper();
  // The half minute counts from ready, which also ends the ten seconds allowed for starting.
  // Without it the long tick would be fatal.
  await stable.getReady();
  tick(30_000);
  stable.kill();
  await end();
  await end();
  await until(() => fatal.mock.callCount() > 0);
  // Two exits bring the count to 2, and the stable run sets it back to 0. The next three exits
  // make 1, 2 and 3, and 3 is over the limit: five starts, the last without a successor.
  assert.equal(starts().length, 5);
});

test('a helper for which the desktop has no place is not started again', async t => {
  // The start is noted before the script exits. Its code has to equal noPlaceHere; after another
  // one the host would start the helper again.
  const { adopt, starts } = setUp(t, { program: 'exit 69' });
  const { fatal } = adopt();
  await until(() => fatal.mock.callCount() > 0);
  assert.equal(starts().length, 1);
});

test('a helper that never gets ready is given up after ten seconds', async t => {
  const { adopt, nextHelper, tick, folder, starts } = setUp(t);
  const { fatal } = adopt();
  const { pid } = await nextHelper();
  // With the 50 ms that nextHelper has ticked this makes 9,950, just short of the limit. The next
  // 100 go past it.
  tick(9_900);
  assert.equal(fatal.mock.callCount(), 0);
  tick(100);
  assert.equal(fatal.mock.callCount(), 1);
  await until(() => !isProcessAlive(pid));
  // The exit of the killed helper arrives when the surface has already ended, so it starts no
  // other.
  assert.equal(starts().length, 1);
  assert.deepEqual(
    readdirSync(folder).filter(name => name.endsWith('.sock')),
    [],
  );
});

test('the pointer of the helper is felt by the page, and a drag moves the window', async t => {
  const { adopt, nextHelper, desktop } = setUp(t);
  const { window } = adopt({ x: 500, y: 300 });
  const { picture, frame } = pixel({ x: 100, y: 200 });
  desktop.paint(window.page, picture);
  const helper = await nextHelper();
  helper.say(ready);
  await helper.hears(frame);

  const moves = t.mock.fn();
  window.on('move', moves);
  const at = '0A000000 0C000000';
  helper.say(`0E000000 82 03 ${at} 00000000`);
  helper.say(`0E000000 82 01 ${at} 10010000`);
  // This is where the window already is, so it causes no move. The next message, with x at -1,
  // does.
  helper.say('09000000 83 F4010000 2C010000');
  helper.say('09000000 83 FFFFFFFF 2C010000');
  helper.say(`0E000000 82 02 ${at} 11010000`);
  helper.say(`0E000000 82 04 ${at} 00000000`);
  await until(() => desktop.sentTo(window.page, petMenuClose).length > 0);
  // The frame's corner is 96, 196, so 10, 12 on the surface is 106, 208 in the page, and 606, 508
  // with the window at 500, 300. After the move to -1 the same spot is at 105. Entering is no
  // touch. Leaving adds none either: only the right button was released, so the left one still
  // counts as held.
  assert.deepEqual(desktop.touchesOf(window), [
    { kind: 'press', button: 'left', at: { x: 106, y: 208 }, pointer: { x: 606, y: 508 } },
    { kind: 'release', button: 'right', at: { x: 106, y: 208 }, pointer: { x: 105, y: 508 } },
  ]);
  assert.deepEqual(
    moves.mock.calls.map(({ arguments: [bounds] }) => bounds),
    [{ x: -1, y: 300, ...size }],
  );
  window.setPosition({ x: 0, y: 0 });
  // Only the test's own move crosses. The one the helper reported isn't sent back to it.
  await helper.hears(encodeMove(0, 0));
});

test('a sharper picture crosses after its scale, and the pointer is felt in the same place', async t => {
  const { adopt, nextHelper, desktop } = setUp(t);
  const { window } = adopt({ x: 500, y: 300 });
  const [width, height] = [size.width * 2, size.height * 2];
  const picture: Bitmap = { width, height, scale: 2, data: new Uint8Array(width * height * 4) };
  picture.data.fill(255, (400 * width + 200) * 4, (400 * width + 201) * 4);
  desktop.paint(window.page, picture);
  const helper = await nextHelper();
  helper.say(ready);
  const bitmap = new Uint8Array(9 * 9 * 4).fill(255, 40 * 4, 41 * 4);
  const frame = encodeFrame({ offsetX: 196, offsetY: 396, width: 9, height: 9, stride: 36, bitmap });
  await helper.hears(encodeScale(2), frame);
  helper.say('0E000000 82 00 02000000 03000000 00000000');
  await until(() => desktop.touchesOf(window).length === 1);
  // The corner at 196, 396 is halved to 98, 198 in the page, and the pointer's 2, 3 is added
  // unscaled.
  assert.deepEqual(desktop.touchesOf(window)[0]?.at, { x: 100, y: 201 });
});

test('a helper that reads no more costs one picture, and misses none of the rest', async t => {
  const { adopt, nextHelper, desktop } = setUp(t);
  const { window } = adopt();
  const large = (red: number): Bitmap => ({
    ...size,
    scale: 1,
    data: new Uint8Array(size.width * size.height * 4).fill(red),
  });
  const helper = await nextHelper();
  await helper.getReady();
  helper.socket.pause();
  // Starts at 1 because the fill sets the alpha too, and a picture of zeros would be fully
  // transparent.
  for (let red = 1; red <= 100; red++) {
    desktop.paint(window.page, large(red));
    window.setPosition({ x: red, y: 0 });
  }
  helper.socket.resume();
  const frame = (red: number) =>
    encodeFrame({ offsetX: 0, offsetY: 0, ...size, stride: size.width * 4, bitmap: large(red).data });
  const moves = Array.from({ length: 100 }, (_, at) => encodeMove(at + 1, 0));
  // While the first picture is still being written, each newer one replaces the one that waits, so
  // 2 to 99 never cross. Moves aren't replaced and go out in order.
  await helper.hears(frame(1), ...moves, frame(100));
});

test('the menu of a pet that has taken over a window closes, too', async t => {
  const { adopt, nextHelper, desktop } = setUp(t);
  const { window } = adopt();
  await window.page.loadUrl('about:blank');
  const next = window.passOn()!;
  t.after(() => next.destroy());
  const helper = await nextHelper();
  await helper.getReady();
  helper.say('0E000000 82 04 00000000 00000000 00000000');
  // The surface looks up its window anew for each message, so the page that has taken over gets
  // the close.
  await until(() => desktop.sentTo(next.page, petMenuClose).length > 0);
});

test('two pets of one moment have helpers of their own', async t => {
  const { adopt, nextStart } = setUp(t);
  adopt();
  adopt();
  const [one, other] = [await nextStart(), await nextStart()];
  assert.notEqual(one.socketPath, other.socketPath);
});

test('a page whose pictures nobody tells is captured, but not while it is held', async t => {
  const { adopt, nextHelper, desktop, tick } = setUp(t, { tellsPictures: false });
  const { window } = adopt();
  const [first, second] = [pixel({ x: 100, y: 200 }), pixel({ x: 100, y: 200 }, 9)];
  desktop.paint(window.page, first.picture);
  const helper = await nextHelper();
  await helper.getReady();
  // Ends the wait for a first picture and starts the polling; the next 33 ms bring the first
  // capture.
  tick(1_200);
  tick(33);
  await helper.hears(first.frame);
  const press = (kind: string) => helper.say(`0E000000 82 ${kind} 00000000 00000000 10010000`);
  press('01');
  // The press must have arrived before time goes on, or a poll could still capture.
  await until(() => desktop.touchesOf(window).length === 1);
  desktop.paint(window.page, second.picture);
  const captures = () => desktop.callsOf(window.page).filter(({ name }) => name === 'capture').length;
  const before = captures();
  // Ten polls pass, and each returns early because the left button is down.
  tick(330);
  assert.equal(captures(), before);
  press('02');
  await until(() => desktop.touchesOf(window).length === 2);
  tick(33);
  await helper.hears(second.frame);
});
