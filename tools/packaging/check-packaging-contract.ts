/**
 * Whether the program can be packed, and with `--output` whether what was packed is whole. The target is this machine's unless
 * `--platform` and `--arch` say otherwise, the folder the packager's unless `--output-dir` does.
 */
import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { existsSync, lstatSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative, resolve } from 'node:path';
import { runSelfCheck } from '../self-check';
import { root } from '../setup.mjs';
import { desktop, packageOutput, packedParts, runtimePackageFolder } from './layout';
import {
  assertBundledOfficialPlugins,
  assertLicencesTold,
  assertNothingElse,
  assertOpenCodePluginExport,
  assertTargetImageNative,
  assertUnpackedIntegrationRuntimes,
  explainRun,
  getRequiredUnpackedRuntimePackageNames,
  type PackagingTarget,
  runPackaged,
} from './packaging-contract';
import {
  assertNoEscapingPackageOutputSymlinks,
  assertNoForbiddenPackageOutput,
  walkPackageOutput,
} from './packaging-output-contract';
import { assertSourceContract, readManifestIn } from './source-contract';

// What was packed

export function checkPackageOutput(outputDir: string, target: PackagingTarget): void {
  // Goes from the whole folder to its parts: the first checks need only `outputDir`, all later
  // ones the program found in it. The first assertion that fails ends the run, so later faults
  // stay untold until it is mended.
  assert(existsSync(outputDir), `package output folder must exist after packaging: ${outputDir}`);
  assertNoForbiddenPackageOutput(outputDir);
  assertNoEscapingPackageOutputSymlinks(outputDir, target.platform);
  const program = findPackagedAppResourceDir(outputDir);
  assert(program, 'packaged app resources directory was not found.');
  assertNothingElse(program, target);
  assertLicencesTold(program);
  assertRendererBundled(program);
  for (const part of packedParts) assertPackagedWhole(program, part);
  for (const name of ['burrowly', 'burrowly-wayland-helper', 'node']) assertExecutable(program, name);
  assertBundledOfficialPlugins(program, join(root, 'plugins', 'official'));
  const manifest = readManifestIn(desktop);
  // Splits the dependencies in two. Those named here are compared with their sources under
  // `packages`; each of the others is loaded once with the packed program.
  const ours = getRequiredUnpackedRuntimePackageNames(manifest);
  assertUnpackedIntegrationRuntimes(program, ours, join(root, 'packages'));
  assertTargetImageNative(program, target);
  for (const name of Object.keys(manifest.dependencies ?? {}))
    if (!ours.includes(name)) assertNativeRuntimeLoads(program, name);
  for (const entry of [
    'mcp/dist/index.js',
    'cli/dist/index.js',
    'opencode/dist/index.js',
    'claude/dist/cli.js',
    'pi/dist/index.js',
    'zed/dist/index.js',
    'devin/dist/index.js',
  ])
    assertRegularNonSymlink(join(program, runtimePackageFolder, '@burrowly', entry));
  assertCommandSmoke(program);
}

/** Down to `burrowly/Burrowly.app/Contents/Resources`, the deepest place that a system has for it. */
export const findPackagedAppResourceDir = (outputDir: string): string | undefined =>
  collectDirectories(outputDir, 4).find(folder => existsSync(join(folder, 'app/dist/host/bootstrap.js')));

/**
 * Lists a folder before what lies in it, so `find` meets an outer program before one nested inside
 * it. With a depth of 4 it yields the start and four levels below, the last being `Resources` in
 * the path above. Links to folders don't count as directories here, so the walk can't leave the
 * tree or go in circles.
 */
const collectDirectories = (folder: string, depth: number): string[] => [
  folder,
  ...readdirSync(folder, { withFileTypes: true })
    .filter(entry => depth > 0 && entry.isDirectory())
    .flatMap(({ name }) => collectDirectories(join(folder, name), depth - 1)),
];

/** A build that went wrong can be packed as well. */
function assertRendererBundled(program: string): void {
  const folder = join(program, 'app/dist/renderer');
  const page = join(folder, 'index.html');
  const lacks = (what: string) =>
    `packaged app lacks ${what}: Control Center/dashboard will fail to load. App: ${program}`;
  assert(existsSync(page), lacks("the Control Center's page"));
  // Takes the `src` of each script tag, if it stands in double quotes. A page with
  // `src="./assets/main.js"` needs `app/dist/renderer/assets/main.js`. Since `every` holds for an
  // empty list, the length is asked as well: a page without scripts would pass otherwise.
  const scripts = [...readFileSync(page, 'utf8').matchAll(/<script[^>]* src="([^"]+)"/g)];
  assert(
    scripts.length > 0 && scripts.every(([, name = '']) => existsSync(join(folder, name))),
    lacks("a script of the Control Center's page"),
  );
}

/** But for what only developers or other systems need. */
function assertPackagedWhole(program: string, part: string): void {
  // Goes from the built files to the packed ones, so it finds what is missing or differs, but not
  // what is there too much; `assertNothingElse` looks for that. A part can be a single file, such
  // as `package.json`, or a folder. One that was never built makes `lstatSync` throw.
  const source = join(desktop, part);
  for (const path of lstatSync(source).isFile() ? [source] : walkPackageOutput(source)) {
    if (/\.(map|icns|ico)$/.test(path) || !lstatSync(path).isFile()) continue;
    // The path below the desktop folder stays the same below `app`: `dist/host/bootstrap.js`
    // becomes `app/dist/host/bootstrap.js`.
    const packaged = join(program, 'app', relative(desktop, path));
    const isSame = existsSync(packaged) && readFileSync(packaged).equals(readFileSync(path));
    assert(isSame, `packaged file is missing or not the one that was built: ${packaged}`);
  }
}

