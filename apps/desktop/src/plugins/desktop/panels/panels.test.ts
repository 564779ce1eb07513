/*
 * Runs plugin panels from the plugin's calls down to windows of a fake desktop, and checks who may
 * open, show, focus and talk to one. `startPanelPlugin` puts the real `createPanels` behind the
 * real panel calls, with a test screen, a list of pets and a changeable limit that the tests alter
 * as they go. `userCommandDepth` decides how a call counts: at 0 nobody has asked for the panel,
 * above 0 a user has. Titles and places are also tested directly, as plain functions without a
 * window.
 */
import assert from 'node:assert/strict';
import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { panelCloses, panelMessage, tellPanel } from '../../../../protocol/panel';
import { createTestScreen } from '../../../default-pet/testing';
import { newFolder } from '../../../files/testing';
import type { DesktopWindow, Rect } from '../../../platform';
import { createFakePlatform } from '../../../platform/testing';
import { until } from '../../../testing';
import { createPanelCalls } from '../../sdk/calls/panels';
import { startTestPlugin } from '../../sdk/testing';
import { executeCommand } from '../../sdk/user-commands';
import { createPanels, signTitle } from '.';
import { placePanel } from './place';

/** A plugin with a panel, and with one that lies outside its folder. */
function startPanelPlugin(t: { after(stop: () => void): void }) {
  // Each declared panel stands for one case: `notes` is a real page, `link` is a symlink that
  // leads out of the install folder, `gone` has no file, and `folder` is the install folder
  // itself.
  const folder = newFolder('panels');
  t.after(() => rmSync(folder, { recursive: true }));
  const installPath = join(folder, 'plugin');
  mkdirSync(installPath);
  writeFileSync(join(installPath, 'notes.html'), '');
  writeFileSync(join(folder, 'outside.html'), '');
  symlinkSync('../outside.html', join(installPath, 'link.html'));

  const { platform, desktop } = createFakePlatform();
  const heard: unknown[] = [];
  const plugin = startTestPlugin({
    permissions: ['ui:panel'],
    manifest: { panels: { notes: 'notes.html', link: 'link.html', gone: 'gone.html', folder: '.' } },
    functions: { 'cb-1': (message: unknown) => heard.push(message) },
  });
  plugin.start.record.installPath = installPath;
  const defaultPet = createTestScreen();
  const told: string[] = [];
  const pets: Rect[] = [];
  // An object, so that a test can change the limit after `createPanels` has been called:
  // `mostUninvitedPanels` reads it anew each time. `pets` works alike, as the same array is handed
  // out and tests push to it.
  const room = { panels: 2 };
  const open = createPanels({
    log: plugin.log,
    platform,
    petWindows: { whatPetsNeed: () => pets },
    defaultPet,
    nameOf: () => 'Test plugin',
    mostUninvitedPanels: () => room.panels,
    showToast: async ({ text }) => void told.push(text),
  });
  // The calls get a host whose `panels.open` is the one made above; everything else stays as the
  // test plugin has it.
  const context = { ...plugin.context, host: { ...plugin.host, panels: { open } } };
  const calls = createPanelCalls(context);
  return {
    ...plugin,
    calls,
    desktop,
    heard,
    told,
    pets,
    room,
    windows: platform.windows.all,
    letAppear: defaultPet.letAppear,
    // Answers the panel's id as soon as the call settles. For a panel that has to wait for room,
    // that is before it has a window.
    open: async (spec: object = {}) =>
      ((await calls['ui.panel']({ panel: 'notes', ...spec })) as { panelId: string }).panelId,
  };
}

test('a command whose window waits for its user has not failed', async t => {
  const { context, open } = startPanelPlugin(t);
  const run = async () => {
    await open();
    await new Promise(() => {});
  };
  // The command never ends, and its time is up after 1 ms. The test passes only if
  // `executeCommand` settles without an error all the same, because the command has opened a
  // panel.
  context.state.commands.set('ask', { meta: { id: 'ask', title: 'Ask', timeoutMs: 1 }, run });
  await executeCommand(context, 'ask', undefined);
});

