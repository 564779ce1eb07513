/*
 * Drives the whole settings screen as a user would, by visible names, and checks which host calls
 * follow. open shows the screen with a stubbed answer for each call, and a test overrides those it
 * cares about. Most steps then press, choose or type, take the next recorded call with nextAsked
 * and compare its name and arguments, while askedSince proves that nothing was sent. Answers
 * arrive asynchronously, so shows and until wait for the screen before the next step.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { getActiveMessages } from '../../../src/i18n';
import { until } from '../../../src/testing';
import {
  type Answers,
  askedSince,
  choose,
  leaveField,
  nextAsked,
  offers,
  press,
  pressKey,
  show,
  shows,
  tell,
  text,
  type,
  valueIn,
} from '../testing';

/**
 * Imported at run time, so React and the screen load after the static imports above, '../testing'
 * among them, have been evaluated.
 */
const { useState } = await import('react');
const { I18nProvider } = await import('../app/i18n');
const { SettingsScreen } = await import('./SettingsScreen');

/**
 * Starting point for all tests. Settings left out here, such as petConfinementEnabled, reach the
 * screen as undefined.
 */
const preferences = {
  appearanceTheme: 'system',
  openDefaultPetOnLaunch: true,
  petPoolEnabled: true,
  petPoolOrder: ['fern', 'otto', 'vela'],
  pinnedPets: ['otto'],
  petScale: 1,
  petGravityEnabled: false,
  petToggleShortcut: 'Alt+P',
  reactionAnimationOverrides: { testing: 'idle' },
};
const scales = [1, 2].map(value => ({ value, label: `${value}×` }));
/**
 * One pet of at most two is pinned, which leaves room for exactly one more, and 'moss' is a
 * candidate outside the pool.
 */
const state = {
  preferences,
  defaultPetName: 'Quillby',
  areKept: true,
  petScaleOptions: scales,
  hudScaleOptions: scales,
  petPoolCandidates: ['fern', 'otto', 'vela', 'moss'].map(id => ({ id, displayName: id.toUpperCase() })),
  pinnedPetsLimit: 2,
};
const animations = ['idle', 'waving'].map(id => ({ id, label: id, description: '' }));
/**
 * Both reactions default to 'waving' and only 'testing' is overridden, so a test can tell a
 * default from a choice.
 */
const reactions = {
  reactions: ['testing', 'success'].map(id => ({
    id,
    label: id,
    description: '',
    defaultAnimation: 'waving',
  })),
  animations,
  overrides: preferences.reactionAnimationOverrides,
  waitingAnimationDurationOptions: [],
  previewSpriteUrl: '',
};

/**
 * Brings the screen up and returns one list that collects themes and token handoffs alike, in the
 * order they were reported. The caller's answers are spread last and so win over the defaults.
 */
function open(t: TestContext, answers: Answers = {}): unknown[] {
  const themes: unknown[] = [];
  // Starts from the fixed preferences each time: patches of successive saves do not add up, and an
  // answer holds only the latest one.
  const changed = (patch: object) => ({ ...state, preferences: { ...preferences, ...patch } });
  show(
    t,
    <SettingsScreen
      onAppearanceThemeChange={theme => themes.push(theme)}
      onTokenHandoff={handoff => themes.push(handoff)}
    />,
    {
      getSettingsState: () => state,
      getReactionAnimationSettings: () => reactions,
      getLaunchAtLogin: () => ({ supported: true, enabled: false }),
      getUpdateStatus: () => ({ state: 'available', currentVersion: '4.1.0', latestVersion: '4.2.0' }),
      getLanStatus: () => undefined,
      getKeySigns: () => ({}),
      getPluginsSnapshot: () => ({ plugins: [{ enabled: true, approvedPermissions: ['pet:move'] }] }),
      // The preferred speaker 'gone' is in no device list, which puts the screen into the state of
      // an unavailable preference.
      getVoiceDevices: () => ({
        input: { devices: [{ deviceId: 'mic', label: 'Desk' }] },
        output: { devices: [] },
        preferredInputDeviceId: null,
        preferredOutputDeviceId: 'gone',
        inputResolution: 'system-default',
        outputResolution: 'preferred-unavailable',
      }),
      updatePreferences: changed,
      setPetPoolOrder: (petPoolOrder: string[]) => changed({ petPoolOrder }),
      setPetPinned: () => changed({ pinnedPets: ['otto', 'moss'] }),
      ...answers,
    },
  );
  return themes;
}

