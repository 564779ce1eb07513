/*
 * Drives the whole plugins screen against a host whose answers each test chooses. A test opens the
 * screen with a list of plugins, presses and types by the labels a user sees, and then checks both
 * the texts shown and the calls that reached the host. The fixtures are shared and are spread into
 * new objects where a test needs a variant. Since answers arrive asynchronously, a test waits for
 * a text that proves a state before it asserts that something else is absent.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { until } from '../../../src/testing';
import {
  type Answers,
  askedSince,
  choose,
  host,
  leaveField,
  nextAsked,
  offers,
  press,
  show,
  shows,
  tell,
  text,
  type,
  valueIn,
} from '../testing';

/**
 * Static imports are evaluated before this line, so the testing module has run by the time the
 * screen is loaded.
 */
const { PluginsScreen } = await import('./PluginsScreen');

/**
 * Installed at 1.0.0 while the catalog in `open` has 1.1.0, which is why an update is on offer for
 * it.
 */
const water = {
  id: 'water',
  name: 'Water',
  version: '1.0.0',
  enabled: true,
  source: 'catalog',
  approvedPermissions: ['timer'],
  configSchema: {
    line: { type: 'text', label: 'Line' },
    loud: { type: 'boolean', label: 'Loud' },
    often: { type: 'number', label: 'Often', min: 1, max: 9 },
  },
  effectiveConfig: { line: 'Drink!', loud: false, often: 2 },
};
/**
 * The catalog has a newer version of this one too, but `bundled` keeps the update from being
 * offered.
 */
const tea = { ...water, id: 'tea', name: 'Tea', bundled: true, version: '2.0.0' };

/** `plugins` are those that the host knows by now. */
async function open(t: TestContext, plugins: object[], answers: Answers = {}) {
  // Succeeds without changing anything: the answer carries the list that the test opened with.
  const done = async () => ({ ok: true, snapshot: { plugins } });
  show(t, <PluginsScreen api={host} />, {
    // The array is handed out uncopied at each call, so a test that replaces `plugins[0]` changes
    // what the next request finds.
    getPluginsSnapshot: () => ({ plugins }),
    getPluginCatalogSnapshot: () => ({
      plugins: [
        { id: 'water', name: 'Water', version: '1.1.0', permissions: [] },
        { id: 'tea', name: 'Tea', version: '2.1.0', permissions: [] },
        { id: 'old', name: 'Old', version: '1', permissions: [], deprecated: true },
        { id: 'new', name: 'New', version: '1', permissions: ['clipboard'] },
      ],
    }),
    savePluginConfig: done,
    setPluginEnabled: done,
    installCatalogPlugin: done,
    updateCatalogPlugin: done,
    uninstallPlugin: done,
    executePluginCommand: done,
    refreshLocalPlugin: done,
    ...answers,
  });
  // This name comes from the catalog alone, so once it shows, the catalog has arrived and not just
  // the installed plugins.
  await shows('New');
}

test('what is typed into a plugin’s settings is lost neither by a look elsewhere, a refusal nor a save', async t => {
  const plugins = [water, tea];
  // Becomes the resolver of the save under way, so the test decides when the host answers and with
  // what.
  let end = (_: object) => {};
  await open(t, plugins, { savePluginConfig: () => new Promise(resolve => (end = resolve)) });
  await press('Configure: Water');
  await type('Line', 'Sip');
  await press('Close');
  // A new snapshot still says 'Drink!'. The typed text is held apart from snapshots and survives
  // both this and the closed dialog.
  tell('onPluginsRefresh');
  await press('Configure: Water');
  assert.equal(valueIn('Line'), 'Sip');
  await shows('Not saved yet');

  // Another computer has changed another setting meanwhile.
  plugins[0] = { ...water, effectiveConfig: { ...water.effectiveConfig, often: 5 } };
  await press('Save Configuration');
  // Saving asks for the plugins anew: `often` is 5 from the other computer, `line` is what was
  // typed here, and the last argument names only the touched key.
  assert.deepEqual(await nextAsked(), [
    'savePluginConfig',
    'water',
    { line: 'Sip', loud: false, often: 5 },
    ['line'],
  ]);
  // A refusal also brings a snapshot, but what is unsaved is only cut down after a success.
  end({ ok: false, error: 'The disk is full.', snapshot: { plugins } });
  await shows('The disk is full.');
  assert.equal(valueIn('Line'), 'Sip');

  await press('Save Configuration');
  // The second save has a promise of its own, and `end` must be its resolver by now. Calling the
  // first one again would do nothing.
  await nextAsked();
  // Changed after the save was sent, so it is not part of it. The snapshot below still has `loud`
  // false; the form can show true only if this change stays unsaved.
  await press('Loud');
  plugins[0] = { ...water, effectiveConfig: { ...water.effectiveConfig, line: 'Sip' } };
  end({ ok: true, snapshot: { plugins } });
  await shows('Plugin configuration saved.');
  assert.deepEqual([valueIn('Line'), valueIn('Loud')], ['Sip', true]);
  await shows('Not saved yet');

  // They are of this plugin alone.
  await press('Close');
  await press('Configure: Tea');
  await until(() => valueIn('Loud') === false);
  assert.ok(!text().includes('Not saved yet'));
});

