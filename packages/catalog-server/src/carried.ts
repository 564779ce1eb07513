/**
 * The catalog that the program carries, so that there are pets to choose from without a network: one document, and beside
 * it a ZIP of each pet with all that it can wear.
 */
import { createHash } from 'node:crypto';
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { getPetSpritesheetSpec } from '@burrowly/pet-package';
import { catalogNotesName, foldersWith } from './folders';
import { readContents, writeZip } from './zip';

/** What lies in the program's folder then. */
export const carriedCatalog = { document: 'catalog.v2.fixture.json', zips: 'pets' };

export interface CarriedCatalogOptions {
  /** One folder a pet. */
  petsFolder: string;
  programFolder: string;
  /** Origins of the online catalog, in whose place this one stands. */
  hosts: { catalog: string; downloads: string };
}

export async function packCarriedCatalog(options: CarriedCatalogOptions): Promise<void> {
  const { petsFolder, programFolder, hosts } = options;
  const zips = join(programFolder, carriedCatalog.zips);
  await mkdir(zips, { recursive: true });

  async function packPet(folder: string) {
    const contents = (await readContents(folder)).filter(({ name }) => name !== catalogNotesName);
    const petJson = JSON.parse(String(contents.find(({ name }) => name === 'pet.json')?.bytes));
    const { id, displayName, description, wardrobe } = petJson;
    const { spritesheetPath, version } = getPetSpritesheetSpec(petJson);
    const bytes = writeZip(contents);
    // So nobody who finds a newer pet online under the usual address gets this one.
    const name = `${id}-${createHash('sha256').update(bytes).digest('hex').slice(0, 16)}`;
    await writeFile(join(zips, `${name}.zip`), bytes);
    const zip = `${hosts.downloads}/pets/${name}.zip`;
    return {
      id,
      displayName,
      description,
      preview: `${hosts.catalog}/pets/${name}/${spritesheetPath}`,
      zip,
      wardrobeZip: wardrobe && zip,
      spriteVersionNumber: version === 2 ? version : undefined,
    };
  }

  const pets = await Promise.all((await foldersWith('pet.json', petsFolder)).map(packPet));
  const document = { version: 2, generatedAt: new Date().toISOString(), pets };
  await writeFile(join(programFolder, carriedCatalog.document), JSON.stringify(document, null, 2));
  const packed = pets.map(({ zip }) => basename(zip));
  for (const name of await readdir(zips)) if (!packed.includes(name)) await rm(join(zips, name));
}
