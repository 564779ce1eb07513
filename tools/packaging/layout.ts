/** What the packaged program looks like, for all who make it, clear it away or check it. */
import { join } from 'node:path';
import { carriedCatalog } from '@burrowly/catalog-server/carried';
import { version } from '../../apps/desktop/package.json';
import { root } from '../setup.mjs';

export const desktop = join(root, 'apps', 'desktop');

/** Where the packager writes everything. */
export const packageOutput = join(desktop, 'release');

/**
 * The program's folder: the carried Node.js as `node`, the script that starts it, `app`, and `plugins/official`. Systems have
 * it as `/usr/lib/burrowly`.
 */
export const programFolder = join(packageOutput, 'burrowly');

/** What `app` has from the desktop program's folder. */
export const packedParts = [
  'package.json',
  'assets',
  'dist',
  carriedCatalog.document,
  carriedCatalog.pets,
] as const;

/** What a build puts into `dist`. */
export const builtParts = ['bundled-packages.json', 'command', 'host', 'pages', 'renderer', 'windows'];

/** Beside the built program: the packages that aren't bundled into it, since agents run them or they have native parts. */
export const runtimePackageFolder = join('app', 'node_modules');

/** What people install: on Debian and what descends from it, and elsewhere. */
export const debianPackage = join(packageOutput, `burrowly_${version}_amd64.deb`);
export const programArchive = join(packageOutput, `burrowly-${version}-linux-x64.tar.gz`);
