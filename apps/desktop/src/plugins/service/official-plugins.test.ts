/*
 * Runs the program's start against folders of official plugins and checks what is installed
 * afterwards, in which version and whether it is enabled. Three tests start the program twice on
 * the same user data: the first run leaves a state behind and is stopped, then the second meets a
 * source that fits or contradicts that state. The last test starts no program, but hands a store
 * and folders made by hand to the pruning itself. The folders lie under one temporary home that is
 * removed at the end.
 */
import assert from 'node:assert/strict';
import { existsSync, readdirSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { writeZip } from '@burrowly/catalog-server/zip';
import { newFolder, writeFiles } from '../../installs/testing';
import { createTestLog } from '../../log/testing';
import { createUserSounds } from '../package';
import { createPluginStateStore } from '../state';
import { createTestPlugins, drinkByScript, drinkWater, writePlugin } from '../testing';
import { pruneStaleBundledPlugins } from './official-plugins';

const home = newFolder('official-plugins');
after(() => rmSync(home, { recursive: true }));
let folders = 0;
/**
 * Gives a fresh path and creates nothing there; whoever writes to it makes the folder.
 */
const place = () => join(home, String(folders++));

/** The program's start, with the official plugins that lie in a folder. */
async function start(t: Parameters<typeof createTestPlugins>[0], source: string, userData?: string) {
  const program = createTestPlugins(t, userData);
  program.plugins.initializePluginService({ officialPluginRoots: [source], seedsOfficialPlugins: true });
  await program.plugins.startPluginService();
  // Each plugin is condensed to one string, such as "true 1.0.0" for an enabled one, so a single
  // comparison covers presence, switch and version.
  const { plugins } = await program.plugins.getSnapshot();
  return {
    ...program,
    known: Object.fromEntries(plugins.map(({ id, enabled, version }) => [id, `${enabled} ${version}`])),
  };
}

test('the program brings its plugins along, and what their user has decided stays', async t => {
  const source = place();
  for (const id of ['reminders', 'now-playing', 'unheard-of'])
    writePlugin(join(source, id), { ...drinkWater, id });
  const first = await start(t, source);
  // The third folder is missing here: lying in the source isn't enough for a plugin to be
  // installed. The two others show that official plugins may start enabled or disabled.
  assert.deepEqual(first.known, { reminders: 'true 1.0.0', 'now-playing': 'false 1.0.0' });
  assert.deepEqual(first.desktop.messageBoxes(), []);
  // Skips the first entry, so this is reminders only as long as now-playing is listed before it.
  const [, reminders] = (await first.plugins.getSnapshot()).plugins;
  assert.deepEqual([reminders?.source, reminders?.bundled], ['catalog', true]);
  // Both switches are turned against their defaults; otherwise the second start couldn't tell a
  // kept decision from a default set anew.
  await first.plugins.setEnabled('reminders', false);
  await first.plugins.setEnabled('now-playing', true);
  first.plugins.stopPluginService();

  // One permission more than was approved at the first start. The update must still go in without
  // a message box.
  const permissions = [...drinkWater.permissions, 'pet:reaction'];
  writePlugin(join(source, 'now-playing'), {
    ...drinkWater,
    id: 'now-playing',
    version: '2.0.0',
    permissions,
  });
  // The folder's name and the id in its manifest disagree. The seed is refused, so reminders stays
  // at 1.0.0 and no pocket appears.
  writePlugin(join(source, 'reminders'), { ...drinkWater, id: 'pocket', version: '2.0.0' });
  const second = await start(t, source, first.userDataPath);
  assert.deepEqual(second.known, { reminders: 'false 1.0.0', 'now-playing': 'true 2.0.0' });
  assert.deepEqual(second.desktop.messageBoxes(), []);
  const told = second.lines.find(({ message }) => message === 'Bundled plugin seed failed.');
  assert.deepEqual(told?.fields, { pluginId: 'reminders', reason: 'Bundled plugin id mismatch.' });
});

test('a plugin that somebody tried out becomes the official one of its id', async t => {
  const first = createTestPlugins(t);
  await first.plugins.startPluginService();
  // Installs pocket as a local plugin first, so that the second start finds its id taken by a
  // record of another source.
  await first.pick(writePlugin(place(), { ...drinkWater, id: 'pocket' }), 'Load plugin');
  first.plugins.stopPluginService();

  const source = place();
  writePlugin(
    join(source, 'pocket'),
    { ...drinkByScript, id: 'pocket', version: '3.0.0' },
    { 'main.js': '' },
  );
  const second = await start(t, source, first.userDataPath);
  assert.deepEqual(second.known, { pocket: 'true 3.0.0' });
  // The old record must be taken over as a whole: its source turns from local to catalog, and the
  // script that replaced it isn't marked as broken.
  const [pocket] = (await second.plugins.getSnapshot()).plugins;
  assert.deepEqual([pocket?.source, pocket?.bundled, pocket?.brokenReason], ['catalog', true, undefined]);
});

test('an organization’s plugin stays, though the program brings one of its id', async t => {
  const first = createTestPlugins(t);
  await first.plugins.startPluginService();
  // The official one below has version 1.0.0, so the number alone tells which of the two is
  // installed at the end.
  const manifest = { ...drinkByScript, id: 'pocket', version: '7.0.0' };
  const contents = { 'burrowly.plugin.json': JSON.stringify(manifest), 'main.js': 'export default () => {}' };
  const zip = writeZip(Object.entries(contents).map(([name, bytes]) => ({ name, bytes })));
  const { stage, install } = first.plugins.teamPlugins;
  await install(await stage(zip, 'v7'), {
    teamOwnership: { organizationId: 'o', itemId: 'pocket', artifactVersionId: 'v7', releaseId: 'r' },
    teamPolicy: 'required',
    enabled: true,
    approvedPermissions: [],
    config: {},
  });
  first.plugins.stopPluginService();

  const source = place();
  writePlugin(join(source, 'pocket'), { ...drinkWater, id: 'pocket' });
  const second = await start(t, source, first.userDataPath);
  assert.deepEqual(second.known, { pocket: 'true 7.0.0' });
});

test('what the program no longer brings along goes, and nothing else does', async () => {
  const userData = place();
  const installRoots = { catalog: join(userData, 'plugins'), local: join(userData, 'plugins-dev') };
  const { log, lines } = createTestLog();
  const store = createPluginStateStore({ path: join(userData, 'state.json'), log });
  store.initialize();
  // One id for each case: a plain catalog plugin, a local one, one whose folder becomes a link,
  // and one that isn't on the list to prune.
  const ids = ['old.one', 'old.local', 'old.moved', 'kept'];
  for (const id of ids) {
    const source = id === 'old.local' ? 'local' : 'catalog';
    const installPath = writePlugin(join(installRoots[source], id), { ...drinkWater, id });
    const manifestPath = join(installPath, 'burrowly.plugin.json');
    store.upsertRecord({
      id,
      version: '1.0.0',
      source,
      installPath,
      manifestPath,
      enabled: true,
      approvedPermissions: [],
      config: {},
    });
    writeFiles(join(userData, 'sounds', id), { 'bell.wav': 'ding' });
  }
  const moved = join(installRoots.catalog, 'old.moved');
  const elsewhere = place();
  // Leaves a link where the plugin was installed. The recorded path still looks as if it lay in
  // the root, but its files are now outside.
  renameSync(moved, elsewhere);
  symlinkSync(elsewhere, moved);

  const { clearPlugin: forgetSounds } = createUserSounds(join(userData, 'sounds'));
  // The last id has no record and no folder, and must pass without an error or a line in the log.
  await pruneStaleBundledPlugins({ log, store, installRoots, forgetSounds }, [
    'old.one',
    'old.local',
    'old.moved',
    'old.unknown',
  ]);
  // The local plugin goes as well, since its id is on the list; the linked one keeps its record
  // because its removal was refused.
  assert.deepEqual(
    store.listRecords().map(({ id }) => id),
    ['kept', 'old.moved'],
  );
  assert.deepEqual(readdirSync(installRoots.catalog).sort(), ['kept', 'old.moved']);
  assert.deepEqual(readdirSync(installRoots.local), []);
  // Sounds share the fate of their plugin: the refused removal leaves them in place too.
  assert.deepEqual(readdirSync(join(userData, 'sounds')).sort(), ['kept', 'old.moved']);
  // Nothing was deleted through the link.
  assert.ok(existsSync(join(elsewhere, 'burrowly.plugin.json')));
  // The refusal is logged rather than thrown, so one bad folder doesn't keep the others from being
  // pruned.
  assert.deepEqual(
    lines.map(({ fields }) => fields),
    [{ pluginId: 'old.moved', reason: 'Plugin install directory is invalid.' }],
  );
});