test('each switch saves its own setting, and moves once that is stored', async t => {
  // Gets the resolver of the latest save, so the test decides when the host has stored it.
  let store = (_: object) => {};
  open(t, { updatePreferences: () => new Promise(resolve => (store = resolve)) });
  for (const [name, patch] of [
    ['Show pet on launch', { openDefaultPetOnLaunch: false }],
    ['Idle cursor gaze', { idleCursorGazeEnabled: false }],
    ['Limit pet to its window', { petConfinementEnabled: true }],
    ['Allow pets on multiple monitors', { petCrossDisplayEnabled: true }],
    ['Apply gravity to pets', { petGravityEnabled: true }],
    ['Use a different pet per session', { petPoolEnabled: false }],
  ] as const) {
    await until(() => offers(name));
    // Taken before the press, to show below that the switch has not moved while its save is
    // pending.
    const before = valueIn(name);
    await press(name);
    assert.deepEqual(await nextAsked(), ['updatePreferences', patch]);
    await until(() => valueIn(name) === before);
    // Other controls are locked until the pending save is answered.
    assert.ok(!offers('Pet scale'), 'one thing at a time');
    store({ ...state, preferences: { ...preferences, ...patch } });
    // Each patch has a single key, so its first value is what the switch must now show.
    await until(() => offers(name) && valueIn(name) === Object.values(patch)[0]);
  }
});

test('a switch that is set while the screen is brought up to date stays as its user has set it', async t => {
  let stored = state;
  // Holds back each launch-at-login answer, which keeps a load of the screen unfinished until the
  // test lets it go.
  const answers: (() => void)[] = [];
  open(t, {
    getSettingsState: () => stored,
    getLaunchAtLogin: () =>
      new Promise(resolve => answers.push(() => resolve({ supported: true, enabled: false }))),
    updatePreferences: (patch: object) => {
      stored = { ...state, preferences: { ...preferences, ...patch } };
      return stored;
    },
  });
  await until(() => answers.length === 1);
  answers[0]?.();
  await until(() => offers('Apply gravity to pets'));
  // Starts a second load, which hangs at the same answer while the switch is pressed.
  tell('onDashboardRefresh');
  await until(() => answers.length === 2);
  await press('Apply gravity to pets');
  await until(() => valueIn('Apply gravity to pets') === true);
  // Lets the older load finish after the newer save; its result must not put the switch back to
  // false.
  answers[1]?.();
  // Two turns of the event loop give a late overwrite time to happen. Waiting with until would
  // prove nothing, as the value is already true.
  await new Promise(setImmediate);
  await new Promise(setImmediate);
  assert.equal(valueIn('Apply gravity to pets'), true);
});

