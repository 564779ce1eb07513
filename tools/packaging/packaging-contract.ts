/**
 * What a packaged program must carry: the official plugins, the packages that agents run, and the parts that were made for its
 * machine. Nothing else belongs there. `program` is its folder.
 */
import assert from 'node:assert/strict';
import { type SpawnSyncReturns, spawnSync } from 'node:child_process';
import { lstatSync, readdirSync, readFileSync, type Stats } from 'node:fs';
import { createRequire } from 'node:module';
import { basename, isAbsolute, join, relative } from 'node:path';
import { pathToFileURL } from 'node:url';
import { bundledOfficialPluginIds } from '../../apps/desktop/src/plugins/service/official-plugins';
import { builtParts, packedParts, runtimePackageFolder } from './layout';

/**
 * Both are spelled as Node.js spells them in `process`, which is why program-folder.ts can pass
 * `process` itself as a target.
 */
export interface PackagingTarget {
  platform: string;
  arch: string;
}

// Official plugins

interface PluginManifest {
  id?: unknown;
  entry?: string;
  assets?: unknown;
}

/** `sources` has a folder for each of them, as the packaged program does. */
export function assertBundledOfficialPlugins(program: string, sources: string): void {
  // Goes through the plugins one by one and stops at the first that fails. The source decides what
  // must be there: its entry, its declared assets and its locales are looked for in the packaged
  // folder. What the packaged manifest declares beyond that must exist too.
  for (const id of bundledOfficialPluginIds) {
    const folders = { canonical: join(sources, id), packaged: join(program, 'plugins', 'official', id) };
    const readPlugin = (whose: keyof typeof folders) =>
      readManifest<PluginManifest>(
        join(folders[whose], 'burrowly.plugin.json'),
        `${whose} bundled plugin manifest is missing: ${id}`,
      );
    // Canonical first, so that a plugin without a source is reported as such and not as a fault of
    // the package.
    const [source, packaged] = [readPlugin('canonical'), readPlugin('packaged')];
    assert(source.id === id, `canonical bundled plugin manifest has the wrong id: ${id}`);
    assert(packaged.id === id, `packaged bundled plugin manifest has the wrong id: ${id}`);

    const assertPackaged = (path: string, message: string) =>
      assertNonEmptyFile(join(folders.packaged, path), message);
    // Two manifests without an entry agree as well. Only when there is one is its file looked for.
    assert(
      packaged.entry === source.entry,
      `packaged bundled plugin entry drifted from the canonical source: ${id}`,
    );
    if (source.entry !== undefined)
      assertPackaged(source.entry, `packaged bundled plugin entry is missing: ${id}`);

    // The source's assets must all be declared again, and then each declared one must be a file
    // with content. If the source names `a.svg` and the package `a.svg` and `b.svg`, that passes,
    // provided both files are there.
    const assets = textsIn(packaged.assets);
    for (const path of textsIn(source.assets))
      assert(assets.includes(path), `packaged bundled plugin asset declaration is missing: ${id}/${path}`);
    for (const path of assets)
      assertPackaged(path, `packaged bundled plugin asset is missing: ${id}/${path}`);

    // A source without a `locales` folder gives an empty list, so the next line reports the
    // missing English instead of a failed directory read.
    const locales = listLocaleFiles(folders.canonical);
    assert(locales.includes('en.json'), `canonical bundled plugin English locale is missing: ${id}`);
    for (const name of locales)
      assertPackaged(join('locales', name), `packaged bundled plugin locale is missing: ${id}/${name}`);
    // Reads the packaged folder's own list, so a locale that the source doesn't have must be valid
    // JSON as well. The parsed value is dropped, as only the parsing counts.
    for (const name of listLocaleFiles(folders.packaged))
      parseJson(
        join(folders.packaged, 'locales', name),
        `packaged bundled plugin locale is invalid: ${id}/${name}`,
      );
  }
}

/**
 * Sorted, so that with several bad files the same one is reported on each system. A folder that
 * can't be read counts as having none.
 */
