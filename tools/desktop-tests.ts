/**
 * Runs the tests that need a desktop (`*.desktop.test.ts`), or those whose path holds one of the given words, on a
 * desktop of their own.
 */
import { findTests } from './find-tests';
import { runTool } from './setup.mjs';
import { runTests } from './test-runner';
import { runOnVirtualDesktop } from './virtual-desktop';

const words = process.argv.slice(2);
const files = findTests(name => /\.desktop\.test\.ts$/.test(name), words);
if (files.length === 0) {
  console.error(words.length > 0 ? 'No desktop test matches.' : 'There are no desktop tests yet.');
  process.exit(words.length > 0 ? 1 : 0);
}
runTool('build');
// One file after the other: they share pointer, focus and stacking order.
process.exit(await runTests(files, ['--test-concurrency=1'], runOnVirtualDesktop));
