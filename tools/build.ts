/** Bundles the host, the window process, the page scripts and the Control Center into `apps/desktop/dist`. */
import { cpSync, existsSync, mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { type BuildOptions, build, context } from 'esbuild';

const desktop = join(import.meta.dirname ?? new URL('.', import.meta.url).pathname, '..', 'apps', 'desktop');
const dist = join(desktop, 'dist');

const shared: BuildOptions = {
  bundle: true,
  sourcemap: 'linked',
  logLevel: 'warning',
  legalComments: 'none',
  charset: 'utf8',
};

/** Packages with native parts stay outside the bundle and are loaded from node_modules. */
const native = ['sharp'];

const host: BuildOptions = {
  ...shared,
  entryPoints: [join(desktop, 'src/bootstrap.ts'), join(desktop, 'src/main.ts')].filter(existsSync),
  outdir: join(dist, 'host'),
  platform: 'node',
  target: 'node20',
  format: 'esm',
  splitting: true,
  external: native,
  // Bundled CommonJS packages call require() for Node's own modules.
  banner: {
    js: "import { createRequire as __createRequire } from 'node:module'; const require = __createRequire(import.meta.url);",
  },
};

const windows: BuildOptions = {
  ...shared,
  entryPoints: [join(desktop, 'windows/main.ts')].filter(existsSync),
  outdir: join(dist, 'windows'),
  platform: 'neutral',
  target: 'firefox102',
  format: 'esm',
  external: ['gi://*', 'system', 'gettext', 'cairo'],
};

/** One script a kind of window: `pages/<kind>/main.ts`. */
const pages: BuildOptions = {
  ...shared,
  entryPoints: entriesIn(join(desktop, 'pages')),
  outdir: join(dist, 'pages'),
  platform: 'browser',
  target: 'safari17',
  format: 'iife',
  sourcemap: false,
};

const renderer: BuildOptions = {
  ...shared,
  entryPoints: [join(desktop, 'renderer/src/main.tsx')].filter(existsSync),
  outdir: join(dist, 'renderer'),
  platform: 'browser',
  target: 'safari17',
  format: 'iife',
  jsx: 'automatic',
  minify: true,
  define: { 'process.env.NODE_ENV': '"production"' },
  loader: { '.svg': 'dataurl', '.png': 'dataurl', '.webp': 'dataurl', '.woff2': 'dataurl' },
};

const targets = [host, windows, pages, renderer].filter(hasEntries);

mkdirSync(dist, { recursive: true });
copyStatic();
if (process.argv.includes('--watch')) for (const options of targets) await (await context(options)).watch();
else await Promise.all(targets.map(options => build(options)));

function copyStatic(): void {
  const page = join(desktop, 'renderer/index.html');
  if (existsSync(page)) cpSync(page, join(dist, 'renderer/index.html'));
}

function entriesIn(folder: string): { in: string; out: string }[] {
  return readdirSync(folder, { withFileTypes: true })
    .filter(entry => entry.isDirectory() && existsSync(join(folder, entry.name, 'main.ts')))
    .map(entry => ({ in: join(folder, entry.name, 'main.ts'), out: entry.name }));
}

function hasEntries(options: BuildOptions): boolean {
  return Array.isArray(options.entryPoints) && options.entryPoints.length > 0;
}
