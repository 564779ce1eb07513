/** The first half of `npm start`: sets the machine up where needed, and builds. `run.sh` then starts the program. */
import { offerFonts } from './fonts.mjs';
import { ensureNpmPackages, ensureSystemPackages, runTool, runtimePackages } from './setup.mjs';

if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) {
  console.error('Burrowly needs a display: run it in a desktop session, or under xvfb-run.');
  process.exit(1);
}
await ensureSystemPackages(runtimePackages);
await offerFonts();
ensureNpmPackages();
runTool('build');
