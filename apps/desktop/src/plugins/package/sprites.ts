/** The sprites that plugins bring along, and their addresses in pages. */
import { realpath } from 'node:fs/promises';
import type { SchemeRequest, SchemeResponse } from '../../platform';
import { collectDeclaredPluginFiles, type PluginManifest, pluginFileKinds } from './manifest';
import { readPluginFile } from './plugin-file';
import { isSpriteStrip } from './sprite-strip';

export const pluginAssetScheme = 'burrowly-plugin-asset';

const mostCachedBytes = 20 * 1024 * 1024;

// Addresses

interface SpriteAddress {
  pluginId: string;
  assetName: string;
  /** The plugin's, so that pages may keep what they have loaded. */
  version: string;
}

export const pluginSpriteUrl = ({ pluginId, assetName, version }: SpriteAddress): string =>
  `${pluginAssetScheme}://${encodeURIComponent(pluginId)}/sprites/${encodeURIComponent(assetName)}?v=${encodeURIComponent(version)}`;

function parsePluginSpriteUrl(address: string): SpriteAddress | undefined {
  const pattern =
    /^burrowly-plugin-asset:\/\/([a-z0-9][a-z0-9._-]{1,62}[a-z0-9])\/sprites\/([a-z0-9][a-z0-9._-]{0,63})\?v=([^&#]+)$/;
  const [, pluginId, assetName, version] = pattern.exec(address) ?? [];
  if (!pluginId || !assetName || !version) return undefined;
  return { pluginId, assetName, version: decodeURIComponent(version) };
}

// Answers

export interface PluginSpritesDeps {
  /** The plugin as it is on the disk now; nothing or a failure for one that isn't installed and enabled. */
  readPlugin(id: string): Promise<{ manifest: PluginManifest; installPath: string } | undefined>;
}

/** Answers pages that ask for a sprite by its address, and whatever else they ask for with nothing. */
export function createPluginSprites({ readPlugin }: PluginSpritesDeps) {
  const cache = createByteCache(mostCachedBytes);

  async function readSprite(address: string): Promise<Buffer | undefined> {
    const asked = parsePluginSpriteUrl(address);
    if (!asked) return undefined;
    // First, since a plugin that was switched off or updated is refused even if its sprite is at hand.
    const plugin = await readPlugin(asked.pluginId);
    if (plugin?.manifest.version !== asked.version) return undefined;
    const sprite = collectDeclaredPluginFiles(plugin.manifest).find(
      ({ kind, name }) => kind === 'sprites' && name === asked.assetName,
    );
    if (!sprite?.layout) return undefined;
    const known = cache.get(address);
    if (known) return known;
    const bytes = await readPluginFile(await realpath(plugin.installPath), sprite.relPath, {
      maxBytes: pluginFileKinds.sprites.maxBytes,
      invalid: 'The sprite is no file.',
      tooLarge: 'The sprite is too large.',
    });
    if (!(await isSpriteStrip(bytes, sprite.layout))) return undefined;
    cache.set(address, bytes);
    return bytes;
  }

  return async ({ method, url }: SchemeRequest): Promise<SchemeResponse> => {
    if (method !== 'GET' && method !== 'HEAD') return { status: 405 };
    const bytes = await readSprite(url).catch(() => undefined);
    if (!bytes) return { status: 404 };
    return {
      status: 200,
      headers: { 'Content-Type': 'image/webp', 'Cache-Control': 'private, max-age=31536000, immutable' },
      ...(method === 'GET' && { body: bytes }),
    };
  };
}

/** Forgets what was not asked for the longest. */
function createByteCache(mostBytes: number) {
  const entries = new Map<string, Buffer>();
  let size = 0;
  const forget = (key: string) => {
    size -= entries.get(key)?.length ?? 0;
    entries.delete(key);
  };
  return {
    get(key: string): Buffer | undefined {
      const bytes = entries.get(key);
      if (bytes) {
        entries.delete(key);
        entries.set(key, bytes);
      }
      return bytes;
    },
    set(key: string, bytes: Buffer): void {
      forget(key);
      entries.set(key, bytes);
      size += bytes.length;
      for (const oldest of entries.keys()) {
        if (size <= mostBytes) break;
        forget(oldest);
      }
    },
  };
}
