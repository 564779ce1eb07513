/**
 * `npm test`: sets the machine up, then runs every check and every test, each kind after the cheaper one. With `--fresh-systems`
 * it also tries package and sources on such, which needs root.
 */
import { ensureNode } from './node.mjs';
import { ensureNpmPackages, ensureReleaseFileTools, ensureTestPackages, run, runTool } from './setup.mjs';

const tryFreshSystems = process.argv.includes('--fresh-systems');
await ensureTestPackages();
if (tryFreshSystems) await ensureReleaseFileTools();
ensureNode();
ensureNpmPackages();
runTool('build');
runTool('check');
runTool('check-plugin-sdk');
runTool('packaging/check-cursor-desktop');
runTool('packaging/check-opencode-desktop-setup');
runTool('packaging/check-zed-desktop');
runTool('unit');
if (tryFreshSystems) {
  run(['npm', 'run', 'package']);
  runTool('fresh-systems', '--desktop-tests');
} else runTool('desktop-tests');
