/*
 * Searches the program's sources as plain text for the name of each declared setting, so a mere
 * mention counts as use.
 */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { settings } from './preferences';

/** What people can't choose: the program notes it for itself. */
const withoutControl = ['hasReadOfHiding'];

const readSources = (folder: string, fits: RegExp) =>
  readdirSync(join(import.meta.dirname, '..', folder), { recursive: true, encoding: 'utf8' })
    .filter(path => fits.test(path) && !/\.test\.|^i18n|^app\/state\/preferences/.test(path))
    .map(path => readFileSync(join(import.meta.dirname, '..', folder, path), 'utf8'))
    .join('\n');

test('people can choose each setting, and it does something', () => {
  // Whole words only: `petScaleOptions` doesn't count as a mention of `petScale`.
  const notIn = (sources: string) =>
    Object.keys(settings).filter(name => !new RegExp(`\\b${name}\\b`).test(sources));
  // The lists must match exactly, so this also fails once a `.tsx` file mentions a name in
  // `withoutControl`.
  assert.deepEqual(notIn(readSources('renderer/src', /\.tsx$/)), withoutControl, 'No control has these');
  assert.deepEqual(notIn(readSources('src', /\.ts$/)), [], 'The program does nothing with these');
});
