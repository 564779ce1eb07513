import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './setup.mjs';

/** For a file that is so busy that it hears nothing, its own watch included. */
const longestFileMs = 10 * 60_000;

/** The command that runs test files. */
export const testRunner = (files: readonly string[], ...options: string[]): string[] => [
  process.execPath,
  ...['--import', 'tsx', '--import', pathToFileURL(join(root, 'tools/test-watch.ts')).href],
  ...['--test', `--test-timeout=${longestFileMs}`, ...options],
  ...files,
];
