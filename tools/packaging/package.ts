/** Packs the built program. With `--dir` it makes the program's folder alone. */
import { makeProgramFolder } from './program-folder';

await makeProgramFolder();
