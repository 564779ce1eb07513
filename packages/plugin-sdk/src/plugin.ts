/**
 * For authors, who don't have the program's sources: tells what it would refuse of a plugin, and packs one as its catalog takes
 * it. Pictures it judges only when they are installed.
 */
import { existsSync, lstatSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, posix } from 'node:path';
import { writeZip } from '@burrowly/catalog-server/zip';
import { SUPPORTED_LOCALES } from '../../../apps/desktop/protocol/locales';
import {
  collectDeclaredPluginFiles,
  defaultMaxPluginManifestBytes,
  maxPluginEntryBytes,
  type PluginManifest,
  parseManifestJson,
  pluginFileKinds,
  pluginLocaleMaxBytes,
  pluginLocalePaths,
  pluginManifestFileName,
  validatePluginManifest,
} from '../../../apps/desktop/src/plugins/package/manifest';
import { findScriptFault } from './script';

interface PluginFile {
  path: string;
  maxBytes: number;
}

const usage = `burrowly-plugin check [folder]   tells what Burrowly would refuse
burrowly-plugin pack [folder]    puts the plugin into a ZIP`;

/**
 * The first two arguments are Node.js and this script. Without a folder, the current one is meant.
 */
const [command, folder = '.'] = process.argv.slice(2);
// Runs while the module loads: the functions below are hoisted, but a constant declared after this
// line wouldn't be ready yet.
if (command === 'check') check();
else if (command === 'pack') pack();
else fail(usage);

/**
 * Goes from the manifest to the files it names, and each step relies on the one before. A problem
 * ends the program, so whoever gets a result has a valid manifest and files that were found within
 * their limits.
 */
function check(): { manifest: PluginManifest; files: PluginFile[] } {
  const manifestFile = { path: pluginManifestFileName, maxBytes: defaultMaxPluginManifestBytes };
  // Before the manifest is read, so that a missing or oversized one is reported as such.
  refuse([problemOf(manifestFile)]);
  const result = validatePluginManifest(readJson());
  if (!result.ok) return fail(result.errors.map(({ path, message }) => `${path}: ${message}`).join('\n'));
  const files = [manifestFile, ...filesOf(result.manifest)];
  refuse(files.map(problemOf));
  if (result.manifest.runtime === 'javascript') {
    // The manifest may say `./main.js`; the fault then names `main.js`.
    const entry = posix.normalize(result.manifest.entry);
    refuse([findScriptFault(entry, readFileSync(join(folder, entry), 'utf8'))]);
    // Only a hint: such files don't make the check fail, and `pack` doesn't take them.
    for (const path of findUnknownLocales())
      console.log(`${path} is left out: Burrowly speaks ${SUPPORTED_LOCALES.join(', ')}.`);
  }
  console.log(`${result.manifest.name} ${result.manifest.version} is fine.`);
  return { manifest: result.manifest, files };
}

function pack(): void {
  // Ends the program on a problem, so no ZIP is written then. Only the files listed here go in,
  // and the ZIP lands in the current folder, not the plugin's.
  const { manifest, files } = check();
  const name = `${manifest.id}-${manifest.version}.zip`;
  writeFileSync(
    name,
    writeZip(files.map(({ path }) => ({ name: path, bytes: readFileSync(join(folder, path)) }))),
  );
  console.log(`It is in ${name}.`);
}

function filesOf(manifest: PluginManifest): PluginFile[] {
  // Without code, the manifest is all there is to check and pack.
  if (manifest.runtime === 'declarative') return [];
  const declared = collectDeclaredPluginFiles(manifest).map(({ kind, relPath }) => ({
    path: relPath,
    maxBytes: pluginFileKinds[kind].maxBytes,
  }));
  // Locales are optional, so only those present are listed. A declared file is listed regardless,
  // and its absence is then a problem.
  const locales = pluginLocalePaths.filter(path => sizeOf(path) !== undefined);
  const all = [
    { path: posix.normalize(manifest.entry), maxBytes: maxPluginEntryBytes },
    ...declared,
    ...locales.map(path => ({ path, maxBytes: pluginLocaleMaxBytes })),
  ];
  // Two names may stand for one file.
  return [...new Map(all.map(file => [file.path, file])).values()];
}

/** Somebody has written them in vain. */
function findUnknownLocales(): string[] {
  const locales = join(folder, 'locales');
  const names = existsSync(locales) ? readdirSync(locales) : [];
  return names.map(name => `locales/${name}`).filter(path => !pluginLocalePaths.includes(path));
}

function problemOf({ path, maxBytes }: PluginFile): string | undefined {
  const size = sizeOf(path);
  if (size === undefined) return `${join(folder, path)} is missing, or no ordinary file.`;
  return size > maxBytes ? `${path} has more than ${maxBytes / 1024} KiB.` : undefined;
}

/**
 * `lstat` doesn't follow links, so a symbolic link counts as no ordinary file, just like a folder.
 * Both give undefined, as a missing file does.
 */
function sizeOf(path: string): number | undefined {
  const file = lstatSync(join(folder, path), { throwIfNoEntry: false });
  return file?.isFile() ? file.size : undefined;
}

function readJson(): unknown {
  try {
    return parseManifestJson(readFileSync(join(folder, pluginManifestFileName), 'utf8'));
  } catch (error) {
    return fail(`${pluginManifestFileName}: ${(error as Error).message}`);
  }
}

/**
 * Shows all problems of one step together, so authors needn't find them one run at a time.
 */
function refuse(problems: (string | undefined)[]): void {
  const found = problems.filter(problem => problem !== undefined);
  if (found.length > 0) fail(found.join('\n'));
}

/**
 * The exit code 1 tells scripts that it failed. The type `never` lets the compiler treat what
 * follows a call as unreachable.
 */
function fail(message: string): never {
  console.error(message);
  process.exit(1);
}
