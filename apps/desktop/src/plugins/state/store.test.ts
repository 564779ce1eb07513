/*
 * Drives the plugin state store against real files, each case in a folder of its own below one
 * temporary home. `open` writes a document there and hands back a store on it that isn't
 * initialized yet, so a case can still prepare the folder or see what fails before. Reading the
 * file itself shows what was really written, apart from what the store answers. A second store on
 * the same path, usually named `there`, plays another computer with the same home: neither is told
 * of the other's writes and finds them only when it reads the document again.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { after, mock, test } from 'node:test';
import { newFolder, readFiles, writeFiles } from '../../installs/testing';
import { createTestLog } from '../../log/testing';
import { createPluginStateStore, type PluginStateRecord } from './index';

const home = newFolder('plugin-state');
after(() => rmSync(home, { recursive: true }));
// `initialize` also writes to the console when it finds a document it can't use, which several
// cases bring about on purpose.
mock.method(console, 'error', () => {});
/**
 * Counted up by each `open`, so no case sees another's document or copies, and files in a folder
 * can simply be counted.
 */
let folders = 0;

/**
 * Its permissions stand in the order in which they are read back, so a stored record can be
 * compared with it as a whole.
 */
const water: PluginStateRecord = {
  id: 'drink.water',
  version: '1.0.0',
  manifestPath: '/p/burrowly.plugin.json',
  installPath: '/p',
  source: 'local',
  enabled: true,
  approvedPermissions: ['pet:speak', 'timer'],
  config: { a: 1 },
};
const team = { organizationId: 'o', itemId: 'i', artifactVersionId: 'v', releaseId: 'r' };

/**
 * A string is written as it is, which allows broken JSON; anything else is written as JSON. With
 * no argument there is no document, and `text` is undefined.
 */
function open(stored?: unknown) {
  const folder = join(home, String(folders++));
  const name = 'burrowly-plugin-state.json';
  const text = typeof stored === 'string' ? stored : JSON.stringify(stored);
  writeFiles(folder, stored === undefined ? {} : { [name]: text });
  const store = createPluginStateStore({ path: join(folder, name), log: createTestLog().log });
  return { folder, store, text, read: () => readFileSync(join(folder, name), 'utf8') };
}

test('a new user’s state is written down at once', () => {
  const { store, read } = open();
  assert.throws(() => store.listRecords(), /has not been initialized/);
  store.initialize();
  // `initialize` ends with a commit even when there are no plugins, so the file exists before the
  // first change.
  assert.equal(read(), '{\n  "version": 1,\n  "plugins": {}\n}\n');
});

// The last column lists the ids that survive. The newer version keeps its plugin because the
// store's `read` never looks at the number. In the last row the record under `a` calls itself `b`;
// an id that differs from its key makes the record unusable, so one of two is left and the loss is
// noted.
for (const [what, stored, kept] of [
  ['cut off', '{"version": 1, "plug', []],
  ['a list', [], []],
  ['without plugins', { version: 1 }, []],
  ['of a newer version', { version: 2, plugins: { 'drink.water': water } }, ['drink.water']],
  [
    'with a plugin of no use',
    { plugins: { a: { ...water, id: 'b' }, 'drink.water': water } },
    ['drink.water'],
  ],
] as const)
  test(`a state ${what} is kept aside, beside those of earlier times`, () => {
    const { folder, store, text } = open(stored);
    // Takes the name of the copy beforehand. The new copy must end up under that name, with the
    // earlier content still somewhere in the folder.
    writeFiles(folder, { 'burrowly-plugin-state.json.corrupt': 'earlier' });
    store.initialize();
    assert.deepEqual(
      store.listRecords().map(({ id }) => id),
      kept,
    );
    assert.equal(store.hasLostPlugins(), what !== 'of a newer version');
    assert.equal(readFiles(folder)['burrowly-plugin-state.json.corrupt'], text);
    assert.ok(Object.values(readFiles(folder)).includes('earlier'));
  });

