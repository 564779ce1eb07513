/** Puts the built program together as systems get it. */
import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join, relative } from 'node:path';
import { root, run } from '../setup.mjs';
import { unpackNode } from './carried-node';
import { copyrightText } from './copyright';
import { desktop, packedParts, programFolder, runtimePackageFolder } from './layout';
import { isMadeFor, type PackageManifest } from './packaging-contract';

const nodeModules = join(root, 'node_modules');
const waylandHelper = join(desktop, 'native/burrowly-wayland-helper/target/release/burrowly-wayland-helper');

export async function makeProgramFolder(): Promise<void> {
  const app = join(programFolder, 'app');
  mkdirSync(app, { recursive: true });
  const nodeLicence = await unpackNode(programFolder);
  cpSync(join(import.meta.dirname, 'burrowly.sh'), join(programFolder, 'burrowly'));
  cpSync(waylandHelper, join(programFolder, basename(waylandHelper)));
  for (const name of packedParts) copy(join(desktop, name), join(app, name));
  const packages = runtimePackages();
  for (const name of packages) copyRuntimePackage(name);
  // A fifth of what calls run on is for debuggers, as with Node.js.
  run(['strip', join(app, 'node_modules/@roamhq/wrtc-linux-x64/wrtc.node')]);
  copy(join(root, 'plugins', 'official'), join(programFolder, 'plugins', 'official'));
  const others = packages.filter(name => !name.startsWith('@burrowly/'));
  writeFileSync(join(programFolder, 'copyright'), copyrightText(nodeLicence, others));
  // Whatever the packager's own files are like, everybody may read and nobody else write these.
  run(['chmod', '-R', 'u=rwX,go=rX', programFolder]);
}

/** Without what only developers or other systems need. */
function copy(from: string, to: string): void {
  const isLeftOut = (path: string) => /\.([cm]?ts|map|cc|h|icns|ico)$|tsconfig\.json$/.test(path);
  cpSync(from, to, { recursive: true, filter: path => !isLeftOut(path) });
}

/** The desktop manifest's `dependencies`, and all that they need in turn on this system. */
function runtimePackages(): string[] {
  const listing = ['ls', '--omit=dev', '--all', '--parseable', '--workspace=@burrowly/desktop'];
  const paths = execFileSync('npm', listing, { cwd: root, encoding: 'utf8' }).trim().split('\n');
  return paths
    .map(path => relative(nodeModules, path))
    .filter(name => !/^\.\.|^@burrowly\/desktop$/.test(name))
    .filter(name => isMadeFor(process, readManifest(join(nodeModules, name))));
}

function copyRuntimePackage(name: string): void {
  const [source, target] = [join(nodeModules, name), join(programFolder, runtimePackageFolder, name)];
  // Of our own, what is published.
  const files = name.startsWith('@burrowly/') ? publishedFiles(source) : [''];
  for (const file of files) copy(join(source, file), join(target, file));
}

const publishedFiles = (folder: string): string[] => [
  'package.json',
  ...(readManifest(folder).files as string[]),
];

const readManifest = (folder: string): PackageManifest =>
  JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
