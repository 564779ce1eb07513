/*
 * Plays the life of catalog plugins against a catalog server started for the tests: installing,
 * updating, switching off by the catalog, failing disk steps and removal. `publish` writes plugin
 * folders and serves them, and `start` then makes a program that points at that address, so
 * publishing comes first. Publishing again keeps the port, which lets a running program meet a
 * changed catalog. Message boxes are answered in advance, before the call that opens them. Folder
 * counter and server are shared, so the tests have to run one after another.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { after, afterEach, type TestContext, test } from 'node:test';
import { type CatalogServer, startCatalogServer } from '@burrowly/catalog-server';
import { newFolder, writeFiles } from '../../installs/testing';
import { createTestPlugins, drinkByScript, drinkWater, writePlugin } from '../testing';

const home = newFolder('catalog-plugins');
after(() => rmSync(home, { recursive: true }));
/**
 * Gives each catalog a folder of its own, so no plugin of an earlier one is served again.
 */
let folders = 0;
let server: CatalogServer | undefined;
afterEach(() => server?.close());

/** What the catalog says of a plugin beside what its manifest does, or against it. */
type Notes = Record<string, string | boolean>;

/**
 * Triggers are loosened to unknown, so a test can publish some that don't fit the sample's type.
 * Notes are kept out of the manifest and go into a file beside it.
 */
type Published = Omit<Partial<typeof drinkWater>, 'triggers'> & {
  notes?: Notes;
  triggers?: unknown;
  network?: { hosts: string[] };
};

/** The catalog from now on. */
async function publish(plugins: Published[]): Promise<string> {
  // Read before the old server closes and asked for again below. On another port the program under
  // test would still call the old address. The first time there is no server, and none is asked
  // for.
  const port = server && Number(new URL(server.origin).port);
  await server?.close();
  const folder = join(home, String(folders++));
  for (const { notes, ...changes } of plugins) {
    const manifest = { ...drinkWater, ...changes };
    // Changes go over the sample manifest, so an empty entry publishes it as it is. A script
    // plugin also gets its main.js, here without content.
    writePlugin(join(folder, manifest.id), manifest, {
      ...(manifest.runtime === 'javascript' && { 'main.js': '' }),
      ...(notes && { 'catalog.json': JSON.stringify(notes) }),
    });
  }
  server = await startCatalogServer({ petsFolder: folder, pluginsFolder: folder, ...(port && { port }) });
  return server.origin;
}

/**
 * The result carries everything of the test program plus two looks at the disk. Both read afresh
 * on each call, so they show what was really written and not what the service has in memory.
 */
async function start(t: TestContext, catalog: string) {
  const program = createTestPlugins(t, undefined, catalog);
  await program.plugins.startPluginService();
  const { userDataPath } = program;
  return {
    ...program,
    installed: () => readdirSync(join(userDataPath, 'plugins')),
    stored: () =>
      JSON.parse(readFileSync(join(userDataPath, 'burrowly-plugin-state.json'), 'utf8')).plugins[
        'drink.water'
      ],
  };
}

test('a plugin is installed from the catalog, updated, and leaves nothing when it goes', async t => {
  const program = await start(t, await publish([{}]));
  const { plugins, desktop, installed, stored } = program;
  const [offered] = (await plugins.getCatalogSnapshot()).plugins;
  assert.deepEqual(
    [offered?.name, offered?.installed, offered?.publisherType],
    ['Drink Water', false, 'official'],
  );

  // The answer has to be waiting before the install asks, since the call is awaited as a whole.
  desktop.answerNext('Cancel');
  const declined = await plugins.installCatalog('drink.water');
  // Declining is a success that was canceled, and nothing may be left on disk, as the next line
  // checks.
  assert.deepEqual(declined, { ok: true, canceled: true, snapshot: { plugins: [] } });
  assert.deepEqual(installed(), []);
  desktop.answerNext('Load plugin');
  const { ok, snapshot } = await plugins.installCatalog('drink.water');
  assert.deepEqual([ok, snapshot.plugins[0]?.source, snapshot.plugins[0]?.enabled], [true, 'catalog', true]);
  assert.equal((await plugins.installCatalog('drink.water')).error, 'Plugin is already installed.');
  assert.equal((await plugins.getCatalogSnapshot()).plugins[0]?.installed, true);

  // Nobody is asked unless it wants more, and whoever declines keeps what they have.
  await plugins.setEnabled('drink.water', false);
  await publish([{ version: '2.0.0' }]);
  // No answer is waiting: the same permissions in a new version mustn't open a box. The update
  // also leaves the plugin switched off, as it was.
  assert.ok((await plugins.updateCatalog('drink.water')).ok);
  assert.deepEqual([stored().version, stored().enabled], ['2.0.0', false]);
  await publish([{ version: '3.0.0', permissions: ['timer', 'pet:speak', 'pet:reaction'] }]);
  desktop.answerNext('Cancel');
  await plugins.updateCatalog('drink.water');
  assert.equal(stored().version, '2.0.0');
  desktop.answerNext('Load plugin');
  await plugins.updateCatalog('drink.water');
  // The manifest lists the timer first, yet it comes last among the approved ones, so this pins
  // the stored order and not that of the manifest.
  assert.deepEqual(stored().approvedPermissions, ['pet:speak', 'pet:reaction', 'timer']);
  // Two boxes for the installs and two for version 3.0.0. The refused second install and the
  // update to 2.0.0 opened none.
  assert.equal(desktop.messageBoxes().length, 4);

  // Without these things the check after the uninstall would pass even if nothing were cleared.
  await keepThings(program);
  assert.deepEqual((await plugins.uninstall('drink.water')).snapshot.plugins, []);
  assert.deepEqual([installed(), keptIn(program)], [[], []]);
  assert.equal((await plugins.uninstall('drink.water')).error, 'Plugin is not installed.');
});

