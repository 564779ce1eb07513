/** A catalog's pets as lists show them, and what they ask of the program. */
import type { CatalogPet, CatalogUiState } from '../../../protocol/catalog';
import { isVersionNewer } from '../../app';
import { builtInPetCatalogIds } from '../../pets';
import type { CatalogV2 } from './documents';

/** Without the built-in pet, which people have anyway. */
export function withInstallRequirements(pets: readonly CatalogPet[], appVersion: string): CatalogPet[] {
  return pets
    .filter(({ id }) => !builtInPetCatalogIds.has(id))
    .map(pet => {
      const requiresBurrowlyVersion = getRequiredBurrowlyVersion(pet, appVersion);
      return requiresBurrowlyVersion ? { ...pet, requiresBurrowlyVersion } : pet;
    });
}

/** Of a catalog without pages. */
export function listState(
  { pets, generatedAt }: CatalogV2,
  appVersion: string,
): Omit<CatalogUiState, 'source'> {
  return {
    pets: withInstallRequirements(pets, appVersion),
    generatedAt,
    version: 2,
    total: pets.length,
    supportsCategories: false,
  };
}

/** Fails with what people shall do about it. */
export function findInstallable(pets: readonly CatalogPet[], petId: string, appVersion: string): CatalogPet {
  const pet = pets.find(({ id }) => id === petId);
  if (!pet) throw new Error(`Pet is not available in the validated catalog: ${petId}`);
  const version = getRequiredBurrowlyVersion(pet, appVersion);
  if (version)
    throw new Error(`${pet.displayName} needs Burrowly ${version} or newer. Update Burrowly to install it.`);
  return pet;
}

const getRequiredBurrowlyVersion = ({ minBurrowlyVersion }: CatalogPet, appVersion: string) =>
  minBurrowlyVersion && isVersionNewer(minBurrowlyVersion, appVersion) ? minBurrowlyVersion : undefined;
