/**
 * Does on a fresh Debian 12 what the README says: its own Node.js is too old for our sources, and one command brings a pet to the
 * desktop all the same.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { root } from '../setup.mjs';
import type { CleanSystem } from './clean-system';

export async function trySources(
  { run, bring, outside }: CleanSystem,
  tell: (what: string) => void,
): Promise<void> {
  await run('apt-get update && apt-get install -y --no-install-recommends npm dbus');
  assert.match(await run('node --version'), /^v18\./);

  const sources = join(outside.HOME as string, 'sources.tar');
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
  tell('one command has brought a pet to the desktop');

  await run(`${enter} npm run check-packaging-contract`);
  tell('the tools run with the same Node.js');
}
