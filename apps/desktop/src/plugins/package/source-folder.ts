/** A plugin as its developer keeps it: read whole, before anything of it is installed. */
import { lstat, realpath } from 'node:fs/promises';
import { basename, posix } from 'node:path';
import { unlessMissing } from '../../files';
import { t } from '../../i18n';
import { readDeclaredPluginFiles } from './declared-files';
import {
  defaultMaxPluginManifestBytes,
  maxPluginEntryBytes,
  type PluginManifest,
  parsePluginManifest,
  pluginManifestFileName,
} from './manifest';
import { readPluginFile } from './plugin-file';

/** A whole plugin that isn't installed yet. */
export interface PluginPackage {
  manifest: PluginManifest;
  /** What is to be installed, by its paths. Whatever else came with it stays where it is. */
  files: ReadonlyMap<string, Buffer>;
}

export interface PluginSource extends PluginPackage {
  /** The real path of the folder. */
  folder: string;
}

export async function readLocalPluginSource(sourceFolder: string): Promise<PluginSource> {
  if (!(await lstat(sourceFolder)).isDirectory()) throw new Error('Selected plugin folder is invalid.');
  const folder = await realpath(sourceFolder);
  const manifestFile = await unlessMissing(
    readPluginFile(folder, pluginManifestFileName, {
      maxBytes: defaultMaxPluginManifestBytes,
      invalid: 'Selected plugin manifest is invalid.',
      tooLarge: 'Plugin manifest is too large.',
    }),
  );
  if (!manifestFile) throw new Error(t('plugins.noManifest', { folder: basename(sourceFolder) }));
  const manifest = parsePluginManifest(manifestFile.toString());
  const files = new Map([[pluginManifestFileName, manifestFile]]);
  if (manifest.runtime === 'declarative') return { folder, manifest, files };

  const entry = posix.normalize(manifest.entry);
  const script = await readPluginFile(folder, entry, {
    maxBytes: maxPluginEntryBytes,
    invalid: 'Selected plugin entry is invalid.',
    missing: `Selected plugin entry is missing: ${entry}`,
    tooLarge: 'Plugin entry file is too large.',
  });
  const declared = await readDeclaredPluginFiles(manifest, folder);
  return { folder, manifest, files: new Map([...declared, ...files, [entry, script]]) };
}
