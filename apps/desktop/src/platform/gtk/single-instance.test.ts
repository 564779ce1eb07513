/*
 * Starts `claimInstance` several times within one process, each test on a fresh temporary folder.
 * This works because `flock` locks the opened file, not the process: a second `openSync` of the
 * same lock is refused just as another program's would be. The first call thus locks and listens,
 * and the second has to read the lock, compare desktops and hand its arguments over. Where the
 * first instance must be on another computer or slow, the test holds the lock itself.
 */
import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { closeSync, mkdirSync, mkdtempSync, openSync, rmSync, writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { claimInstance, instanceLock } from './single-instance';

/**
 * What an instance writes into its lock. The Wayland name is the same as below, so only the X
 * display or the host can tell two apart.
 */
const other = (x11: string, host?: string) => JSON.stringify({ x11, host, wayland: 'wayland-0' });

const onOtherDesktop = { answers: false, where: 'other desktop' } as const;

// `sharedLock` is what stands in the shared lock before the second start: `undefined` leaves what
// the first wrote, an empty text names no place at all, and the JSON is that of a computer which
// started later.
for (const [what, display, sharedLock, answer, isHeard] of [
  ['on the same desktop', ':0', undefined, { answers: true }, true],
  ['of an older version', ':0', '', { answers: true }, true],
  ['on another desktop', ':1', undefined, onOtherDesktop, false],
  [
    'on the same desktop, and one on another computer',
    ':0',
    other(':0', 'library-2'),
    { answers: true },
    true,
  ],
  ['on another desktop, and one on another computer', ':1', other(':0', 'library-2'), onOtherDesktop, false],
] as const)
  test(`a second start finds one ${what}`, async t => {
    const userData = mkdtempSync(join(tmpdir(), 'burrowly-instance-'));
    t.after(() => rmSync(userData, { recursive: true }));
    const environment = { ...process.env };
    t.after(() => {
      process.env = environment;
    });
    // Both logins may have the same, though it's the screen of one.
    process.env.WAYLAND_DISPLAY = 'wayland-0';
    // With the screen's number, which `screenOf` cuts off: `:0.0` and `:0` are one desktop.
    process.env.DISPLAY = ':0.0';
    const heard: string[][] = [];
    const deps = { heard: (args: string[]) => heard.push(args), report: () => {} };
    assert.equal(await claimInstance(userData, [], deps), undefined);
    // This overwrites the file in place, so the lock that the first start holds on it stays.
    if (sharedLock !== undefined) writeFileSync(instanceLock(userData), sharedLock);
    // Otherwise the second start would read this computer's own lock, which is still held and
    // names the desktop.
    if (sharedLock === '') rmSync(join(userData, `instance-${hostname()}.lock`));
    process.env.DISPLAY = display;
    assert.deepEqual(await claimInstance(userData, ['burrowly://install'], deps), answer);
    assert.deepEqual(heard, isHeard ? [['burrowly://install']] : []);
  });

test('a second start finds the first one in a home that takes no sockets', async t => {
  const userData = mkdtempSync(join(tmpdir(), 'burrowly-instance-'));
  const { XDG_RUNTIME_DIR } = process.env;
  process.env.XDG_RUNTIME_DIR = mkdtempSync(join(tmpdir(), 'burrowly-instance-'));
  t.after(() => {
    // The temporary runtime folder is known only from the environment, so it has to go before the
    // old value is put back.
    for (const folder of [userData, process.env.XDG_RUNTIME_DIR as string])
      rmSync(folder, { recursive: true });
    // Assigning `undefined` would store the text "undefined".
    if (XDG_RUNTIME_DIR === undefined) delete process.env.XDG_RUNTIME_DIR;
    else process.env.XDG_RUNTIME_DIR = XDG_RUNTIME_DIR;
  });
  // A folder in the socket's place: `rmSync` throws on it without `recursive`, and `listenAtFirst`
  // goes on to the runtime folder.
  mkdirSync(join(userData, `instance-${hostname()}.sock`));
  const heard: string[][] = [];
  const deps = { heard: (args: string[]) => heard.push(args), report: () => {} };
  await claimInstance(userData, [], deps);
  // Another computer with the same home has started since.
  writeFileSync(instanceLock(userData), other(':0', 'library-2'));
  // The shared lock names the other computer, but this computer's own lock is still held and is
  // read instead.
  assert.deepEqual(await claimInstance(userData, ['burrowly://install'], deps), { answers: true });
  assert.deepEqual(heard, [['burrowly://install']]);
});

test('a second start names the computer on which the first one runs, whatever its desktop is called', async t => {
  const environment = { ...process.env };
  t.after(() => {
    process.env = environment;
  });
  // Differs from the `:0` in the lock, which must not count: displays are compared only on one
  // computer.
  process.env.DISPLAY = ':7';
  const userData = mkdtempSync(join(tmpdir(), 'burrowly-instance-'));
  t.after(() => rmSync(userData, { recursive: true }));
  writeFileSync(instanceLock(userData), other(':0', 'library-2'));
  const lock = openSync(instanceLock(userData), 'r');
  t.after(() => closeSync(lock));
  // The child locks the descriptor it is handed as its number 3. The lock outlives it, since this
  // process has the same opened file until `closeSync`.
  spawnSync('flock', ['3'], { stdio: ['ignore', 'ignore', 'ignore', lock] });
  assert.deepEqual(await claimInstance(userData, [], { heard: () => {}, report: () => {} }), {
    answers: false,
    where: { host: 'library-2' },
  });
});

test('whoever sends something else than a start’s arguments is not heard, and the next start is', async t => {
  const userData = mkdtempSync(join(tmpdir(), 'burrowly-instance-'));
  t.after(() => rmSync(userData, { recursive: true }));
  const heard: string[][] = [];
  const deps = { heard: (args: string[]) => heard.push(args), report: () => {} };
  await claimInstance(userData, [], deps);
  // An object instead of a list, no JSON at all, and one character more than a hand-over may have,
  // without the line's end that would complete it.
  for (const text of ['{"args":["x"]}\n', 'no JSON\n', 'x'.repeat(1024 * 1024 + 1)]) {
    const stranger = connect(join(userData, `instance-${hostname()}.sock`));
    // Unless the answer is read, the connection doesn't get to its end, and `close` never comes.
    stranger.on('error', () => {}).resume();
    stranger.write(text);
    await once(stranger, 'close');
  }
  assert.deepEqual(heard, []);
  assert.deepEqual(await claimInstance(userData, ['a', 'b'], deps), { answers: true });
  assert.deepEqual(heard, [['a', 'b']]);
});

test('a second start waits for the first one, which may still be starting', async t => {
  const userData = mkdtempSync(join(tmpdir(), 'burrowly-instance-'));
  t.after(() => rmSync(userData, { recursive: true }));
  // Without a host it counts as this computer, so the second start waits five seconds instead of
  // half a one.
  writeFileSync(instanceLock(userData), '{}');
  const lock = openSync(instanceLock(userData), 'r');
  t.after(() => closeSync(lock));
  spawnSync('flock', ['3'], { stdio: ['ignore', 'ignore', 'ignore', lock] });
  let heard = '';
  const first = createServer(connection =>
    connection.on('data', text => {
      heard += text;
      connection.end('\n');
    }),
  );
  t.after(() => first.close());
  const later = claimInstance(userData, ['burrowly://install'], { heard: () => {}, report: () => {} });
  // Later than the 500 ms granted to another computer, and well within the 5 seconds for this one.
  // Until then each attempt fails for want of a socket and is repeated after 50 ms.
  setTimeout(() => first.listen(join(userData, `instance-${hostname()}.sock`)), 800);
  assert.deepEqual(await later, { answers: true });
  assert.equal(heard, '["burrowly://install"]\n');
});
