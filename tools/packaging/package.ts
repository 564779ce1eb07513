/** Packs the built program: its folder, and with that the files that people install. `--dir` makes the folder alone. */
import { run } from '../setup.mjs';
import { makeDebianPackage } from './debian-package';
import { packageOutput, programArchive } from './layout';
import { makeProgramFolder } from './program-folder';

await makeProgramFolder();
if (!process.argv.includes('--dir')) {
  await makeDebianPackage();
  // For all other systems.
  run(['tar', '-czf', programArchive, '--owner=0', '--group=0', '-C', packageOutput, 'burrowly']);
}
