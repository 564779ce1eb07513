/**
 * Each test file runs in a process of its own, and needs some two hundred of our modules. To load them one by one takes longer
 * than most tests do, so they are put together before, in a few files that the tests share.
 */
import { mkdirSync, mkdtempSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build, type Plugin } from 'esbuild';
import { root } from './setup.mjs';

/** Node.js finds packages from here, and passes over tests below a `node_modules`. */
const store = join(root, '.setup');

/** Answers a new folder, where each file has the path that it has in the project. */
export async function bundleTests(files: readonly string[]): Promise<string> {
  mkdirSync(store, { recursive: true });
  const folder = mkdtempSync(join(store, 'tests-'));
  await build({
    entryPoints: [...files],
    outbase: root,
    outdir: folder,
    bundle: true,
    splitting: true,
    platform: 'node',
    format: 'esm',
    sourcemap: true,
    sourcesContent: false,
    logLevel: 'warning',
    define: { 'import.meta': 'importMeta' },
    // Screens bring their pictures and styles along, and nobody looks at them here.
    loader: { '.css': 'empty', '.png': 'empty', '.svg': 'empty', '.webp': 'empty' },
    plugins: [othersStayOutside, modulesKeepTheirPlaces],
  });
  return folder;
}

const othersStayOutside: Plugin = {
  name: 'others stay outside',
  setup: ({ onResolve }) =>
    onResolve({ filter: /^[^./]/ }, ({ path, kind }) =>
      kind === 'entry-point' || path.startsWith('@burrowly/') ? undefined : { path, external: true },
    ),
};

/** Many look for files beside themselves. */
const modulesKeepTheirPlaces: Plugin = {
  name: 'modules keep their places',
  setup: ({ onLoad }) =>
    onLoad({ filter: /\.m?[jt]sx?$/ }, ({ path }) => {
      const source = readFileSync(path, 'utf8');
      if (!source.includes('import.meta')) return undefined;
      const importMeta = { url: pathToFileURL(path).href, filename: path, dirname: dirname(path) };
      // On the first line, so that errors name the right ones.
      const contents = `const importMeta = ${JSON.stringify(importMeta)}; ${source}`;
      return { contents, loader: path.endsWith('x') ? 'tsx' : 'ts' };
    }),
};
