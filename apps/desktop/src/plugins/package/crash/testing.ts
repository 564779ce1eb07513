/** Updates a plugin, and recovers from an update that was cut short. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '../../../files';
import { recoverPluginFolders, replacePluginFolder } from '../install-folder';

/** As the program's state tells of a plugin. */
const recordedVersion = (folder: string) => readFileSync(join(folder, 'state'), 'utf8');

export const recover = (folder: string): Promise<void> =>
  recoverPluginFolders(
    join(folder, 'plugins'),
    async (_, installPath) => readFileSync(join(installPath, 'version'), 'utf8') === recordedVersion(folder),
  );

export const update = (folder: string, version: string): Promise<void> =>
  replacePluginFolder({
    root: join(folder, 'plugins'),
    id: 'drink.water',
    files: new Map([
      ['version', version],
      [`art/${version}.svg`, version],
    ]),
    record: () => void replaceFile(join(folder, 'state'), version),
  });
