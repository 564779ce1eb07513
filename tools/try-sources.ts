/**
 * Does on a fresh Debian 12 what the README says: its own Node.js is too old for our sources, and one command brings a pet to the
 * desktop all the same. Then it begins with the tests. It needs root and a network.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { openCleanSystem } from './packaging/clean-system';
import { ensureSystemPackages, ensureTestPackages, root } from './setup.mjs';
import { startVirtualDesktop } from './virtual-desktop';

await ensureTestPackages();
await ensureSystemPackages(['mmdebstrap']);
const desktop = await startVirtualDesktop();
const { run, bring, stop } = await openCleanSystem('bookworm', String(desktop.env.DISPLAY));
try {
  await run('apt-get update && apt-get install -y --no-install-recommends npm dbus');
  assert.match(await run('node --version'), /^v18\./);

  const sources = join(desktop.env.HOME as string, 'sources.tar');
  execFileSync('git', ['archive', '--output', sources, 'HEAD'], { cwd: root });
  const folder = '"/root/My projects/burrowly"';
  await run(`mkdir -p ${folder} && tar -xf ${bring(sources)} -C ${folder}`);
  // This machine may reach the npm registry by a certificate of its own.
  const { NODE_EXTRA_CA_CERTS: trusted } = process.env;
  const enter = `export HOME=/root NODE_EXTRA_CA_CERTS=${trusted ? bring(trusted) : ''}; cd ${folder} &&`;

  const start = run(`${enter} dbus-run-session npm start 2>&1`).then(printed => {
    throw new Error(`It ended before there was a pet:\n${printed}`);
  });
  const look = () => run(`${enter} tools/node.sh packages/cli/dist/index.js status || true`);
  while (!(await Promise.race([look(), start])).includes('is on your desktop')) await sleep(1000);
  console.log('One command has brought a pet to the desktop of a fresh Debian 12.');

  await run(`${enter} npm run unit -- tools/packaging`);
  console.log('Its tests run there, too.');
} finally {
  stop();
  await desktop.stop();
}