test('plugins come, change and go only as their user says', async t => {
  await open(t, [water, tea]);
  // The catalog marks it as deprecated, so it can't be newly installed.
  assert.ok(!offers('Install Plugin: Old'));
  assert.ok(!offers('Update: Tea'), 'the program brings its own plugins');
  await press('Install Plugin: New');
  assert.deepEqual(await nextAsked(), ['installCatalogPlugin', 'new']);
  await press('Update: Water');
  assert.deepEqual(await nextAsked(), ['updateCatalogPlugin', 'water']);
  // The switch bears the plugin's name. Water is enabled, so pressing it asks for false.
  await press('Water');
  assert.deepEqual(await nextAsked(), ['setPluginEnabled', 'water', false]);

  await press('Configure: Tea');
  // Waits for the open details; before that, the missing button would prove nothing.
  await shows('Enabled');
  assert.ok(!offers('Uninstall'));
  await press('Close');
  await press('Configure: Water');
  await press('Uninstall');
  await shows('Uninstall Water?');
  await press('Cancel');
  assert.deepEqual(askedSince(), []);
  await press('Uninstall');
  await shows('Uninstall Water?');
  // The question is open now, so this press confirms it, while the one before only raised it.
  await press('Uninstall');
  assert.deepEqual(await nextAsked(), ['uninstallPlugin', 'water']);
});

test('what an organization or the catalog has decided about a plugin can’t be changed here', async t => {
  // Two separate reasons with the same result: one plugin comes from a team, the other is disabled
  // by the catalog.
  await open(t, [
    { ...water, source: 'team' },
    { ...tea, catalogDisabled: true },
  ]);
  assert.ok(!offers('Water') && !offers('Tea'));
  await press('Configure: Water');
  // Reloading stays possible, and its button shows that the details are open before the loop looks
  // for what must be absent.
  await shows('Reload');
  for (const name of ['Enabled', 'Uninstall', 'Save Configuration', 'Line']) assert.ok(!offers(name), name);
});

test('a new version that wants more waits for its user’s word', async t => {
  const waitsFor = { permissions: ['clipboard'], hosts: ['a.example'] };
  await open(t, [{ ...water, source: 'local', waitsFor }]);
  // The permission appears under its readable name, the host as it is written.
  await shows('it also wants Clipboard, a.example');
  await press('Load plugin: Water');
  assert.deepEqual(await nextAsked(), ['refreshLocalPlugin', 'water']);
});

test('a command with questions gets its answers, and they are there again after a failure', async t => {
  const form = {
    submitLabel: 'Send',
    fields: [
      { id: 'what', type: 'text', label: 'What', required: true },
      {
        id: 'when',
        type: 'select',
        label: 'When',
        options: ['Now', 'Later'].map(label => ({ value: label, label })),
      },
    ],
  };
  const commands = [
    { id: 'go', title: 'Go' },
    { id: 'ask', title: 'Ask', form },
  ];
  // The snapshot of a failed answer replaces the known one too. Without the commands in it, “Ask”
  // would be gone and could not be opened again.
  const failed = { ok: false, error: 'Too late.', snapshot: { plugins: [{ ...water, commands }] } };
  await open(t, [{ ...water, commands }], { executePluginCommand: () => failed });
  await press('Configure: Water');
  await press('Go');
  // A command without a form runs at the first press and has no values to send.
  assert.deepEqual(await nextAsked(), ['executePluginCommand', 'water', 'go', undefined]);
  await press('Ask');
  await type('What', 'Tea');
  await choose('When', 'Later');
  // Opening and filling in the form must not reach the host; only Send does.
  assert.deepEqual(askedSince(), []);
  await press('Send');
  const answers = { what: 'Tea', when: 'Later' };
  assert.deepEqual(await nextAsked(), ['executePluginCommand', 'water', 'ask', answers]);
  await shows('Too late.');
  // Closes the form alone. Opened again, it can be sent at once with the same answers.
  await press('Close: Ask');
  await press('Ask');
  await press('Send');
  assert.deepEqual(await nextAsked(), ['executePluginCommand', 'water', 'ask', answers]);
  await shows('Too late.');
  // Closing the plugin's details would lose the answers, so it asks first, and Cancel leads back
  // to the filled form.
  await press('Close');
  await shows('“Ask” is filled in, but not sent');
  await press('Cancel');
  await press('Send');
  assert.deepEqual(await nextAsked(), ['executePluginCommand', 'water', 'ask', answers]);
});