test('lists and buttons save what they say', async t => {
  const themes = open(t, {
    setLaunchAtLogin: () => ({ supported: true, enabled: true }),
    resetDefaultPetPosition: () => state,
    // Still names 'gone' as the speaker, so the later choice of the system default departs from a
    // preference that is set.
    saveVoiceDevicePreferences: () => ({
      input: { devices: [] },
      output: { devices: [] },
      preferredOutputDeviceId: 'gone',
      outputResolution: 'preferred-unavailable',
    }),
    getI18n: () => ({ messages: {} }),
    openUpdateReleasePage: () => undefined,
    checkForUpdates: () => ({ state: 'current', currentVersion: '4.1.0' }),
  });
  await shows('Version 4.2.0 is available.');
  // Each step is a function, so it runs in its turn in the loop and not while the list is being
  // built.
  for (const [use, asked] of [
    [() => choose('Pet scale', '2×'), ['updatePreferences', { petScale: 2 }]],
    [() => choose('Plugin HUD scale', '2×'), ['updatePreferences', { hudScale: 2 }]],
    [() => choose('Appearance', 'Dark'), ['updatePreferences', { appearanceTheme: 'dark' }]],
    [() => press('Launch at login'), ['setLaunchAtLogin', true]],
    [() => press('Reset Pet Position'), ['resetDefaultPetPosition']],
    [
      () => choose('Select microphone', 'Desk'),
      ['saveVoiceDevicePreferences', { preferredInputDeviceId: 'mic' }],
    ],
    [
      () => choose('Select speaker', 'System default (OS configured)'),
      ['saveVoiceDevicePreferences', { preferredOutputDeviceId: null }],
    ],
    [() => choose('Language', 'System default'), ['updatePreferences', { locale: 'system' }]],
    [() => press('Clear: Hide/show pet shortcut'), ['updatePreferences', { petToggleShortcut: '' }]],
    [() => press('Update Available'), ['openUpdateReleasePage']],
    [() => press('Check for Updates'), ['checkForUpdates']],
  ] as const) {
    await use();
    assert.deepEqual(await nextAsked(), asked);
  }
  await shows('Up to date.');
  // The first entry comes from loading, the second from the choice. Later answers carry 'system'
  // again, because changed starts over each time, and must not be reported as a new theme.
  assert.deepEqual(themes, ['system', 'dark']);
});

test('sessions get pets in the order that their user gives them', async t => {
  open(t);
  // The steps build on each other: every answer returns the order just sent, so 'Move down' starts
  // from otto, fern, vela and ends at fern, otto, vela.
  for (const [name, order] of [
    ['Move up: OTTO', ['otto', 'fern', 'vela']],
    ['Move down: OTTO', ['fern', 'otto', 'vela']],
    ['Remove from pool: OTTO', ['fern', 'vela']],
    ['Add to pool', ['fern', 'vela', 'otto']],
  ] as const) {
    // Adding takes two steps: the pet is picked in a list of the same name, then the button is
    // pressed.
    if (name === 'Add to pool') await choose(name, 'OTTO');
    await press(name);
    assert.deepEqual(await nextAsked(), ['setPetPoolOrder', order]);
    // Controls are locked during a save, so an offered one tells that the answer has arrived.
    await until(() => offers('Pet scale'));
  }
  // After the last step fern is first and otto last, so neither has anywhere further to go.
  assert.ok(!offers('Move up: FERN') && !offers('Move down: OTTO'));
});

test('pets are pinned while there is room, and can always be let go', async t => {
  open(t);
  await press('MOSS');
  assert.deepEqual(await nextAsked(), ['setPetPinned', 'moss', true]);
  // otto and moss now fill the limit of two.
  await shows('Pin limit reached. Unpin a pet before pinning another.');
  await until(() => offers('MOSS'));
  // At the limit an unpinned pet is locked, while the pinned moss stays on offer so that it can be
  // let go.
  assert.ok(!offers('FERN'));
});

test('new keys are heard, refused where others need them, and given back where the desktop refuses', async t => {
  // The host answers the save with this refusal and with preferences that still hold the old keys.
  const refused = { accelerator: 'Alt+P', status: 'conflict', reason: 'Another program has these keys.' };
  open(t, {
    recordsShortcut: () => undefined,
    updatePreferences: () => ({ ...state, petToggleShortcutStatus: refused }),
  });
  await press('Hide/show pet shortcut: Alt P');
  assert.deepEqual(await nextAsked(), ['recordsShortcut', true]);
  const keys = { metaKey: false, ctrlKey: true, altKey: false, shiftKey: false };
  // Ctrl+C is turned down on the screen itself, and recording goes on: neither a save nor the end
  // of recording has been asked for.
  pressKey('c', { ...keys, code: 'KeyC' });
  await shows('Other programs need these keys.');
  assert.deepEqual(askedSince(), []);
  pressKey('k', { ...keys, code: 'KeyK', altKey: true });
  // Ending the recording and saving may be asked in either order, so the two calls are sorted
  // before they are compared.
  const asked = [await nextAsked(), await nextAsked()];
  assert.deepEqual(asked.sort(), [
    ['recordsShortcut', false],
    ['updatePreferences', { petToggleShortcut: 'CommandOrControl+Alt+K' }],
  ]);
  await shows('Another program has these keys.');
  // The refused keys are gone and the earlier ones are back.
  assert.ok(offers('Hide/show pet shortcut: Alt P'));
});

