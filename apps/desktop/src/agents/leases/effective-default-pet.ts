import type { AppState, InstalledPet } from '../../../protocol/state';
import { builtInPet } from '../../pets';

/** The user's choice, or the built-in pet while that one is missing or broken. */
export function getCurrentDefaultPetWithFallback({
  preferences,
  pets,
}: Pick<AppState, 'preferences' | 'pets'>): {
  pet: InstalledPet;
  fallbackReason?: 'default_broken_fallback_builtin';
} {
  const chosen = pets.installed.find(pet => pet.id === preferences.defaultPetId);
  if (chosen && !chosen.broken) return { pet: chosen };
  return { pet: builtInPet, fallbackReason: 'default_broken_fallback_builtin' };
}
