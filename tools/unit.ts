/** Runs the unit tests: every `*.test.ts` beside the code, or those whose path holds one of the given words. */
import { spawnSync } from 'node:child_process';
import { findTests } from './find-tests';
import { ensureTestPackages } from './setup.mjs';
import { runTests } from './test-runner';

const files = findTests(
  name => /\.test\.tsx?$/.test(name) && !/\.desktop\.test\.tsx?$/.test(name),
  process.argv.slice(2),
);
if (files.length === 0) {
  console.error('No unit test matches.');
  process.exit(1);
}
await ensureTestPackages();
// Ctrl+C reaches the tests as well, and what was made for them goes when they have ended.
process.on('SIGINT', () => {});
const run = ([node, ...args]: string[]) => spawnSync(node as string, args, { stdio: 'inherit' }).status ?? 1;
process.exit(await runTests(files, [], run));
