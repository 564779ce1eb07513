/** The list of installed pets, and which of them can't be shown because their files are unusable. */
import { type BigIntStats, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { validatePetSpritesheetPath } from '@burrowly/pet-package';
import { isRecord } from '../../../protocol/check';
import type { InstalledPet, InstalledPetSource, TeamOwnership } from '../../../protocol/state';
import { inOneLine } from '../../i18n';
import { builtInPet, isSafePetId, type PetFolders } from '../../pets';

const maxSpritesheetBytes = 100 * 1024 * 1024;

/** Earlier versions wrote down what a look at the files had found, and the pet stayed broken when they were back. */
const passingReason =
  /^E[A-Z]+: |^Installed pet (contains multiple spritesheets|spritesheet is (not a file|empty|too large))\.$/;

export type PetFilesCheck = (petId: string, source?: InstalledPetSource) => string | undefined;

/** The built-in pet stands first, as this version has it; whatever is stored under its id is passed over. */
export function normalizeInstalledPets(value: unknown): InstalledPet[] {
  const stored = isRecord(value) && Array.isArray(value.installed) ? value.installed : [];
  return [
    { ...builtInPet },
    ...stored.flatMap((pet: unknown) => {
      if (!isRecord(pet) || !isSafePetId(pet.id) || typeof pet.displayName !== 'string') return [];
      const brokenReason = textOrAbsent(pet.brokenReason);
      const isMarked = typeof pet.broken === 'boolean' && !passingReason.test(brokenReason ?? '');
      return {
        id: pet.id,
        displayName: inOneLine(pet.displayName) || pet.id,
        description: textOrAbsent(pet.description),
        builtIn: pet.builtIn === true,
        protected: pet.protected === true,
        installed: true as const,
        source: normalizeSource(pet.source),
        ...(isMarked && { broken: pet.broken as boolean, brokenReason }),
      };
    }),
  ];
}

export function normalizeSource(value: unknown): InstalledPetSource | undefined {
  if (!isRecord(value)) return undefined;
  const { kind, path, catalogVersion, zip, preview } = value;
  if (kind === 'codex' && typeof path === 'string') return { kind, path };
  const ownership = kind === 'team' && normalizeTeamOwnership(value);
  if (ownership) return { kind, ...ownership };
  if (catalogVersion === 2 && typeof zip === 'string' && typeof preview === 'string')
    return { kind: 'catalog', catalogVersion, zip, preview };
  return undefined;
}

/** What a team delivers carries this, pets and plugins alike. */
export function normalizeTeamOwnership(value: unknown): TeamOwnership | undefined {
  if (!isRecord(value)) return undefined;
  const { organizationId, itemId, artifactVersionId, releaseId } = value;
  return isTeamId(organizationId) && isTeamId(itemId) && isTeamId(artifactVersionId) && isTeamId(releaseId)
    ? { organizationId, itemId, artifactVersionId, releaseId }
    : undefined;
}

/**
 * Finds what is wrong with a pet's files. It runs for every pet on every change, so a `pet.json` is read again only
 * after it changed on disk.
 */
export function createPetFilesCheck(folders: PetFolders): PetFilesCheck {
  const { getInstalledPetDir, getTeamPetDir, isPetSetAside } = folders;
  const atlasNames = new Map<string, { stamp: string; fileName: string }>();

  return (petId, source) => {
    try {
      const folder = source?.kind === 'team' ? getTeamPetDir(petId) : getInstalledPetDir(petId);
      const fileName = atlasNameIn(folder);
      const otherName = fileName === 'spritesheet.svg' ? 'spritesheet.webp' : 'spritesheet.svg';
      if (statSync(join(folder, otherName), { throwIfNoEntry: false }))
        return 'Installed pet contains multiple spritesheets.';
      const atlas = statSync(join(folder, fileName));
      if (!atlas.isFile()) return 'Installed pet spritesheet is not a file.';
      if (atlas.size === 0) return 'Installed pet spritesheet is empty.';
      if (atlas.size > maxSpritesheetBytes) return 'Installed pet spritesheet is too large.';
      return undefined;
    } catch (error) {
      if (isPetSetAside(petId)) return undefined;
      return (error instanceof Error && error.message) || 'Installed pet files are invalid.';
    }
  };

  function atlasNameIn(folder: string): string {
    const path = join(folder, 'pet.json');
    const stamp = stampOf(statSync(path, { bigint: true }));
    const known = atlasNames.get(path);
    if (known?.stamp === stamp) return known.fileName;
    const metadata: unknown = JSON.parse(readFileSync(path, 'utf8'));
    const fileName = validatePetSpritesheetPath(isRecord(metadata) ? metadata.spritesheetPath : undefined);
    atlasNames.set(path, { stamp, fileName });
    return fileName;
  }
}

/** Changes with every write and every replacement of a file. */
const stampOf = ({ ino, size, mtimeNs, ctimeNs }: BigIntStats): string =>
  `${ino} ${size} ${mtimeNs} ${ctimeNs}`;

const isTeamId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9._:-]{1,160}$/.test(value);

const textOrAbsent = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);