function assertExecutable(program: string, name: string): void {
  // A missing file gets mode 0 and so fails with the same message. Owner, group and others must
  // all be able to start it: 0o755 leaves 0o111 and passes, 0o744 leaves only 0o100 and fails.
  const mode = lstatSync(join(program, name), { throwIfNoEntry: false })?.mode ?? 0;
  assert((mode & 0o111) === 0o111, `packaged program can't be started: ${name}`);
}

function assertRegularNonSymlink(path: string): void {
  // `lstatSync` looks at the link itself, and throws on its own if nothing is there. The link is
  // asked about first, because it isn't a regular file either and would get the wrong message.
  const found = lstatSync(path);
  assert(!found.isSymbolicLink(), `packaged command file must not be a symlink: ${path}`);
  assert(found.isFile(), `packaged command file must be regular: ${path}`);
}

/** Its libraries lie in packages of their own, and have to fit to the carried Node.js. */
function assertNativeRuntimeLoads(program: string, name: string): void {
  const folder = join(program, runtimePackageFolder, name);
  // With `--eval` there is no script, so the folder is `process.argv[1]`. Handed over as an
  // argument, the path needs no quoting inside the code, and as a full path it can't lead to a
  // package of the same name elsewhere.
  const run = runPackaged(program, ['--eval', 'require(process.argv[1])', folder]);
  assert(run.status === 0, `packaged ${name} runtime does not load: ${explainRun(run)}`);
}

function assertCommandSmoke(program: string): void {
  const packages = join(program, runtimePackageFolder);
  const mcp = runPackaged(program, [join(packages, '@burrowly/mcp/dist/index.js'), '--version']);
  assert(mcp.status === 0, `packaged MCP command smoke failed: ${explainRun(mcp)}`);

  // The discovery file named in the environment is one that the package doesn't have, so the hook
  // finds no running program, not even the one of whoever runs this check. It must still end with
  // 0 and print nothing.
  const hook = runPackaged(
    program,
    [join(packages, '@burrowly/claude/dist/cli.js'), 'hook', '--burrowly-managed'],
    {
      input: JSON.stringify({ hook_event_name: 'Notification', message: 'safe' }),
      // A hook that can't reach the program says nothing, and never disturbs its agent.
      env: { ...process.env, BURROWLY_DISCOVERY_FILE: join(program, 'app', 'missing-ipc.json') },
    },
  );
  assert(hook.status === 0, `packaged Claude hook command smoke failed: ${explainRun(hook)}`);
  assert.equal(hook.stdout, '');
  assertOpenCodePluginExport(program);
}

// What clears away what was packed

function checkCleanupHelper(): void {
  // Finished files may lie in the packager's own folder.
  const output = mkdtempSync(join(tmpdir(), 'burrowly-output-'));
  writeFileSync(join(output, '.burrowly-clean-sentinel'), 'stale');
  const helper = join(import.meta.dirname, 'clean-package-output.ts');
  const args = ['--import', 'tsx', helper, output];
  // Node.js looks for `tsx` from the working directory, hence `cwd`. The helper finds `output` as
  // its `process.argv[2]`; without it, it would clear the packager's folder. A helper that can't
  // be started has the status null, which fails as well.
  const run = spawnSync(process.execPath, args, { cwd: desktop, encoding: 'utf8' });
  assert(run.status === 0, `cleanup helper failed: ${explainRun(run)}`);
  assert(!existsSync(output), 'cleanup helper did not remove stale package output sentinel.');
}

// The command line

/** As `--name=value`, or as `--name value`. */
function getOptionValue(name: string, args: readonly string[]): string | undefined {
  // The equals sign belongs to the search, so `--output` doesn't match `--output-dir=/b`. For
  // `--arch=x64` the slice starts at 7 and gives `x64`. An option at the very end has nothing
  // after it and gives undefined, as if it weren't there.
  const joined = args.find(arg => arg.startsWith(`${name}=`));
  const at = args.indexOf(name);
  return joined?.slice(name.length + 1) ?? (at < 0 ? undefined : args[at + 1]);
}

export function getOutputDirectoryArgument(args: readonly string[]): string {
  const isJoined = args.some(arg => arg.startsWith('--output-dir='));
  // `--output-dir=` gives an empty string, which `resolve` turns into the current folder. An empty
  // or missing separate value falls back to `packageOutput`.
  const folder = getOptionValue('--output-dir', args);
  return folder || isJoined ? resolve(folder ?? '') : packageOutput;
}

export function getPackagingTarget(args: readonly string[]): PackagingTarget {
  const platform = getOptionValue('--platform', args) ?? process.platform;
  const arch = getOptionValue('--arch', args) ?? process.arch;
  // This machine's own values are checked too, so on a system outside these lists both options
  // have to be given.
  assert(['darwin', 'linux', 'win32'].includes(platform), `Unsupported packaging platform: ${platform}`);
  assert(['x64', 'arm64'].includes(arch), `Unsupported packaging architecture: ${arch}`);
  return { platform, arch };
}

// Only a direct start runs the checks; other modules import the functions above without any
// effect. The source is checked in either case. After that it is the packed output with
// `--output`, or else the cleanup helper. `--output-dir` alone doesn't ask for the output.
if (process.argv[1] === import.meta.filename)
  await runSelfCheck('Packaging contract validation passed.', () => {
    const args = process.argv.slice(2);
    assertSourceContract();
    if (args.includes('--output'))
      checkPackageOutput(getOutputDirectoryArgument(args), getPackagingTarget(args));
    else checkCleanupHelper();
  });
