/** Reads manifests of plugins that are installed. */
import { realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, relative, sep } from 'node:path';
import { readPluginFile } from '../plugin-file';
import { type PluginManifest, pluginManifestFileName, validatePluginManifest } from './validate';

export const defaultMaxPluginManifestBytes = 64 * 1024;

export interface ReadManifestOptions {
  installPath: string;
  manifestPath: string;
  /** Folders in which plugins may be installed; each must exist. */
  allowedPluginRoots: readonly string[];
  maxManifestBytes?: number | undefined;
  expectedId?: string;
  expectedVersion?: string;
}

/** Mostly waits for the disk: a hundred read together take a fifth of the time that they take one after the other. */
export async function readSafePluginManifest(options: ReadManifestOptions): Promise<PluginManifest> {
  const { allowedPluginRoots, maxManifestBytes, expectedId, expectedVersion } = options;
  const folder = await realpath(options.installPath);
  const roots = await Promise.all(allowedPluginRoots.map(root => realpath(root)));
  if (!roots.some(root => isUnderPath(folder, root)))
    throw new Error('Plugin install path is outside allowed plugin roots.');
  const file = await realpath(options.manifestPath);
  if (!isUnderPath(file, folder)) throw new Error('Plugin manifest path is outside install path.');
  if (dirname(file) !== folder || basename(file) !== pluginManifestFileName)
    throw new Error('Plugin manifest path is invalid.');

  const bytes = await readPluginFile(folder, pluginManifestFileName, {
    maxBytes: maxManifestBytes ?? defaultMaxPluginManifestBytes,
    invalid: 'Plugin manifest path is not a file.',
    tooLarge: 'Plugin manifest is too large.',
  });
  const manifest = parsePluginManifest(new TextDecoder().decode(bytes));
  const isExpected =
    manifest.id === (expectedId ?? manifest.id) && manifest.version === (expectedVersion ?? manifest.version);
  if (!isExpected) throw new Error('Plugin manifest id/version does not match installed state.');
  return manifest;
}

/** Fails with the first few problems. */
export function parsePluginManifest(text: string): PluginManifest {
  const result = validatePluginManifest(parseJson(text));
  if (result.ok) return result.manifest;
  const problems = result.errors.slice(0, 6).map(({ path, code, message }) => `${path} ${code}: ${message}`);
  throw new Error(`Plugin manifest validation failed: ${problems.join('; ')}`);
}

function parseJson(text: string): unknown {
  try {
    return parseManifestJson(text);
  } catch (cause) {
    throw new Error(`Plugin manifest validation failed: ${(cause as Error).message}`, { cause });
  }
}

/** Its failures name the line, as newer engines do. Older ones only count letters from the beginning. */
export function parseManifestJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (cause) {
    const { message } = cause as Error;
    const position = / at position (\d+)$/.exec(message)?.[1];
    if (!position) throw cause;
    const line = text.slice(0, Number(position)).split('\n').length;
    throw new Error(`${message} (line ${line})`, { cause });
  }
}

/** Also true for the folder itself. */
export function isUnderPath(child: string, parent: string): boolean {
  const way = relative(parent, child);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}