test('a reaction gets another animation beside those that others have, and its own one back', async t => {
  open(t);
  await shows('4.2.0');
  await press('Reaction Mapping');
  await choose('success', 'idle');
  // Overrides are saved as a whole map, so the one for 'testing' must travel along or it would be
  // lost.
  const both = { testing: 'idle', success: 'idle' };
  assert.deepEqual(await nextAsked(), ['updatePreferences', { reactionAnimationOverrides: both }]);
  await press('Reset to Defaults');
  assert.deepEqual(await nextAsked(), ['updatePreferences', { reactionAnimationOverrides: {} }]);
  await press('Bring my animations back');
  // Brings back the map from before the reset, not just the latest change.
  assert.deepEqual(await nextAsked(), ['updatePreferences', { reactionAnimationOverrides: both }]);
  await choose('testing', 'waving');
  // 'waving' is the default of 'testing', so its override is removed and not stored as a choice.
  // The stubbed reaction settings hold no other override, which leaves the map empty.
  assert.deepEqual(await nextAsked(), ['updatePreferences', { reactionAnimationOverrides: {} }]);
});

/**
 * Wraps the screen in a provider whose locale the test can change from outside while the screen
 * stays mounted.
 */
function Reader({ choice }: { choice: { speak(locale: 'en' | 'fr'): void } }) {
  const [locale, setLocale] = useState<'en' | 'fr'>('en');
  // Hands the state setter out during render, replacing the empty function that the test put
  // there.
  choice.speak = setLocale;
  // The messages stay the same whatever the locale, so new words on the screen can only come from
  // the host's answers.
  const snapshot = { locale, localePreference: locale, messages: getActiveMessages() };
  return (
    <I18nProvider snapshot={snapshot} onReload={() => {}}>
      <SettingsScreen onAppearanceThemeChange={() => {}} onTokenHandoff={() => {}} />
    </I18nProvider>
  );
}
test('what is open speaks the language that was chosen, also in the host’s own words', async t => {
  const choice = { speak(_: 'en' | 'fr') {} };
  let label = 'Testing';
  show(t, <Reader choice={choice} />, {
    getSettingsState: () => state,
    getLaunchAtLogin: () => ({ supported: true, enabled: false }),
    getUpdateStatus: () => ({ state: 'current', currentVersion: '4.1.0' }),
    getLanStatus: () => undefined,
    getReactionAnimationSettings: () => ({
      ...reactions,
      reactions: [{ ...reactions.reactions[0], label }],
    }),
  });
  await press('Reaction Mapping');
  await shows('Testing');
  // Changed before the locale, so that asking the host again after the switch finds the new label.
  // A screen that kept its first answer would go on showing 'Testing'.
  label = 'Tests en cours';
  choice.speak('fr');
  await shows('Tests en cours');
});

