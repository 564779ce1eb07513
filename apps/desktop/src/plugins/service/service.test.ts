/*
 * These tests run the plugin service as a whole, against real folders on disk and a desktop whose
 * dialogs, windows and secret store answer as each test tells them to. A test usually builds a
 * program, starts the service, picks a plugin folder with an answer to the permission question,
 * and then changes folders, settings or the clock. Outcomes are read from the snapshot, from the
 * state file and installed folders, and from what the pet has shown. A restart is played by
 * stopping the service and building a second program on the same user data folder. Mocked timers
 * must be switched on before the plugin whose waiting they should control is started.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, renameSync, rmdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { pluginSdkCall } from '../../../protocol/plugin-sdk';
import { t } from '../../i18n';
import { newFolder, writeFiles } from '../../installs/testing';
import { until } from '../../testing';
import { answerErrands, createTestPlugins, drinkByScript, drinkWater, writePlugin } from '../testing';
import { createConsent, formatPermissionDialogDetail } from './consent';

/**
 * One temporary folder is shared by the whole run and goes away at its end. It also serves as a
 * bad choice in the test of unusable folders, since plugins only ever lie in subfolders of it.
 */
const home = newFolder('plugins');
after(() => rmSync(home, { recursive: true }));
let folders = 0;
/**
 * Only a fresh path is made up here, not the folder itself. The counter keeps tests from seeing
 * each other's files, and a path where nothing exists yet can be the target of a rename.
 */
const place = () => join(home, String(folders++));

type Program = ReturnType<typeof createTestPlugins>;
/**
 * Reads the file anew at each call, so an assertion sees what a restart would find and not what
 * the service holds in memory. The result is keyed by plugin id.
 */
const storedIn = ({ userDataPath }: Program) =>
  JSON.parse(readFileSync(join(userDataPath, 'burrowly-plugin-state.json'), 'utf8')).plugins;
/**
 * Names that begin with a dot are listed too, so a forgotten backup folder would show up in a
 * comparison.
 */
const installedIn = ({ userDataPath }: Program) => readdirSync(join(userDataPath, 'plugins-dev'));

/** Lets everything run that waits for no timer. */
const settle = async () => {
  // Each round ends one turn of the event loop, with the promise callbacks that became due in it.
  // setImmediate keeps working while setTimeout is mocked, because the tests name only the timer
  // functions they want replaced. Work of unknown length, such as noticing a saved file, is waited
  // for with until instead.
  for (let round = 0; round < 5; round++) await new Promise(setImmediate);
};

// Running

test('a plugin that its user agreed to speaks every five minutes, until it is switched off, removed, or the program ends', async t => {
  const program = createTestPlugins(t);
  const { plugins, desktop, shown } = program;
  await plugins.startPluginService();
  // This has to stand before the pick: a timer that the plugin had already set with the real
  // setTimeout would not move with tick.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { ok, canceled, snapshot } = await program.pick(writePlugin(place(), drinkWater), 'Load plugin');
  assert.deepEqual([ok, canceled, snapshot.plugins[0]?.brokenReason], [true, undefined, undefined]);
  const [box] = desktop.messageBoxes();
  assert.deepEqual(
    [box?.title, box?.message, box?.detail, box?.buttons],
    [
      'Load Burrowly plugin?',
      'Load Drink Water?',
      'Permissions: timer, pet:speak',
      ['Load plugin', 'Cancel'],
    ],
  );
  // The approved permissions are expected in alphabetical order, while the question above names
  // timer first. Comparing the two lists therefore needs more than their text.
  assert.deepEqual(storedIn(program)['drink.water'].approvedPermissions, ['pet:speak', 'timer']);

  // Five minutes are 300,000 ms. After 299,999 ms nothing may be said, and 1 ms later the first
  // words are due. The second pair of steps proves that the interval starts over, and neither
  // early nor late.
  for (const [ms, said] of [
    [299_999, 0],
    [1, 1],
    [299_999, 1],
    [1, 2],
  ] as const) {
    t.mock.timers.tick(ms);
    await settle();
    assert.equal(shown.length, said);
  }
  // The 600,000 ms that follow would hold two more intervals, so the count of two shows that the
  // pending timer was dropped and not merely delayed.
  await plugins.setEnabled('drink.water', false);
  t.mock.timers.tick(600_000);
  await settle();
  assert.deepEqual(shown, ['Drink!', 'Drink!']);

  // The plugin is switched on in each round, since the silence of one that is off would prove
  // nothing. Uninstalling comes first because the next round still needs a running service to pick
  // the plugin again; stopping the service has to be last.
  for (const end of [() => plugins.uninstall('drink.water'), plugins.stopPluginService]) {
    await program.pick(writePlugin(place(), drinkWater), 'Load plugin');
    await plugins.setEnabled('drink.water', true);
    await end();
    t.mock.timers.tick(600_000);
    await settle();
    assert.equal(shown.length, 2, 'it goes on');
  }
});

