/** Where and what this program is, as the built files in `dist/host` find it. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import manifest from '../package.json';

export const appVersion = manifest.version;

/** Holds `assets` and `dist`. */
export const applicationFolder = fileURLToPath(new URL('../..', import.meta.url));

/** An installed program comes without its sources. */
export const isPackaged = !existsSync(join(applicationFolder, 'src'));

/** What is packed beside the program: its plugins, and what else runs by itself. */
export const resourcesFolder = isPackaged ? join(applicationFolder, '..') : undefined;
