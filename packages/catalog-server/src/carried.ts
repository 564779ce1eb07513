/**
 * The catalog that the program carries, so that there are pets to choose from without a network: one document, and beside
 * it a small picture of each pet, and a ZIP with all that it can wear.
 */
import { createHash } from 'node:crypto';
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { getPetSpritesheetSpec } from '@burrowly/pet-package';
import { catalogNotesName, foldersWith } from './folders';
import { drawThumbnail } from './thumbnail';
import { readContents, writeZip } from './zip';

/** What lies in the program's folder then. */
export const carriedCatalog = { document: 'catalog.v2.fixture.json', pets: 'pets' };

export interface CarriedCatalogOptions {
  /** One folder a pet. */
  petsFolder: string;
  programFolder: string;
  /** Origins of the online catalog, in whose place this one stands. */
  hosts: { catalog: string; downloads: string };
}

export async function packCarriedCatalog(options: CarriedCatalogOptions): Promise<void> {
  const { petsFolder, programFolder, hosts } = options;
  const packed = join(programFolder, carriedCatalog.pets);
  const names = new Set<string>();
  await mkdir(packed, { recursive: true });

  /** Answers its address, whose path is the file's too. */
  async function pack(name: string, bytes: Buffer, host: string): Promise<string> {
    names.add(name);
    await writeFile(join(packed, name), bytes);
    return `${host}/pets/${name}`;
  }

  async function packPet(folder: string) {
    const contents = (await readContents(folder)).filter(({ name }) => name !== catalogNotesName);
    const petJson = JSON.parse(String(contents.find(({ name }) => name === 'pet.json')?.bytes));
    const { id, displayName, description, wardrobe } = petJson;
    const { spritesheetPath, version } = getPetSpritesheetSpec(petJson);
    const atlas = contents.find(({ name }) => name === spritesheetPath)?.bytes as Buffer;
    const bytes = writeZip(contents);
    // So nobody who finds a newer pet online under the usual address gets this one.
    const name = `${id}-${createHash('sha256').update(bytes).digest('hex').slice(0, 16)}`;
    const zip = await pack(`${name}.zip`, bytes, hosts.downloads);
    return {
      id,
      displayName,
      description,
      preview: await pack(`${name}.webp`, await drawThumbnail(atlas, version), hosts.catalog),
      zip,
      wardrobeZip: wardrobe && zip,
      spriteVersionNumber: version === 2 ? version : undefined,
    };
  }

  const pets = await Promise.all((await foldersWith('pet.json', petsFolder)).map(packPet));
  const document = { version: 2, generatedAt: new Date().toISOString(), pets };
  await writeFile(join(programFolder, carriedCatalog.document), JSON.stringify(document, null, 2));
  for (const name of await readdir(packed)) if (!names.has(name)) await rm(join(packed, name));
}