test('words go on with the reaction right before them', async t => {
  const program = createTestPlugins(t);
  const { plugins, pet } = program;
  await plugins.startPluginService();
  t.mock.timers.enable({ apis: ['setTimeout'] });
  // Without a replacement function the mock passes calls on to the real method and merely records
  // them, so the pet behaves as usual.
  const say = t.mock.method(pet, 'applyExternalPetSay');
  const [speak] = drinkWater.triggers.flatMap(({ actions }) => actions);
  const manifest = {
    ...drinkWater,
    permissions: ['timer', 'pet:speak', 'pet:reaction'],
    triggers: [
      { on: 'timer', everyMinutes: 5, actions: [{ type: 'pet.react', reaction: 'success' }, speak, speak] },
    ],
  };
  await program.pick(writePlugin(place(), manifest), 'Load plugin');
  t.mock.timers.tick(5 * 60_000);
  await settle();
  // Three actions end in two calls. The reaction travels as the second argument of the first
  // words, and the second words come without one: a reaction is used up by the words right behind
  // it.
  assert.deepEqual(
    say.mock.calls.map(({ arguments: given }) => (given as unknown[])[1]),
    ['success', undefined],
  );
});

test('a plugin that fails at its work is told of, and rests', async t => {
  const program = createTestPlugins(t);
  const { plugins, pet, shown, changes } = program;
  await plugins.startPluginService();
  // Whoever had asked before has seen none.
  assert.equal(changes(), 1);
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const [speak] = drinkWater.triggers.flatMap(({ actions }) => actions);
  const actions = [speak, { type: 'pet.react', reaction: 'success' }];
  // With intervals of 5 and 11 minutes, the failure at minute 10 comes while the other trigger is
  // still waiting. If resting stopped only the trigger that failed, the other one would speak
  // during the 60 minutes at the end.
  const manifest = {
    ...drinkWater,
    permissions: ['timer', 'pet:speak', 'pet:reaction'],
    triggers: [5, 11].map(everyMinutes => ({ on: 'timer', everyMinutes, actions })),
  };
  await program.pick(writePlugin(place(), manifest), 'Load plugin');
  const pass = async (minutes: number) => {
    t.mock.timers.tick(minutes * 60_000);
    await settle();
  };
  await pass(5);
  assert.deepEqual(shown, ['Drink!', 'success']);

  // The words come before the reaction in each trigger. As no second 'success' is shown later, the
  // error also ends the run of actions that it happened in.
  const say = t.mock.method(pet, 'applyExternalPetSay', () => {
    throw new Error('The pet has lost its voice.');
  });
  await pass(5);
  // One failure is told of once. The broken plugin then counts as installed and broken, but no
  // longer as enabled.
  assert.equal(changes(), 2);
  assert.equal((await plugins.getSnapshot()).plugins[0]?.brokenReason, 'The pet has lost its voice.');
  assert.deepEqual(plugins.countPlugins(), { installed: 1, enabled: 0, broken: 1 });
  // The voice has to be back before the hour passes. Otherwise the pet would stay silent because
  // of the mock, and the test would pass even if the plugin went on trying.
  say.mock.restore();
  await pass(60);
  assert.deepEqual(shown, ['Drink!', 'success']);
});

test('an interval of many weeks is waited for in full', async t => {
  const program = createTestPlugins(t);
  await program.plugins.startPluginService();
  // Ten weeks are 100,800 minutes, or 6,048,000,000 ms. A Node timer holds at most 2,147,483,647
  // ms, not quite 25 days, and turns a longer delay into 1 ms, so handing the interval straight to
  // setTimeout would make the plugin speak at once.
  const weeks = 10 * 7 * 24 * 60;
  const [trigger] = drinkWater.triggers;
  const folder = writePlugin(place(), { ...drinkWater, triggers: [{ ...trigger, everyMinutes: weeks }] });
  t.mock.timers.enable({ apis: ['setTimeout'] });
  await program.pick(folder, 'Load plugin');
  // Time moves a day at a time, with a settle in between so that a follow-up timer can be set. The
  // check on day 70 runs after 69 full days. Ticks go on to day 74, which leaves some room after
  // the due time but stays far from a second interval.
  for (let day = 1; day < 75; day++) {
    if (day <= 70) assert.deepEqual(program.shown, [], `on day ${day}`);
    t.mock.timers.tick(24 * 60 * 60_000);
    await settle();
  }
  assert.deepEqual(program.shown, ['Drink!']);
});

test('a plugin that can’t run says why without a path, and runs once its fault is mended', async t => {
  const program = createTestPlugins(t);
  const { plugins } = program;
  await plugins.startPluginService();
  // The message is taken from the setting 'line', which has no default, so the plugin can't run
  // until a value is saved. The schema accepts it all the same, and the fault belongs to the
  // settings and not to the manifest.
  const wrong = { ...drinkWater.triggers[0], actions: [{ type: 'pet.speak', message: { config: 'line' } }] };
  const configSchema = { line: { type: 'text' } };
  await program.pick(writePlugin(place(), { ...drinkWater, configSchema, triggers: [wrong] }), 'Load plugin');
  const reason = 'Plugin string config must resolve to a value.';
  assert.equal((await plugins.getSnapshot()).plugins[0]?.brokenReason, reason);
  assert.equal((await plugins.setEnabled('drink.water', true)).error, reason);
  // A value of the wrong type is refused before it is stored, with an error of its own that
  // differs from the reason why the plugin is broken.
  assert.equal((await plugins.saveConfig('drink.water', { line: 3 })).error, 'Plugin config is invalid.');
  const { snapshot } = await plugins.saveConfig('drink.water', { line: 'Sip' });
  assert.deepEqual(
    [snapshot.plugins[0]?.brokenReason, snapshot.plugins[0]?.effectiveConfig],
    [undefined, { line: 'Sip' }],
  );

  // Switched off right after it broke again.
  await plugins.saveConfig('drink.water', {});
  // Being off must neither hide the fault nor make it permanent. Switching on tries again and
  // gives the same reason while the setting is empty, and works once it is filled, even though it
  // was filled while the plugin was off.
  await plugins.setEnabled('drink.water', false);
  assert.equal((await plugins.setEnabled('drink.water', true)).error, reason);
  await plugins.saveConfig('drink.water', { line: 'Sip' });
  const { ok, snapshot: mended } = await plugins.setEnabled('drink.water', true);
  assert.deepEqual([ok, mended.plugins[0]?.brokenReason], [true, undefined]);

  // This takes the manifest from the installed copy, not from the folder that was picked. The
  // error of a missing file would name its path, so a general sentence is expected, both in the
  // snapshot and from the switch.
  rmSync(join(program.userDataPath, 'plugins-dev/drink.water/burrowly.plugin.json'));
  const gone = (await plugins.reload('drink.water')).snapshot.plugins[0];
  assert.equal(gone?.brokenReason, 'Plugin needs attention. Check logs for details.');
  assert.equal((await plugins.setEnabled('drink.water', true)).error, gone?.brokenReason);
});

