/** Clears away what earlier runs of the packager have left, or another folder that is named. */
import { rmSync } from 'node:fs';
import { packageOutput } from './layout';

rmSync(process.argv[2] ?? packageOutput, { recursive: true, force: true });
