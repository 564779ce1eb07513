/** Which file of a pet's folder is its atlas, and how large it must be. */

const spritesheetNames = ['spritesheet.webp', 'spritesheet.svg'] as const;

export type PetSpritesheetName = (typeof spritesheetNames)[number];

export interface PetSpritesheetSpec {
  spritesheetPath: PetSpritesheetName;
  version: 1 | 2;
  width: number;
  height: number;
}

/** Eight frames of 192×208 pixels side by side, in nine rows; version 2 adds two rows of glances. */
const atlasSizes = { 1: { width: 1536, height: 1872 }, 2: { width: 1536, height: 2288 } } as const;

/** The atlas that a `pet.json` selects by its `spritesheetPath`. */
export function validatePetSpritesheetPath(spritesheetPath: unknown): PetSpritesheetName {
  const name = spritesheetNames.find(known => known === spritesheetPath);
  if (!name) throw new Error(`pet.json spritesheetPath must be ${spritesheetNames.join(' or ')}.`);
  return name;
}

/** Takes a parsed `pet.json`. The mere presence of `spriteVersionNumber` asks for version 2. */
export function getPetSpritesheetSpec(petJson: unknown): PetSpritesheetSpec {
  const fields = typeof petJson === 'object' && petJson !== null ? petJson : {};
  const spritesheetPath = validatePetSpritesheetPath('spritesheetPath' in fields && fields.spritesheetPath);
  const versioned = Object.hasOwn(fields, 'spriteVersionNumber');
  if (versioned && (fields as { spriteVersionNumber: unknown }).spriteVersionNumber !== 2)
    throw new Error('pet.json spriteVersionNumber must be 2 when provided.');
  const version = versioned ? 2 : 1;
  return { spritesheetPath, version, ...atlasSizes[version] };
}

/** A pet's folder holds its `pet.json` and the one atlas that it selects, nothing else at the top. */
export function assertPetPackageFiles(names: readonly string[], spritesheetPath: string): void {
  const expected = ['pet.json', validatePetSpritesheetPath(spritesheetPath)];
  for (const name of expected) if (!names.includes(name)) throw new Error(`Pet package has no ${name}.`);
  const surplus = names.find((name, at) => !expected.includes(name) || names.indexOf(name) !== at);
  if (surplus !== undefined) throw new Error(`Pet package must not contain ${surplus}.`);
}

export function petSpritesheetMimeType(path: string): 'image/svg+xml' | 'image/webp' {
  return path.toLowerCase().endsWith('.svg') ? 'image/svg+xml' : 'image/webp';
}
