/** What an organization gives its people, read from its folder. */
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { join, relative } from 'node:path';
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

export const readOrganizationFile = (folder: string): Promise<OrganizationFile> =>
  readJson(join(folder, 'organization.json'));

/** Names the file that whoever edits the folder has to look at. */
async function readJson(path: string) {
  const text = await readFile(path, 'utf8');
  try {
    return JSON.parse(text);
  } catch (error) {
    throw new Error(`${relative('', path)} is no JSON: ${(error as SyntaxError).message}`);
  }
}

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
  const { wardrobe, ...pet } = await readJson(join(folder, 'pet.json'));
  const { spritesheetPath } = getPetSpritesheetSpec(pet);
  const zip = writeZip([
    { name: 'pet.json', bytes: JSON.stringify(pet, null, 2) },
    { name: spritesheetPath, bytes: await readFile(join(folder, spritesheetPath)) },
  ]);
  return { type: 'pet', id: pet.id, name: pet.displayName, version: '1.0.0', zip };
}

async function readPlugin(folder: string): Promise<Content & { zip: Buffer }> {
  const { id, name, version } = await readJson(join(folder, 'burrowly.plugin.json'));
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
