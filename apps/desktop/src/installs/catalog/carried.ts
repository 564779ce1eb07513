/**
 * The catalog that the program carries: a document, and beside it a picture and a ZIP of each pet. Their addresses are at
 * the online catalog's hosts, where nothing else has them, so everybody handles these pets like all others.
 */
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import type { CatalogPet } from '../../../protocol/catalog';
import { readZip } from '../../files';
import { messageOf } from '../../log';
import { maxCodexSpritesheetBytes } from '../../pets';
import type { Catalog } from './catalog';
import { type CatalogV2, createCatalogDocuments } from './documents';
import { acceptCatalogUrl, type CatalogHosts, validateZipUrl } from './hosts';
import { findInstallable, listState } from './listing';

const fixtureRelativePath = 'catalog.v2.fixture.json';

export interface CarriedCatalogDeps {
  hosts: CatalogHosts;
  appVersion: string;
  applicationFolder: string;
}

/** Files of other catalogs are missing here, as the system says it. */
export interface CarriedCatalog extends Catalog {
  readDocument(): Promise<CatalogV2>;
}

export function createCarriedCatalog(deps: CarriedCatalogDeps): CarriedCatalog {
  const { hosts, appVersion, applicationFolder } = deps;

  /** An address's path is the file's, too. */
  const readCarried = (path: string) => readFile(join(applicationFolder, path));

  async function readDocument(): Promise<CatalogV2> {
    const text = await readFile(join(applicationFolder, fixtureRelativePath), 'utf8');
    return createCatalogDocuments(hosts).validateCatalogV2(JSON.parse(text));
  }

  async function getCatalogUiState() {
    try {
      const { pets, ...state } = listState(await readDocument(), appVersion);
      const shown = pets.map(pet => ({ ...pet, spritesheet: atlasOf(pet), original: true }));
      return { source: 'fixture' as const, ...state, pets: shown };
    } catch (error) {
      return { source: 'error' as const, pets: [], error: `Fixture unavailable: ${messageOf(error)}` };
    }
  }

  return {
    readDocument,
    getCatalogUiState,
    getCatalogPageUiState: getCatalogUiState,
    // Everything is on the one page that people see.
    getCatalogSearchUiState: async () => ({ source: 'remote', pets: [] }),
    getCatalogPet: async petId => findInstallable((await readDocument()).pets, petId, appVersion),

    async readCatalogAtlas(address) {
      const { pathname } = new URL(acceptCatalogUrl(address, 'preview', hosts));
      const folder = dirname(pathname);
      if (folder === '/pets') return readCarried(pathname);
      for await (const entry of readZip(await readCarried(`${folder}.zip`)))
        if (entry.name.startsWith('spritesheet.'))
          return buffer(await entry.read(maxCodexSpritesheetBytes, 'The pet’s atlas is too large.'));
      throw new Error('The pet has no atlas.');
    },

    async readCatalogZip(address) {
      validateZipUrl(address, hosts);
      return readCarried(new URL(address).pathname);
    },
  };
}

/** The document has no place for this address. The atlas lies in the ZIP beside the picture. */
const atlasOf = ({ preview }: CatalogPet): string => preview.replace(/\.webp$/, '/spritesheet.webp');
