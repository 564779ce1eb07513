/*
 * Raises right clicks on pets in a test desktop, reads the menu that opens and chooses items by
 * their labels. `setUp` builds the pet windows with one default pet and records what the menu
 * causes: refreshes by owner, requests to hide or pause, and changed settings. Labels are compared
 * as plain text with ticks and separators, and after a choice the records are compared too. The
 * plugin order is checked without a window, on `buildPluginItems` itself.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { createTestPetOwner } from '../app/testing';
import { setLocaleFromPreference } from '../i18n';
import type { DesktopWindow, MenuItem } from '../platform';
import { buildPluginItems, type PetMenuPlugins } from './plugin-menu';
import { createTestPetWindows } from './testing';

/**
 * `company` is spread first, so a test may add chat, talk or plugins, but can't replace
 * `settingsChanged` or `owners`, on which the records depend.
 */
function setUp(t: TestContext, company: Parameters<typeof createTestPetWindows>[1] = {}) {
  const refreshed: string[] = [];
  // A refresh without a pet is recorded as 'default all', one for a single pet as 'default
  // builtin', so one list shows who was asked and for what.
  const owner = (name: string) =>
    createTestPetOwner({ refresh: (petId = 'all') => refreshed.push(`${name} ${petId}`) });
  let settingsChanges = 0;
  const test = createTestPetWindows(t, {
    ...company,
    settingsChanged: () => void settingsChanges++,
    owners: {
      plugin: owner('plugin'),
      pinned: owner('pinned'),
      agent: owner('agent'),
      visits: owner('visits'),
      default: owner('default'),
    },
  });
  const { desktop, petWindows } = test;
  // Hiding and pausing share one list, so that their order can be compared as well.
  const hidden: string[] = [];
  const pet = petWindows.createDefaultPetWindow({
    position: { x: 0, y: 0 },
    content: { paused: false },
    onPositionChanged() {},
    onHideRequested: () => hidden.push('hidden'),
    onPauseRequested: () => hidden.push('paused'),
    onWindowCloseRequested() {},
  });
  // The menu is built asynchronously, so this lets the event loop turn until one is open. A menu
  // that is still open ends the wait at once and would be the one returned: close it or choose
  // from it first.
  async function rightClick(window: DesktopWindow = pet): Promise<readonly MenuItem[]> {
    desktop.emitPage(window.page, 'context-menu', { x: 100, y: 300 });
    while (desktop.openMenus().length === 0) await turn();
    return desktop.openMenus()[0]?.items ?? [];
  }
  // Several labels are a path: 'Size', 'Large' goes through the submenu.
  async function choose(...labels: string[]): Promise<void> {
    await rightClick();
    desktop.chooseMenu(...labels);
  }
  // The count is handed out as a function, because a plain number would stay at the 0 it has here.
  return { ...test, refreshed, hidden, rightClick, choose, settingsChanges: () => settingsChanges };
}

/**
 * A ticked item reads '✓ Medium' and a separator '-'. Whether an item is enabled doesn't show, so
 * tests look at that separately.
 */
const labelsOf = (items: readonly MenuItem[] = []) =>
  items.map(item => (item.kind === 'separator' ? '-' : `${item.checked ? '✓ ' : ''}${item.label}`));

test('the default pet’s menu offers the program, the pet’s looks, and to hide it', async t => {
  const { rightClick, state, hidden, choose, desktop } = setUp(t);
  // With an outfit chosen, the tick has to stand at 'Summer' and not at the automatic choice.
  state.setPetWardrobePreference('builtin', { outfit: 'summer' });
  const items = await rightClick();
  assert.deepEqual(labelsOf(items), [
    'Plugins...',
    'Open Control Center',
    'Outfit',
    'Size',
    'Flip horizontally',
    '-',
    'Pause All Pets',
    'Hide pet',
  ]);
  // Only outfits and sizes have submenus here, and they come in the order of the menu.
  const [outfits, sizes] = items.flatMap(item => ('submenu' in item && item.submenu ? [item.submenu] : []));
  assert.deepEqual(labelsOf(sizes), ['XS', 'Small', '✓ Medium', 'Large', 'Huge']);
  // The rest of this label names the outfit that is scheduled at the moment, so only its beginning
  // is compared.
  assert.match(labelsOf(outfits)[0] ?? '', /^Automatic · /);
  assert.deepEqual(labelsOf(outfits).slice(1), [
    '-',
    'Default',
    'Pajamas',
    'Weekend',
    'Halloween',
    'Winter Holidays',
    '✓ Summer',
    '-',
    'Edit Wardrobe…',
  ]);
  // Without this, the next right click would find the old menu still open and not wait for its
  // own.
  desktop.openMenus()[0]?.close();
  await choose('Pause All Pets');
  await choose('Hide pet');
  assert.deepEqual(hidden, ['paused', 'hidden']);
});

