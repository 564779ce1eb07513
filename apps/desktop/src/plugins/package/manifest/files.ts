/** Which files belong to a plugin. Whatever else lies in its folder stays there. */
import { posix } from 'node:path';
import { SUPPORTED_LOCALES } from '../../../../protocol/locales';
import type { PluginSpriteLayout } from '../../../../protocol/plugins';
import { type PluginFileKind, pluginFileKinds } from './assets';
import type { PluginManifest } from './validate';

export const maxPluginEntryBytes = 1024 * 1024;
export const pluginLocaleMaxBytes = 256 * 1024;

/** Nobody declares them: they come along if they are there. */
export const pluginLocalePaths = SUPPORTED_LOCALES.map(locale => `locales/${locale}.json`);

export interface DeclaredPluginFile {
  kind: PluginFileKind;
  name: string;
  /** Normalised: a manifest may say `art//a.png`, but no archive does. */
  relPath: string;
  /** Of sprites. */
  layout?: PluginSpriteLayout;
}

/** In the order of their kinds. Other manifests declare none. */
export function collectDeclaredPluginFiles(manifest: PluginManifest): DeclaredPluginFile[] {
  if (manifest.manifestVersion !== 3) return [];
  const { assets = {}, panels = {} } = manifest;
  const kinds = Object.keys(pluginFileKinds) as PluginFileKind[];
  return kinds.flatMap(kind =>
    Object.entries(kind === 'panel' ? panels : (assets[kind] ?? {})).map(([name, file]) => {
      if (typeof file === 'string') return { kind, name, relPath: posix.normalize(file) };
      const { path, ...layout } = file;
      return { kind, name, relPath: posix.normalize(path), layout };
    }),
  );
}