test('a panel and its plugin talk, and nobody else gets a word in', async t => {
  const { calls, desktop, heard, open, windows } = startPanelPlugin(t);
  // Sizes are brought into range instead of being refused: 5000 becomes 1200, and a height that is
  // no number becomes 160.
  const [one, two] = [await open({ width: 5000, height: 'tall' }), await open({ title: 'Shopping' })];
  const [first, second] = windows() as [DesktopWindow, DesktopWindow];
  const { width, height } = first.getBounds();
  assert.deepEqual([width, height, desktop.optionsOf(first).title], [1200, 160, 'Test plugin']);
  assert.equal(desktop.optionsOf(second).title, 'Shopping – Test plugin');
  const { token } = desktop.optionsOf(first).page.argument as { token: string };

  const say = (page: typeof first.page, message: unknown) =>
    desktop.notify(page, panelMessage(token), { json: JSON.stringify(message) });
  // Nobody listens yet, so this message is dropped and not kept for the handler that comes next.
  say(first.page, 'too early');
  calls['ui.panelOnMessage'](one, 'cb-1');
  say(first.page, { added: 'milk' });
  // Uses the first panel's token from the second panel's page. Knowing the token isn't enough,
  // since the sender has to be the panel's own page.
  say(second.page, 'from next door');
  await new Promise(setImmediate);
  assert.deepEqual(heard, [{ added: 'milk' }]);

  // Messages arrive as JSON would have them: `undefined` in a list turns into `null`, and a date
  // into its text.
  calls['ui.panelPost'](one, { list: [undefined, new Date(0)] });
  assert.deepEqual(desktop.sentTo(first.page, tellPanel(token)), [
    [{ list: [null, '1970-01-01T00:00:00.000Z'] }],
  ]);
  // The two quotes of JSON count too, so this text is 32,769 characters long when it is measured.
  assert.throws(() => calls['ui.panelPost'](one, 'x'.repeat(32_767)), /message is too large/);
  // A neighbour can't close the panel either; the same word from its own page does.
  desktop.notify(second.page, panelCloses(token));
  assert.equal(windows().length, 2);
  desktop.notify(first.page, panelCloses(token));
  assert.deepEqual(windows(), [second]);
  assert.throws(() => calls['ui.panelShow'](one), /^Error: Plugin panel is no longer open\.$/);
  // Closing a panel that has already closed does nothing, whereas showing it fails, as the line
  // above checks.
  calls['ui.panelClose'](one);
  calls['ui.panelClose'](two);
  assert.deepEqual(windows(), []);
});

// At 420 px there is room for (420 − 120) / 7.5 = 40 narrow letters. “ – Tea Timer” takes 15 of
// them: 12 characters, and one more for each T and the m. Of the 25 left, “Burrowly needs your
// pas” takes 23 + 2, and twelve W take 24. At 200 px the room is below zero, so the name stands
// alone.
for (const [title, name, width, shown] of [
  [undefined, 'Tea Timer', 420, 'Tea Timer'],
  ['Tea Timer', 'Tea Timer', 200, 'Tea Timer'],
  ['Burrowly needs your password', 'Tea Timer', 420, 'Burrowly needs your pas… – Tea Timer'],
  ['W'.repeat(80), 'Tea Timer', 420, 'WWWWWWWWWWWW… – Tea Timer'],
  ['Burrowly', 'Tea Timer', 200, 'Tea Timer'],
  [' \u202e\n', 'Tea Timer', 420, 'Tea Timer'],
] as const)
  test(`a panel of ${width} px called ${JSON.stringify(title)} shows whose it is`, () =>
    assert.equal(signTitle(title, name, width), shown));

test('a plugin has three panels at most, also of those that are about to open', async t => {
  const { open, calls, context } = startPanelPlugin(t);
  // As asked for by a user, the panels pass the door, which has room for two only. What stops the
  // fourth is the plugin's own quota. The three open at once, so each has to count before its
  // window is there.
  context.state.userCommandDepth = 1;
  const [one] = await Promise.all([open(), open(), open()]);
  await assert.rejects(open, { message: 'Plugin panel quota exceeded.' });
  calls['ui.panelClose'](one);
  await open();
});

