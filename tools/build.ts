/** Bundles the desktop program into `apps/desktop/dist`, and what talks to it into each package's own `dist`. */
import { execFileSync } from 'node:child_process';
import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { join, resolve } from 'node:path';
import { packCarriedCatalog } from '@burrowly/catalog-server/carried';
import { type BuildOptions, build, context, type Metafile } from 'esbuild';
import { makersCatalogHosts } from '../apps/desktop/src/installs/catalog/hosts';
import { describeManifest } from '../apps/desktop/src/plugins/package/manifest';
import { filesBelow } from './find-tests';
import { builtParts } from './packaging/layout';

const root = join(import.meta.dirname ?? new URL('.', import.meta.url).pathname, '..');
const desktop = join(root, 'apps', 'desktop');
const dist = join(desktop, 'dist');

const shared: BuildOptions = {
  bundle: true,
  sourcemap: 'linked',
  logLevel: 'warning',
  legalComments: 'none',
  charset: 'utf8',
};

/** Packages with native parts are no part of the bundle but loaded from node_modules. */
const native = ['sharp', '@roamhq/wrtc'];

const node: BuildOptions = {
  ...shared,
  platform: 'node',
  target: 'node20',
  format: 'esm',
  alias: {
    // Its other form loads files that a bundle doesn't have.
    'jsonc-parser': 'jsonc-parser/lib/esm/main.js',
    // Its other form holds every icon.
    lucide: 'lucide/dist/esm/lucide.mjs',
  },
  // Bundled CommonJS packages call require() for Node's own modules.
  banner: {
    js: "import { createRequire as __createRequire } from 'node:module'; const require = __createRequire(import.meta.url);",
  },
};

const host: BuildOptions = {
  ...node,
  entryPoints: [join(desktop, 'src/bootstrap.ts'), join(desktop, 'src/main.ts')].filter(existsSync),
  outdir: join(dist, 'host'),
  splitting: true,
  external: native,
  // `checkLetters` tells why.
  charset: 'ascii',
  // Names stay, for whoever reads a log.
  minifyWhitespace: true,
  minifySyntax: true,
};

/** What runs beside the host, each in a process of its own. */
const besideHost: BuildOptions = {
  ...node,
  entryPoints: [{ in: join(desktop, 'src/talk/realtime/process/main.ts'), out: 'call' }],
  outdir: join(dist, 'host'),
  external: native,
};

const windows: BuildOptions = {
  ...shared,
  entryPoints: ['main', 'open', 'sound/list', 'sound/record', 'sound/play', 'sound/line'].map(name =>
    join(desktop, 'windows', `${name}.ts`),
  ),
  outdir: join(dist, 'windows'),
  platform: 'neutral',
  target: 'firefox102',
  format: 'esm',
  external: ['gi://*', 'system', 'gettext', 'cairo'],
};

/** A program of its own, which shows a pet on the layer shell. */
const layerShellHelper: BuildOptions = {
  ...windows,
  sourcemap: false,
  entryPoints: [join(desktop, 'windows/layer-shell/main.ts')],
  outdir: undefined,
  outfile: join(desktop, 'native/burrowly-wayland-helper/target/release/burrowly-wayland-helper'),
  banner: { js: '#!/usr/bin/env -S GJS_DISABLE_JIT=1 gjs -m' },
  plugins: [
    {
      name: 'executable',
      setup: ({ initialOptions, onEnd }) => onEnd(() => chmodSync(initialOptions.outfile as string, 0o755)),
    },
  ],
};

/**
 * One script a kind of window: `pages/<kind>/main.ts`. Beside it lie what such a page needs in its own world, `own-world.ts`,
 * and what it looks like unless it says otherwise, `look.css`.
 */
const pages: BuildOptions = {
  ...shared,
  entryPoints: entriesIn(join(desktop, 'pages')),
  outdir: join(dist, 'pages'),
  platform: 'browser',
  target: 'safari17',
  format: 'iife',
  sourcemap: false,
  // Each page keeps its script and its styles as text, and one other letter makes all of them take twice the room.
  charset: 'ascii',
  minifyWhitespace: true,
  minifySyntax: true,
  loader: { '.woff2': 'dataurl' },
};

const renderer: BuildOptions = {
  ...shared,
  entryPoints: [
    { in: join(desktop, 'renderer/src/main.tsx'), out: 'main' },
    { in: join(desktop, 'renderer/src/command-form/main.tsx'), out: 'command-form' },
  ],
  outdir: join(dist, 'renderer'),
  platform: 'browser',
  target: 'safari17',
  format: 'iife',
  jsx: 'automatic',
  minify: true,
  define: { 'process.env.NODE_ENV': '"production"' },
  loader: { '.svg': 'file', '.png': 'file', '.webp': 'file', '.woff2': 'file' },
  assetNames: 'assets/[name]',
};

