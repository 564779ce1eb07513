import { rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { bundleTests } from './bundle-tests';
import { root } from './setup.mjs';

/** For a file that is so busy that it hears nothing, its own watch included. */
const longestFileMs = 10 * 60_000;

/** Hands the command that runs these test files to `start`, and answers its exit code. */
export async function runTests(
  files: readonly string[],
  options: readonly string[],
  start: (command: string[]) => number | Promise<number>,
): Promise<number> {
  const watch = join(root, 'tools/test-watch.ts');
  const folder = await bundleTests([watch, ...files]);
  const bundled = (file: string) => join(folder, relative(root, file).replace(/\.tsx?$/, '.js'));
  try {
    return await start([
      process.execPath,
      ...['--enable-source-maps', '--import', bundled(watch)],
      ...['--test', `--test-timeout=${longestFileMs}`, ...options],
      ...files.map(bundled),
    ]);
  } finally {
    rmSync(folder, { recursive: true });
  }
}
