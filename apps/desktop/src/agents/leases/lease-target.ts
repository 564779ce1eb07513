/** Decides where a new session's words go: to a pet of its own, or to the user's. */
import type { AppState } from '../../../protocol/state';
import { builtInPet, isSafePetId } from '../../pets';
import { getCurrentDefaultPetWithFallback } from './effective-default-pet';
import type { LeaseTarget } from './lease-manager';
import { getEligiblePoolPetIds, resolvePoolAssignment } from './pet-pool';

/**
 * Maps a requested pet id and the current state to a lease target, and stores nothing itself.
 * Without an id the pool is tried first; a given id is compared with the default, then checked for
 * its form, then looked up among the installed pets. A request that can't be met still yields a
 * target, the default pet, with the reason attached.
 */
export function resolveLeaseTarget(
  requestedPetId: string | undefined,
  state: Pick<AppState, 'preferences' | 'pets'>,
  countExplicitLeases: (petId: string) => number,
): LeaseTarget {
  const { pet: defaultPet, fallbackReason } = getCurrentDefaultPetWithFallback(state);
  const onDefaultPet = (reason?: LeaseTarget['fallbackReason']): LeaseTarget => ({
    targetKind: 'default',
    actualPetId: defaultPet.id,
    fallbackReason: reason,
  });
  const onOwnPet = (petId: string): LeaseTarget => ({ targetKind: 'explicit', actualPetId: petId });

  if (requestedPetId === undefined) {
    const pooled = tryResolveFromPool(state, defaultPet.id, countExplicitLeases);
    return pooled ? onOwnPet(pooled.petId) : onDefaultPet(fallbackReason);
  }
  // Stands before the checks below, so asking for the built-in pet gives the current default
  // without a reason, even when that is another pet.
  if (requestedPetId === builtInPet.id || requestedPetId === defaultPet.id) return onDefaultPet();
  if (!isSafePetId(requestedPetId)) return onDefaultPet('invalid_pet_id');
  const requested = state.pets.installed.find(pet => pet.id === requestedPetId);
  if (!requested) return onDefaultPet('pet_not_installed');
  return requested.broken ? onDefaultPet('pet_broken') : onOwnPet(requested.id);
}

function tryResolveFromPool(
  { preferences, pets }: Pick<AppState, 'preferences' | 'pets'>,
  defaultPetId: string,
  countActiveExplicit: (petId: string) => number,
): { petId: string } | undefined {
  if (!preferences.petPoolEnabled) return undefined;
  const eligible = getEligiblePoolPetIds(pets.installed, builtInPet.id, defaultPetId);
  // With the order a, b, c, where b is pinned and a is leased, c is taken.
  return resolvePoolAssignment({
    orderedPool: preferences.petPoolOrder,
    eligiblePetIds: eligible.filter(id => !preferences.pinnedPets?.includes(id)),
    countActiveExplicit,
  });
}
