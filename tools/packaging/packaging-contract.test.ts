/*
 * Builds small programs in temporary folders and shows that each contract check accepts a whole
 * one and names the fault of a broken one. The messages are compared as well, so that a check
 * can't pass by failing for another reason. Most content is made up, just enough for the check in
 * question; only the official plugins are copied from the repository. Several tests change one
 * program step by step, so the order of their lines matters.
 */
import assert from 'node:assert/strict';
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { root } from '../setup.mjs';
import { runtimePackageFolder } from './layout';
import {
  assertBundledOfficialPlugins,
  assertLicencesTold,
  assertNothingElse,
  assertOpenCodePluginExport,
  assertTargetImageNative,
  assertUnpackedIntegrationRuntimes,
} from './packaging-contract';

/**
 * Gives each test an empty folder of its own, which goes when the test ends, even if it fails.
 * `write` takes paths inside it and makes the folders on the way. Text is written as it is, so
 * that damaged JSON is possible too; everything else becomes JSON.
 */
function newProgram(t: TestContext) {
  const program = mkdtempSync(join(tmpdir(), 'burrowly-program-'));
  t.after(() => rmSync(program, { recursive: true }));
  const write = (path: string, content: string | object) => {
    mkdirSync(dirname(join(program, path)), { recursive: true });
    writeFileSync(join(program, path), typeof content === 'string' ? content : JSON.stringify(content));
  };
  return { program, write };
}

const officialPlugins = join(root, 'plugins', 'official');
// Each row is one fault in the packed `reminders` plugin: its name, the file, the new content and
// the message. Undefined deletes the file, while an empty string leaves it there without content.
// The message for damaged JSON has an open end, since the parser's own words follow.
for (const [fault, path, content, message] of [
  [
    'a locale is left out',
    'locales/fr.json',
    undefined,
    /^packaged bundled plugin locale is missing: reminders\/fr\.json$/,
  ],
  [
    'another locale is damaged',
    'locales/xx.json',
    '{',
    /^packaged bundled plugin locale is invalid: reminders\/xx\.json: /,
  ],
  [
    'its icon is empty',
    'assets/icon.svg',
    '',
    /^packaged bundled plugin asset is missing: reminders\/assets\/icon\.svg$/,
  ],
  ['its script is left out', 'main.js', undefined, /^packaged bundled plugin entry is missing: reminders$/],
  [
    'another plugin lies there',
    'burrowly.plugin.json',
    '{"id": "x"}',
    /^packaged bundled plugin manifest has the wrong id: reminders$/,
  ],
] as const)
  test(`an official plugin isn’t whole: ${fault}`, t => {
    const { program, write } = newProgram(t);
    const packaged = join(program, 'plugins/official');
    cpSync(officialPlugins, packaged, { recursive: true });
    // The untouched copy has to pass first. So what fails afterwards comes from the one change.
    assertBundledOfficialPlugins(program, officialPlugins);
    if (content === undefined) rmSync(join(packaged, 'reminders', path));
    else write(join('plugins/official/reminders', path), content);
    assert.throws(() => assertBundledOfficialPlugins(program, officialPlugins), { message });
  });

test('a package that agents run has all that it names, and all that its source publishes', t => {
  const { program, write } = newProgram(t);
  const folder = join(runtimePackageFolder, '@burrowly/den');
  const check = () => assertUnpackedIntegrationRuntimes(program, ['@burrowly/den'], join(program, 'sources'));
  const fails = (message: string) => assert.throws(check, { message });
  // The file under `types` is never written, and the check below passes all the same: only what
  // runs has to be there.
  const manifest = { exports: { '.': { types: './types.d.ts', default: './dist/index.js' } } };

  fails('packaged @burrowly/den runtime directory is missing');
  // Package and source begin alike. Their only export stands under `types`, so it is no entry to
  // run, although it names a `.js` file.
  for (const place of [folder, 'sources/den']) {
    write(join(place, 'package.json'), { files: ['dist'], exports: { types: './dist/index.js' } });
    write(join(place, 'dist/index.d.ts'), 'types');
  }
  fails('packaged @burrowly/den does not declare a runtime entry');
  write(join(folder, 'package.json'), manifest);
  fails('packaged @burrowly/den runtime is missing: ./dist/index.js');
  write(join(folder, 'dist/index.js'), 'code');
  check();
  // No entry names this chunk. It is asked for because it lies in the source's `dist`, which the
  // source's manifest publishes.
  write('sources/den/dist/deep/chunk.mjs', 'code');
  fails('packaged @burrowly/den runtime is missing: dist/deep/chunk.mjs');
  // The chunk is still missing here, yet the message is about the entry: paths that lead out of
  // the package are refused before that.
  write(join(folder, 'package.json'), { ...manifest, bin: { den: '../dig.js' } });
  fails('@burrowly/den runtime entry escapes its package: ../dig.js');
});

