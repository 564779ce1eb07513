/** Which pets stand ready for agent sessions that ask for none in particular, and which of them comes next. */
import type { InstalledPet } from '../../../protocol/state';

export function resolvePoolAssignment(pool: {
  /** In the order in which the user wants them to be taken. */
  orderedPool: readonly string[] | undefined;
  eligiblePetIds: readonly string[];
  countActiveExplicit(petId: string): number;
}): { petId: string } | undefined {
  const petId = pool.orderedPool?.find(
    id => pool.eligiblePetIds.includes(id) && pool.countActiveExplicit(id) === 0,
  );
  return petId === undefined ? undefined : { petId };
}

/** The default pet's looks belong to the user's own pet. */
export const getEligiblePoolPetIds = (
  installedPets: readonly InstalledPet[],
  builtInPetId: string,
  defaultPetId: string,
): string[] =>
  installedPets
    .filter(({ id, broken }) => id !== builtInPetId && id !== defaultPetId && !broken)
    .map(({ id }) => id);
