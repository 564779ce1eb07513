/** The first half of `npm start`: sets the machine up where needed, and builds. `run.sh` then starts the program. */
import { fontsToOffer, offerFonts } from './fonts.mjs';
import { ensureNode } from './node.mjs';
import { ensureNpmPackages, ensureSystemPackages, fail, runTool, runtimePackages } from './setup.mjs';

if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY)
  fail('Burrowly needs a display: run it in a desktop session, or under xvfb-run.');
const fonts = fontsToOffer();
const fontPackages = fonts.map(({ debianPackage }) => debianPackage);
if (!(await ensureSystemPackages(runtimePackages, fontPackages))) await offerFonts(fonts);
ensureNode();
ensureNpmPackages();
console.log('Building Burrowly');
runTool('build');
