/** `npm test`: sets the machine up, then runs every check and every test, each kind after the cheaper one. */
import { ensureNode } from './node.mjs';
import { ensureNpmPackages, ensureTestPackages, runTool } from './setup.mjs';

await ensureTestPackages();
ensureNode();
ensureNpmPackages();
runTool('build');
runTool('check');
runTool('check-plugin-sdk');
runTool('packaging/check-cursor-desktop');
runTool('packaging/check-opencode-desktop-setup');
runTool('packaging/check-zed-desktop');
runTool('unit');
runTool('desktop-tests');
