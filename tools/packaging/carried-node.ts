/** The Node.js that the package carries. */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { fetchNode } from '../node.mjs';
import { ensureSystemPackages, run } from '../setup.mjs';

/** Puts `node` into the folder, and answers its licence. */
export async function unpackNode(folder: string): Promise<string> {
  const archive = fetchNode();
  run(['tar', '-xzf', archive, '-C', folder, '--strip-components=2', 'package/bin/node']);
  await ensureSystemPackages(['binutils']);
  // A seventh of it is for debuggers.
  run(['strip', join(folder, 'node')]);
  return execFileSync('tar', ['-xzOf', archive, 'package/LICENSE'], { encoding: 'utf8' });
}