test('each kind of setting saves what its user has made of it', async t => {
  // Label 'Mon' has the value 'mon', so the saved 'tue' shows that values are sent and not labels.
  const options = ['Mon', 'Tue'].map(label => ({ value: label.toLowerCase(), label }));
  const time = { type: 'time', label: 'Time' };
  const configSchema = {
    days: { type: 'multiSelect', label: 'Days', options },
    mood: { type: 'select', label: 'Mood', options },
    sound: { type: 'sound', label: 'Sound', default: 'chime' },
    story: { type: 'textarea', label: 'Story' },
    day: { type: 'date', label: 'Day' },
    often: { type: 'number', label: 'Often', min: 1 },
    reminders: {
      type: 'list',
      label: 'Reminders',
      maxItems: 2,
      itemSchema: {
        id: { type: 'text', label: 'Name' },
        scheduleType: { type: 'text', default: 'daily' },
        time,
      },
    },
  };
  const first = { id: 'Tea', scheduleType: 'daily', time: '16:00' };
  // No option has the value 'gone', so the select shows “Choose…” instead of a mood.
  const effectiveConfig = { days: ['mon'], mood: 'gone', sound: 'pop', reminders: [first] };
  const sound = { kind: 'user-sound', id: 's1', name: 'gong.wav' };
  const plugins = [{ ...water, configSchema, effectiveConfig }];
  await open(t, plugins, { pickPluginConfigSound: () => ({ ok: true, sound, snapshot: { plugins } }) });
  await press('Configure: Water');
  // The days go from mon to mon and tue, and the next press leaves tue.
  await press('Tue');
  await press('Mon');
  await shows('Choose…');
  await choose('Mood', 'Tue');
  await press('Clear');
  await shows('No sound');
  await press('Use default');
  await shows('chime');
  await press('Browse…');
  await shows('gong.wav');
  await type('Story', 'Once');
  // Read with the month first and saved as 2027-03-01.
  await type('Day', '3/1/2027');
  await type('Often', '0');
  await shows('This must be 1 or more.');
  await type('Often', '4');
  await shows('Tea · Daily at 16:00');
  await press('Add reminder');
  // `maxItems` is 2, and the one just added is the second.
  assert.ok(!offers('Add reminder'));
  // The first of two fields of that name is the first reminder's.
  await type('Time', '17:3');
  assert.ok(!text().includes('Time must be'));
  leaveField();
  await shows('Time must be HH:mm.');
  // Four digits are enough; the colon is put in.
  await type('Time', '1730');
  await shows('Tea · Daily at 17:30');
  // Takes away the earlier calls, such as the one for the sound, so that the next one found is the
  // save.
  askedSince();
  await press('Save Configuration');
  const [, , saved] = (await nextAsked()) ?? [];
  assert.deepEqual(saved, {
    ...{ days: ['tue'], mood: 'tue', sound, story: 'Once', day: '2027-03-01', often: 4 },
    reminders: [
      { ...first, time: '17:30' },
      { id: '', scheduleType: 'daily', time: '' },
    ],
  });
  // The host's answer to the save still holds the single reminder it began with, and the form
  // follows it again. One removal therefore empties the list, which must be saved as empty and not
  // left out.
  await press('Remove reminder');
  await press('Save Configuration');
  const [, , left] = (await nextAsked()) ?? [];
  assert.deepEqual((left as typeof effectiveConfig).reminders, []);
});

test('a list of plugins that can’t be had is asked for again, and a folder brings a new one', async t => {
  let isAway = true;
  let plugins: object[] = [];
  show(t, <PluginsScreen api={host} />, {
    getPluginsSnapshot() {
      if (isAway) throw new Error('Not now.');
      return { plugins };
    },
    getPluginCatalogSnapshot: () => ({ plugins: [] }),
    loadLocalPlugin() {
      // Set before the answer, because the list is asked for again after each action and must hold
      // the new plugin as well.
      plugins = [water];
      return { ok: true, snapshot: { plugins } };
    },
  });
  await shows('Not now.');
  isAway = false;
  await press('Retry');
  // An empty list is an answer, unlike the failure before it, and gets a text of its own.
  await shows('No plugins yet');
  await press('Load Local Plugin');
  // Water was not in the snapshot before, so this counts as loaded and not as refreshed.
  await shows('Local plugin loaded.');
  await shows('Water');
});