test('the menu speaks the language of its moment, down to its last item', async t => {
  const { rightClick } = setUp(t);
  // The language is set outside this test's own objects, so it is put back even when the assertion
  // fails.
  t.after(() => setLocaleFromPreference('en', ''));
  setLocaleFromPreference('pt-BR', '');
  assert.equal(labelsOf(await rightClick()).at(-1), 'Esconder o pet');
});

test('whoever has several pets reads that all change their size', async t => {
  const { motion, petWindows, rightClick } = setUp(t);
  const other = petWindows.createAgentPetWindow({
    petId: 'builtin',
    displayName: 'Fern',
    position: { x: 0, y: 0 },
    content: {},
    onCloseRequested() {},
  });
  // The size menu speaks of all pets once the motion engine knows more than one pet window, hence
  // two handles. That both lead to the same window doesn't matter here.
  for (const handle of ['default', 'pinned:fern']) motion.engine.registerPet(handle, () => other);
  const size = (await rightClick(other)).find(
    ({ kind, ...item }) => 'label' in item && item.label === 'Size',
  );
  assert.deepEqual(labelsOf(size && 'submenu' in size ? size.submenu : []).slice(0, 3), [
    'All pets',
    '-',
    'XS',
  ]);
});

test('a new size is kept with the bubbles’ size, and every pet follows, as does the Control Center', async t => {
  const { state, refreshed, choose, settingsChanges } = setUp(t);
  // Medium is the size already set: `changeScale` returns before it stores, refreshes or reports
  // anything.
  await choose('Size', 'Medium');
  assert.deepEqual(refreshed, []);
  await choose('Size', 'Large');
  const { petScale, hudScale } = state.getAppStateSnapshot().preferences;
  assert.deepEqual([petScale, hudScale], [1, 1.4]);
  // Visits are left out of a new size, while a change of looks reaches them too.
  assert.deepEqual(refreshed, ['default all', 'agent all', 'plugin all', 'pinned all']);
  assert.equal(settingsChanges(), 1);
  // The smallest two have bubbles of one size.
  for (const [name, scale] of [
    ['Small', 0.5],
    ['XS', 0.35],
  ] as const) {
    // `changeScale` gives up only if both scales are as before, so a step that changes the pet's
    // scale alone must be stored as well.
    await choose('Size', name);
    assert.equal(state.getAppStateSnapshot().preferences.petScale, scale);
  }
});

test('looks change in every window of the pet', async t => {
  const { state, refreshed, choose, opened, settingsChanges } = setUp(t);
  await choose('Flip horizontally');
  assert.ok(state.isPetFlippedHorizontally('builtin'));
  // `splice(0)` hands over the record and empties it, so the outfit's refreshes below are counted
  // from zero.
  assert.deepEqual(refreshed.splice(0), [
    'default builtin',
    'agent builtin',
    'plugin builtin',
    'visits builtin',
    'pinned builtin',
  ]);
  await choose('Outfit', 'Pajamas');
  // The outfit is stored asynchronously after the click, and the settings are reported last. The
  // flip before it reports none, so the first count can only come from the outfit.
  while (refreshed.length < 5 || settingsChanges() === 0) await turn();
  assert.equal(state.getPetWardrobePreference('builtin')?.outfit, 'pajamas');
  await choose('Outfit', 'Edit Wardrobe…');
  await choose('Plugins...');
  await choose('Open Control Center');
  // Only the wardrobe's page is opened for a certain pet.
  assert.deepEqual(opened, [
    { route: 'pets', petId: 'builtin' },
    { route: 'plugins' },
    { route: 'dashboard' },
  ]);
});

test('a session’s pet offers its agent’s window instead of the program', async t => {
  const { petWindows, rightClick, desktop } = setUp(t);
  const done: string[] = [];
  const pet = petWindows.createAgentPetWindow({
    petId: 'builtin',
    displayName: 'Quillby',
    position: { x: 0, y: 0 },
    content: {},
    onCloseRequested: () => done.push('closed'),
    onFocusSessionWindow: () => done.push('focused'),
  });
  // This pet has a `petId` and no `pause`, so neither the program's items nor the pause item
  // appear.
  assert.deepEqual(labelsOf(await rightClick(pet)), [
    'Focus session window (needs Accessibility)',
    '-',
    'Outfit',
    'Size',
    'Flip horizontally',
    '-',
    'Close pet',
  ]);
  // The item stays usable even where its label says that a permission is needed.
  desktop.chooseMenu('Focus session window (needs Accessibility)');
  await rightClick(pet);
  desktop.chooseMenu('Close pet');
  assert.deepEqual(done, ['focused', 'closed']);
});

