/**
 * Updates a plugin, or recovers from an update that was cut short, on a disk on which the process may die:
 * `<folder> <"update" or "recover"> <change> <by power cut>`.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '../../../files';
import { mountMortalDisk } from '../../../installs/testing';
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
    record: () => replaceFile(join(folder, 'state'), version),
  });

if (process.send) {
  const [folder, task, afterChange, byPowerCut] = process.argv.slice(2) as [string, string, string, string];
  const changes: string[] = [];
  mountMortalDisk(
    { afterChange: Number(afterChange), byPowerCut: byPowerCut === 'true' },
    join(folder, 'trash'),
    change => changes.push(change),
  );
  await (task === 'recover' ? recover(folder) : update(folder, 'new'));
  process.send(changes);
}
