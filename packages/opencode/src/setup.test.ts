import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { type MadeParts, readSettings } from '@burrowly/agent-events/settings';
import {
  type ConfigWrite,
  doctorOpenCodeGlobalSetup,
  prepareOpenCodeGlobalRemove,
  prepareOpenCodeGlobalSetup,
} from './setup';

const packageFolder = pathToFileURL(join(import.meta.dirname, '..')).href;

function setUp(t: TestContext, files: Record<string, string> = {}, plugin = packageFolder) {
  const configDir = mkdtempSync(join(tmpdir(), 'burrowly-opencode-'));
  t.after(() => rmSync(configDir, { recursive: true }));
  const apply = (writes: readonly ConfigWrite[]) => {
    for (const { targetPath, content } of writes)
      if (content === undefined) rmSync(targetPath, { force: true });
      else writeFileSync(targetPath, content);
  };
  apply(Object.entries(files).map(([name, content]) => ({ targetPath: join(configDir, name), content })));
  const made: MadeParts = new Set();
  const sources = { plugin, cli: ['node', '/x/cli/dist/index.js'] };
  return {
    configDir,
    apply,
    doctor: () => doctorOpenCodeGlobalSetup(configDir, sources),
    status: () => doctorOpenCodeGlobalSetup(configDir, sources).status,
    prepare: () => prepareOpenCodeGlobalSetup({ ...sources, configDir, petId: 'fixer', made }),
    prepareRemoval: () => prepareOpenCodeGlobalRemove(configDir, made),
    read: (name: string) => readFileSync(join(configDir, name), 'utf8'),
  };
}

for (const plugin of ['@burrowly/opencode@4.5.6', packageFolder])
  test(`OpenCode gets a server, a plugin and instructions, and gives them back: ${plugin}`, t => {
    const own =
      '{\n  // user comment\n  "theme": "dark",\n  "plugin": ["other", "file:///others/opencode"]\n}\n';
    const { configDir, apply, doctor, status, prepare, prepareRemoval, read } = setUp(
      t,
      { 'opencode.jsonc': own, 'burrowly.md': 'Be kind.\n' },
      plugin,
    );
    assert.equal(status(), 'not_installed');
    const { configWrite, instructionWrite, cleanupConfigWrites } = prepare();
    const config = readSettings(configWrite.content);
    const command = ['node', '/x/cli/dist/index.js', 'mcp', '--pet', 'fixer'];
    assert.deepEqual(config.mcp, { burrowly: { type: 'local', command, enabled: true } });
    assert.deepEqual(config.plugin, ['other', 'file:///others/opencode', [plugin, { pet: 'fixer' }]]);
    assert.deepEqual(config.instructions, [join(configDir, 'burrowly.md')]);
    apply([configWrite, instructionWrite, ...cleanupConfigWrites]);
    assert.deepEqual([status(), doctor().petId], ['installed', 'fixer']);
    assert.match(read('burrowly.md'), /^Be kind\.\n\n<!-- BURROWLY:START -->.*burrowly_say/s);
    assert.equal(prepare().configWrite.content, configWrite.content);

    const removal = prepareRemoval();
    apply([...removal.configWrites, removal.instructionWrite]);
    assert.deepEqual(
      [removal.configWrites.length, status(), read('opencode.jsonc'), read('burrowly.md')],
      [1, 'not_installed', own, 'Be kind.\n'],
    );
    assert.deepEqual(prepareRemoval().configWrites, []);
  });

test('settings that were made for the pet go with it', t => {
  const { apply, configDir, prepare, prepareRemoval, status } = setUp(t);
  for (const how of ['install', 'update']) {
    const { configWrite, instructionWrite, cleanupConfigWrites } = prepare();
    apply([configWrite, instructionWrite, ...cleanupConfigWrites]);
    assert.equal(status(), 'installed', how);
  }
  const removal = prepareRemoval();
  apply([...removal.configWrites, removal.instructionWrite]);
  assert.deepEqual(readdirSync(configDir), []);
});

test('what an older file says of us goes, and a damaged one is named', t => {
  const { apply, configDir, prepare, status, doctor } = setUp(t, {
    'opencode.json': '{"mcp": {"burrowly": {"command": ["mine"]}, "other": {}}}',
  });
  assert.equal(status(), 'custom');
  assert.deepEqual(
    prepare().cleanupConfigWrites.map(({ content }) => content),
    ['{"mcp": { "other": {}}}'],
  );
  // OpenCode heeds the newer file.
  const { configWrite, instructionWrite } = prepare();
  apply([configWrite, instructionWrite]);
  assert.equal(status(), 'installed');
  apply([{ targetPath: join(configDir, 'config.json'), content: '{' }]);
  assert.match(doctor().message, /^config\.json: /);
  assert.throws(prepare, SyntaxError);
});
