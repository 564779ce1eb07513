/*
 * Makes folders and argument lists by hand, and holds what the contract check finds in them
 * against fixed answers. The first test lays real files into a temporary folder; the others only
 * hand over arguments. Importing the check doesn't run it, since it starts only as the main
 * script.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import {
  findPackagedAppResourceDir,
  getOutputDirectoryArgument,
  getPackagingTarget,
} from './check-packaging-contract';
import { packageOutput } from './layout';

test('the program is found four folders deep', t => {
  const output = mkdtempSync(join(tmpdir(), 'burrowly-output-'));
  t.after(() => rmSync(output, { recursive: true }));
  // The deeper folder comes first: the search ends four levels below `output`, so `1/2/3/4/5`
  // isn't seen. With the order turned round, the program at `1/2/3/4` would still lie there and be
  // found.
  for (const [folder, found] of [
    ['1/2/3/4/5', undefined],
    ['1/2/3/4', join(output, '1/2/3/4')],
  ] as const) {
    const host = join(output, folder, 'app/dist/host');
    mkdirSync(host, { recursive: true });
    writeFileSync(join(host, 'bootstrap.js'), '');
    assert.equal(findPackagedAppResourceDir(output), found);
  }
});

// The joined form wins over the separate one. An empty separate value counts as none, but an empty
// joined one resolves to the current folder.
for (const [args, folder] of [
  [[], packageOutput],
  [['--output-dir', '/a'], '/a'],
  [['--output-dir', '/a', '--output-dir=/b'], '/b'],
  [['--output-dir', ''], packageOutput],
  [['--output-dir'], packageOutput],
  [['--output-dir='], process.cwd()],
] as const)
  test(`the folder of ${JSON.stringify(args)}`, () => assert.equal(getOutputDirectoryArgument(args), folder));

test('the target is this machine’s, or one that there is', () => {
  const { platform, arch } = process;
  assert.deepEqual(getPackagingTarget(['--platform']), { platform, arch });
  assert.deepEqual(getPackagingTarget(['--arch', 'arm64', '--platform=win32']), {
    platform: 'win32',
    arch: 'arm64',
  });
  // The platform is looked at before the architecture, so with both wrong only `freebsd` is named.
  for (const [args, message] of [
    [['--platform', 'freebsd', '--arch=mips'], 'Unsupported packaging platform: freebsd'],
    [['--arch=mips'], 'Unsupported packaging architecture: mips'],
  ] as const)
    assert.throws(() => getPackagingTarget(args), { message });
});
