/** Puts the built program together as systems get it. */
import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join, relative } from 'node:path';
import { root, run } from '../setup.mjs';
import { unpackNode } from './carried-node';
import { copyrightText } from './copyright';
import { desktop, programFolder, runtimePackageFolder } from './layout';

const nodeModules = join(root, 'node_modules');
const waylandHelper = join(desktop, 'native/burrowly-wayland-helper/target/release/burrowly-wayland-helper');

export async function makeProgramFolder(): Promise<void> {
  const app = join(programFolder, 'app');
  mkdirSync(app, { recursive: true });
  const nodeLicence = await unpackNode(programFolder);
  cpSync(join(import.meta.dirname, 'burrowly.sh'), join(programFolder, 'burrowly'));
  cpSync(waylandHelper, join(programFolder, basename(waylandHelper)));
  for (const name of ['package.json', 'assets', 'dist']) copy(join(desktop, name), join(app, name));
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

/** Without what only developers need. */
function copy(from: string, to: string): void {
  cpSync(from, to, { recursive: true, filter: path => !/\.(ts|map)$|tsconfig\.json$/.test(path) });
}

/** The desktop manifest's `dependencies`, and all that they need in turn. */
function runtimePackages(): string[] {
  const listing = ['ls', '--omit=dev', '--all', '--parseable', '--workspace=@burrowly/desktop'];
  const paths = execFileSync('npm', listing, { cwd: root, encoding: 'utf8' }).trim().split('\n');
  return paths
    .map(path => relative(nodeModules, path))
    .filter(name => !/^\.\.|^@burrowly\/desktop$/.test(name));
}

function copyRuntimePackage(name: string): void {
  const [source, target] = [join(nodeModules, name), join(programFolder, runtimePackageFolder, name)];
  // Of our own, what is published.
  const files = name.startsWith('@burrowly/') ? publishedFiles(source) : [''];
  for (const file of files) copy(join(source, file), join(target, file));
}

function publishedFiles(folder: string): string[] {
  const { files } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as { files: string[] };
  return ['package.json', ...files];
}
