/**
 * A pet that is exchanged for a newer one has no folder for a moment. Its installation leaves word of that in a folder
 * beside the pets.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

export const transactionRootName = '.burrowly-pet-transactions';
const transactionPattern = /^tx-([a-z0-9][a-z0-9_-]{0,63})-[a-f0-9]{32}$/;

/** Disks that are busy take their time. An exchange that a crash cut short may never end. */
const longestExchangeMs = 5000;
const nextTryMs = 20;

export interface PetReplacements {
  /** Never waits: it is asked with every change of the app state. */
  isPetBeingReplaced(petId: string): boolean;
  /** Reads files of a pet, and again if they stood aside. */
  readInPlace<T>(petId: string, read: () => Promise<T>): Promise<T>;
}

export function createPetReplacements(petsRoot: string): PetReplacements {
  const isPetBeingReplaced = (petId: string) => {
    try {
      return readdirSync(join(petsRoot, transactionRootName)).some(
        name => trustedPetIdFromTransactionName(name) === petId,
      );
    } catch {
      return false;
    }
  };
  return {
    isPetBeingReplaced,
    async readInPlace(petId, read) {
      for (const end = Date.now() + longestExchangeMs; ; await sleep(nextTryMs))
        try {
          return await read();
        } catch (error) {
          if (Date.now() > end || !isPetBeingReplaced(petId)) throw error;
        }
    },
  };
}

export function trustedPetIdFromTransactionName(name: string): string | undefined {
  const petId = transactionPattern.exec(name)?.[1];
  return petId === 'builtin' ? undefined : petId;
}