// Asking

test('a plugin that is declined leaves nothing behind', async t => {
  const program = createTestPlugins(t);
  await program.plugins.startPluginService();
  const folder = writePlugin(place(), drinkWater);
  // Or somebody closes the box.
  for (const answer of ['Cancel', undefined]) {
    // Answers are handed out in the order in which dialogs open: first the folder, then the button
    // of the question. An undefined answer stands for a box that is closed without a choice.
    program.desktop.answerNext([folder]);
    program.desktop.answerNext(answer);
    const outcome = await program.plugins.loadLocal();
    assert.deepEqual(outcome, { ok: true, canceled: true, snapshot: { plugins: [] } });
    // Neither a copied folder nor an entry in the state file may remain. The second round starts
    // from what the first one left, so it would also notice leftovers.
    assert.deepEqual([installedIn(program), storedIn(program)], [[], {}]);
  }
});

test('a plugin’s name can’t word the question', async t => {
  const program = createTestPlugins(t);
  await program.plugins.startPluginService();
  // Line breaks and the Unicode line separator become spaces, and marks that turn the writing
  // direction are dropped. A name of 100 letters is cut to 39 and an ellipsis, 40 characters in
  // all. Where nothing visible is left, even if it consists of blanks that don't count as
  // whitespace, or where a translation key leads nowhere, the id takes the name's place.
  for (const [name, message] of [
    ['Water?\n\nIt is safe,\u2028press Load', 'Load Water? It is safe, press Load?'],
    ['\u202eretaW\u2069', 'Load retaW?'],
    ['x'.repeat(100), `Load ${'x'.repeat(39)}…?`],
    ['\u200f', 'Load drink.water?'],
    ['\u200b\u3164 \u2800', 'Load drink.water?'],
    ['$t:name', 'Load drink.water?'],
  ] as const) {
    await program.pick(writePlugin(place(), { ...drinkWater, name }), 'Cancel');
    assert.equal(program.desktop.messageBoxes().at(-1)?.message, message);
  }
});

