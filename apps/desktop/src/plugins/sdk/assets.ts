/** Files that a plugin's manifest declares, as its calls name them. */
import {
  collectDeclaredPluginFiles,
  type PluginFileKind,
  pathForPets,
  resolveDeclaredAssetPath,
} from '../package';
import type { PluginSdkStart } from './context';
import { asText, check, isRecord } from './reading';

export const assetFolders = {
  icon: 'icons',
  image: 'images',
  svg: 'svgs',
  sprite: 'sprites',
  sound: 'sounds',
} as const satisfies Record<string, PluginFileKind>;

export type PluginAssetKind = keyof typeof assetFolders;

export const isAssetKind = (kind: string): kind is PluginAssetKind => Object.hasOwn(assetFolders, kind);

/** A strip of moving pictures, and the size of each. */
export function resolveSprite(
  start: Pick<PluginSdkStart, 'manifest' | 'record'>,
  asset: unknown,
): { spritePath: string; frameWidth?: number; frameHeight?: number } {
  const spritePath = resolveAssetRef(start, asset, 'sprite');
  const { name } = asset as { name: string };
  const { layout } =
    collectDeclaredPluginFiles(start.manifest).find(file => file.kind === 'sprites' && file.name === name) ??
    {};
  return { spritePath, ...(layout && { frameWidth: layout.frameWidth, frameHeight: layout.frameHeight }) };
}

/** Answers the path of the file that a pet shows or plays. */
export function resolveAssetRef(
  { manifest, record }: Pick<PluginSdkStart, 'manifest' | 'record'>,
  asset: unknown,
  ...accepted: PluginAssetKind[]
): string {
  check(isRecord(asset) && typeof asset.name === 'string', 'Invalid plugin asset reference.');
  const kind = asText(asset.kind);
  check(isAssetKind(kind) && accepted.includes(kind), 'Invalid plugin asset reference kind.');
  return pathForPets(resolveDeclaredAssetPath(manifest, record.installPath, assetFolders[kind], asset.name));
}
