/** What an organization gives its people, read from its folder. */
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { readContents, writeZip } from '@burrowly/catalog-server/zip';
import { getPetSpritesheetSpec } from '@burrowly/pet-package';

export interface Organization {
  id: string;
  name: string;
}

/** `organization.json`. A plugin that it doesn't mention is optional. */
export interface OrganizationFile extends Organization {
  plugins?: Record<string, { policy?: 'required' | 'optional'; config?: object }>;
  /** Who has the computers that join. Nobody else is asked how they are. */
  employee?: { id: string; displayName: string };
  checkIns?: Schedule[];
}

/** What people are asked, and when. It is `enabled` unless it says otherwise. */
export interface Schedule {
  id: string;
  name: string;
  [detail: string]: unknown;
}

export interface Pack {
  items: PackItem[];
  /** The ZIP of each item, by its `versionId`. */
  artifacts: Map<string, Buffer>;
}

type PackItem = ReturnType<typeof describe>;

export const readOrganizationFile = async (folder: string): Promise<OrganizationFile> =>
  JSON.parse(await readFile(join(folder, 'organization.json'), 'utf8'));

export async function readOrganization(folder: string): Promise<Organization> {
  const { id, name } = await readOrganizationFile(folder);
  return { id, name };
}

/** Each folder in it that holds a pet or a plugin. */
export async function readPack(folder: string): Promise<Pack> {
  const { plugins = {} } = await readOrganizationFile(folder);
  const artifacts: Pack['artifacts'] = new Map();
  const items: PackItem[] = [];
  for (const name of (await readdir(folder)).sort()) {
    const place = join(folder, name);
    const read = existsSync(join(place, 'pet.json'))
      ? readPet
      : existsSync(join(place, 'burrowly.plugin.json'))
        ? readPlugin
        : undefined;
    if (!read) continue;
    const { zip, ...content } = await read(place);
    const item = describe(content, zip, plugins);
    artifacts.set(item.versionId, zip);
    items.push(item);
  }
  return { items, artifacts };
}

interface Content {
  type: 'pet' | 'plugin';
  id: string;
  name: string;
  version: string;
}

/** A team's pet comes as it is, without outfits. */
async function readPet(folder: string): Promise<Content & { zip: Buffer }> {
  const { wardrobe, ...pet } = JSON.parse(await readFile(join(folder, 'pet.json'), 'utf8'));
  const { spritesheetPath } = getPetSpritesheetSpec(pet);
  const zip = writeZip([
    { name: 'pet.json', bytes: JSON.stringify(pet, null, 2) },
    { name: spritesheetPath, bytes: await readFile(join(folder, spritesheetPath)) },
  ]);
  return { type: 'pet', id: pet.id, name: pet.displayName, version: '1.0.0', zip };
}

async function readPlugin(folder: string): Promise<Content & { zip: Buffer }> {
  const { id, name, version } = JSON.parse(await readFile(join(folder, 'burrowly.plugin.json'), 'utf8'));
  return { type: 'plugin', id, name, version, zip: writeZip(await readContents(folder)) };
}

function describe(content: Content, zip: Buffer, plugins: NonNullable<OrganizationFile['plugins']>) {
  const { type, id, name, version } = content;
  const sha256 = digestOf(zip);
  const { policy = 'optional', config } = plugins[id] ?? {};
  const terms = type === 'plugin' ? { policy, ...(config && { config }) } : {};
  return {
    id,
    type,
    name,
    // Nobody fetches other bytes under a name that they have already.
    versionId: sha256,
    version,
    sha256,
    size: zip.length,
    itemId: id,
    releaseId: digestOf(JSON.stringify([sha256, terms])),
    ...terms,
  };
}

export const digestOf = (content: Buffer | string): string =>
  createHash('sha256').update(content).digest('hex');
