/** What the online catalog publishes about plugins: two versions of one list, and a ZIP of each plugin. */
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Publish } from './catalog';
import { catalogNotesName, readCatalogNotes } from './folders';
import { readContents, writeZip } from './zip';

export const pluginManifestName = 'burrowly.plugin.json';

export async function publishPlugins(
  folders: readonly string[],
  generatedAt: string,
  publish: Publish,
): Promise<void> {
  const plugins = await Promise.all(folders.map(folder => publishPlugin(folder, publish)));
  const list = (version: 1 | 2, entries: object[]) =>
    publish(`/plugins/catalog.v${version}.json`, 'application/json', {
      version,
      generatedAt,
      plugins: entries,
    });
  list(
    2,
    plugins.map(({ entry, more }) => ({ ...entry, ...more })),
  );
  list(
    1,
    plugins.map(({ entry }) => entry).filter(({ runtime }) => runtime === 'declarative'),
  );
}

/** Whatever else lies in the folder comes along, as the authors of plugins do it. */
async function publishPlugin(folder: string, publish: Publish) {
  const files = (await readContents(folder)).filter(({ name }) => name !== catalogNotesName);
  const manifest = JSON.parse(String(files.find(({ name }) => name === pluginManifestName)?.bytes));
  const { id, name, version, description = '', runtime, icon, permissions, sdkVersion, network } = manifest;
  const zip = writeZip(files);
  return {
    entry: {
      id,
      name,
      version,
      description,
      runtime,
      icon,
      permissions,
      downloadUrl: publish(`/plugins/${id}-${version}.zip`, 'application/zip', zip),
      sha256: createHash('sha256').update(zip).digest('hex'),
    },
    /** Unknown to the list's first version. What the folder's notes say goes before the manifest. */
    more: {
      sdkVersion,
      network,
      iconDataUrl: await readIcon(folder, manifest),
      ...(await readCatalogNotes(folder)),
    },
  };
}

/** The first that the manifest declares. */
async function readIcon(
  folder: string,
  { assets }: { assets?: { icons?: Record<string, string> } },
): Promise<string | undefined> {
  const [path] = Object.values(assets?.icons ?? {});
  if (!path?.endsWith('.svg')) return undefined;
  return `data:image/svg+xml;base64,${(await readFile(join(folder, path))).toString('base64')}`;
}