test('plugins may do what their user has switched on, and quiet hours begin when a whole time stands there', async t => {
  // Each answer is these gates plus one patch, so earlier switches do not carry over to later
  // ones.
  const gates = {
    allowPluginAudio: true,
    allowPluginVoice: true,
    allowDynamicSpeech: false,
    allowMicrophone: false,
    quietHours: { enabled: false, start: '22:00', end: '08:00' },
  };
  open(t, {
    getProviderProfiles: () => ({ gates }),
    updateProviderGates: (patch: object) => ({ gates: { ...gates, ...patch } }),
  });
  await press('Plugin Platform');
  // Each switch sends its own key alone. Quiet hours are nested, so the whole object goes out,
  // with start and end beside the changed enabled.
  for (const [name, patch] of [
    ['Plugins may play sound', { allowPluginAudio: false }],
    ['Plugins may speak (voice)', { allowPluginVoice: false }],
    ['Allow AI-generated pet speech', { allowDynamicSpeech: true }],
    ['Allow microphone (push-to-talk)', { allowMicrophone: true }],
    ['Quiet hours', { quietHours: { ...gates.quietHours, enabled: true } }],
  ] as const) {
    await press(name);
    assert.deepEqual(await nextAsked(), ['updateProviderGates', patch]);
  }
  const field = 'Quiet window: From';
  await type(field, '2');
  await type(field, '2x');
  // Leaving the field is the moment of checking: '2x' is no time, so nothing is saved, but the
  // text stays for its user to correct.
  leaveField();
  assert.deepEqual(askedSince(), []);
  assert.equal(valueIn(field), '2x');
  await shows('Quiet window must be HH:mm.');
  // Four digits are taken as a time, here '21:30', and still nothing is sent until the field is
  // left.
  await type(field, '2130');
  assert.deepEqual(askedSince(), []);
  leaveField();
  const [, { quietHours }] = (await nextAsked()) as [string, typeof gates];
  assert.equal(quietHours.start, '21:30');
  assert.ok(!text().includes('must be HH:mm'));
});

/**
 * Also what the stubbed host answers when the listener is switched on.
 */
const listening = { enabled: true, address: '10.0.0.2', port: 18420, listening: true };
const claude = { id: 'c1', name: 'Server', scopes: ['status', 'react'], revoked: false };

test('agents elsewhere get in only after a warning was read', async t => {
  // The host has one address to offer, but none is chosen yet, so switching on cannot go ahead at
  // first.
  const off = { config: { enabled: false, address: null, port: null }, clients: [], addresses: ['10.0.0.2'] };
  open(t, { getRemoteSnapshot: () => off, configureRemote: () => ({ ...off, config: listening }) });
  await press('Remote Control');
  // Pairing waits for a running listener.
  assert.ok(!offers('Pair New Client'));
  await press('Listener Status');
  await shows('First choose an address and a port.');
  await press('10.0.0.2');
  // Pressing the address also filled the empty port with the usual one.
  assert.equal(valueIn('Port'), '18420');
  await press('Listener Status');
  await shows('Unencrypted TCP Transport Warning');
  // The confirm button is locked until the warning has been acknowledged.
  assert.ok(!offers('Enable Remote Control'));
  await press('I acknowledge');
  // Neither choosing the place nor ticking the box has reached the host; only the confirmation
  // does.
  assert.deepEqual(askedSince(), []);
  await press('Enable Remote Control');
  const place = { address: '10.0.0.2', port: 18420 };
  assert.deepEqual(await nextAsked(), ['configureRemote', { enabled: true, ...place }]);
  await until(() => offers('Pair New Client'));
  // Switching off needs no warning and sends no place.
  await press('Listener Status');
  assert.deepEqual(await nextAsked(), ['configureRemote', { enabled: false }]);
});