type Program = Awaited<ReturnType<typeof start>>;

/** As a plugin and its user do. */
async function keepThings({ userDataPath, secretsStore }: Program): Promise<void> {
  writeFiles(userDataPath, {
    'plugin-storage': { 'drink.water.json': '{}' },
    'plugin-user-sounds': { 'drink.water': { 'bell.wav': 'ding' } },
  });
  await secretsStore.set('drink.water', 'key', 'secret');
}

/**
 * Puts file names, sound folders and secret keys in one list, so a single comparison with an empty
 * list covers all three places.
 */
const keptIn = ({ userDataPath, secretsStore }: Program): string[] => [
  ...['plugin-storage', 'plugin-user-sounds'].flatMap(name => readdirSync(join(userDataPath, name))),
  ...secretsStore.stored.keys(),
];

// Each row holds the end of the test's name, what the catalog claims, and the refusal expected.
// The manifest itself stays the same in all of them.
for (const [what, notes, error] of [
  ['is another one than the catalog promises', { sha256: '0'.repeat(64) }, /^The download isn’t what/],
  ['has another version than the catalog says', { version: '9.0.0' }, /^The download isn’t what/],
  ['is deprecated', { deprecated: true }, /^Plugin is deprecated in the catalog\.$/],
  ['is disabled', { disabled: true }, /^Plugin is disabled in the catalog\.$/],
  ['is for a newer program', { minBurrowlyVersion: '99.0.0' }, /^Plugin is incompatible with this Burrowly/],
  ['is for an older program', { maxBurrowlyVersion: '0.0.1' }, /^Plugin is incompatible with this Burrowly/],
] as const)
  test(`a plugin that ${what} is refused before anybody is asked`, async t => {
    const { plugins, desktop, installed } = await start(t, await publish([{ notes }]));
    const { ok, error: refusal, snapshot } = await plugins.installCatalog('drink.water');
    assert.match(refusal ?? '', error);
    // No message box at all shows that the refusal came before the question, not after a yes.
    assert.deepEqual([ok, snapshot.plugins, installed(), desktop.messageBoxes()], [false, [], [], []]);
  });

test('the list says which plugins nobody looks after any more', async t => {
  const { plugins } = await start(t, await publish([{ notes: { deprecated: true } }]));
  assert.equal((await plugins.getCatalogSnapshot()).plugins[0]?.deprecated, true);
});

test('an update that reaches new hosts waits for its user', async t => {
  // Version and hosts are all that varies between two calls. The permission stays the same, so a
  // question at the update can only come from the new host.
  const reaching = (version: string, ...hosts: string[]) =>
    publish([{ ...drinkByScript, version, permissions: ['network'], network: { hosts } }]);
  const { plugins, desktop, stored } = await start(t, await reaching('1.0.0', 'tea.example.org'));
  desktop.answerNext('Load plugin');
  await plugins.installCatalog('drink.water');
  await reaching('2.0.0', 'tea.example.org', 'elsewhere.example.org');
  desktop.answerNext('Cancel');
  await plugins.updateCatalog('drink.water');
  // Had the update gone through without asking, 2.0.0 would be stored here.
  assert.equal(stored().version, '1.0.0');
});

