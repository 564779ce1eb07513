/** `npm version 4.2.0` runs this once the root has its new version: all packages, and what they ask of each other, get it too. */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './setup.mjs';

const { version } = read('package.json');
const lock = read('package-lock.json');
for (const [folder, entry] of Object.entries(lock.packages)) {
  if (folder.includes('node_modules')) continue;
  raise(entry);
  const path = join(folder, 'package.json');
  const manifest = read(path);
  raise(manifest);
  write(path, manifest);
}
write('package-lock.json', { ...lock, version });

function raise(manifest) {
  manifest.version = version;
  for (const packages of [manifest.dependencies, manifest.devDependencies])
    for (const name in packages) if (name.startsWith('@burrowly/')) packages[name] = `^${version}`;
}

function read(path) {
  return JSON.parse(readFileSync(join(root, path), 'utf8'));
}

function write(path, content) {
  writeFileSync(join(root, path), `${JSON.stringify(content, null, 2)}\n`);
}