test('whoever can talk, write or use plugins is offered that first, and each item does its own', async t => {
  const done: string[] = [];
  let status: 'idle' | 'active' = 'idle';
  // Strings are recorded as they are and anything else as 'command'. So 'run command' means one
  // object was passed, and 'select player next' means two ids.
  const act =
    (what: string) =>
    async (...which: unknown[]) =>
      void done.push([what, ...which.map(one => (typeof one === 'string' ? one : 'command'))].join(' '));
  const { choose, rightClick, desktop } = setUp(t, {
    chat: { canOpen: () => true, open: () => done.push('chat') },
    // The status is read anew for each menu, so setting the variable below is enough to turn 'Talk
    // to your pet' into 'End talk'.
    getTalk: () => ({ getTalkSnapshot: () => ({ status }), toggleTalk: act('talk'), endTalk: act('end') }),
    getPlugins: () => ({
      getDefaultPetPluginCommands: async () => [
        { pluginId: 'tea', pluginName: 'Tea', commandId: 'brew', commandTitle: 'Brew', featured: true },
      ],
      getDefaultPetPluginMenuItems: async () => [
        { pluginId: 'player', pluginName: 'Player', itemId: 'next', title: 'Next' },
      ],
      executeDefaultPetPluginCommand: act('run'),
      executeDefaultPetPluginMenuSelect: act('select'),
    }),
  });
  // The featured command stands in the menu itself under its plugin's name, while Player's item is
  // inside a submenu.
  assert.deepEqual(labelsOf(await rightClick()).slice(0, 9), [
    'Talk to your pet',
    'Chat with your pet',
    '-',
    'Tea',
    'Brew',
    '-',
    'Player',
    '-',
    'Plugins...',
  ]);
  desktop.chooseMenu('Talk to your pet');
  status = 'active';
  for (const path of [['End talk'], ['Chat with your pet'], ['Brew'], ['Player', 'Next']])
    await choose(...path);
  assert.deepEqual(done, ['talk', 'end', 'chat', 'run command', 'select player next']);
});

test('a pet can be hidden whatever the rest of its menu has met', async t => {
  const { rightClick, hidden, desktop } = setUp(t, {
    // The error comes up while the items are being built, and the menu falls back to its last item
    // alone.
    getPlugins: () => {
      throw new Error('no plugins');
    },
  });
  assert.deepEqual(labelsOf(await rightClick()), ['Hide pet']);
  desktop.chooseMenu('Hide pet');
  assert.deepEqual(hidden, ['hidden']);
});

test('what can’t be done now can’t be chosen, and paused pets can go on', async t => {
  const { rightClick } = setUp(t, {
    arePetsPaused: () => true,
    chat: { canOpen: () => false, open: () => assert.fail('it can’t') },
  });
  const items = await rightClick();
  assert.ok(labelsOf(items).includes('Resume All Pets'));
  const chat = items.find(item => 'label' in item && item.label === 'Chat with your pet');
  // Chat that can't be opened now keeps its place and is only disabled.
  assert.equal(chat && 'enabled' in chat && chat.enabled, false);
});

test('plugins stand in the order of their most important command', async () => {
  const plugins: PetMenuPlugins = {
    // 'A on top' comes first although 'B plain' has the higher priority, 10 against 5: placement
    // counts before priority. Among the submenus, B's 10 puts it before A, and C, which has no
    // command, comes last.
    getDefaultPetPluginCommands: async () => [
      {
        pluginId: 'a',
        pluginName: 'A',
        commandId: '1',
        commandTitle: 'A on top',
        placement: 'top',
        priority: 5,
      },
      { pluginId: 'a', pluginName: 'A', commandId: '2', commandTitle: 'A plain' },
      { pluginId: 'b', pluginName: 'B', commandId: '3', commandTitle: 'B plain', priority: 10 },
      { pluginId: 'b', pluginName: 'B', commandId: '4', commandTitle: 'B featured', featured: true },
    ],
    getDefaultPetPluginMenuItems: async () => [
      { pluginId: 'c', pluginName: 'C', itemId: '5', title: 'C item', enabled: false, checked: true },
      { pluginId: 'a', pluginName: 'A', itemId: '6', title: 'A item' },
    ],
    executeDefaultPetPluginCommand: async () => {},
    executeDefaultPetPluginMenuSelect: async () => {},
  };
  const items = await buildPluginItems(plugins, () => {});
  // A and B appear twice: once as heading over the command that stands out, once as submenu with
  // the rest.
  assert.deepEqual(labelsOf(items), ['A', 'A on top', '-', 'B', 'B featured', '-', 'B', 'A', 'C', '-']);
  assert.deepEqual(
    items.flatMap(item => ('submenu' in item ? [labelsOf(item.submenu)] : [])),
    [['B plain'], ['A plain', 'A item'], ['✓ C item']],
  );
  const inner = items.flatMap(item => ('submenu' in item ? (item.submenu ?? []) : []));
  assert.deepEqual(labelsOf(inner.filter(item => 'enabled' in item && item.enabled === false)), ['✓ C item']);
});