test('a state that can’t be read now is left alone, and has all its plugins once it can', () => {
  // `enabled: false` differs from `water`, so the last check would notice if the failed
  // `upsertRecord` had got through after all.
  const { folder, store, text } = open({
    version: 1,
    plugins: { 'drink.water': { ...water, enabled: false } },
  });
  const path = join(folder, 'burrowly-plugin-state.json');
  renameSync(path, `${path}.away`);
  // A folder in place of the file makes reading fail while the path still exists, so it is neither
  // a new user nor a damaged document.
  mkdirSync(path);
  assert.equal(store.initialize(), false);
  assert.deepEqual(store.listRecords(), []);
  assert.throws(() => store.upsertRecord(water));
  assert.equal(store.hasLostPlugins(), false);
  rmSync(path, { recursive: true });
  renameSync(`${path}.away`, path);
  assert.equal(readFileSync(path, 'utf8'), text);
  assert.equal(store.initialize(), true);
  assert.equal(store.getRecord('drink.water')?.enabled, false);
});

// Each row is laid over `water`, followed by what is left over `water`, or undefined where the
// whole record goes. An optional member that can't be used just disappears, such as a token of 42
// characters where 43 are needed. Permissions named twice can't be used at all, and as they are a
// needed member, the record goes with them.
test('what is usable of a plugin stays, and what isn’t goes', () => {
  for (const [stored, left] of [
    [{ approvedPermissions: ['timer', 'pet:speak'] }, {}],
    [{ id: 'constructor' }, { id: 'constructor' }],
    [{ teamPolicy: 'optional', bundled: false, brokenReason: ' ', update: {} }, {}],
    [{ approvedNetworkHosts: ['x', 'x', ' ', 'y'] }, { approvedNetworkHosts: ['x', 'y'] }],
    [{ approvedNetworkHosts: [] }, {}],
    [{ source: 'marketplace' }, undefined],
    [{ approvedPermissions: ['timer', 'timer'] }, undefined],
    [{ source: 'team', teamPolicy: 'required' }, undefined],
    [
      {
        source: 'team',
        teamPolicy: 'required',
        teamOwnership: { ...team, more: 1 },
        teamPendingApproval: { permissions: [], networkHosts: [] },
        teamApprovalToken: 'x'.repeat(42),
      },
      { source: 'team', teamOwnership: team, teamPolicy: 'required' },
    ],
  ] as const) {
    const record = { ...water, ...stored };
    const { folder, store } = open({ version: 1, plugins: { [record.id]: record } });
    store.initialize();
    assert.deepEqual(store.listRecords(), left ? [{ ...water, ...left }] : []);
    // One file is the document itself; the second is the copy made when a record was dropped.
    assert.equal(readdirSync(folder).length, left ? 1 : 2);
  }
});

test('changes are on the disk, and nobody makes them behind its back', () => {
  const { store, read } = open();
  store.initialize();
  store.upsertRecord(water);
  const mine = store.getRecord('drink.water');
  // This changes only a copy, so `a` is still 1 in the document below.
  if (mine) mine.config.a = 2;
  store.setBrokenReason('drink.water', 'It rains');
  const stored = JSON.parse(read()).plugins['drink.water'];
  assert.deepEqual(stored, { ...water, brokenReason: 'It rains', isUntried: true });
  assert.deepEqual(store.clearBrokenReason('drink.water'), { ...water, isUntried: true });
  assert.deepEqual(store.setHasRunWell('drink.water'), water);
  // A plain object would find an inherited member under this id.
  assert.throws(() => store.setEnabled('constructor', true), /Plugin is not installed: constructor/);
});