test('the catalog switches a plugin off, and its user switches it on again', async t => {
  const { plugins, desktop, stored, changes } = await start(t, await publish([{}]));
  desktop.answerNext('Load plugin');
  await plugins.installCatalog('drink.water');
  await publish([{ notes: { disabled: true, statusReason: 'It speaks too much.' } }]);
  // Counted just before, so that the 1 below stands for this one look at the catalog and not for
  // the install.
  const before = changes();
  // The disabled plugin is gone from the list, and the same call has written the ban and its
  // reason into the state by the time it answers.
  assert.deepEqual(await plugins.getCatalogSnapshot(true), { plugins: [] });
  assert.deepEqual(
    [stored().enabled, stored().catalogDisabled, stored().catalogStatusReason, changes() - before],
    [false, true, 'It speaks too much.', 1],
  );
  // Both calls begin before the first is awaited, as the array is built first. Neither way of
  // starting gets round the ban.
  for (const start of [plugins.setEnabled('drink.water', true), plugins.reload('drink.water')])
    assert.equal((await start).error, 'Plugin is disabled in the catalog.');

  await publish([{}]);
  await plugins.getCatalogSnapshot(true);
  // Lifting the ban removes the mark but doesn't switch the plugin on. That takes the user's own
  // step below.
  assert.deepEqual([stored().enabled, stored().catalogDisabled], [false, undefined]);
  assert.ok((await plugins.setEnabled('drink.water', true)).ok);
});

test('without a catalog the list is empty and says why in words', async t => {
  const { plugins } = await start(t, await publish([{}]));
  await server?.close();
  const { error, ...list } = await plugins.getCatalogSnapshot();
  // The error is split off first, so this proves that nothing else comes with the empty list.
  assert.deepEqual(list, { plugins: [] });
  assert.match(error ?? '', /^Burrowly can't reach the server\./);
  // A catalog that is turned off isn't a failure: the list is just as empty, but now without an
  // error.
  plugins.initializePluginService({ catalogOff: true, officialPluginRoots: [], seedsOfficialPlugins: false });
  assert.deepEqual(await plugins.getCatalogSnapshot(), { plugins: [] });
});

test('an update that can’t be recorded leaves the earlier version', async t => {
  const { plugins, desktop, userDataPath, installed } = await start(t, await publish([{}]));
  desktop.answerNext('Load plugin');
  await plugins.installCatalog('drink.water');
  await publish([{ version: '2.0.0' }]);
  const state = join(userDataPath, 'burrowly-plugin-state.json');
  rmSync(state);
  // A folder in the place of the state file makes writing it fail. `stored` can't read it either,
  // so the checks below ask the service for its snapshot.
  mkdirSync(state);
  assert.equal((await plugins.updateCatalog('drink.water')).ok, false);
  const [plugin] = (await plugins.getSnapshot()).plugins;
  assert.deepEqual(
    [plugin?.version, plugin?.name, plugin?.brokenReason],
    ['1.0.0', 'Drink Water', undefined],
  );
  // Exactly one folder: the earlier version is back in its place, and nothing of the failed one
  // lies beside it.
  assert.deepEqual(installed(), ['drink.water']);
});

test('a step that fails keeps no other thing of a removed plugin, nor anything from the next one of its id', async t => {
  const program = await start(t, await publish([{}]));
  const { plugins, desktop, userDataPath, installed } = program;
  desktop.answerNext('Load plugin');
  await plugins.installCatalog('drink.water');
  await keepThings(program);
  const storage = join(userDataPath, 'plugin-storage/drink.water.json');
  rmSync(storage);
  // The same trick for the plugin's storage: where a file is expected there is now a folder, and
  // that one step of the removal fails.
  mkdirSync(storage);
  assert.equal((await plugins.uninstall('drink.water')).ok, false);
  // The plugin, its sounds and its secret are gone although the uninstall reports a failure. Only
  // what couldn't be removed is left.
  assert.deepEqual([installed(), keptIn(program)], [[], ['drink.water.json']]);

  rmSync(storage, { recursive: true });
  // Puts back what an earlier plugin might have left behind, while none is installed. The install
  // that follows has to clear it, or the new plugin would inherit it.
  await keepThings(program);
  desktop.answerNext('Load plugin');
  await plugins.installCatalog('drink.water');
  assert.deepEqual(keptIn(program), []);
});

test('a plugin’s folder may be gone when it goes, but no other folder goes for it', async t => {
  const { plugins, desktop, userDataPath, stored } = await start(t, await publish([{}]));
  desktop.answerNext('Load plugin');
  await plugins.installCatalog('drink.water');
  const folder = join(userDataPath, 'plugins/drink.water');
  rmSync(folder, { recursive: true });
  const elsewhere = writeFiles(join(home, String(folders++)), { 'letter.txt': 'Dear' });
  // The plugin's place now leads to a folder that isn't its own. Removing whatever is found there
  // could take the letter with it.
  symlinkSync(elsewhere, folder);
  assert.equal((await plugins.uninstall('drink.water')).error, 'Plugin install directory is invalid.');
  // The refusal comes before any change to the record, so the uninstall can be tried again, as it
  // is below.
  assert.deepEqual([stored().version, readdirSync(elsewhere)], ['1.0.0', ['letter.txt']]);
  rmSync(folder);
  // With the link gone there is no folder at all, and that doesn't stop the removal: the record
  // goes too.
  assert.ok((await plugins.uninstall('drink.water')).ok);
  assert.equal(stored(), undefined);
});
