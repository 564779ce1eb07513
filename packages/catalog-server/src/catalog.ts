/** Everything that the online catalog publishes about a folder of pets, and about one of plugins. */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { getPetSpritesheetSpec } from '@burrowly/pet-package';
import { foldersWith, readCatalogNotes } from './folders';
import { pluginManifestName, publishPlugins } from './plugins';
import { drawThumbnail } from './thumbnail';
import { writeZip, type ZipContent } from './zip';

export interface Publication {
  type: string;
  bytes: Buffer;
}

/** Published files by their path, such as `/pets/catalog.v3.json`. */
export type Publications = Map<string, Publication>;
/** Answers the address. An object becomes JSON. */
export type Publish = (path: string, type: string, content: Buffer | object) => string;

export interface CatalogOptions {
  /** One folder a pet, each with its `pet.json`, its atlas and its outfits. */
  petsFolder: string;
  /** One folder a plugin. */
  pluginsFolder?: string | undefined;
  /** Where the files will be reached, such as `http://127.0.0.1:4870`. */
  origin: string;
  pageSize: number;
}

/** What a pet's folder may say about its place in the catalog, in a file of its own beside `pet.json`. */
interface CatalogNotes {
  category?: 'western' | 'asian';
  subcategory?: string;
  featured?: boolean;
  searchText?: string;
  minBurrowlyVersion?: string;
}

export async function publishCatalog(options: CatalogOptions): Promise<Publications> {
  const { petsFolder, pluginsFolder, origin, pageSize } = options;
  const files: Publications = new Map();
  const publish: Publish = (path, type, content) => {
    files.set(path, {
      type,
      bytes: Buffer.isBuffer(content) ? content : Buffer.from(JSON.stringify(content)),
    });
    return origin + path;
  };
  const publishDocument = (path: string, content: object) => publish(path, 'application/json', content);

  const pets: Awaited<ReturnType<typeof publishPet>>[] = [];
  for (const folder of await foldersWith('pet.json', petsFolder))
    pets.push(await publishPet(folder, publish));

  const generatedAt = new Date().toISOString();
  if (pluginsFolder)
    await publishPlugins(await foldersWith(pluginManifestName, pluginsFolder), generatedAt, publish);
  publishDocument('/pets/catalog.v2.json', {
    version: 2,
    generatedAt,
    pets: pets.map(
      ({ entry: { thumbnail, spritesheet, category, subcategory, original, featured, ...pet } }) => ({
        ...pet,
        preview: thumbnail,
      }),
    ),
  });

  const pages = inPages(pets, pageSize);
  const paged = { version: 3, generatedAt, total: pets.length, pageSize };
  publishDocument('/pets/catalog.v3.json', {
    ...paged,
    pages: pages.map((page, at) =>
      publishDocument(`/pets/catalog.v3/page-${at}.json`, {
        version: 3,
        page: at,
        pageSize,
        pets: page.map(({ entry }) => entry),
      }),
    ),
    search: publishDocument('/pets/catalog.v3/search.json', {
      ...paged,
      pages: pages.map((page, at) =>
        publishDocument(`/pets/catalog.v3/search-${at}.json`, {
          version: 3,
          page: at,
          pageSize,
          pets: page.map(({ entry, searchText }) => ({
            catalogPage: at,
            id: entry.id,
            displayName: entry.displayName,
            searchText,
            category: entry.category,
            spriteVersionNumber: entry.spriteVersionNumber,
            original: entry.original,
            featured: entry.featured,
          })),
        }),
      ),
    }),
    filters: {
      categories: [
        { id: 'western', label: 'Western' },
        { id: 'asian', label: 'Asian' },
      ].map(category => ({
        ...category,
        count: pets.filter(({ entry }) => entry.category === category.id).length,
      })),
      originalsCount: pets.filter(({ entry }) => entry.original).length,
      featuredCount: pets.filter(({ entry }) => entry.featured).length,
    },
  });
  return files;
}

async function publishPet(folder: string, publish: Publish) {
  const petJson = JSON.parse(await readFile(join(folder, 'pet.json'), 'utf8'));
  const notes: CatalogNotes = await readCatalogNotes(folder);
  const { spritesheetPath, version } = getPetSpritesheetSpec(petJson);
  const atlas = await readFile(join(folder, spritesheetPath));
  const { id, displayName, description } = petJson;
  const { wardrobe, ...undressed } = petJson;
  const outfits: ZipContent[] = await Promise.all(
    (wardrobe?.outfits ?? []).map(async ({ spritesheetPath: name }: { spritesheetPath: string }) => ({
      name,
      bytes: await readFile(join(folder, name)),
    })),
  );
  const publishZip = (name: string, contents: object, others: ZipContent[]) =>
    publish(
      `/pets/${name}.zip`,
      'application/zip',
      writeZip([
        { name: 'pet.json', bytes: JSON.stringify(contents, null, 2) },
        { name: spritesheetPath, bytes: atlas },
        ...others,
      ]),
    );

  const { category = 'western', subcategory, featured = false, minBurrowlyVersion, searchText = '' } = notes;
  return {
    searchText,
    entry: {
      id,
      category,
      subcategory,
      displayName,
      description,
      thumbnail: publish(`/pets/${id}/thumbnail.webp`, 'image/webp', await drawThumbnail(atlas, version)),
      spritesheet: publish(
        `/pets/${id}/${spritesheetPath}`,
        spritesheetPath.endsWith('.svg') ? 'image/svg+xml' : 'image/webp',
        atlas,
      ),
      zip: publishZip(id, undressed, []),
      wardrobeZip: wardrobe ? publishZip(`${id}-outfits`, petJson, outfits) : undefined,
      spriteVersionNumber: version === 2 ? version : undefined,
      minBurrowlyVersion,
      original: !featured,
      featured,
    },
  };
}

function inPages<T>(items: readonly T[], pageSize: number): T[][] {
  return Array.from({ length: Math.ceil(items.length / pageSize) }, (_, page) =>
    items.slice(page * pageSize, (page + 1) * pageSize),
  );
}