test('what two computers with the same home change of a plugin stays, and each learns what the other did', () => {
  const { folder, store, read } = open({ version: 1, plugins: { 'drink.water': water } });
  const path = join(folder, 'burrowly-plugin-state.json');
  const there = createPluginStateStore({ path, log: createTestLog().log });
  for (const one of [store, there]) one.initialize();
  there.replaceConfig('drink.water', { a: 15 });
  store.setEnabled('drink.water', false);
  const both = { ...water, config: { a: 15 }, enabled: false };
  assert.deepEqual(JSON.parse(read()).plugins['drink.water'], both);
  assert.deepEqual(there.getRecord('drink.water'), both);
  // The second call is empty because the first clears the list.
  for (const one of [store, there])
    assert.deepEqual([one.takeChangedOutside(), one.takeChangedOutside()], [['drink.water'], []]);
  // Each start of a plugin may write these, and would start it anew on the other one.
  store.setBrokenReason('drink.water', 'It rains');
  assert.deepEqual(there.takeChangedOutside(), []);
  assert.equal(there.getRecord('drink.water')?.brokenReason, undefined);
  there.setEnabled('drink.water', true);
  assert.equal(store.getRecord('drink.water')?.brokenReason, 'It rains');
});

// Nothing is stored at first, so `shown` stands in for the old values. The second save carries
// `minutes: 25`, but 25 is also what was shown, so it counts as untouched and the 5 saved before
// it stays; only `sound` changes.
test('settings that two computers with the same home save at the same moment are both kept', () => {
  const { folder, store } = open({ version: 1, plugins: { 'drink.water': { ...water, config: {} } } });
  const path = join(folder, 'burrowly-plugin-state.json');
  const there = createPluginStateStore({ path, log: createTestLog().log });
  for (const one of [store, there]) one.initialize();
  const shown = { minutes: 25, sound: true };
  store.replaceConfig('drink.water', { ...shown, minutes: 5 }, shown);
  there.replaceConfig('drink.water', { ...shown, sound: false }, shown);
  assert.deepEqual(store.getRecord('drink.water')?.config, { minutes: 5, sound: false });
});

test('an update by another computer runs here, too, once its files can be seen whole', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { folder, store } = open({ version: 1, plugins: { 'drink.water': water } });
  const path = join(folder, 'burrowly-plugin-state.json');
  const there = createPluginStateStore({ path, log: createTestLog().log });
  for (const one of [store, there]) one.initialize();
  there.upsertRecord({ ...water, version: '1.1.0' });
  // Tells of nothing yet, but this call reads the new version and so starts the wait. Without it
  // the tick below would pass before there was a timer.
  assert.deepEqual(store.takeChangedOutside(), []);
  t.mock.timers.tick(30_000);
  assert.deepEqual([store.takeChangedOutside(), there.takeChangedOutside()], [['drink.water'], []]);
});

test('a plugin that another computer with the same home has removed doesn’t come back as broken', () => {
  const { folder, store, read } = open({ version: 1, plugins: { 'drink.water': water } });
  const there = createPluginStateStore({
    path: join(folder, 'burrowly-plugin-state.json'),
    log: createTestLog().log,
  });
  for (const one of [store, there]) one.initialize();
  there.removeRecord('drink.water');
  store.setBrokenReason('drink.water', 'Its folder is gone');
  assert.deepEqual([JSON.parse(read()).plugins, store.listRecords()], [{}, []]);
  // The store has learned of the removal by now, so the same id counts as a new install and is
  // written.
  store.upsertRecord(water);
  assert.deepEqual(JSON.parse(read()).plugins, { 'drink.water': water });
});

test('of a plugin that another computer with the same home has removed, no copy stays, unless its files do', () => {
  for (const isRemoved of [true, false]) {
    const { folder, store } = open({ version: 1, plugins: {} });
    const there = createPluginStateStore({
      path: join(folder, 'burrowly-plugin-state.json'),
      log: createTestLog().log,
    });
    for (const one of [store, there]) one.initialize();
    // A real manifest, since whether a removed plugin is worth a copy depends on whether its
    // manifest can still be opened.
    const manifestPath = join(folder, 'burrowly.plugin.json');
    writeFiles(folder, { 'burrowly.plugin.json': '{}' });
    store.upsertRecord({ ...water, manifestPath, installPath: folder });
    there.listRecords();
    if (isRemoved) rmSync(manifestPath);
    there.removeRecord('drink.water');
    assert.deepEqual(store.listRecords(), []);
    const copies = readdirSync(folder).filter(name => name.endsWith('.corrupt'));
    assert.equal(copies.length, isRemoved ? 0 : 1);
  }
});
