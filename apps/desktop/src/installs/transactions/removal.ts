/**
 * How a pet's folder goes: it steps aside under a name that only removals use, the app state forgets the pet, and the
 * folder is deleted. So a start after a crash can tell how far a removal came.
 */
import { rename } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { flush, pathExists, removeManagedDirectory } from '../../files';
import { messageOf } from '../../log';
import { petIdFromRemovedName, removedName } from '../../pets';
import { newToken } from './protocol';
import type { ReadPetState } from './transaction';
import type { Warn } from './warnings';

/** Where the app state refuses, by throwing, the pet stays. */
export async function removePetFolder<R>(folder: string, petId: string, changeState: () => R): Promise<R> {
  if (!(await pathExists(folder))) return changeState();
  const root = dirname(folder);
  const aside = join(root, removedName(petId, newToken()));
  await rename(folder, aside);
  let result: R;
  try {
    await flush(root);
    result = changeState();
  } catch (error) {
    await rename(aside, folder);
    throw error;
  }
  await removeManagedDirectory(aside, root, 'removed pet').catch(error => {
    throw new Error(
      `Pet was removed from Burrowly state, but local files could not be deleted from ${aside}. You may need to remove them manually. ${messageOf(error)}`.trim(),
    );
  });
  return result;
}

/** At a start: deletes the folders of pets that the app state has forgotten, and puts back those that it still lists. */
export async function finishRemovals(
  root: string,
  names: readonly string[],
  readState: ReadPetState,
  warn: Warn,
): Promise<void> {
  for (const name of names) {
    const petId = petIdFromRemovedName(name);
    if (petId === undefined) continue;
    const [aside, folder] = [join(root, name), join(root, petId)];
    try {
      if (readState(petId) && !(await pathExists(folder))) await rename(aside, folder);
      else await removeManagedDirectory(aside, root, 'removed pet');
    } catch (error) {
      warn(`Pet removal could not be finished for ${petId}: ${messageOf(error)}.`);
    }
  }
}
