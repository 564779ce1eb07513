/** `npm test`: sets the machine up, then runs every check and every test, each kind after the cheaper one. */
import { ensureNpmPackages, ensureSystemPackages, run, runtimePackages, testPackages } from './setup.mjs';

await ensureSystemPackages([...runtimePackages, ...testPackages]);
ensureNpmPackages();
run(['npx', 'tsx', 'tools/build.ts']);
run(['npx', 'tsx', 'tools/check.ts']);
run(['npx', 'tsx', 'tools/unit.ts']);
run(['npx', 'tsx', 'tools/desktop-tests.ts']);
