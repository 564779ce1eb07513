/**
 * A pet that is exchanged for a newer one, or on its way out, has no folder for a moment. Its installation leaves word
 * of that in a folder beside the pets, its removal in the name that the pet's folder bears meanwhile.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

export const transactionRootName = '.burrowly-pet-transactions';
const transactionPattern = /^tx-([a-z0-9][a-z0-9_-]{0,63})-[a-f0-9]{32}$/;
const removedPattern = /^\.burrowly-pet-removed-([a-z0-9][a-z0-9_-]{0,63})-[a-f0-9]{32}$/;

/** Disks that are busy take their time. An exchange that a crash cut short may never end. */
const longestExchangeMs = 5000;
const nextTryMs = 20;

export interface PetReplacements {
  /** Never waits: it is asked with every change of the app state. */
  isPetSetAside(petId: string): boolean;
  /** Reads files of a pet, and again if they stood aside. */
  readInPlace<T>(petId: string, read: () => Promise<T>): Promise<T>;
}

/** `roots` are the folders that hold pets' folders. */
export function createPetReplacements(roots: readonly string[]): PetReplacements {
  const namesIn = (folder: string) => {
    try {
      return readdirSync(folder);
    } catch {
      return [];
    }
  };
  const isPetSetAside = (petId: string) =>
    roots.some(
      root =>
        namesIn(join(root, transactionRootName)).some(
          name => trustedPetIdFromTransactionName(name) === petId,
        ) || namesIn(root).some(name => petIdFromRemovedName(name) === petId),
    );
  return {
    isPetSetAside,
    async readInPlace(petId, read) {
      for (const end = Date.now() + longestExchangeMs; ; await sleep(nextTryMs))
        try {
          return await read();
        } catch (error) {
          if (Date.now() > end || !isPetSetAside(petId)) throw error;
        }
    },
  };
}

export function trustedPetIdFromTransactionName(name: string): string | undefined {
  const petId = transactionPattern.exec(name)?.[1];
  return petId === 'builtin' ? undefined : petId;
}

export const removedName = (petId: string, token: string) => `.burrowly-pet-removed-${petId}-${token}`;

export const petIdFromRemovedName = (name: string): string | undefined => removedPattern.exec(name)?.[1];