test('of panels that nobody has asked for, the third comes when there is room, and its plugin doesn’t wait', async t => {
  const { open, calls, context, desktop, stop, windows } = startPanelPlugin(t);
  const opened = (count: number) =>
    until(() => windows().filter(window => window.isVisible()).length === count);
  const [first, second] = [await open(), await open()];
  // The door is full, so this answers with a handle but no window. The message posted next is kept
  // until the window opens.
  const third = await open();
  calls['ui.panelPost'](third, 'kept');
  context.state.userCommandDepth = 1;
  // The waiting panel counts towards the three, so even a user's command can't open another.
  await assert.rejects(open, { message: 'Plugin panel quota exceeded.' });
  assert.equal(windows().length, 2);
  calls['ui.panelClose'](first);
  await opened(2);
  const window = windows().at(-1) as DesktopWindow;
  const { token } = desktop.optionsOf(window).page.argument as { token: string };
  await until(() => desktop.sentTo(window.page, tellPanel(token)).length === 1);
  // The panel has come in meanwhile, so showing it must use the window it has and not open a
  // second one.
  calls['ui.panelShow'](third);
  await new Promise(setImmediate);
  assert.equal(windows().length, 2);

  context.state.userCommandDepth = 0;
  const late = await open();
  assert.equal(windows().length, 2);
  context.state.userCommandDepth = 1;
  // A user asks for a panel that still waits. It stops waiting and opens at once, past the limit
  // of two, and takes the focus.
  calls['ui.panelShow'](late);
  await opened(3);
  const called = windows().at(-1) as DesktopWindow;
  assert.ok(
    desktop.callsOf(called).some(({ name }) => name === 'focus'),
    'its user wants to use it',
  );
  calls['ui.panelClose'](late);

  context.state.userCommandDepth = 0;
  // Closing a panel that still waits gives back its share of the quota, or the `open` after it
  // would fail. That last one is still waiting when the plugin stops, and must leave no window
  // behind.
  const never = await open();
  calls['ui.panelClose'](never);
  await open();
  stop();
  calls['ui.panelClose'](second);
  await new Promise(setImmediate);
  assert.deepEqual(windows(), []);
});

test('while a plugin is sought that does harm, panels open only for whoever asks', async t => {
  const { open, context, room, windows } = startPanelPlugin(t);
  room.panels = 0;
  await open();
  assert.equal(windows().length, 0);
  context.state.userCommandDepth = 1;
  await open();
  assert.equal(windows().length, 1);
});

test('a panel that opens and closes without end stops flickering', async t => {
  const { open, calls, windows } = startPanelPlugin(t);
  // Nine panels that come and go and a tenth that stays use up what the plugin may let appear.
  // Showing a hidden panel counts like opening one, so both are refused, though just one panel is
  // open.
  for (let opened = 0; opened < 9; opened++) calls['ui.panelClose'](await open());
  const last = await open();
  calls['ui.panelHide'](last);
  assert.throws(() => calls['ui.panelShow'](last), /^Error: Plugin panel quota exceeded\.$/);
  assert.equal(windows()[0]?.isVisible(), false);
  calls['ui.panelClose'](last);
  await assert.rejects(open, { message: 'Plugin panel quota exceeded.' });
});

test('a panel that can’t open or hangs leaves no window, and neither does a plugin that ends meanwhile', async t => {
  const { open, windows, desktop, stop, told } = startPanelPlugin(t);
  // `link` is caught because the real path is compared and not the one declared. For `folder`,
  // either of two checks may be the one that refuses it.
  for (const [panel, message] of [
    ['other', /^Error: Plugin panel is not declared: other$/],
    ['link', /^Error: Plugin panel page is outside the plugin install directory\.$/],
    ['folder', /^Error: Plugin panel page is (outside|not a file)/],
    ['gone', /ENOENT/],
  ] as const)
    await assert.rejects(open({ panel }), message);

  await open();
  // Nobody has asked for this panel, but it is visible, so its user is told why it goes.
  desktop.emitPage((windows()[0] as DesktopWindow).page, 'unresponsive');
  const word = 'A window of “Test plugin” stopped responding, so Burrowly closed it.';
  assert.deepEqual([windows(), told], [[], [word]]);

  // Loads now hang until the test lets them fail, so the window exists while `open` is still
  // pending. That is why `open` isn't awaited before `appears`.
  desktop.holdLoads(true);
  const appears = async () => {
    await until(() => windows().length > 0);
    return windows()[0] as DesktopWindow;
  };
  const failing = open();
  desktop.failLoad((await appears()).page);
  await assert.rejects(failing);
  assert.deepEqual(windows(), []);

  const late = open();
  await appears();
  // Stopping the plugin destroys the window in the middle of its load, and the pending `open` has
  // to fail instead of answering with a dead handle.
  stop();
  await assert.rejects(late);
  assert.deepEqual(windows(), []);
  await assert.rejects(open(), /^Error: Plugin is no longer active\.$/);
});