test('a server is paired with no more rights than its user gives, and loses them after a question', async t => {
  // Stays the same through the whole test, so the client is still listed as active after it was
  // revoked, and its token can be rotated afterwards.
  const snapshot = {
    config: listening,
    clients: [claude],
    addresses: ['10.0.0.2'],
    commandPackage: 'cli.tgz',
  };
  const credentials = { clientId: 'c2', token: 'secret' };
  const told = open(t, {
    getRemoteSnapshot: () => snapshot,
    pairRemoteClient: () => credentials,
    rotateRemoteClient: () => credentials,
    revokeRemoteClient: () => ({ revoked: true }),
  });
  await press('Remote Control');
  for (const [name, scopes] of [
    ['Laptop', ['status', 'react']],
    ['Server 2', ['status', 'react', 'say']],
  ] as const) {
    await press('Pair New Client');
    // A name is required before a token can be made.
    assert.ok(!offers('Generate Token'));
    // The leading blank must be missing from the request below.
    await type('Client / Agent Name', ` ${name}`);
    // Ticked for the second client alone, whose three scopes include 'say'.
    if (scopes.length > 2) await press('say (Show speech bubbles on default pet)');
    await press('Generate Token');
    assert.deepEqual(await nextAsked(), ['pairRemoteClient', { name, scopes }]);
    await shows('New agent client paired.');
    await until(() => offers('Pair New Client'));
  }
  const handoff = { result: credentials, endpoint: 'tcp://10.0.0.2:18420', commandPackage: 'cli.tgz' };
  // The list also holds the theme reported at loading, so only its last entry is compared.
  assert.deepEqual(told.at(-1), handoff);

  await press('Revoke: Server');
  await shows('Revoke Client Access?');
  await press('Cancel');
  // Cancelling the question must leave the host unasked.
  assert.deepEqual(askedSince(), []);
  await press('Revoke: Server');
  // The bare name is the dialog's button; the one in the row also names its client.
  await press('Revoke');
  assert.deepEqual(await nextAsked(), ['revokeRemoteClient', 'c1']);
  await press('Rotate Token: Server');
  await press('Rotate Token');
  assert.deepEqual(await nextAsked(), ['rotateRemoteClient', 'c1']);
});

test('a slider saves where it comes to rest, and not each step on its way', async t => {
  // Only setTimeout is replaced, so the delay before saving moves with tick and not with real
  // time.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  open(t);
  await type('Pet bounciness', '0.6');
  await type('Pet bounciness', '0.7');
  t.mock.timers.tick(300);
  await type('Pet bounciness', '0.8');
  // 600 ms have passed since the first value but only 300 since the last: each new value starts
  // the wait afresh.
  t.mock.timers.tick(300);
  assert.deepEqual(askedSince(), []);
  // Now 500 ms have passed since 0.8, and that value alone is saved.
  t.mock.timers.tick(200);
  assert.deepEqual(await nextAsked(), ['updatePreferences', { petBounciness: 0.8 }]);
  await until(() => offers('Pet scale'));
  // No late call follows for 0.6 or 0.7.
  assert.deepEqual(askedSince(), []);
});

test('an office sees who is there, whose pet is visiting, and what is wrong with its map', async t => {
  // 'ben' is the current host and has no position, 'cleo' has one, and one issue names a missing
  // way back between 'ada' and 'cleo'.
  const status = {
    ...{
      mode: 'server',
      localHost: 'ada',
      currentHost: 'ben',
      auth: 'token',
      authSource: 'env',
      topologyHosts: 2,
      topologyLinks: 1,
    },
    clients: [{ host: 'ben' }, { host: 'cleo', position: { x: 3, y: 4 } }],
    topologyIssues: [{ code: 'missing_reverse', host: 'ada', edge: 'left', neighbor: 'cleo' }],
  };
  open(t, { getLanStatus: () => status });
  await press('LAN');
  await shows('3, 4');
  await shows('ada left cleo');
  // Checks that the words stand in the right row: ben without a position and as owner, then cleo
  // at 3, 4 as merely connected.
  assert.match(text(), /benNo position.*?Owner.*cleo3, 4Connected/);
});

test('what is changed elsewhere, in the tray or a pet’s menu, shows here as well', async t => {
  // Read anew at each getSettingsState, so changing it stands for a change made outside this
  // screen.
  let openDefaultPetOnLaunch = true;
  open(t, {
    getSettingsState: () => ({ ...state, preferences: { ...preferences, openDefaultPetOnLaunch } }),
  });
  await until(() => valueIn('Show pet on launch') === true);
  openDefaultPetOnLaunch = false;
  // Without this signal from the host the screen would have no reason to ask again.
  tell('onDashboardRefresh');
  await until(() => valueIn('Show pet on launch') === false);
});
