import assert from 'node:assert/strict';
import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { until } from '../testing';
import { createExternalUrlOpener } from './external-url';

let folder: string;
let opened: string[];
let failures: string[];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'burrowly-xdg-'));
  opened = [];
  failures = [];
});
afterEach(() => rmSync(folder, { recursive: true }));

/** `launcher` is what the program `xdg-open` does; without it there is none. */
function createOpener(launcher?: string, platform = 'linux') {
  if (launcher) {
    writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\n${launcher}\n`);
    chmodSync(join(folder, 'xdg-open'), 0o755);
  }
  // Without a launcher the PATH holds only the empty folder, so an `xdg-open` installed on the
  // machine is not found.
  return createExternalUrlOpener({
    platform,
    environment: {
      PATH: launcher ? `${folder}:${process.env.PATH}` : folder,
      GDK_BACKEND: 'x11',
      FOLDER: folder,
    },
    openWithShell: async url => void opened.push(url),
    onXdgFailure: error => failures.push((error as Error).message),
  });
}

test('the launcher gets the address alone, and not our display backend', async () => {
  await createOpener('echo "$#|$1|$GDK_BACKEND" > "$FOLDER/seen"')('https://example.org/a b?x=$(id)&y');
  // The count of 1 shows that the address stays one argument, and `$(id)` arrives unchanged
  // because no shell reads the command. The last field is empty because GDK_BACKEND was taken out.
  assert.equal(readFileSync(join(folder, 'seen'), 'utf8'), '1|https://example.org/a%20b?x=$(id)&y|\n');
  assert.deepEqual(opened, []);
});

for (const [what, launcher, reason] of [
  ['missing', undefined, /ENOENT/],
  ['failing', 'exit 3', /exit status 3/],
] as const)
  test(`a ${what} launcher gives way to the desktop's own way`, async () => {
    await createOpener(launcher)('https://example.org/');
    assert.match(failures.join(), reason);
    assert.deepEqual(opened, ['https://example.org/']);
  });

test('a launcher that hangs is killed, and the page is not opened twice', async t => {
  const limit = new AbortController();
  // The test holds the signal, so the ten seconds pass when it calls `abort`.
  t.mock.method(AbortSignal, 'timeout', () => limit.signal);
  // The number is written under another name and then moved, so `pid` is complete as soon as it
  // exists.
  const open = createOpener(
    'echo $$ > "$FOLDER/new"; mv "$FOLDER/new" "$FOLDER/pid"; while :; do sleep 0.1; done',
  );
  const opening = open('https://example.org/');
  await until(() => existsSync(join(folder, 'pid')));
  limit.abort();
  await assert.rejects(opening, {
    name: 'ExternalUrlLaunchTimeoutError',
    message: 'xdg-open did not finish within 10000ms',
  });
  const pid = readFileSync(join(folder, 'pid'), 'utf8').trim();
  await until(() => !existsSync(`/proc/${pid}`));
  assert.deepEqual([opened, failures.length], [[], 1]);
});

// Parsing drops the leading space and the line break and lowers the case, so both disguised
// scripts come out as `javascript:`.
for (const text of [
  '--help',
  'example.org',
  '',
  'file:///etc/passwd',
  ' JavaScript:alert(1)',
  'java\nscript:0',
  'data:text/html,x',
])
  test(`${JSON.stringify(text)} is not opened`, async () => {
    await assert.rejects(createOpener(undefined, 'darwin')(text));
    assert.deepEqual(opened, []);
  });
