import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { test } from 'node:test';
import {
  planLinuxBackendBootstrap,
  superviseReplacement,
  waitForReplacementBootstrap,
  withBackendSwitch,
} from './startup-backend-policy';

for (const [line, normalized] of [
  [
    'app --ozone-platform wayland --foo --ozone-platform=x11 -- --ozone-platform=wayland',
    'app --ozone-platform=x11 --foo -- --ozone-platform=wayland',
  ],
  ['app', 'app --ozone-platform=x11'],
  [
    'app burrowly://install --ozone-platform-hint=auto',
    'app burrowly://install --ozone-platform-hint=auto --ozone-platform=x11',
  ],
  ['app --foo --ozone-platform -- x', 'app --foo --ozone-platform=x11 -- x'],
  ['app --a --ozone-platform= --b --ozone-platform wayland --c', 'app --a --ozone-platform=x11 --b --c'],
] as const)
  test(`${line} becomes ${normalized}`, () =>
    assert.equal(withBackendSwitch(line.split(' '), 'x11').join(' '), normalized));

for (const [platform, environment, args, plan] of [
  ['darwin', {}, '', 'launch system non-linux'],
  ['linux', {}, '', 'relaunch x11 positioning-default'],
  ['linux', {}, ' --ozone-platform x11', 'relaunch x11 positioning-default'],
  ['linux', {}, ' --ozone-platform=x11', 'launch x11 positioning-default-already-effective'],
  ['linux', { ALLOW: 'true' }, ' --ozone-platform=wayland', 'relaunch x11 positioning-default'],
  ['linux', { ALLOW: '1' }, '', 'launch system wayland-opt-out'],
  ['linux', { ALLOW: '1' }, ' --ozone-platform=wayland', 'launch wayland wayland-opt-out'],
  ['linux', { ALLOW: '1' }, ' --ozone-platform', 'launch x11 wayland-opt-out'],
  ['linux', { ALLOW: '1', NATIVE: '1' }, '', 'relaunch wayland layer-shell-default'],
  ['linux', { NATIVE: '1' }, ' --ozone-platform wayland', 'launch wayland layer-shell-explicit-ozone'],
  ['linux', { NATIVE: '1' }, ' --ozone-platform=', 'launch system layer-shell-explicit-ozone'],
] as const)
  test(`${platform} ${JSON.stringify(environment)}${args}: ${plan}`, () => {
    const { ALLOW, NATIVE } = environment as Record<string, string>;
    const { action, backend, reason } = planLinuxBackendBootstrap(platform, `app${args}`.split(' '), {
      BURROWLY_ALLOW_WAYLAND: ALLOW,
      BURROWLY_NATIVE_WAYLAND: NATIVE,
    });
    assert.equal(`${action} ${backend} ${reason}`, plan);
  });

const ready = { type: 'burrowly-bootstrap-ready' };
const failed = { type: 'burrowly-bootstrap-failed' };
for (const [events, outcome] of [
  [[['spawn'], ['message', { ...ready, more: 1 }], ['exit', 1, null]], 'ready'],
  [[['message', ready], ['spawn']], 'ready'],
  [
    [
      ['message', failed],
      ['message', { ...failed, message: 'no display' }],
    ],
    'Replacement startup failed: no display',
  ],
  [
    [['spawn'], ['exit', null, 'SIGKILL']],
    'Replacement exited before completing startup (code=null, signal=SIGKILL).',
  ],
  [[['spawn'], ['disconnect']], 'Replacement IPC channel disconnected before startup completed.'],
  [[['spawn'], ['message', null]], 'Replacement startup timed out after 20ms.'],
] as const)
  test(`hand-over: ${outcome}`, async () => {
    const child = new EventEmitter() as ChildProcess;
    let ended = 0;
    const waiting = waitForReplacementBootstrap(child, () => ended++, 20).then(
      () => 'ready',
      error => error.message,
    );
    for (const [event, ...args] of events) child.emit(event, ...args);
    assert.equal(await waiting, outcome);
    assert.equal(ended, outcome === 'ready' ? 0 : 1);
    assert.equal(child.eventNames().length, 0);
  });

test('an interruption reaches the replacement, whose end is the answer', async () => {
  const parent = new EventEmitter();
  const child = spawn(process.execPath, [
    '-e',
    'process.on("SIGINT", () => process.exit(7)); console.log(); setInterval(() => {}, 1e3)',
  ]);
  const code = superviseReplacement(child, parent);
  child.stdout.once('data', () => parent.emit('SIGINT'));
  assert.equal(await code, 7);
  assert.equal(parent.listenerCount('SIGINT'), 0);
});
