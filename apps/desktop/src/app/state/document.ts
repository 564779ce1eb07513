/** The document in which everything is kept that the user chose and the program learned. */
import { isRecord } from '../../../protocol/check';
import type { AppState, InstalledPet } from '../../../protocol/state';
import { builtInPet } from '../../pets';
import { normalizeActivity } from './activity';
import { findCommand } from './command-path';
import { normalizeDefaultPetPositionState } from './default-pet-position';
import { normalizeInstalledPets, type PetFilesCheck } from './installed-pets';
import { normalizePreferences } from './preferences';

/** Makes a valid document of any value: documents of every age are read through it, and there is no other migration. */
export function normalizeState(value: unknown): AppState {
  const stored = isRecord(value) ? value : {};
  const preferences = isRecord(stored.preferences) ? stored.preferences : {};
  const installed = normalizeInstalledPets(stored.pets);
  return {
    version: 1,
    preferences: normalizePreferences(preferences, usablePetId(preferences.defaultPetId, installed)),
    pets: { installed },
    defaultPet: normalizeDefaultPetPositionState(stored.defaultPet),
    activity: normalizeActivity(stored.activity),
  };
}

export const createDefaultState = (): AppState => normalizeState({});

/**
 * The document as it counts now. A pet whose files are away is broken here, and the built-in one stands in for it; a
 * program that is away isn't chosen. Nothing of this may be written down: the files may be back in a moment.
 */
export function asFound(state: AppState, findFault: PetFilesCheck): AppState {
  const { preferences } = state;
  const installed = state.pets.installed.map(pet => {
    const brokenReason = pet.builtIn ? undefined : findFault(pet.id, pet.source);
    return brokenReason ? { ...pet, broken: true, brokenReason } : pet;
  });
  return {
    ...state,
    preferences: {
      ...preferences,
      defaultPetId: usablePetId(preferences.defaultPetId, installed),
      claudeCommandPath: findCommand(preferences.claudeCommandPath, 'tool'),
      nodeCommandPath: findCommand(preferences.nodeCommandPath, 'node'),
      opencodeCommandPath: findCommand(preferences.opencodeCommandPath, 'tool'),
      openclawCommandPath: findCommand(preferences.openclawCommandPath, 'tool'),
    },
    pets: { installed },
  };
}

const usablePetId = (petId: unknown, installed: readonly InstalledPet[]): string =>
  installed.find(pet => pet.id === petId && !pet.broken)?.id ?? builtInPet.id;
