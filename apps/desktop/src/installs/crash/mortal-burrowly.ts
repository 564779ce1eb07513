/**
 * Installs or removes a pet, or recovers from what was cut short, on a disk on which the process may die:
 * `<folder> <package, "remove" or "recover"> <change> <by power cut>`.
 */
import { join } from 'node:path';
import { openTestInstalls } from '../testing';
import { mountMortalDisk } from './mortal-disk';

const [folder, task, afterChange, byPowerCut] = process.argv.slice(2) as [string, string, string, string];
const { installs, petsRoot } = openTestInstalls(folder);

const changes: string[] = [];
mountMortalDisk(
  { afterChange: Number(afterChange), byPowerCut: byPowerCut === 'true' },
  join(folder, 'trash'),
  change => changes.push(change),
);
if (task === 'recover') await installs.recoverPetInstallTransactions({ petsRoot, onWarning() {} });
else if (task === 'remove') await installs.removePet('fern');
else if (task.endsWith('.zip')) await installs.installPetFromZipFile(task);
else await installs.installPetFromFolder(task);
process.send?.(changes);
process.disconnect?.();