function listLocaleFiles(plugin: string): string[] {
  try {
    return readdirSync(join(plugin, 'locales'))
      .filter(name => name.endsWith('.json'))
      .sort();
  } catch {
    return [];
  }
}

// Packages that agents run

/** As far as it is looked at here. */
export interface PackageManifest {
  name?: unknown;
  main?: unknown;
  bin?: unknown;
  exports?: unknown;
  files?: unknown;
  dependencies?: Record<string, string>;
  /** The systems that it was made for, where it has native parts. */
  os?: string[];
  cpu?: string[];
  libc?: string[];
}

/**
 * A manifest without `dependencies` needs none. The names keep their scope, since they double as
 * folder names below the packages folder.
 */
export const getRequiredUnpackedRuntimePackageNames = ({ dependencies = {} }: PackageManifest): string[] =>
  Object.keys(dependencies)
    .filter(name => name.startsWith('@burrowly/'))
    .sort();

/** Each has what its manifest names, and every script that its source publishes. `sources` has a folder for each of those. */
export function assertUnpackedIntegrationRuntimes(
  program: string,
  names: readonly string[],
  sources: string,
): void {
  for (const name of names) {
    const folder = join(program, runtimePackageFolder, name);
    assertRegularNonSymlink(folder, `packaged ${name} runtime directory is missing`);
    const source = join(sources, name.replace('@burrowly/', ''));
    // Joining both lists is what finds gaps. A script that was built but not copied is absent from
    // the packaged folder's listing, and only the source's listing still asks for it.
    const paths = new Set([
      ...collectPublished(folder, `packaged ${name} package metadata is missing`),
      ...collectPublished(source, `canonical ${name} package metadata is missing`),
    ]);
    assert(paths.size > 0, `packaged ${name} does not declare a runtime entry`);
    for (const path of paths) {
      // This must come before the look at the file, or a path such as `../other/index.js` could be
      // satisfied by something outside the package.
      assertSafeRelativePath(path, `${name} runtime entry`);
      assertRegularNonSymlink(join(folder, path), `packaged ${name} runtime is missing: ${path}`);
    }
  }
}

/**
 * Works alike on a packaged folder and on a source folder. The paths are relative to whichever was
 * given, so both lists can be compared and joined.
 */
function collectPublished(folder: string, message: string): string[] {
  const manifest = parseJson<PackageManifest>(join(folder, 'package.json'), message);
  return [...collectRuntimePaths(manifest), ...collectPublishedRuntimeFiles(folder, manifest)];
}

/** What its manifest offers to others, but for types. */
function collectRuntimePaths({ main, bin, exports }: PackageManifest): string[] {
  // `bin` may be one path or an object of them, and `exports` may nest conditions, so both are
  // searched for texts at any depth.
  const paths = new Set([
    ...(typeof main === 'string' ? [main] : []),
    ...textsIn(bin),
    ...textsIn(exports, 'types'),
  ]);
  // Declarations can also stand under another key than `types`, so `.d.ts`, `.d.mts` and `.d.cts`
  // are dropped by their names too.
  return [...paths].filter(path => !/\.d\.[cm]?ts$/.test(path)).sort();
}

function collectPublishedRuntimeFiles(folder: string, { files }: PackageManifest): string[] {
  // Without a list, `dist` is assumed. An empty list is taken at its word and yields nothing.
  const published = Array.isArray(files) ? files.filter(path => typeof path === 'string') : ['dist'];
  return published.flatMap(path => collectRuntimeScriptFiles(join(folder, path), folder));
}

function collectRuntimeScriptFiles(path: string, folder: string): string[] {
  // A missing path and a link both end in an empty list, as neither is a folder or a file here. Of
  // files, only `.js`, `.mjs` and `.cjs` count.
  const found = examine(path);
  if (found?.isDirectory())
    return readdirSync(path).flatMap(name => collectRuntimeScriptFiles(join(path, name), folder));
  return found?.isFile() && /\.[cm]?js$/.test(path) ? [relative(folder, path)] : [];
}

// What was made for its machine

