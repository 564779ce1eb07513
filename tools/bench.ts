/**
 * Measures: runs every `*.bench.ts`, or those whose path holds one of the given words, one after the other on a desktop
 * of their own. Each prints its figures beside a baseline of the same run, since only that tells machine and program
 * apart.
 */
import { relative } from 'node:path';
import { findTests } from './find-tests';
import { root, runTool } from './setup.mjs';
import { runOnVirtualDesktop } from './virtual-desktop';

const benches = findTests(name => name.endsWith('.bench.ts'), process.argv.slice(2));
if (benches.length === 0) {
  console.error('No bench matches.');
  process.exit(1);
}
runTool('build');
let worst = 0;
for (const bench of benches) {
  console.log(`\n${relative(root, bench)}`);
  worst ||= await runOnVirtualDesktop([process.execPath, '--import', 'tsx', bench]);
}
process.exit(worst);
