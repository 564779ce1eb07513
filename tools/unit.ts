/** Runs the unit tests: every `*.test.ts` beside the code, or those whose path holds one of the given words. */
import { spawnSync } from 'node:child_process';
import { findTests } from './find-tests';
import { ensureTestPackages } from './setup.mjs';
import { testRunner } from './test-runner';

const files = findTests(
  name => /\.test\.tsx?$/.test(name) && !/\.desktop\.test\.tsx?$/.test(name),
  process.argv.slice(2),
);
if (files.length === 0) {
  console.error('No unit test matches.');
  process.exit(1);
}
await ensureTestPackages();
const [node, ...args] = testRunner(files) as [string, ...string[]];
const { status } = spawnSync(node, args, { stdio: 'inherit' });
process.exit(status ?? 1);
