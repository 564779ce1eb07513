/** `npm test`: sets the machine up, then runs every check and every test, each kind after the cheaper one. */
import { ensureNpmPackages, ensureSystemPackages, runTool, runtimePackages, testPackages } from './setup.mjs';

await ensureSystemPackages([...runtimePackages, ...testPackages]);
ensureNpmPackages();
runTool('build');
runTool('check');
runTool('check-plugin-sdk');
runTool('packaging/check-cursor-desktop');
runTool('packaging/check-opencode-desktop-setup');
runTool('packaging/check-zed-desktop');
runTool('unit');
runTool('desktop-tests');