/** The programs and the library that agents use, each with all it needs inside. */
const packageOf = (name: string, entries: string[], options: BuildOptions = {}): BuildOptions => ({
  ...node,
  sourcemap: false,
  entryPoints: entries.map(entry => join(root, 'packages', name, 'src', entry)),
  outdir: join(root, 'packages', name, 'dist'),
  ...options,
});
const packages = [
  packageOf('client', ['index.ts', 'protocol/index.ts'], { banner: {} }),
  packageOf('agent-events', ['index.ts', 'settings.ts']),
  packageOf('cursor', ['index.ts']),
  packageOf('devin', ['index.ts']),
  packageOf('openclaw', ['index.ts', 'management.ts']),
  packageOf('opencode', ['index.ts', 'server.ts', 'setup.ts']),
  packageOf('pi', ['index.ts']),
  packageOf('plugin-sdk', ['plugin.ts'], { banner: { js: `#!/usr/bin/env node\n${node.banner?.js}` } }),
  packageOf('zed', ['index.ts']),
  packageOf('mcp', ['index.ts'], { minify: true }),
  packageOf('model-server', ['peer.ts'], { external: native }),
  // Node.js starts a CommonJS file faster, and hooks run these all day.
  packageOf('cli', ['index.ts'], { format: 'cjs', banner: {}, external: ['./mcp.mjs'] }),
  // So the command can be taken to another machine as it is.
  packageOf('cli', ['mcp.mts'], { minify: true, outExtension: { '.js': '.mjs' } }),
  packageOf('claude', ['index.ts', 'cli.ts'], { format: 'cjs', banner: {} }),
];

const targets = [host, besideHost, windows, layerShellHelper, pages, renderer, ...packages].filter(
  hasEntries,
);

mkdirSync(dist, { recursive: true });
copyStatic();
await packCarriedCatalog({
  petsFolder: join(root, 'packages', 'sample-pets'),
  programFolder: desktop,
  hosts: makersCatalogHosts,
});
if (process.argv.includes('--watch')) for (const options of targets) await (await context(options)).watch();
else {
  const results = await Promise.all(targets.map(options => build({ ...options, metafile: true })));
  checkLetters();
  packCommand();
  writeManifestSchema();
  noteBundled(results);
  removeLeftovers(results);
}

/** Node.js keeps a source at two bytes a letter as soon as one is beyond Latin-1. In texts they are escaped, but in patterns they stay. */
function checkLetters(): void {
  for (const path of filesBelow(join(dist, 'host')).filter(path => path.endsWith('.js'))) {
    const [found] = /.{0,60}[^\0-\xff].{0,60}/.exec(readFileSync(path, 'utf8')) ?? [];
    if (found) throw new Error(`Make this pattern of a text, so that the host takes less memory: ${found}`);
  }
}

/** The `burrowly` command as people take it to a server, where npm installs it. */
function packCommand(): void {
  const folder = join(dist, 'command');
  mkdirSync(folder, { recursive: true });
  // They would build once more.
  const pack = ['pack', '--silent', '--ignore-scripts', '--pack-destination', folder];
  const name = execFileSync('npm', pack, { cwd: join(root, 'packages', 'cli'), encoding: 'utf8' }).trim();
  renameSync(join(folder, name), join(folder, 'burrowly-cli.tgz'));
}

/** For the editors of plugins' authors. */
function writeManifestSchema(): void {
  const path = join(root, 'packages', 'plugin-sdk', 'dist', 'manifest.schema.json');
  writeFileSync(path, JSON.stringify(describeManifest(), null, 2));
}

/** Whoever hands the bundles on hands on the licences of these packages too. */
function noteBundled(results: { metafile: Metafile }[]): void {
  const inputs = results.flatMap(({ metafile }) => Object.keys(metafile.inputs));
  const names = inputs.flatMap(path => /.*node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(path)?.[1] ?? []);
  writeFileSync(join(dist, 'bundled-packages.json'), JSON.stringify([...new Set(names)].sort()));
}

/** What the host's entries share is named after its content. Parts that nobody loads any more would be packed as well. */
function removeLeftovers(results: { metafile: Metafile }[]): void {
  for (const name of readdirSync(dist))
    if (!builtParts.includes(name)) rmSync(join(dist, name), { recursive: true });
  const made = new Set(
    results.flatMap(({ metafile }) => Object.keys(metafile.outputs).map(path => resolve(path))),
  );
  for (const path of ['host', 'pages', 'windows'].flatMap(name => filesBelow(join(dist, name))))
    if (!made.has(path)) rmSync(path);
}

function copyStatic(): void {
  for (const name of ['index.html', 'command-form.html', 'desktop', 'whats-new']) {
    const source = join(desktop, 'renderer', name);
    if (existsSync(source)) cpSync(source, join(dist, 'renderer', name), { recursive: true });
  }
}

function entriesIn(folder: string): { in: string; out: string }[] {
  return readdirSync(folder, { withFileTypes: true })
    .filter(entry => entry.isDirectory())
    .flatMap(({ name }) => [
      { in: join(folder, name, 'main.ts'), out: name },
      { in: join(folder, name, 'own-world.ts'), out: `${name}.own-world` },
      { in: join(folder, name, 'look.css'), out: name },
    ])
    .filter(entry => existsSync(entry.in));
}

function hasEntries(options: BuildOptions): boolean {
  return Array.isArray(options.entryPoints) && options.entryPoints.length > 0;
}