/** The image library has a package for each. The name of the file in it carries a version. */
export function assertTargetImageNative(program: string, { platform, arch }: PackagingTarget): void {
  const name = `sharp-${platform}-${arch}`;
  const message = `packaged target native image runtime is missing: ${platform}/${arch} (${name})`;
  const folder = join(program, runtimePackageFolder, '@img', name, 'lib');
  // Asked first, because reading a missing folder would throw an error that doesn't name the
  // target.
  assert(examine(folder)?.isDirectory(), message);
  const file = readdirSync(folder).find(entry => entry.endsWith('.node'));
  assert(file, message);
  assertNonEmptyFile(join(folder, file), message);
}

/** Some versions of npm bring the parts for every system. */
export const isMadeFor = ({ platform, arch }: PackagingTarget, { os, cpu, libc }: PackageManifest): boolean =>
  [
    [os, platform],
    [cpu, arch],
    [libc, 'glibc'],
  ].every(([systems, ours]) => !systems || systems.includes(ours as string));

// What doesn't belong there

const contents: Record<string, readonly string[]> = {
  // The first is in Debian's package alone.
  '.': ['apparmor', 'app', 'burrowly', 'burrowly-wayland-helper', 'copyright', 'node', 'plugins'],
  app: [...packedParts, basename(runtimePackageFolder)],
  'app/dist': builtParts,
  plugins: ['official'],
  'plugins/official': bundledOfficialPluginIds,
};

/**
 * Lists what may be there without asking that it is. Only the folders that are keys of `contents`
 * are compared, one level each, so a new part at one of those levels has to be entered there
 * first. Those folders must exist, or reading them throws.
 */
export function assertNothingElse(program: string, target: PackagingTarget): void {
  for (const [folder, names] of Object.entries(contents))
    for (const name of readdirSync(join(program, folder)))
      assert(names.includes(name), `package output holds what doesn't belong there: ${join(folder, name)}`);
  for (const name of packagedNames(program)) {
    const path = join(program, runtimePackageFolder, name, 'package.json');
    const manifest = parseJson<PackageManifest>(path, `packaged ${name} package metadata is missing`);
    // A manifest that names no systems fits everywhere. For linux and x64, `os: ['linux']` with
    // `cpu: ['x64']` passes, while `cpu: ['arm64']` or `libc: ['musl']` is refused.
    assert(isMadeFor(target, manifest), `package output holds what was made for another system: ${name}`);
  }
}

function packagedNames(program: string): string[] {
  const packages = join(program, runtimePackageFolder);
  return readdirSync(packages).flatMap(name =>
    name.startsWith('@') ? readdirSync(join(packages, name)).map(inner => join(name, inner)) : name,
  );
}

/** Of everything that others have made, under its name. */
export function assertLicencesTold(program: string): void {
  // Debian has a place of its own for them.
  const places = ['copyright', '../../share/doc/burrowly/copyright'].map(path => join(program, path));
  // The first place that exists wins, so the second is read only where the program folder has no
  // such file.
  const file = places.find(path => examine(path));
  assert(file, 'package output tells no licences.');
  const text = readFileSync(file, 'utf8');
  const bundled = parseJson<string[]>(
    join(program, 'app/dist/bundled-packages.json'),
    'packaged list of bundled packages is missing',
  );
  const packaged = packagedNames(program).filter(name => !name.startsWith('@burrowly/'));
  // The name has to fill a whole line, with a line starting in three hyphens below it. So the
  // heading `foo-bar` doesn't count for `bar`, and a mere mention in some licence doesn't count
  // either. As a line break must precede the name, a heading can't be the very first line.
  for (const name of ['Node.js', 'WebRTC', ...bundled, ...packaged])
    assert(text.includes(`\n${name}\n---`), `package output tells no licence of ${name}`);
}

// How its packages behave

/** By the Node.js that it carries, with which agents run them too. */
export const runPackaged = (
  program: string,
  args: readonly string[],
  options: { input?: string; env?: NodeJS.ProcessEnv } = {},
): SpawnSyncReturns<string> => spawnSync(join(program, 'node'), args, { ...options, encoding: 'utf8' });

/** Also when it couldn't be started. */
export const explainRun = ({ error, stderr, stdout }: SpawnSyncReturns<string>): string =>
  error?.message ?? (stderr || stdout);