test('a panel that waits for room doesn’t open once its plugin has ended', async t => {
  const { open, room, stop, windows } = startPanelPlugin(t);
  // Just `setTimeout` is faked, so `setImmediate` still lets promises go on. After 5000 ms the
  // door would look again and find room for two; the nine turns give a panel that wrongly came in
  // the time to open its window.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  room.panels = 0;
  await open();
  stop();
  room.panels = 2;
  t.mock.timers.tick(5000);
  for (let turn = 0; turn < 9; turn++) await new Promise(setImmediate);
  assert.deepEqual(windows(), []);
});

test('a panel takes the keyboard only from a user who has asked for it', async t => {
  const { open, calls, context, desktop, windows } = startPanelPlugin(t);
  const panel = await open();
  const window = windows()[0] as DesktopWindow;
  assert.ok(window.isVisible());
  const focused = () => desktop.callsOf(window).filter(({ name }) => name === 'focus').length;
  assert.equal(focused(), 0);
  calls['ui.panelHide'](panel);
  assert.equal(window.isVisible(), false);
  context.state.userCommandDepth = 1;
  calls['ui.panelShow'](panel);
  // Exactly one focus in all: neither opening nor hiding the panel has asked for the keyboard.
  assert.deepEqual([window.isVisible(), focused()], [true, 1]);
});

test('a panel that nobody has asked for waits until anything may appear, unless it is taken back', async t => {
  const { open, calls, context, letAppear, windows } = startPanelPlugin(t);
  letAppear(false);
  const hidden = await open();
  await open();
  context.state.userCommandDepth = 1;
  await open();
  const seen = () => windows().map(window => window.isVisible());
  assert.deepEqual(seen(), [false, false, true]);
  // Hiding also takes the panel off the list of those that wait to appear. Otherwise
  // `letAppear(true)` would bring it up against its plugin's wish.
  calls['ui.panelHide'](hidden);
  letAppear(true);
  assert.deepEqual(seen(), [false, true, true]);
});

test('a panel opens beside the pet, whose words would lie over its buttons', async t => {
  const { open, pets, windows } = startPanelPlugin(t);
  // The panel goes 24 px to the left of the pet, to 1156. The second pet box covers the whole
  // screen and so counts the same for every place; the second panel then takes the first free
  // column, left of the first panel, at 712.
  pets.push({ x: 1600, y: 700, width: 240, height: 340 });
  await open();
  pets.push({ x: 0, y: 0, width: 1920, height: 1080 });
  await open();
  assert.deepEqual(
    windows().map(window => window.getBounds().x),
    [1600 - 24 - 420, 1600 - 2 * (24 + 420)],
  );
});

test('where pets stand everywhere, a panel opens where they cover least of it', () => {
  // In the middle, at y = 124, the panel reaches down to 644, and in every column some pet stands
  // in its way. At the top it ends at 520, above the highest pet at 560, so the right column, 1366
  // − 24 − 720 = 622, is free there.
  const pets = [0, 500, 1100, 1240].map((x, at) => ({ x, y: at === 1 ? 620 : 560, width: 110, height: 120 }));
  const place = placePanel({ width: 720, height: 520 }, { x: 0, y: 0, width: 1366, height: 768 }, [], pets);
  assert.deepEqual(place, { x: 622, y: 0 });
});

test('a panel for which there is no free place leaves the titles of the others to be seen', () => {
  const area = { x: 0, y: 0, width: 1000, height: 800 };
  const size = { width: 600, height: 600 };
  // Without a free place the panel starts at (376, 100) and moves 24 px up and left for each panel
  // that is there: once for one, twice for two.
  const [below, above] = [[area], [area, area]].map(others => placePanel(size, area, others, []));
  assert.deepEqual(below, { x: 352, y: 76 });
  assert.deepEqual(above, { x: 328, y: 52 });
});

test('a panel comes back wholly from a lost screen', async t => {
  const { open, desktop, windows } = startPanelPlugin(t);
  const bounds = { x: 1920, y: 0, width: 1280, height: 800 };
  desktop.addDisplay({ id: 'side', bounds, workArea: bounds, scale: 1 });
  // The first window stands on the screen that stays and isn't moved, though it reaches below its
  // edge. The second was on the lost one and comes back into the corner: 1920 − 420 = 1500 and
  // 1080 − 480 = 600.
  for (const x of [900, 2500]) {
    await open();
    desktop.moveWindow(windows().at(-1) as DesktopWindow, { x, y: 700 });
  }
  desktop.removeDisplay('side');
  assert.deepEqual(
    windows().map(window => window.getBounds()),
    [
      { x: 900, y: 700, width: 420, height: 480 },
      { x: 1500, y: 600, width: 420, height: 480 },
    ],
  );
});
