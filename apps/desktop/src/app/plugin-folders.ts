/** Where plugins lie that nobody installed: the official ones that come with the program, and developers' own. */
import { existsSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';
import type { Application } from '../platform';

/** An installed program trusts the folder beside it alone, wherever it is started from. */
export function resolveBundledOfficialPluginRoots({
  packaged,
  paths,
}: Pick<Application, 'packaged' | 'paths'>): string[] {
  const candidates = packaged
    ? [paths.resources]
    : [paths.resources, process.cwd(), join(paths.application, '../..')];
  const roots = candidates.map(folder => join(folder, 'plugins/official'));
  return [...new Set(roots)].filter(existsSync);
}

/** Folders in the notation of `PATH`. */
export const parseDevPluginEnv = (value: string | undefined): string[] =>
  (value ?? '')
    .split(delimiter)
    .map(folder => folder.trim())
    .filter(folder => folder !== '')
    .map(folder => resolve(folder));
