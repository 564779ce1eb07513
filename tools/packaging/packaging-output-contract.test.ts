/*
 * Tries the checks for forbidden paths and for links that lead out on small temporary folders.
 * Each path in the table becomes an empty file in a new output folder, and the check must then
 * either pass or complain with the given message. The link test uses one folder twice, first with
 * a harmless link and then with a bad one added.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { type TestContext, test } from 'node:test';
import {
  assertNoEscapingPackageOutputSymlinks,
  assertNoForbiddenPackageOutput,
} from './packaging-output-contract';

function newOutput(t: TestContext): string {
  const output = mkdtempSync(join(tmpdir(), 'burrowly-output-'));
  t.after(() => rmSync(output, { recursive: true }));
  return output;
}

const forbidden = 'package output contains forbidden path segment';
for (const [path, message] of [
  ['app/node_modules/x/.envrc', forbidden],
  ['.claude/settings.json', forbidden],
  ['app/web/index.js', forbidden],
  ['app/v1.js', undefined],
  ['app/node_modules/x/web/v1/index.js', undefined],
  ['docs/x/phases/1.md', 'package output must not include phase docs'],
  ['phases/docs/1.md', 'package output must not include phase docs'],
  ['docs/1.md', undefined],
] as const)
  test(`${path} ${message ? 'may not be' : 'may be'} packed`, t => {
    const output = newOutput(t);
    mkdirSync(dirname(join(output, path)), { recursive: true });
    writeFileSync(join(output, path), '');
    const check = () => assertNoForbiddenPackageOutput(output);
    if (!message) return check();
    assert.throws(check, (error: Error) => {
      // The walk meets a folder before its contents, so for `app/web/index.js` the error names
      // `app/web`. A start of the path is therefore enough, and an error that names no path fails
      // by way of `nothing`.
      const [text, named = 'nothing'] = error.message.split(': ');
      return text === message && path.startsWith(named);
    });
  });

test('links stay inside what is packed', t => {
  const output = newOutput(t);
  const check = () => assertNoEscapingPackageOutputSymlinks(output, 'linux');
  mkdirSync(join(output, 'data'));
  symlinkSync('data', join(output, 'inside'));
  check();
  // The name alone excuses nothing: this platform is linux, where `Applications` is a link like
  // any other.
  symlinkSync('/usr', join(output, 'Applications'));
  assert.throws(check, {
    message: 'package output symlink escapes package directory: Applications -> /usr',
  });
});
