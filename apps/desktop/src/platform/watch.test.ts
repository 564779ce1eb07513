import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createFakePlatform } from './testing';
import { createWatch } from './watch';

const minute = 60_000;

for (const [what, happens, idleMinutes, isThere] of [
  ['types', [], 0, true],
  ['has left', [], 3, false],
  ['has locked the screen', ['lock'], 0, false],
  ['has unlocked it', ['lock', 'unlock'], 0, true],
  ['has woken the machine', ['suspend', 'resume'], 0, true],
  ['sleeps, like the machine, which has woken by itself a minute ago', ['suspend', 'resume'], 1.5, false],
] as const)
  test(`somebody who ${what} would ${isThere ? '' : 'not '}see the pet`, async t => {
    t.mock.timers.enable({ apis: ['Date'] });
    const { platform, desktop } = createFakePlatform();
    const watch = createWatch(platform.session);
    watch.start();
    for (const event of happens) desktop.emitSession(event);
    t.mock.timers.tick(minute);
    desktop.setIdleSeconds(idleMinutes * 60);
    assert.equal(await watch.isSomebodyThere(), isThere);
    watch.stop();
  });
