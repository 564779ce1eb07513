import { mkdtempSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BuildOptions, buildSync } from 'esbuild';

/** By its real path. */
export const newFolder = (name: string) => realpathSync(mkdtempSync(join(tmpdir(), `burrowly-${name}-`)));

// Pets render and save for a while after their test, so these stay until nothing runs any more.
const userData: string[] = [];
process.once('exit', () => {
  for (const folder of userData) rmSync(folder, { recursive: true, force: true });
});

/** For a program that the test itself runs. */
export function newUserData(): string {
  const folder = newFolder('user-data');
  userData.push(folder);
  return folder;
}

/**
 * Puts a program that a test starts many times into one file, and answers its path: from its sources, Node.js would
 * compile it anew each time. It stands where it finds the native packages.
 */
export function bundleProgram(name: string, source: Pick<BuildOptions, 'entryPoints' | 'stdin'>): string {
  const outfile = join(import.meta.dirname, '../../../../node_modules/.cache/burrowly', `${name}.js`);
  buildSync({
    ...source,
    outfile,
    bundle: true,
    platform: 'node',
    format: 'esm',
    external: ['sharp'],
    banner: {
      js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);",
    },
  });
  return outfile;
}
