/** Puts the built program together as systems get it. */
import { execFileSync } from 'node:child_process';
import { cpSync, lstatSync, mkdirSync, readFileSync, realpathSync } from 'node:fs';
import { join, relative, resolve } from 'node:path';
import { root, run } from '../setup.mjs';
import { unpackNode } from './carried-node';
import { desktop, programFolder, runtimePackageFolder } from './layout';

export async function makeProgramFolder(): Promise<void> {
  const app = join(programFolder, 'app');
  mkdirSync(app, { recursive: true });
  await unpackNode(programFolder);
  cpSync(join(import.meta.dirname, 'burrowly.sh'), join(programFolder, 'burrowly'));
  for (const name of ['package.json', 'assets', 'dist']) copy(join(desktop, name), join(app, name));
  for (const path of runtimePackages()) copyRuntimePackage(path);
  copy(join(root, 'plugins', 'official'), join(programFolder, 'plugins', 'official'));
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
  return paths.filter(path => ![resolve(root), desktop].includes(realpathSync(path)));
}

function copyRuntimePackage(path: string): void {
  const target = join(programFolder, runtimePackageFolder, relative(join(root, 'node_modules'), path));
  const isOurs = lstatSync(path).isSymbolicLink();
  for (const file of isOurs ? publishedFiles(path) : ['']) copy(join(path, file), join(target, file));
}

/** Others' packages consist of them alone. */
function publishedFiles(path: string): string[] {
  const { files } = JSON.parse(readFileSync(join(path, 'package.json'), 'utf8')) as { files: string[] };
  return ['package.json', ...files];
}
