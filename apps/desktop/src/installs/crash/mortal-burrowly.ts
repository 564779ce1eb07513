/**
 * Installs or removes a pet, or recovers from what was cut short, on a disk on which the process may die:
 * `<folder> <package, "remove" or "recover"> <change> <by power cut>`. A package whose name ends in `.team.zip` comes from
 * an organization.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { installTeamPet, openTestInstalls } from '../testing';
import { mountMortalDisk } from './mortal-disk';

const [folder, task, afterChange, byPowerCut] = process.argv.slice(2) as [string, string, string, string];
const burrowly = openTestInstalls(folder);
const { installs, petsRoot } = burrowly;

const changes: string[] = [];
mountMortalDisk(
  { afterChange: Number(afterChange), byPowerCut: byPowerCut === 'true' },
  join(folder, 'trash'),
  change => changes.push(change),
);
if (task === 'recover') await installs.recoverPetInstallTransactions({ petsRoot, onWarning() {} });
else if (task === 'remove') await installs.removePet('fern');
else if (task.endsWith('.team.zip')) await installTeamPet(burrowly, 'fern', readFileSync(task));
else if (task.endsWith('.zip')) await installs.installPetFromZipFile(task);
else await installs.installPetFromFolder(task);
process.send?.(changes);
process.disconnect?.();
