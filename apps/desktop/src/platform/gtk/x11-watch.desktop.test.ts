/*
 * Checks the watch against a running X server: `xdotool` moves the real pointer and `xterm` serves
 * as the window that comes to the front. Both tests share one watch, and a timeout fails them if
 * nothing is told.
 */
import assert from 'node:assert/strict';
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { after, test } from 'node:test';
import { createX11Watch } from './x11-watch';

const watch = createX11Watch(undefined, error => assert.fail(String(error)));
after(() => watch.stop());

const movePointer = () => execFileSync('xdotool', ['mousemove_relative', '3', '1']);

test('the pointer tells its next move, once, and only to whom still listens', {
  timeout: 10_000,
}, async () => {
  // The second round shows that one can listen again after a move was told.
  for (let round = 0; round < 2; round++) {
    const heard: string[] = [];
    // Stopped at once, so its word must never turn up in `heard`.
    watch.whenPointerMoves(() => heard.push('stopped'))();
    const moved = new Promise<void>(resolve =>
      watch.whenPointerMoves(() => {
        heard.push('moved');
        resolve();
      }),
    );
    // A first move can come before the server knows what it shall tell.
    const mover = setInterval(movePointer, 50);
    await moved;
    clearInterval(mover);
    movePointer();
    assert.deepEqual(heard, ['moved']);
  }
});

test('a window that comes to the front is told', { timeout: 10_000 }, async () => {
  // Listens before the window is started, so that its coming can't be missed.
  const restacked = new Promise<void>(resolve => watch.onRestacked(resolve));
  const other = spawn('xterm', { stdio: 'ignore' });
  await restacked;
  other.kill();
  await once(other, 'exit');
});
