import { existsSync, readdirSync } from 'node:fs';
import { join, relative } from 'node:path';
import { root } from './setup.mjs';

const rooms = ['apps', 'packages', 'plugins', 'tools'];

/** Test files below the workspace whose name passes, and whose path holds one of the words if any are given. */
export function findTests(fits: (name: string) => boolean, words: string[]): string[] {
  return rooms
    .filter(room => existsSync(join(root, room)))
    .flatMap(room => filesBelow(join(root, room)))
    .filter(
      path => fits(path) && (words.length === 0 || words.some(word => relative(root, path).includes(word))),
    )
    .sort();
}

export function filesBelow(folder: string): string[] {
  return readdirSync(folder, { withFileTypes: true }).flatMap(entry => {
    if (entry.name === 'node_modules' || entry.name === 'dist') return [];
    const path = join(folder, entry.name);
    return entry.isDirectory() ? filesBelow(path) : [path];
  });
}