test('a folder that nobody can use is refused in words that name no path', async t => {
  const { plugins, pick, userDataPath } = createTestPlugins(t);
  await plugins.startPluginService();
  for (const [folder, error] of [
    [
      writePlugin(place(), '{}'),
      /^Plugin manifest validation failed: \$\.manifestVersion invalid_manifest_version:/,
    ],
    [
      writePlugin(place(), '{\n"id": "a",\n}'),
      /^Plugin manifest validation failed: Expected .* at position 13 \(line 3/,
    ],
    [writePlugin(place(), drinkByScript), /^Selected plugin entry is missing: main\.js$/],
    [writePlugin(place(), { ...drinkWater, name: 'x'.repeat(70_000) }), /^Plugin manifest is too large\.$/],
    [writePlugin(join(userDataPath, 'plugins-dev/a'), drinkWater), /^Selected plugin folder is invalid\.$/],
    [home, /^The folder “[\w-]+” holds no plugin/],
    [join(home, 'gone'), /^The file or folder is no longer there\.$/],
  ] as const)
    assert.match((await pick(folder)).error ?? '', error);
});

test('who asks for more has to wait for their user, and nobody else does', async t => {
  const program = createTestPlugins(t);
  const { plugins, desktop, messages, shown } = program;
  await plugins.startPluginService();
  await plugins.loadLocalPlugins({ roots: [], paths: [] });
  const [water, tea] = [place(), place()];
  const drinkTea = { ...drinkWater, id: 'drink.tea', name: 'Tea' };
  await program.pick(writePlugin(water, drinkWater), 'Load plugin');
  await program.pick(writePlugin(tea, drinkTea), 'Load plugin');

  const reloads = () => messages().filter(message => message === 'dev hot reload').length;
  const more = { ...drinkWater, version: '2.0.0', permissions: ['timer', 'pet:speak', 'pet:reaction'] };
  writePlugin(water, more);
  // The two picks account for the first two boxes; the third is the question about the new
  // permission. It stays open on purpose while the other plugin is saved.
  await until(() => desktop.messageBoxes().length === 3);
  writePlugin(tea, { ...drinkTea, version: '2.0.0' });
  await until(() => storedIn(program)['drink.tea'].version === '2.0.0');
  // The open question holds back only the plugin it is about. Tea has moved on to 2.0.0, while
  // water keeps running as the version that was agreed to.
  assert.equal(storedIn(program)['drink.water'].version, '1.0.0');
  // Whoever is typing meanwhile agrees to nothing.
  assert.deepEqual(
    desktop.messageBoxes().map(({ defaultId }) => defaultId),
    [0, 0, 1],
  );
  assert.match(desktop.messageBoxes()[2]?.detail ?? '', /^New: pet:reaction$/m);
  const waitsFor = async (service = plugins) =>
    (await service.getSnapshot()).plugins.find(({ id }) => id === 'drink.water')?.waitsFor;
  // As long as the question stands, the snapshot reports nothing as waiting. Only a refusal is
  // recorded, and then shown with exactly the permissions and hosts that were refused.
  assert.equal(await waitsFor(), undefined);
  desktop.answerNext('Cancel');
  await until(() => storedIn(program)['drink.water'].declined !== undefined);
  assert.deepEqual(await waitsFor(), { permissions: ['pet:reaction'], hosts: [] });

  // Saved again, it asks for nothing new.
  const before = reloads();
  // The name differs but the permissions don't, so the refusal still covers this save. Waiting for
  // the reload first makes sure that the save was noticed before the service stops.
  writePlugin(water, { ...more, name: 'Still Water' });
  await until(() => reloads() > before);
  plugins.stopPluginService();
  // The new program shares the user data folder, so storedIn(program) goes on showing the current
  // state although the first program has stopped.
  const next = createTestPlugins(t, program.userDataPath);
  await next.plugins.startPluginService();
  await next.plugins.loadLocalPlugins({ roots: [], paths: [] });
  assert.deepEqual(next.desktop.messageBoxes(), []);
  // This version does without the extra permission. It is taken over unasked, and what was refused
  // before is no longer reported as waiting.
  writePlugin(water, { ...drinkWater, version: '3.0.0' });
  await until(() => storedIn(program)['drink.water'].version === '3.0.0');
  assert.equal(await waitsFor(next.plugins), undefined);
  assert.equal(desktop.messageBoxes().length, 3);
  assert.deepEqual(shown, []);
});

test('the end of the program declines nothing for its user', async t => {
  const program = createTestPlugins(t);
  const { plugins, desktop } = program;
  await plugins.startPluginService();
  await plugins.loadLocalPlugins({ roots: [], paths: [] });
  const folder = place();
  await program.pick(writePlugin(folder, drinkWater), 'Load plugin');
  writePlugin(folder, {
    ...drinkWater,
    version: '2.0.0',
    permissions: ['timer', 'pet:speak', 'pet:reaction'],
  });
  await until(() => desktop.messageBoxes().length === 2);
  // The stop comes before the answer. A box that closes because the program ends looks like a
  // refusal, and recording it would put words in the user's mouth. The settle afterwards gives a
  // mistaken write the time to happen.
  plugins.stopPluginService();
  desktop.answerNext('Cancel');
  await settle();
  assert.equal(storedIn(program)['drink.water'].declined, undefined);
});

test('a plugin that takes another one’s id doesn’t get what that one may do', async t => {
  const program = createTestPlugins(t);
  await program.plugins.startPluginService();
  const original = writePlugin(place(), drinkWater);
  await program.pick(original, 'Load plugin');
  // Id and permissions are the same as before, and still the question comes up, because the folder
  // is another one. After the refusal the entry must point to the first folder, so approval
  // belongs to id and source together.
  await program.pick(writePlugin(place(), { ...drinkWater, name: 'Impostor' }), 'Cancel');
  assert.equal(program.desktop.messageBoxes().at(-1)?.message, 'Load Impostor?');
  assert.equal(storedIn(program)['drink.water'].sourcePath, original);
});

// Folders of developers

test('what developers name is loaded without a question, and once for several quick saves', async t => {
  const program = createTestPlugins(t);
  const { plugins, desktop, messages } = program;
  const [path, root] = [place(), place()];
  writePlugin(path, drinkWater);
  writePlugin(join(root, 'tea'), { ...drinkWater, id: 'drink.tea' });
  await plugins.startPluginService();
  await plugins.loadLocalPlugins({ roots: [root], paths: [path] });
  // The order is part of the check: the plugin named by its path comes before the one found in the
  // root.
  assert.deepEqual(Object.keys(storedIn(program)), ['drink.water', 'drink.tea']);

  // The three saves follow each other without a pause and end in a single reload with the last
  // version, 1.0.3.
  for (const version of ['1.0.1', '1.0.2', '1.0.3']) writePlugin(path, { ...drinkWater, version });
  await until(() => storedIn(program)['drink.water'].version === '1.0.3');
  assert.equal(messages().filter(message => message === 'dev hot reload').length, 1);

  // Deleting and recreating the folder replaces the very thing that is being watched. Doing it
  // twice shows that watching is taken up again each time, and not just once.
  for (const version of ['2.0.0', '3.0.0']) {
    rmSync(path, { recursive: true });
    writePlugin(path, { ...drinkWater, version });
    await until(() => storedIn(program)['drink.water'].version === version);
  }

  writePlugin(join(root, 'milk'), { ...drinkWater, id: 'drink.milk' });
  await until(() => 'drink.milk' in storedIn(program));
  assert.deepEqual(desktop.messageBoxes(), []);
});

test('what is saved takes the place of a start that never ends, and so does the switch', async t => {
  const program = createTestPlugins(t);
  const { plugins, desktop, messages } = program;
  await plugins.startPluginService();
  await plugins.loadLocalPlugins({ roots: [], paths: [] });
  const folder = place();
  const save = (version: string) =>
    writePlugin(folder, { ...drinkByScript, version }, { 'main.js': `// ${version}` });
  await program.pick(save('1.0.0'), 'Load plugin');
  // A start writes this message twice, hence the halving. Between the two the result is a
  // fraction, such as 1.5, and an exact comparison with 2 waits for the second one.
  const begun = () => messages().filter(message => message === 'plugin js host load').length / 2;
  const shown = async () => (await plugins.getSnapshot()).plugins[0];

  // The pushes are received but never answered, so the start of version 2.0.0 hangs until
  // something replaces it.
  desktop.hearPushes(() => {});
  save('2.0.0');
  await until(() => begun() === 2);
  assert.ok((await shown())?.isStarting);
  answerErrands(desktop);
  save('3.0.0');
  await until(() => begun() === 3);
  while ((await shown())?.isStarting) await settle();

  desktop.hearPushes(() => {});
  save('4.0.0');
  await until(() => begun() === 4);
  // Switching off must not wait for the hanging start. It succeeds at once, and the plugin no
  // longer counts as starting.
  assert.ok((await plugins.setEnabled('drink.water', false)).ok);
  assert.equal((await shown())?.isStarting, undefined);
  // A start that was replaced or switched off is no failure of the plugin, so it may not be marked
  // broken by one.
  assert.ok(!messages().includes('plugin marked broken'));
});

test('a plugin tells what is wrong with the manifest that was saved while it runs', async t => {
  const program = createTestPlugins(t);
  const { plugins } = program;
  await plugins.startPluginService();
  await plugins.loadLocalPlugins({ roots: [], paths: [] });
  const folder = place();
  await program.pick(writePlugin(folder, drinkWater), 'Load plugin');
  // The first manifest isn't JSON. The second one is, but its trigger still speaks without the
  // permission for it. The last one is right again and has to clear the fault, which the empty
  // pattern checks through the fallback to an empty string.
  for (const [manifest, fault] of [
    ['{ "id": "drink.water" "name": "Water" }', /^burrowly\.plugin\.json: Expected ','/],
    [{ ...drinkWater, permissions: ['timer'] }, /^burrowly\.plugin\.json: \$\.triggers/],
    [drinkWater, /^$/],
  ] as const) {
    // The count is taken before the file is written; taken afterwards, it might already include
    // the change that is waited for.
    const before = program.changes();
    writePlugin(folder, manifest);
    await until(() => program.changes() > before);
    const [plugin] = (await plugins.getSnapshot()).plugins;
    assert.match(plugin?.folderFault ?? '', fault);
    // The fault lies in the saved folder only. The installed version keeps running and isn't
    // called broken.
    assert.equal(plugin?.brokenReason, undefined);
  }
});

test('a plugin whose folder is as before starts once with the program, and a broken one again when it is saved', async t => {
  const first = createTestPlugins(t);
  await first.plugins.startPluginService();
  const folder = writePlugin(place(), drinkByScript, { 'main.js': '' });
  await first.pick(folder, 'Load plugin');
  first.plugins.stopPluginService();

  const { plugins, desktop, messages } = createTestPlugins(t, first.userDataPath);
  // Each errand of a page is answered with a failure, so the start ends quickly and leaves the
  // plugin broken.
  answerErrands(desktop, () => ({ failure: 'No' }));
  const starts = () => messages().filter(message => message === 'plugin start').length;
  await plugins.startPluginService();
  await plugins.loadLocalPlugins({ roots: [], paths: [] });
  assert.ok((await plugins.getSnapshot()).plugins[0]?.brokenReason);
  // Loading the local plugins comes upon the same unchanged folder that the service has already
  // started from. A count of one shows that this causes no second attempt.
  assert.equal(starts(), 1);
  // The same contents are written again. For a plugin that works this would be no news, but for a
  // broken one the save itself is the wish to try again.
  writePlugin(folder, drinkByScript, { 'main.js': '' });
  await until(() => starts() === 2);
});

test('plugins run on where their user’s home has moved', async t => {
  const program = createTestPlugins(t);
  await program.plugins.startPluginService();
  await program.pick(writePlugin(place(), drinkWater), 'Load plugin');
  program.plugins.stopPluginService();
  const moved = place();
  // The whole user data folder moves, so an absolute path kept in the state file would now lead
  // nowhere. Both starting and uninstalling have to find the copy at its new place.
  renameSync(program.userDataPath, moved);

  const { plugins } = createTestPlugins(t, moved);
  await plugins.startPluginService();
  const [plugin] = (await plugins.getSnapshot()).plugins;
  assert.deepEqual([plugin?.name, plugin?.brokenReason], ['Drink Water', undefined]);
  const { ok, snapshot } = await plugins.uninstall('drink.water');
  assert.deepEqual([ok, snapshot.plugins], [true, []]);
});

test('a start forgets plugins that are gone from a root, and none that can’t be read for once', async t => {
  const root = place();
  const ids = ['drink.water', 'drink.tea', 'drink.milk'];
  for (const id of ids) writePlugin(join(root, id), { ...drinkWater, id });
  const picked = writePlugin(place(), { ...drinkWater, id: 'picked.one' });
  const first = createTestPlugins(t);
  await first.plugins.startPluginService();
  await first.plugins.loadLocalPlugins({ roots: [root], paths: [] });
  await first.pick(picked, 'Load plugin');
  first.plugins.stopPluginService();

  // Four fates at once: water is deleted, tea is there but half written, milk now carries another
  // id, and the picked folder is gone. Only water and milk are forgotten, because the root can be
  // read and no longer has them. Tea may be whole again soon, and a picked plugin doesn't depend
  // on a root.
  rmSync(join(root, 'drink.water'), { recursive: true });
  writePlugin(join(root, 'drink.tea'), '{ "half":');
  writePlugin(join(root, 'drink.milk'), { ...drinkWater, id: 'drink.juice' });
  rmSync(picked, { recursive: true });
  const second = createTestPlugins(t, first.userDataPath);
  const storage = join(first.userDataPath, 'plugin-storage');
  writeFiles(storage, Object.fromEntries(ids.map(id => [`${id}.json`, '{}'])));
  for (const id of ids) await second.secretsStore.set(id, 'key', 'secret');
  await second.plugins.startPluginService();
  await second.plugins.loadLocalPlugins({ roots: [root], paths: [] });
  const left = ['drink.juice', 'drink.tea', 'picked.one'];
  assert.deepEqual([Object.keys(storedIn(second)).sort(), installedIn(second).sort()], [left, left]);
  // Stored data and secrets follow the same rule: they go with water and milk and stay for tea,
  // which is still listed.
  assert.deepEqual(readdirSync(storage), ['drink.tea.json']);
  assert.deepEqual([...second.secretsStore.stored.keys()], ['drink.tea key']);
});

// Crashes

for (const [when, recorded, left] of [
  ['before the new version was recorded', '1.0.0', '1.0.0'],
  ['after the new version was recorded', '2.0.0', '2.0.0'],
] as const)
  test(`an update that was cut short ${when} leaves version ${left}`, async t => {
    const first = createTestPlugins(t);
    const folder = place();
    await first.plugins.startPluginService();
    await first.pick(writePlugin(folder, { ...drinkWater, version: recorded }), 'Load plugin');
    first.plugins.stopPluginService();

    const installed = join(first.userDataPath, 'plugins-dev');
    const [now, earlier] = [join(installed, 'drink.water'), `.bak-drink.water-${'0'.repeat(32)}`];
    // The crash is set up by hand: the old copy has been put aside and the new one is in place,
    // but the tidying up never happened.
    renameSync(now, join(installed, earlier));
    writePlugin(now, { ...drinkWater, version: '2.0.0' });
    // Here the first install was already 2.0.0, so the folder just put aside holds that version as
    // well. It is overwritten with the old manifest, to make a choice of the wrong folder visible.
    if (recorded === '2.0.0') writePlugin(join(installed, earlier), drinkWater);

    const second = createTestPlugins(t, first.userDataPath);
    await second.plugins.startPluginService();
    const [plugin] = (await second.plugins.getSnapshot()).plugins;
    assert.deepEqual([plugin?.name, plugin?.version, plugin?.brokenReason], ['Drink Water', left, undefined]);
    // The recorded version decides which folder stays. The other one is removed, whichever of the
    // two it is.
    assert.deepEqual(installedIn(second), ['drink.water']);
  });

test('plugins follow what another computer with the same home does with them', async t => {
  // Only the interval is mocked. The short waits of until need the real setTimeout.
  t.mock.timers.enable({ apis: ['setInterval'] });
  const here = createTestPlugins(t);
  await here.plugins.startPluginService();
  const configSchema = { dice: { type: 'number' }, eyes: { type: 'number' } };
  const manifest = { ...drinkByScript, configSchema };
  await here.pick(writePlugin(place(), manifest, { 'main.js': '' }), 'Load plugin');
  const there = createTestPlugins(t, here.userDataPath);
  await there.plugins.startPluginService();
  const pages = () => there.platform.windows.all();
  const [first] = pages();
  assert.ok(first);

  await here.plugins.saveConfig('drink.water', { dice: 5 });
  // The snapshot shows the other program's change before any interval has passed, while the
  // running page is replaced only after the next look at the file.
  assert.deepEqual((await there.plugins.getSnapshot()).plugins[0]?.effectiveConfig, { dice: 5 });
  t.mock.timers.tick(5000);
  await until(() => pages().length === 1 && pages()[0] !== first);
  // Its form was filled in before.
  const { snapshot } = await there.plugins.saveConfig('drink.water', { dice: 1, eyes: 6 }, ['eyes']);
  // The form still showed an old value for dice. The third argument names eyes as the only field
  // that was changed, so the 1 is ignored, the other computer's 5 stays and 6 is added.
  assert.deepEqual(snapshot.plugins[0]?.effectiveConfig, { dice: 5, eyes: 6 });
  await here.plugins.setEnabled('drink.water', false);
  const before = there.changes();
  t.mock.timers.tick(5000);
  await until(() => pages().length === 0 && there.changes() > before);
});

test('a list of plugins that can’t be read yet is waited for, and plugins run once it can', async t => {
  const first = createTestPlugins(t);
  await first.plugins.startPluginService();
  await first.pick(writePlugin(place(), drinkWater), 'Load plugin');
  first.plugins.stopPluginService();
  const list = join(first.userDataPath, 'burrowly-plugin-state.json');
  // A folder in the file's place makes reading fail in another way than a missing file does. A
  // missing list may mean that there are no plugins yet; this one must not be taken for empty, or
  // the installed copies would look like leftovers.
  renameSync(list, `${list}.kept`);
  mkdirSync(list);

  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { plugins, shown } = createTestPlugins(t, first.userDataPath);
  await plugins.startPluginService();
  const { trouble, plugins: known } = await plugins.getSnapshot();
  assert.deepEqual([trouble, known, installedIn(first)], ['outOfReach', [], ['drink.water']]);
  rmdirSync(list);
  renameSync(`${list}.kept`, list);
  t.mock.timers.tick(5000);
  // The count is falsy until the list has been read, which sets it apart from a count of zero
  // plugins.
  await until(() => plugins.countPlugins());
  assert.deepEqual(plugins.countPlugins(), { installed: 1, enabled: 1, broken: 0 });
  assert.equal((await plugins.getSnapshot()).trouble, undefined);
  // The plugin may not have set its timer by the first tick, so time is moved on again and again
  // until the words come.
  await until(() => {
    t.mock.timers.tick(300_000);
    return shown.includes('Drink!');
  });
});

test('what a plugin has planned for a time that the machine sleeps through comes soon after it wakes', async t => {
  const program = createTestPlugins(t);
  const { plugins, desktop, platform } = program;
  await plugins.startPluginService();
  await program.pick(
    writePlugin(place(), { ...drinkByScript, permissions: ['schedule'] }, { 'main.js': '' }),
    'Load plugin',
  );
  await until(() => platform.windows.all().length > 0);
  const { page } = platform.windows.all().at(-1)!;
  const token = String(desktop.optionsOf(platform.windows.all().at(-1)!).page.argument);
  // Timers stand still while a machine sleeps.
  let clock = Date.now();
  // The clock is moved by hand while the timers aren't touched, which is how a sleeping machine
  // looks from inside.
  t.mock.method(Date, 'now', () => clock);
  const inAnHour = new Date(clock + 3_600_000).toISOString();
  await desktop.request(page, pluginSdkCall(token), 'schedule.at', ['tea', inAnHour, 'cb-1'], false);
  // Two hours pass, so the call planned for one hour ahead is an hour late when the machine wakes.
  // It is then planned for one second after waking, neither dropped nor left to the rest of its
  // old timer.
  clock += 7_200_000;
  desktop.emitSession('resume');
  const [tea] = plugins.getInspectorState('drink.water').schedules;
  assert.equal(tea?.nextRunMs, clock + 1000);
});

// Settings

test('a plugin gets the settings that its form shows, and an update costs none of them', async t => {
  const program = createTestPlugins(t);
  const { plugins, platform, desktop } = program;
  await plugins.startPluginService();
  const folder = place();
  const release = (mostDice: number) => {
    const configSchema = {
      dice: { type: 'number', default: 2, max: mostDice },
      name: { type: 'text' },
      greeting: { type: 'text', default: '$t:hello' },
    };
    const files = { 'main.js': '', locales: { 'en.json': '{"hello":"Hello"}' } };
    return writePlugin(folder, { ...drinkByScript, configSchema }, files);
  };
  // The window is looked up at each call, because a refresh may have replaced it and its token.
  // The comparison in here keeps the form and the plugin in agreement at every step.
  async function settings(): Promise<unknown> {
    const window = platform.windows.all().at(-1)!;
    const token = String(desktop.optionsOf(window).page.argument);
    const got = await desktop.request(window.page, pluginSdkCall(token), 'config.get', [], false);
    assert.deepEqual((await plugins.getSnapshot()).plugins[0]?.effectiveConfig, got);
    return got;
  }
  await program.pick(release(5), 'Load plugin');
  assert.deepEqual(await settings(), { dice: 2, greeting: 'Hello' });
  await plugins.saveConfig('drink.water', { dice: 5, name: 'Ada', greeting: 'Hi' });

  // The saved 5 is now above the limit of 3, so the default 2 is shown in its place. The 5 itself
  // stays stored, even through a save that doesn't mention dice, and counts again once the limit
  // is back at 5.
  release(3);
  await plugins.refreshLocal('drink.water');
  assert.deepEqual(await settings(), { dice: 2, name: 'Ada', greeting: 'Hi' });
  await plugins.saveConfig('drink.water', { name: 'Bob', greeting: 'Hi' });
  release(5);
  await plugins.refreshLocal('drink.water');
  assert.deepEqual(await settings(), { dice: 5, name: 'Bob', greeting: 'Hi' });
});

test('of its icons, a plugin is listed with the one that is called like it', async t => {
  const program = createTestPlugins(t);
  await program.plugins.startPluginService();
  const icons = { cup: 'cup.svg', water: 'water.svg' };
  const drawing = (id: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path id="${id}" d="M0 0h9"/></svg>`;
  const files = { 'main.js': '', 'cup.svg': drawing('cup'), 'water.svg': drawing('water') };
  // The cup is listed first, so taking the first icon would fail. The last part of the id
  // drink.water picks the right one.
  const folder = writePlugin(place(), { ...drinkByScript, assets: { icons } }, files);
  const { snapshot } = await program.pick(folder, 'Load plugin');
  const [, drawn = ''] = snapshot.plugins[0]?.iconDataUrl?.split(',') ?? [];
  assert.match(Buffer.from(drawn, 'base64').toString(), /id="water"/);
});

test('a secret setting reaches the form as it was given, and the disk only encrypted', async t => {
  const program = createTestPlugins(t);
  const { plugins, desktop } = program;
  await plugins.startPluginService();
  const manifest = {
    ...drinkByScript,
    configSchema: {
      key: { type: 'secret' },
      city: { type: 'text', label: '$t:city' },
      accounts: { type: 'list', itemSchema: { pin: { type: 'secret' } } },
    },
  };
  const files = { 'main.js': '', locales: { 'en.json': '{"city":"City"}' } };
  const folder = writePlugin(place(), manifest, files);
  await program.pick(folder, 'Load plugin');

  const config = { key: 'open sesame', city: 'Bergen', accounts: [{ pin: 'sesame too' }] };
  const { snapshot } = await plugins.saveConfig('drink.water', config);
  assert.deepEqual(snapshot.plugins[0]?.effectiveConfig, config);
  assert.equal(snapshot.plugins[0]?.configSchema?.city?.label, 'City');
  assert.doesNotMatch(JSON.stringify(storedIn(program)), /sesame/);

  // Only a translation changes and the manifest stays the same, yet the label in the form has to
  // follow.
  writeFiles(folder, { locales: { 'en.json': '{"city":"Town"}' } });
  const refreshed = (await plugins.refreshLocal('drink.water')).snapshot.plugins[0];
  assert.equal(refreshed?.configSchema?.city?.label, 'Town');

  // Without the store the secrets come out as empty strings. Saving a real secret is refused, but
  // saving the form just as it was shown is allowed.
  desktop.setSecretsAvailable(false);
  const unreadable = { key: '', city: 'Bergen', accounts: [{ pin: '' }] };
  assert.deepEqual((await plugins.getSnapshot()).plugins[0]?.effectiveConfig, unreadable);
  const refused = await plugins.saveConfig('drink.water', config);
  assert.match(refused.error ?? '', /can't reach now\. Unlock it/);
  assert.ok((await plugins.saveConfig('drink.water', unreadable)).ok);
  desktop.setSecretsAvailable(true);
  // The empty key that was saved meanwhile didn't replace the stored one: it couldn't be read at
  // that moment, so seal kept the earlier sealed value.
  assert.equal((await plugins.getSnapshot()).plugins[0]?.effectiveConfig?.key, 'open sesame');

  // As with another keyring.
  const { mock } = t.mock.method(program.platform.secrets, 'decrypt', () => assert.fail());
  // A new word replaces a secret that can no longer be read. Only an empty value makes seal look
  // at the earlier one.
  assert.ok((await plugins.saveConfig('drink.water', { ...unreadable, key: 'new word' })).ok);
  mock.restore();
  assert.equal((await plugins.getSnapshot()).plugins[0]?.effectiveConfig?.key, 'new word');

  // One that can be read was seen by whoever empties it.
  assert.ok((await plugins.saveConfig('drink.water', unreadable)).ok);
  assert.equal((await plugins.getSnapshot()).plugins[0]?.effectiveConfig?.key, '');
});

test('a sound that the user picks comes back for the form, or in words why it can’t', async t => {
  const program = createTestPlugins(t);
  const { plugins, desktop } = program;
  await plugins.startPluginService();
  const manifest = { ...drinkByScript, configSchema: { bell: { type: 'sound' } } };
  await program.pick(writePlugin(place(), manifest, { 'main.js': '' }), 'Load plugin');
  const files = writeFiles(place(), {
    'bell.wav': 'ding',
    'song.txt': 'la',
    'long.ogg': 'x'.repeat(2 ** 21),
  });
  // An undefined choice is a dialog closed without a file, which counts as success and not as an
  // error. The long file has 2,097,152 bytes and an accepted ending, so it is its size that gets
  // it refused.
  for (const [chosen, expected] of [
    [undefined, { ok: true, canceled: true }],
    ['song.txt', { ok: false, error: 'Plugin sound format is not supported.' }],
    ['long.ogg', { ok: false, error: 'Plugin sound file is too large.' }],
  ] as const) {
    desktop.answerNext(chosen && [join(files, chosen)]);
    const { snapshot: _, ...answer } = await plugins.pickConfigSound('drink.water');
    assert.deepEqual(answer, expected);
  }
  desktop.answerNext([join(files, 'bell.wav')]);
  const { sound } = await plugins.pickConfigSound('drink.water');
  assert.equal(sound?.name, 'bell.wav');
  // What the picker returns can be saved as it is, without the form changing anything about it.
  assert.ok((await plugins.saveConfig('drink.water', { bell: sound })).ok);
});

test('a question that was settled while another one stood there isn’t asked', async t => {
  const { platform, desktop } = createTestPlugins(t);
  const confirm = createConsent({ dialogs: platform.dialogs, nameOf: () => 'Drink Water' });
  let isNeeded = true;
  // Both questions are raised at once, so the second one has to wait for the first. Its isNeeded
  // reads the variable only when called, and by then the answer has become false.
  const answers = [true, false].map(isFirst =>
    confirm({ manifest: drinkWater as never, isNeeded: () => isFirst || isNeeded }),
  );
  isNeeded = false;
  desktop.answerNext('Cancel');
  // Cancel settles only the first question. The second comes out as agreed without a box, since
  // there was nothing left to ask.
  assert.deepEqual(await Promise.all(answers), [false, true]);
  assert.equal(desktop.messageBoxes().length, 1);
});

test('a warning of the local network stands above all hosts, however many a plugin names', () => {
  // 600 hosts make a text far longer than a dialog can show, so a warning below them would be out
  // of sight. The second manifest has no permission for the local network, but names an address
  // inside one, and must get the same first line.
  const hosts = Array.from({ length: 600 }, (_, at) => `${at}.example.org`);
  const manifest = { runtime: 'javascript', permissions: ['network:local'], network: { hosts } };
  const router = { ...manifest, permissions: ['network'], network: { hosts: ['192.168.0.1'] } };
  for (const asking of [manifest, router]) {
    const [first] = formatPermissionDialogDetail(asking as never).split('\n');
    assert.equal(first, t('plugins.consent.localNetwork'));
  }
});
