/** A plugin as it travels: one ZIP, read whole in memory before anything of it is installed. */
import { posix } from 'node:path';
import { dangerOfZipName, readZip, type ZipEntry } from '../../files';
import { t } from '../../i18n';
import { prepareDeclaredPluginFiles } from './declared-files';
import {
  defaultMaxPluginManifestBytes,
  maxPluginEntryBytes,
  parsePluginManifest,
  pluginManifestFileName,
} from './manifest';
import type { PluginPackage } from './source-folder';

export const maxPluginZipBytes = 16 * 1024 * 1024;
/**
 * Files only: folders are skipped before the count.
 */
const maxPluginZipEntries = 170;
/**
 * Held against the sum of the sizes that the entries claim, before the entry that exceeds it is
 * unpacked.
 */
const maxPluginZipUncompressedBytes = 32 * 1024 * 1024;
const maxPluginZipFileBytes = 5 * 1024 * 1024;

/**
 * Unpacks everything first, then lets the manifest decide which of it counts. Undeclared files are
 * an error for plugins without code and for version 2; for later versions they are merely left out
 * of the result.
 */
export async function readPluginZip(zip: Buffer): Promise<PluginPackage> {
  const contents = await readPluginZipFiles(zip);
  const manifestFile = contents.get(pluginManifestFileName);
  if (!manifestFile) throw new Error('Plugin ZIP must contain burrowly.plugin.json.');
  const manifest = parsePluginManifest(manifestFile.toString());
  const files = new Map([[pluginManifestFileName, manifestFile]]);
  if (manifest.runtime === 'declarative') {
    if (contents.size !== 1) throw new Error('Plugin ZIP must contain exactly one root manifest file.');
    return { manifest, files };
  }

  // A manifest may say "./main.js", but the archive lists the file as "main.js".
  const entry = posix.normalize(manifest.entry);
  const script = contents.get(entry);
  if (manifest.manifestVersion === 2 && !(script && contents.size === 2))
    throw new Error('JavaScript plugin ZIP must contain exactly manifest and entry file.');
  if (!script) throw new Error('JavaScript plugin ZIP is missing the entry file.');
  // A declared file that isn't there fails the plugin, while an absent catalog is just undefined,
  // for translations are optional.
  const declared = await prepareDeclaredPluginFiles(manifest, {
    async read({ relPath }) {
      const bytes = contents.get(relPath);
      if (!bytes) throw new Error(`Plugin ZIP is missing declared file: ${relPath}`);
      return bytes;
    },
    readLocale: async relPath => contents.get(relPath),
  });
  // A later entry of a Map replaces an earlier one with the same key. The manifest and the script
  // therefore come last, and no declared file of the same path can take their place.
  return { manifest, files: new Map([...declared, ...files, [entry, script]]) };
}

async function readPluginZipFiles(zip: Buffer): Promise<Map<string, Buffer>> {
  const files = new Map<string, Buffer>();
  let uncompressedBytes = 0;
  for await (const entry of entriesOf(zip)) {
    const { name, uncompressedSize } = entry;
    if (name.endsWith('/')) continue;
    // Asked before the file is added, so 170 fit and the 171st is refused.
    if (files.size === maxPluginZipEntries) throw new Error('Plugin ZIP contains too many entries.');
    uncompressedBytes += uncompressedSize;
    if (uncompressedBytes > maxPluginZipUncompressedBytes)
      throw new Error('Plugin ZIP uncompressed size is too large.');
    validateEntry(entry);
    // Without this the later file would silently replace the earlier one.
    if (files.has(name)) throw new Error('Plugin ZIP contains duplicate entry path.');
    files.set(name, await readEntry(entry));
  }
  return files;
}

/** What is wrong with the archive itself, nobody could do anything about. */
async function* entriesOf(zip: Buffer): AsyncGenerator<ZipEntry> {
  // Only failures of readZip itself get the general message. An error thrown in the loop of
  // readPluginZipFiles ends this generator without passing through the catch, so the messages of
  // validateEntry and readEntry stay as they are.
  try {
    yield* readZip(zip);
  } catch (cause) {
    throw new Error(t('plugins.damaged'), { cause });
  }
}

function validateEntry({ name, isCommonlyCompressed, isPlain, isEncrypted }: ZipEntry): void {
  if (dangerOfZipName(name)) throw new Error('Plugin ZIP entry path is invalid.');
  if (!isCommonlyCompressed) throw new Error('Unsupported plugin ZIP entry compression method.');
  if (!isPlain) throw new Error('Plugin ZIP entry type is unsupported.');
  if (isEncrypted) throw new Error('Encrypted plugin ZIP entries are unsupported.');
}

async function readEntry(entry: ZipEntry): Promise<Buffer> {
  const { name, uncompressedSize } = entry;
  const maxBytes = mostBytesOf(name);
  // The claimed size is checked first, as that costs nothing. It is only a claim, though, so the
  // same limit goes along to the reading below.
  if (uncompressedSize > maxBytes)
    throw new Error(
      name === pluginManifestFileName ? 'Plugin manifest is too large.' : 'Plugin entry file is too large.',
    );
  const chunks: Buffer[] = [];
  for await (const chunk of await entry.read(maxBytes, 'Plugin ZIP entry is too large.')) chunks.push(chunk);
  return Buffer.concat(chunks);
}

/**
 * Goes by the name alone, since the manifest hasn't been parsed yet and nobody knows which script
 * is the entry. Every .js or .mjs file thus gets the limit of an entry.
 */
function mostBytesOf(name: string): number {
  if (name === pluginManifestFileName) return defaultMaxPluginManifestBytes;
  return /\.m?js$/.test(name) ? maxPluginEntryBytes : maxPluginZipFileBytes;
}