/**
 * Each refusal has its own exit status, and its reason goes to stderr, where `explainRun` finds
 * it. The object check comes first because `in` throws on anything else. With `--eval` there is no
 * script path, so the first argument is `process.argv[1]`.
 */
const opencodeTest = `
const refuse = (status, message) => { console.error(message); process.exit(status); };
const { default: plugin } = await import(process.argv[1]);
if (typeof plugin !== 'object' || plugin === null) refuse(2, 'OpenCode package root has no default export');
if (plugin.id !== 'burrowly-opencode') refuse(3, 'unexpected OpenCode plugin id: ' + plugin.id);
if (typeof plugin.setup !== 'function') refuse(4, 'OpenCode package root default export has no V2 setup');
if ('server' in plugin) refuse(5, 'OpenCode package root still exports V1 server');
`;

export function assertOpenCodePluginExport(program: string): void {
  const folder = join(program, runtimePackageFolder, '@burrowly', 'opencode');
  const path = join(folder, 'package.json');
  const { name } = parseJson<PackageManifest>(path, 'OpenCode plugin package metadata is missing');
  assert(name === '@burrowly/opencode', 'OpenCode package metadata must identify the public package.');
  // Resolves the package by its public name, starting from its own manifest, so that what is
  // tested is what an importer of that name would get.
  const entry = createRequire(path).resolve(name);
  assertRegularNonSymlink(entry, 'OpenCode plugin public export is missing');
  // The script awaits an import at its top level, which needs a module. The entry goes in as a
  // URL, so that special characters in the path survive the import.
  const run = runPackaged(program, [
    '--input-type=module',
    '--eval',
    opencodeTest,
    pathToFileURL(entry).href,
  ]);
  // The status is null when the process couldn't start or was killed, so the comparison with 0
  // covers that as well.
  assert(run.status === 0, `OpenCode plugin public export smoke failed: ${explainRun(run)}`);
}

// Files

export function assertNonEmptyFile(path: string, message: string): void {
  // As links aren't followed, a link to a good file fails here too.
  const found = examine(path);
  assert(found?.isFile() && found.size > 0, message);
}

/** A folder will do. */
function assertRegularNonSymlink(path: string, message: string): void {
  const found = examine(path);
  assert(found?.isFile() || found?.isDirectory(), message);
}

/**
 * Both kinds of slash separate segments. Any `..` segment is refused, even in `a/../b.js`, which
 * would stay inside, whereas `a..b.js` is fine.
 */
function assertSafeRelativePath(path: string, description: string): void {
  const isSafe = path !== '' && !isAbsolute(path) && !path.split(/[\\/]/).includes('..');
  assert(isSafe, `${description} escapes its package: ${path}`);
}

/** Links are not followed. */
function examine(path: string): Stats | undefined {
  // Whatever goes wrong, a missing path included, becomes undefined, and the callers turn that
  // into a message of their own.
  try {
    return lstatSync(path);
  } catch {
    return undefined;
  }
}

function readManifest<Manifest>(path: string, message: string): Manifest {
  // An empty file is thus reported by the plain message rather than as a parse error.
  assertNonEmptyFile(path, message);
  return parseJson(path, message);
}

/**
 * `Json` is only the caller's word for the shape. Nothing is checked beyond the syntax, which is
 * why doubtful manifest fields are typed `unknown`.
 */
function parseJson<Json>(path: string, message: string): Json {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as Json;
  } catch (error) {
    throw new Error(`${message}: ${(error as Error).message}`);
  }
}

/** All texts in it, however deep, but for what lies under the member `left`. */
function textsIn(value: unknown, left?: string): string[] {
  // With `left` as `types`, `{ '.': { types: './a.d.ts', import: './a.js' } }` gives just
  // `./a.js`. Arrays work as well, their indexes being the keys. Numbers, booleans and null give
  // nothing.
  if (typeof value === 'string') return [value];
  if (typeof value !== 'object' || value === null) return [];
  return Object.entries(value).flatMap(([key, inner]) => (key === left ? [] : textsIn(inner, left)));
}
