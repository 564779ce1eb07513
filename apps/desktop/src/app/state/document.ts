/** The document in which everything is kept that the user chose and the program learned. */
import { isRecord } from '../../../protocol/check';
import type { AppState, InstalledPet } from '../../../protocol/state';
import { builtInPet } from '../../pets';
import { normalizeActivity } from './activity';
import { normalizeDefaultPetPositionState } from './default-pet-position';
import { normalizeInstalledPets, type PetFilesCheck } from './installed-pets';
import { normalizePreferences } from './preferences';

/** Makes a valid document of any value: documents of every age are read through it, and there is no other migration. */
export function normalizeState(value: unknown, validateInstalledPetFiles: PetFilesCheck): AppState {
  const stored = isRecord(value) ? value : {};
  const preferences = isRecord(stored.preferences) ? stored.preferences : {};
  const installed = normalizeInstalledPets(stored.pets, validateInstalledPetFiles);
  return {
    version: 1,
    preferences: normalizePreferences(preferences, usablePetId(preferences.defaultPetId, installed)),
    pets: { installed },
    defaultPet: normalizeDefaultPetPositionState(stored.defaultPet),
    activity: normalizeActivity(stored.activity),
  };
}

export const createDefaultState = (): AppState => normalizeState({}, () => undefined);

const usablePetId = (petId: unknown, installed: readonly InstalledPet[]): string =>
  installed.find(pet => pet.id === petId && !pet.broken)?.id ?? builtInPet.id;
