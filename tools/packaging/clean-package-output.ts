/** Clears away what earlier runs of the packager have left. */
import { rmSync } from 'node:fs';
import { packageOutput } from './layout';

rmSync(packageOutput, { recursive: true, force: true });
