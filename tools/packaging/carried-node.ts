/** The Node.js that the package carries, since many systems have none, or one that its makers no longer mend. */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { ensureSystemPackages, root, run } from '../setup.mjs';

/** Of those that are mended for years, it takes the least memory. It asks for glibc 2.28. */
const version = '24.24.0';
const sha512 = 'xYN4A7XAcYxmqIBttSk7fqc+bJzsZoID7vOkRt0Q15P21Sjc9NdoOQWk94YYs8LQNaCUhN7P0Kz0quC7Q6+/TA==';

/** Kept from run to run, since it has 50 MB. */
const store = join(root, '.setup');
const archive = join(store, `node-linux-x64-${version}.tgz`);

/** Puts `node` into the folder, and answers its licence. */
export async function unpackNode(folder: string): Promise<string> {
  fetchArchive();
  run(['tar', '-xzf', archive, '-C', folder, '--strip-components=2', 'package/bin/node']);
  await ensureSystemPackages(['binutils']);
  // A seventh of it is for debuggers.
  run(['strip', join(folder, 'node')]);
  return execFileSync('tar', ['-xzOf', archive, 'package/LICENSE'], { encoding: 'utf8' });
}

function fetchArchive(): void {
  if (!existsSync(archive)) {
    mkdirSync(store, { recursive: true });
    const stdio = ['ignore', 'ignore', 'inherit'];
    run(['npm', 'pack', `node-linux-x64@${version}`, '--pack-destination', store], { stdio });
  }
  if (createHash('sha512').update(readFileSync(archive)).digest('base64') === sha512) return;
  rmSync(archive);
  throw new Error(`Node.js ${version} has come with another digest than the one kept here.`);
}
