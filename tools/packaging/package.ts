/** Packs the built program: its folder, and with that the files that people install. `--dir` makes the folder alone. */
import { join } from 'node:path';
import manifest from '../../apps/desktop/package.json';
import { run } from '../setup.mjs';
import { makeDebianPackage } from './debian-package';
import { packageOutput } from './layout';
import { makeProgramFolder } from './program-folder';

await makeProgramFolder();
if (!process.argv.includes('--dir')) {
  await makeDebianPackage();
  // For all other systems.
  const archive = join(packageOutput, `burrowly-${manifest.version}-linux-x64.tar.gz`);
  run(['tar', '-czf', archive, '--owner=0', '--group=0', '-C', packageOutput, 'burrowly']);
}