test('whatever doesn’t belong there is named', t => {
  const { program, write } = newProgram(t);
  const target = { platform: 'linux', arch: 'x64' };
  const packages = runtimePackageFolder;
  for (const folder of ['app/dist', 'plugins/official'])
    mkdirSync(join(program, folder), { recursive: true });
  // A package that names this very system, processor and C library is fine.
  write(join(packages, 'den/package.json'), { os: ['linux'], cpu: ['x64'], libc: ['glibc'] });
  assertNothingElse(program, target);
  // The first two rows are folders that don't belong into the program, the others packages for
  // another system. `den-musl` fits by its processor and fails by its C library alone. The message
  // names the folder or the package, not the file in it.
  for (const [path, manifest, what] of [
    ['app/dist/tests/den.js', {}, /there: app\/dist\/tests$/],
    ['app/src/main.ts', {}, /there: app\/src$/],
    [
      join(packages, '@img/den-musl/package.json'),
      { cpu: ['x64'], libc: ['musl'] },
      /system: @img\/den-musl$/,
    ],
    [join(packages, 'den-mac/package.json'), { os: ['darwin'] }, /system: den-mac$/],
  ] as const) {
    write(path, manifest);
    assert.throws(() => assertNothingElse(program, target), { message: what });
    // Takes the whole folder away again, or the next row would still meet this fault.
    rmSync(dirname(join(program, path)), { recursive: true });
  }
});

test('whose licence isn’t told is named', t => {
  const { program, write } = newProgram(t);
  const title = (name: string) => `\n${name}\n${'-'.repeat(name.length)}\n`;
  write('app/dist/bundled-packages.json', ['moss']);
  for (const name of ['@burrowly/den', 'fern']) write(join(runtimePackageFolder, name, 'package.json'), {});
  write('copyright', ['Node.js', 'WebRTC', 'moss'].map(title).join(''));
  assert.throws(() => assertLicencesTold(program), { message: 'package output tells no licence of fern' });
  write('copyright', ['Node.js', 'WebRTC', 'moss', 'fern'].map(title).join(''));
  assertLicencesTold(program);
});

test('the part for its machine is there', t => {
  const { program, write } = newProgram(t);
  write(join(runtimePackageFolder, '@img/sharp-linux-x64/lib/sharp-linux-x64-0.35.6.node'), 'code');
  assertTargetImageNative(program, { platform: 'linux', arch: 'x64' });
  // The same program fails for `arm64`, as it carries only the part for `x64`.
  assert.throws(() => assertTargetImageNative(program, { platform: 'linux', arch: 'arm64' }), {
    message: 'packaged target native image runtime is missing: linux/arm64 (sharp-linux-arm64)',
  });
});

// Without a message the plugin has to be accepted. It needs a default export with the right id and
// a `setup`; a `server` beside these is refused, even if all else is right.
for (const [code, message] of [
  ['export default { id: "burrowly-opencode", setup() {} }', undefined],
  ['export const id = "burrowly-opencode"', 'OpenCode package root has no default export'],
  ['export default { id: "other" }', 'unexpected OpenCode plugin id: other'],
  ['export default { id: "burrowly-opencode" }', 'OpenCode package root default export has no V2 setup'],
  [
    'export default { id: "burrowly-opencode", setup() {}, server() {} }',
    'OpenCode package root still exports V1 server',
  ],
] as const)
  test(`OpenCode’s plugin ${message ? 'is refused' : 'is fine'}: ${code}`, t => {
    const { program, write } = newProgram(t);
    const folder = join(runtimePackageFolder, '@burrowly/opencode');
    // The Node.js that runs this test stands in for the carried one, so the plugin is really
    // loaded.
    symlinkSync(process.execPath, join(program, 'node'));
    // `type` makes Node.js read the file as a module, and `exports` lets the package be found by
    // its name.
    write(join(folder, 'package.json'), {
      name: '@burrowly/opencode',
      type: 'module',
      exports: './index.js',
    });
    write(join(folder, 'index.js'), code);
    const check = () => assertOpenCodePluginExport(program);
    if (message)
      assert.throws(check, { message: `OpenCode plugin public export smoke failed: ${message}\n` });
    else check();
  });
