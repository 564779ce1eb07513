/*
 * Runs the Control Center against a test desktop instead of a real one. setUp builds a separate
 * Control Center for the test, and openPage opens its window and hands back the page. Requests
 * sent from that page, or pictures fetched by URL, then go through the handlers, and the tests
 * read the outcome from the answer, the app state, the pushes sent to the page and the recorded
 * agent calls. Dialog answers can be laid ready before the step that asks for them, and several
 * are used up in the order given.
 */
import assert from 'node:assert/strict';
import { rmSync, symlinkSync } from 'node:fs';
import { basename, join } from 'node:path';
import { type TestContext, test } from 'node:test';
import sharp from 'sharp';
import { controlCenterPushes, controlCenterRequests } from '../../protocol/control-center';
import { petClipUrl } from '../../protocol/pet-clip';
import { setLocaleFromPreference } from '../i18n';
import type { Installs } from '../installs';
import { petFiles, writeFiles } from '../installs/testing';
import type { DesktopWindow, Display } from '../platform';
import { until } from '../testing';
import { createTestControlCenter, type TestControlCenterOptions } from './testing';

/**
 * The screen starts at 0,0 and has no taskbar: bounds and workArea are the very same object. A
 * test that moves a screen has to replace both with a new object, as the projector below does.
 */
const display = (width: number, height: number): Display => {
  const bounds = { x: 0, y: 0, width, height };
  return { id: 'one', bounds, workArea: bounds, scale: 1 };
};

// Nothing here needs the network.
const installs: Partial<Installs> = {
  // Without a catalog of its own, a test sees an empty remote one with a total of 3.
  getCatalogUiState: async () => ({ source: 'remote', pets: [], total: 3 }),
};
/**
 * The spread is shallow: a test that passes its own `installs` replaces the stub above as a whole.
 * One that still wants the catalog has to spread `installs` into its own object.
 */
const setUp = (t: TestContext, options: TestControlCenterOptions = {}) =>
  createTestControlCenter(t, { installs, ...options });

// The three rows show the rule and both its limits. 1000x700 gives nine tenths, 900x630. On
// 1920x1080 the height is again nine tenths, 972, but the width stops at 1020 instead of 1728. On
// 800x600 nine tenths would be 720x540, yet the window opens at 820x620, which is larger than the
// screen.
for (const [width, height, opensAt] of [
  [1000, 700, { width: 900, height: 630 }],
  [1920, 1080, { width: 1020, height: 972 }],
  [800, 600, { width: 820, height: 620 }],
] as const)
  test(`on ${width}x${height}, the window opens at ${opensAt.width}x${opensAt.height}`, t => {
    const { controlCenter, openPage } = setUp(t, { displays: [display(width, height)] });
    openPage();
    // Only the size matters here, so the position is taken off. Without a window the rest is an
    // empty object, and the comparison below fails instead of throwing.
    const { x: _, y: __, ...size } = controlCenter.getControlCenterWindow()?.getBounds() ?? {};
    assert.deepEqual(size, opensAt);
  });

// The place is chosen by the pointer at the moment of asking, and a second opening moves the
// window that is already there.
test('the window comes to the screen on which it is asked for, and stays put on its own', t => {
  const [laptop, projector] = [display(1366, 768), display(1920, 1080)];
  projector.id = 'two';
  // The projector stands to the right of the laptop, so x values from 1366 up belong to it. Its id
  // has to differ as well, since display() gives the same one to both.
  projector.bounds = projector.workArea = { ...projector.bounds, x: 1366 };
  const { desktop, controlCenter, openPage } = setUp(t, { displays: [laptop, projector] });
  const ask = (x: number) => {
    desktop.movePointer({ x, y: 10 });
    openPage();
    return controlCenter.getControlCenterWindow()?.getBounds().x;
  };
  // The window is centred on the screen under the pointer, 1020 wide on both. On the projector
  // that is 1366 + (1920 - 1020) / 2 = 1816, and on the laptop (1366 - 1020) / 2 = 173.
  assert.deepEqual([ask(2000), ask(100)], [1366 + 450, 173]);
  // Now the user has moved it by hand. The pointer at 1000 is still on the laptop, where the
  // window already is, so asking again must leave x at 20 and not centre it anew.
  controlCenter.getControlCenterWindow()?.setPosition({ x: 20, y: 0 });
  assert.equal(ask(1000), 20);
});

test('of two places asked for while the page loads, it is led to the second, once', async t => {
  const { desktop, controlCenter, openPage } = setUp(t);
  // Loads stay unfinished until finishLoad, which keeps open the gap in which the second wish
  // arrives.
  desktop.holdLoads(true);
  const page = openPage('settings');
  // The first route needs no message, since it travels in the page's own address.
  assert.match(page.getUrl(), /index\.html\?route=settings$/);
  openPage({ route: 'pets', petId: 'fern' });
  // A page that is still loading could miss a push, so the second place is held back. Once the
  // load ends it is sent exactly once, and the first place is not sent again.
  assert.deepEqual(desktop.sentTo(page, controlCenterPushes.onRouteChange), []);
  desktop.finishLoad(page);
  assert.deepEqual(desktop.sentTo(page, controlCenterPushes.onRouteChange), [
    [{ route: 'pets', petId: 'fern' }],
  ]);

  // Opening a window that is only minimized does three things: it restores the window, leads the
  // page to the new place and has the dashboard fetch its data again.
  controlCenter.getControlCenterWindow()?.minimize();
  const news = () => desktop.sentTo(page, controlCenterPushes.onDashboardRefresh).length;
  const before = news();
  openPage('dashboard');
  assert.equal(news(), before + 1, 'agents have gone on meanwhile');
  assert.deepEqual(desktop.sentTo(page, controlCenterPushes.onRouteChange).at(-1), [{ route: 'dashboard' }]);
  assert.equal(controlCenter.getControlCenterWindow()?.isMinimized(), false);
});

test('a page whose process died comes back with the next opening', async t => {
  const { desktop, controlCenter, openPage } = setUp(t);
  const page = openPage();
  // The first load has to be over before the process dies, or the isLoading check further down
  // could be met by that load instead of the new one.
  await new Promise(resolve => page.on('loaded', () => resolve(undefined)));
  desktop.emitPage(page, 'process-gone', { reason: 'crashed' });
  controlCenter.openControlCenterWindow('settings');
  // With its process gone, the page could not act on a route message. It is loaded afresh instead,
  // with the route in its address.
  assert.ok(page.isLoading());
  assert.match(page.getUrl(), /route=settings$/);
  // The box that offered it is still there.
  desktop.answerNext('Close');
  // Gives the late answer time to take effect. "Close" then belongs to a crash that has already
  // been dealt with, so it must not take the working window away.
  await new Promise(setImmediate);
  assert.ok(controlCenter.getControlCenterWindow(), 'it works again by now');
});

test('a page whose process died offers to load again, or goes', async t => {
  const { desktop, controlCenter, openPage } = setUp(t);
  const page = openPage('plugins');
  // To be called while a load is still to finish: it waits for the next `loaded` event, and one
  // that has already passed would leave the test waiting.
  const loaded = () => new Promise<void>(done => page.on('loaded', () => done()));
  await loaded();
  // The answer is laid ready before the crash, because the box asks as soon as the process is
  // gone.
  desktop.answerNext('Load again');
  desktop.emitPage(page, 'process-gone', { reason: 'crashed' });
  await loaded();
  // The page comes back to the place where it was, plugins, and its address now also carries
  // `plain` ahead of the route.
  assert.match(page.getUrl(), /plain.*route=plugins$/);
  desktop.answerNext('Close');
  desktop.emitPage(page, 'process-gone', { reason: 'crashed' });
  await new Promise(setImmediate);
  // Choosing "Close" gives up the window itself, so the next opening has to make a new one.
  assert.equal(controlCenter.getControlCenterWindow(), undefined);
  const next = openPage();
  await new Promise<void>(done => next.on('loaded', () => done()));
  // The crash belonged to the earlier page. If the new window still counted as crashed, this
  // opening would load it again and lose what had been typed into it.
  controlCenter.openControlCenterWindow('settings');
  assert.equal(next.isLoading(), false, 'the new page keeps what was typed');
});

test('a page that came back with its window process keeps what was typed since', async t => {
  const { desktop, controlCenter, openPage } = setUp(t);
  const page = openPage();
  const loaded = () => new Promise<void>(done => page.on('loaded', () => done()));
  await loaded();
  // Here the page loads again without any box being answered. Once that load is done the page
  // counts as healthy, so the opening after it must not start another.
  desktop.replaceWindowProcess();
  await loaded();
  controlCenter.openControlCenterWindow('settings');
  assert.equal(page.isLoading(), false);
});

test('after an upgrade, the new version opens what was asked for', t => {
  const { desktop, controlCenter, openPage } = setUp(t);
  openPage();
  desktop.upgrade();
  controlCenter.openControlCenterWindow('pets');
  // While a window is open, the running version goes on serving it, and nothing is left for the
  // new one to do.
  assert.deepEqual(desktop.leftWishes(), [], 'nobody loses an open window');
  controlCenter.getControlCenterWindow()?.destroy();
  controlCenter.openControlCenterWindow('settings');
  // With no window left, the running version opens none. It leaves the route behind as a wish for
  // the version that takes over, which is why there is no window afterwards.
  assert.deepEqual(desktop.leftWishes(), [{ route: 'settings' }]);
  assert.equal(controlCenter.getControlCenterWindow(), undefined);
});

test('no other page gets an answer, whatever it asks for', async t => {
  const { desktop, platform, openPage, controlCenter, state } = setUp(t);
  // Two kinds of wrong sender are tried: a page whose window has been destroyed and the page of a
  // companion window. A second Control Center window is opened in between, so that a rightful page
  // exists and the refusal is not simply for want of one.
  const old = openPage();
  controlCenter.getControlCenterWindow()?.destroy();
  openPage();
  const stranger = platform.windows.create({
    title: 'pet',
    kind: 'companion',
    bounds: { width: 1, height: 1 },
    page: { script: 'pet' },
  }).page;
  const before = state.getAppStateSnapshot();
  // Going through the protocol's own table means that a request added there later is tried too.
  // The raw call goes around the typed one and sends the same two arguments on each channel.
  for (const { channel } of Object.values(controlCenterRequests))
    for (const page of [stranger, old])
      await assert.rejects(
        desktop.requestRaw(page, channel, 'builtin', true),
        { message: /^(Burrowly internal UI request came from an unexpected window\.|.*closed.*)$/ },
        channel,
      );
  // A rejected promise alone would not show that the handler never ran, so the state is compared
  // as well.
  assert.deepEqual(state.getAppStateSnapshot(), before);
});

// Names are matched exactly: `Pajamas` and a further path segment both give 404. An installed
// picture takes no query `x`, while a preview accepts a `v` such as `builtin-1-2` but neither
// `new` nor a second parameter. The method is judged before the path, as the last row shows: PUT
// gets 405 although its address names no pet.
for (const [url, status, method = 'GET'] of [
  ['burrowly-installed://spritesheet/builtin/pajamas', 200],
  ['burrowly-installed://spritesheet/builtin/pajamas', 200, 'HEAD'],
  ['burrowly-installed://spritesheet/builtin', 200],
  ['burrowly-installed://spritesheet/builtin/default', 200],
  ['burrowly-installed://spritesheet/builtin/pajamas?x=1', 404],
  ['burrowly-installed://spritesheet/builtin/pajamas', 405, 'POST'],
  ['burrowly-installed://spritesheet/builtin/Pajamas', 404],
  ['burrowly-installed://spritesheet/builtin/armour', 404],
  ['burrowly-installed://spritesheet/builtin/pajamas/more', 404],
  ['burrowly-installed://spritesheet/..%2Fbuiltin', 404],
  ['burrowly-installed://elsewhere/builtin', 404],
  ['burrowly-pet-preview://spritesheet/default', 200],
  ['burrowly-pet-preview://spritesheet/builtin?v=builtin-1-2', 200],
  ['burrowly-pet-preview://spritesheet/default?v=new', 404],
  ['burrowly-pet-preview://spritesheet/default?v=a-1-2&w=1', 404],
  ['burrowly-pet-preview://spritesheet/other', 404],
  ['burrowly-codex://spritesheet/nobody', 404],
  ['burrowly-codex://spritesheet/%', 404],
  ['burrowly-codex://spritesheet', 405, 'PUT'],
] as const)
  test(`${method} ${url}: ${status}`, async t => {
    const { desktop } = setUp(t);
    const response = await desktop.fetch(url, { method });
    assert.equal(response.status, status);
    // A refusal carries no body, and the header checks below apply to found pictures only.
    if (status !== 200) return assert.equal(response.body, undefined);
    // Previews are never stored, because the address ending in `default` stays the same while the
    // pet behind it can change. Other pictures may be kept for 60 seconds.
    assert.deepEqual(response.headers, {
      'Content-Type': 'image/webp',
      'Cache-Control': url.startsWith('burrowly-pet-preview') ? 'no-store' : 'private, max-age=60',
    });
  });

test('a refused preference changes nothing, and an accepted one reaches all that runs', async t => {
  const { desktop, openPage, state, agentCalls, petWindows, controlCenter, motion, defaultPet } = setUp(t);
  // Recorded before any page has opened or any request has been made.
  assert.deepEqual(agentCalls, ['setConfinementEnabled true'], 'what was chosen before holds from the start');
  const page = openPage();
  const { updatePreferences } = controlCenterRequests;
  const before = state.getAppStateSnapshot();
  // The scale is refused, but the pool setting beside it would be valid by itself. A patch is
  // taken whole or not at all, so neither may reach the state.
  await assert.rejects(desktop.request(page, updatePreferences, { petScale: 0.6, petPoolEnabled: false }), {
    message: 'Invalid pet scale value.',
  });
  assert.deepEqual(state.getAppStateSnapshot(), before);

  // Emptied in place, because the test desktop goes on writing into this same array.
  agentCalls.length = 0;
  const saved = await desktop.request(page, updatePreferences, { petScale: 1, petPoolEnabled: false });
  assert.equal(saved.preferences.petScale, 1);
  // Sorted, since only the set of calls matters here. Switching the pool off reaches the agents,
  // and the changed patch also refreshes them.
  assert.deepEqual(agentCalls.sort(), ['dispatchPoolToggle false', 'refresh', 'setConfinementEnabled true']);

  agentCalls.length = 0;
  // The scale is already 1, so nothing changes and no refresh follows. Confinement is passed on
  // with every accepted update seen here, changed or not.
  await desktop.request(page, updatePreferences, { petScale: 1 });
  assert.deepEqual(agentCalls, ['setConfinementEnabled true']);

  agentCalls.length = 0;
  // The locale is shared by the whole process. Without this, tests that run later would read
  // Portuguese.
  t.after(() => setLocaleFromPreference('en', ''));
  await desktop.request(page, updatePreferences, { locale: 'pt-BR' });
  const window = controlCenter.getControlCenterWindow() as DesktopWindow;
  assert.ok(desktop.callsOf(window).some(({ name }) => name === 'setTitle'));
  // Not sorted this time: the order counts too. A new language has to be drawn again in the tray,
  // among the agents and by the visitors, and the window title and the plugins page follow as
  // well.
  assert.deepEqual(agentCalls, ['refresh tray', 'refresh', 'refresh visitors', 'setConfinementEnabled true']);
  assert.equal(desktop.sentTo(page, controlCenterPushes.onPluginsRefresh).length, 1);

  // From here on each setting is checked against the part that has to hear of it: gaze by the pet
  // windows, crossing screens by roaming, the pet's name by the default pet and the dashboard.
  const gaze = t.mock.method(petWindows, 'refreshPetGazePreference');
  await desktop.request(page, updatePreferences, { idleCursorGazeEnabled: false });
  assert.equal(gaze.mock.callCount(), 1);

  const weigh = t.mock.method(motion.roaming, 'applyRoamingToAllPets');
  await desktop.request(page, updatePreferences, { petCrossDisplayEnabled: true });
  assert.deepEqual([weigh.mock.callCount(), motion.screens.isCrossDisplayRoamingEnabled()], [1, true]);
  const refresh = t.mock.method(defaultPet, 'refresh');
  const news = () => desktop.sentTo(page, controlCenterPushes.onDashboardRefresh).length;
  const newsBefore = news();
  await desktop.request(page, updatePreferences, { personality: { petName: 'Pip' } });
  assert.ok(refresh.mock.callCount() > 0);
  // However often the default pet is refreshed, the page hears of it once.
  assert.equal(news(), newsBefore + 1);
});

test('what its user has chosen on another computer with the same home counts here, too', async t => {
  const { desktop, openPage, state, agentCalls, controlCenter, pinnedPets, addPetFiles } = setUp(t);
  t.after(() => setLocaleFromPreference('en', ''));
  const page = openPage();
  // Has to be read before the state is changed below, because followChangesOutside works out what
  // is new by comparing with it.
  const before = state.getAppStateSnapshot().preferences;
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  state.setPetPinned('fern', true);
  const petToggleShortcut = 'CommandOrControl+Shift+P';
  // Written straight into the state, past the request handler, just as a change from elsewhere
  // would appear: stored already, but with nobody here told.
  state.updatePreferences({ petToggleShortcut, petConfinementEnabled: false, petPoolEnabled: false });
  agentCalls.length = 0;
  controlCenter.followChangesOutside(before);
  // followChangesOutside returns before the shortcut is registered, so the test has to wait for
  // it.
  await until(() => desktop.shortcuts().includes(petToggleShortcut));
  assert.deepEqual(desktop.shortcuts(), [petToggleShortcut], 'some desktops ask people for each anew');
  for (const call of ['setConfinementEnabled false', 'dispatchPoolToggle false', 'refresh tray'])
    assert.ok(agentCalls.includes(call), call);
  // A pin from elsewhere opens the pet's own window here as well.
  assert.deepEqual(pinnedPets.getPinnedPetWindowIds(), ['fern']);
  assert.equal(desktop.sentTo(page, controlCenterPushes.onDashboardRefresh).length, 1);
});

test('people see which of their shortcuts another program holds', async t => {
  const { desktop, openPage } = setUp(t);
  const page = openPage();
  const taken = 'CommandOrControl+Shift+K';
  desktop.takeShortcut(taken);
  for (const name of ['voiceAssistantShortcut', 'chatShortcut', 'petToggleShortcut'] as const) {
    const settings = await desktop.request(page, controlCenterRequests.updatePreferences, { [name]: taken });
    // Looks at all three statuses each time, so a conflict reported under the wrong name, or under
    // two names at once, shows up in the list.
    const held = (['voiceAssistantShortcut', 'chatShortcut', 'petToggleShortcut'] as const).filter(
      each => settings[`${each}Status`]?.status === 'conflict',
    );
    assert.deepEqual(held, [name]);
    // Undone before the next round, or this conflict would still be listed beside the next one.
    await desktop.request(page, controlCenterRequests.updatePreferences, { [name]: '' });
  }
});

test('a shortcut that another program holds is not stored, the rest of the change is', async t => {
  const { desktop, openPage } = setUp(t);
  const page = openPage();
  // Both settings go in a single patch, which makes it possible to see that one is turned down
  // while the other is kept. That differs from an invalid value, which refuses the whole patch.
  const change = (petToggleShortcut: string, petGravityEnabled: boolean) =>
    desktop.request(page, controlCenterRequests.updatePreferences, { petToggleShortcut, petGravityEnabled });
  desktop.takeShortcut('CommandOrControl+Shift+K');
  const refused = await change('CommandOrControl+Shift+K', true);
  assert.deepEqual(
    [refused.preferences.petToggleShortcut, refused.preferences.petGravityEnabled],
    ['', true],
  );
  // The request does not fail. The page learns of the refusal from the status in its answer.
  assert.equal(refused.petToggleShortcutStatus?.status, 'conflict');
  const taken = await change('CommandOrControl+Shift+P', true);
  assert.equal(taken.preferences.petToggleShortcut, 'CommandOrControl+Shift+P');
  assert.equal(taken.petToggleShortcutStatus?.status, 'registered');
  // An update that does not mention the shortcut must leave its registration alone.
  await desktop.request(page, controlCenterRequests.updatePreferences, { petScale: 1 });
  assert.ok(desktop.shortcuts().includes('CommandOrControl+Shift+P'), 'no other change takes it away');
});

test('the dashboard calls its pet as its user does, else by its own name, and shows the built-in one when the chosen one is gone', async t => {
  let total = 2;
  // Counts up with each call, so the total tells how often the catalog was asked: the first look
  // gets 3 and the second 4.
  const { desktop, openPage, state, addPetFiles, userDataPath } = setUp(t, {
    installs: { getCatalogUiState: async () => ({ source: 'remote', pets: [], total: ++total }) },
  });
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern', source: { kind: 'codex', path: '/pets/fern' } });
  state.setDefaultPet('fern');
  // The files go, but the state still lists the pet and still names it as the default. That is the
  // case under test.
  rmSync(join(userDataPath, 'pets/fern'), { recursive: true });
  const page = openPage();
  const look = () => desktop.request(page, controlCenterRequests.getDashboardSnapshot);
  const { defaultPet, installedPetCount, catalog } = await look();
  assert.equal(defaultPet.displayName, 'Fern');
  state.updatePreferences({ personality: { petName: 'Pip' } });
  const later = await look();
  // A name given by the user goes before the pet's own, and the total of 4 shows that the second
  // look asked the catalog again.
  assert.deepEqual([later.defaultPet.displayName, later.catalog.total], ['Pip', 4]);
  assert.match(
    defaultPet.previewSpriteUrl,
    /^burrowly-pet-preview:\/\/spritesheet\/default\?v=builtin-\d+-\d+$/,
  );
  // The pet without files still counts as installed, next to the built-in one.
  assert.deepEqual([installedPetCount, catalog.total], [2, 3]);
});

test('what an update brought is told until it has been seen, and only its own links open', async t => {
  // Starts from a state that is already stored, though it holds no preferences.
  const { desktop, openPage } = setUp(t, { stored: { version: 1, preferences: {} } });
  const page = openPage();
  const { getWhatsNew, markWhatsNewSeen, openWhatsNewLink } = controlCenterRequests;
  const pending = await desktop.request(page, getWhatsNew);
  assert.deepEqual(
    pending?.entries.map(({ version }) => version),
    ['4.1.0'],
  );
  // The page sends only a version and a link's name, never an address, and a pair that is not
  // known is refused.
  await assert.rejects(desktop.request(page, openWhatsNewLink, 'v4.1.0', 'release-notes'), {
    message: "Unknown what's new link.",
  });
  await desktop.request(page, markWhatsNewSeen);
  assert.equal(await desktop.request(page, getWhatsNew), null);
});

test('a local pet comes from where the user says, or not at all', async t => {
  const { desktop, openPage, userDataPath } = setUp(t);
  const page = openPage();
  const install = () => desktop.request(page, controlCenterRequests.installLocalPet);
  // Both ways out of the first box, its button and simply dismissing it, end quietly. The list
  // still holds just the built-in pet, and no file dialog has opened.
  for (const answer of ['Cancel', undefined]) {
    desktop.answerNext(answer);
    assert.equal((await install()).pets.installed.length, 1);
  }
  assert.deepEqual(desktop.fileDialogs(), []);

  // Two answers for two questions in a row: first which kind, then which path.
  desktop.answerNext('Folder');
  desktop.answerNext([join(userDataPath, 'nothing')]);
  await assert.rejects(install(), { message: 'The file or folder is no longer there.' });
  assert.equal(desktop.fileDialogs().length, 1);

  writeFiles(join(userDataPath, 'disk', 'fern'), petFiles('fern'));
  // `home` leads to `disk`, so the folder is chosen through a link in its path. The pet has to be
  // found there all the same.
  symlinkSync(join(userDataPath, 'disk'), join(userDataPath, 'home'));
  desktop.answerNext('Folder');
  desktop.answerNext([join(userDataPath, 'home', 'fern')]);
  assert.equal((await install()).pets.installed[1]?.id, 'fern');

  desktop.answerNext('ZIP');
  desktop.answerNext(undefined);
  // Leaving the file dialog without a choice is no failure either: the list comes back unchanged
  // with two pets.
  assert.equal((await install()).pets.installed.length, 2);
  // One entry per dialog that opened: the missing folder, the linked folder and the ZIP that was
  // not chosen. Only the last is limited to an extension.
  assert.deepEqual(
    desktop
      .fileDialogs()
      .map(dialog => 'choose' in dialog && [dialog.choose, dialog.filters?.[0]?.extensions]),
    [
      ['folder', undefined],
      ['folder', undefined],
      ['file', ['zip']],
    ],
  );
});

// The sentence depends on the code at the start of the reason. ENOENT and ENOTDIR mean the files
// are away, EACCES that they can't be read, and a reason with no such code that they are damaged.
for (const [reason, sentence] of [
  ['ENOENT: no such file or directory', 'Its files are away. It comes back with them.'],
  ['ENOTDIR: not a directory', 'Its files are away. It comes back with them.'],
  ['EACCES: permission denied', "Its files can't be read right now."],
  ['pet.json is no JSON.', 'Its files are damaged. Install it again.'],
] as const)
  test(`of a pet with "${reason}", people read: ${sentence}`, async t => {
    const { desktop, openPage, state, addPetFiles } = setUp(t);
    // The second pet stays whole, which shows that the sentence sticks to the pet it is about.
    for (const id of ['fern', 'moss']) {
      addPetFiles(id);
      state.installPetState({ id, displayName: id });
    }
    state.missPetFiles('fern', reason);
    const { pets } = await desktop.request(openPage(), controlCenterRequests.getPetsState);
    assert.deepEqual(
      pets.installed.map(({ id, brokenReason }) => [id, brokenReason]),
      [
        ['builtin', undefined],
        ['fern', sentence],
        ['moss', undefined],
      ],
    );
  });

test('the dashboard waits for no catalog, and hears of it later', async t => {
  // Both are replaced once the matching promise below is made. Calling them then settles that
  // promise at a moment the test picks.
  let answer = (_: Awaited<ReturnType<Installs['getCatalogUiState']>>) => {};
  let fail = (_: Error) => {};
  // One entry for each time the catalog is asked: the first stays open until `answer`, the second
  // fails at once, and the third stays open until `fail`.
  const asked: (() => ReturnType<Installs['getCatalogUiState']>)[] = [
    () => new Promise(resolve => (answer = resolve)),
    () => Promise.reject(new Error('no network')),
    () => new Promise((_, reject) => (fail = reject)),
  ];
  // Takes one entry per call. A fourth call would find the list empty, so this also limits how
  // often the dashboard may ask.
  const { desktop, openPage } = setUp(t, { installs: { getCatalogUiState: () => asked.shift()!() } });
  const page = openPage();
  const look = async () => (await desktop.request(page, controlCenterRequests.getDashboardSnapshot)).catalog;
  // The first request is still open, so the dashboard answers with the source alone and no total.
  assert.deepEqual(await look(), { source: 'remote' });
  const news = () => desktop.sentTo(page, controlCenterPushes.onDashboardRefresh).length;
  const before = news();
  answer({ source: 'remote', pets: [], total: 7 });
  await until(() => news() > before);
  const failure = { source: 'error', error: 'no network' };
  // The first of these looks meets the immediate failure. The second starts a request that stays
  // open, and meanwhile repeats the last known outcome, which is that same failure.
  assert.deepEqual([await look(), await look()], [failure, failure]);
  const told = news();
  fail(new Error('no network'));
  // Lets the rejection be handled first. Counting at once would pass even if a push were still to
  // come.
  await new Promise(setImmediate);
  assert.equal(news(), told, 'the same again is no news, or the page would ask for ever');
});

test('the dashboard tells what agents have done, and with whom', async t => {
  const { desktop, openPage, state, addPetFiles } = setUp(t);
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  state.recordBurrowlyActivity({ kind: 'react', petId: 'fern', reaction: 'success' });
  const { activity, companions } = await desktop.request(
    openPage(),
    controlCenterRequests.getDashboardSnapshot,
  );
  // The activity is handed on just as the state holds it. The companions come beside it, so that
  // the page can put a name to the pet ids.
  assert.deepEqual(activity, state.getAppStateSnapshot().activity);
  assert.deepEqual(
    Object.values(companions).map(({ displayName }) => displayName),
    ['Fern'],
  );
});

test('people see which animations they have chosen', async t => {
  const { desktop, openPage, state } = setUp(t);
  state.updatePreferences({
    reactionAnimationOverrides: { success: 'waving' },
    waitingAnimationDurationMs: 1010,
  });
  const settings = await desktop.request(openPage(), controlCenterRequests.getReactionAnimationSettings);
  assert.deepEqual(settings.overrides, { success: 'waving' });
  assert.equal(settings.waitingAnimationDurationMs, 1010);
  // The stored 1010 is one of the lengths on offer, so the page can mark it as chosen.
  assert.deepEqual(
    settings.waitingAnimationDurationOptions.map(({ value, label }) => [value, label]),
    [
      [1010, 'Normal (1010 ms)'],
      [2200, 'Relaxed (2200 ms)'],
    ],
  );
  // The same answer brings the sprite's layout, which the page needs to show the animations.
  assert.ok(settings.sprite.states && settings.sprite.frameWidth > 0);
});

test("the frames of a plugin's sprite arrive as one moving picture, and its letters as they come", async t => {
  const { desktop, plugins, userDataPath, openPage } = setUp(t);
  const folder = join(userDataPath, 'runner');
  // Two frames of 32x32 side by side make the 64x32 sheet drawn below, shown for 400 ms
  // altogether.
  const layout = { frameWidth: 32, frameHeight: 32, frames: 2, durationMs: 400 };
  const manifest = {
    manifestVersion: 3,
    id: 'fast.runner',
    name: 'Runner',
    version: '1.0.0',
    runtime: 'javascript',
    sdkVersion: '3.0.0',
    entry: 'main.mjs',
    permissions: [],
    assets: { sprites: { runner: { path: 'runner.webp', ...layout } } },
  };
  writeFiles(folder, { 'burrowly.plugin.json': JSON.stringify(manifest), 'main.mjs': 'export {};' });
  // Like frames would become one.
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="64" height="32"><circle r="20"/></svg>';
  // The circle sits around 0,0 with a radius of 20, so it lies wholly within the first 32 pixels.
  // The second frame stays empty and the two differ.
  await sharp(Buffer.from(drawing)).toFile(join(folder, 'runner.webp'));
  await plugins.startPluginService();
  // Loading a local plugin asks twice: for the folder, then for consent.
  desktop.answerNext([folder]);
  desktop.answerNext('Load plugin');
  const { snapshot } = await plugins.loadLocal();
  const atlas = snapshot.plugins[0]?.spritePreviews?.runner?.url ?? '';
  // Describes the sheet as a grid of 2 columns and 1 row and takes both cells from the first on,
  // each scaled to 16x16.
  const cut = { columns: 2, rows: 1, row: 0, first: 0, count: 2, width: 16, height: 16, durationMs: 400 };
  const { body } = await desktop.fetch(petClipUrl({ atlas, ...cut }));
  assert.equal((await sharp(body as Buffer).metadata()).pages, 2);

  const page = openPage();
  const news = () => desktop.sentTo(page, controlCenterPushes.onDashboardRefresh).length;
  const before = news();
  await plugins.deliveries.send('fast.runner', {
    ...{ key: 'hello', title: 'Hello', detail: 'From the park', expiresAt: Date.now() + 60_000 },
    courier: { kind: 'sprite', name: 'runner' },
  });
  // The push only says that there is news. The letter itself comes with the snapshot requested
  // after it.
  await until(() => news() > before);
  const { letters } = await desktop.request(page, controlCenterRequests.getDashboardSnapshot);
  // No pet is out, so it only says who it is from.
  assert.deepEqual(
    letters.map(({ title }) => title),
    ['Runner'],
  );
  // The letter has up to a minute left to run, so the plugin's deliveries are taken down before
  // the test ends.
  plugins.deliveries.teardown('fast.runner');
});

test('a pet whose picture was exchanged shows the new one at once', async t => {
  const { desktop, state, userDataPath, addPetFiles, openPage } = setUp(t);
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  const page = openPage();
  const picture = async () => {
    const { pets } = await desktop.request(page, controlCenterRequests.getPetsState);
    // Asked for anew with each picture. The atlas address never changes, so the edition is the
    // part of the clip's address that can tell a new sheet from the old one.
    const edition = pets.installed[1]?.spriteLayout?.edition;
    const cut = { columns: 8, rows: 9, row: 0, first: 0, count: 1, width: 8, height: 8, durationMs: 400 };
    const atlas = 'burrowly-installed://spritesheet/fern';
    return (await desktop.fetch(petClipUrl({ atlas, ...cut }, edition))).body as Buffer;
  };
  const before = await picture();
  // A whole sheet of 8 by 9 cells, each 192x208: 1536 / 8 and 1872 / 9. The file is overwritten
  // without a word to the state, which goes on listing the same pet.
  const create = { width: 1536, height: 1872, channels: 4, background: 'red' } as const;
  await sharp({ create }).toFile(join(userDataPath, 'pets/fern/spritesheet.webp'));
  assert.notDeepEqual(await picture(), before);
});

// Each list holds the arguments themselves. `['fern']` therefore sends the plain string 'fern',
// which is why the pool order complains that it is no array.
for (const [channel, parameters, message] of [
  ['getCatalogPage', [1.5], 'Invalid catalog page.'],
  ['getCatalogPage', ['2'], 'Invalid catalog page.'],
  ['getCatalogPage', [-1], 'Invalid catalog page.'],
  ['setDefaultPet', [7], 'Invalid pet id.'],
  ['setPetPoolOrder', ['fern'], 'Invalid pet pool order: expected an array.'],
  ['setPetPinned', [null], 'Invalid pin request: expected an object.'],
  ['setPetPinned', [{ petId: '', pinned: true }], 'Invalid pin request: expected a pet id.'],
  ['setPetPinned', [{ petId: 'fern' }], 'Invalid pin request: expected a pinned flag.'],
  ['updatePetWardrobe', ['fern'], 'Invalid wardrobe update: expected an object.'],
  ['setLaunchAtLogin', ['yes'], 'Invalid launch-at-login value.'],
  ['openWhatsNewLink', [4], "Invalid what's new link request."],
] as const)
  test(`${channel} with ${JSON.stringify(parameters)} is refused: ${message}`, async t => {
    const { desktop, openPage } = setUp(t);
    // The raw request gets past the types, as a faulty page could. It comes from the rightful
    // page, so it is the handler's own check that answers and not the one on the sender.
    const request = desktop.requestRaw(openPage(), controlCenterRequests[channel].channel, ...parameters);
    await assert.rejects(request, { message });
  });

test('what a page has begun ends with it', async t => {
  const { openPage, controlCenter, providers, desktop } = setUp(t);
  // Replaced by an empty function, so that the call can be counted without a provider test under
  // way.
  const cancel = t.mock.method(providers.tests, 'cancel', async () => {});
  const page = openPage();
  const petToggleShortcut = 'CommandOrControl+Alt+K';
  await desktop.request(page, controlCenterRequests.updatePreferences, { petToggleShortcut });
  // From now on a pressed shortcut is meant to be reported to the page instead of doing its work.
  await desktop.request(page, controlCenterRequests.recordsShortcut, true);
  controlCenter.getControlCenterWindow()?.destroy();
  // Closing the window is enough: the page has no chance to say that it stopped recording.
  assert.equal(cancel.mock.callCount(), 1);
  const next = openPage();
  // If the recording had outlived its page, this press would be reported to the new window, which
  // never asked for it.
  desktop.pressShortcut(petToggleShortcut);
  assert.deepEqual(
    desktop.sentTo(next, controlCenterPushes.onShortcutTaken),
    [],
    'it works as a shortcut again',
  );
});

test('what stands in English in files and journals is read in one’s own language', async t => {
  t.after(() => setLocaleFromPreference('en', ''));
  // This sentence is also the pet's tone as the preferences first hold it, so its translation can
  // be read from them further down.
  const english = 'Warm and clear';
  const told = { message: english } as never;
  const { desktop, openPage } = setUp(t, {
    installs: {
      getCatalogUiState: async () => ({
        source: 'remote',
        pets: [{ description: english } as never],
        total: 1,
      }),
    },
    integrations: { getAgentSetupSnapshot: async () => told, runAgentSetupAction: async () => told },
  });
  const page = openPage();
  const { preferences } = await desktop.request(page, controlCenterRequests.updatePreferences, {
    locale: 'fr',
  });
  // Taken from the preferences rather than written out here, so that a better translation does not
  // break the test. The check below makes sure that it was translated at all.
  const french = preferences.personality.tone;
  assert.notEqual(french, english);
  const { pets } = await desktop.request(page, controlCenterRequests.getCatalog);
  const agents = await desktop.request(page, controlCenterRequests.getIntegrationsState);
  const { error } = await desktop.request(page, controlCenterRequests.checkForUpdates);
  assert.ok(error && error !== 'No public Burrowly releases found yet.');
  // The status read later has to give the same sentence as the check itself, since both answers
  // are put into words on their way to the page.
  assert.equal((await desktop.request(page, controlCenterRequests.getUpdateStatus)).error, error);
  // Covers the second way in which agents are reported: the result of an action, beside the plain
  // state.
  const action = await desktop.request(page, controlCenterRequests.runIntegrationAction, 'cursor-install');
  assert.deepEqual(
    [
      pets[0]?.description,
      (agents as { message?: string }).message,
      (action as { message?: string }).message,
    ],
    [french, french, french],
  );
});

test('a pet moves in its picture as it does on the desktop, frame by frame', async t => {
  const { desktop, state, userDataPath, addPetFiles } = setUp(t);
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  // Half a sheet. The left 768 pixels become red and the right 768 blue, so a cut into 2 columns
  // gives two frames of one colour each.
  const half = { width: 768, height: 1872, channels: 4 } as const;
  const blue = await sharp({ create: { ...half, background: '#00f' } })
    .png()
    .toBuffer();
  // Lossless, so that the colours come back as they were painted and do not blur where the halves
  // meet.
  await sharp({ create: { ...half, width: 1536, background: '#f00' } })
    .composite([{ input: blue, left: 768, top: 0 }])
    .webp({ lossless: true })
    .toFile(join(userDataPath, 'pets/fern/spritesheet.webp'));
  const cut = { columns: 2, rows: 1, row: 0, first: 0, count: 2, width: 16, height: 16, durationMs: 400 };
  const atlas = 'burrowly-installed://spritesheet/fern';
  const { body } = await desktop.fetch(petClipUrl({ atlas, ...cut }));
  // The 400 ms are for the whole round: two frames get 200 ms each.
  assert.deepEqual((await sharp(body as Buffer).metadata()).delay, [200, 200]);
  const colours = await Promise.all(
    [0, 1].map(async page => {
      // Without a page number sharp reads only the first frame of a moving picture.
      const { channels } = await sharp(body as Buffer, { page }).stats();
      // Leaves out the alpha channel and rounds each colour to 1 or 0. Red with means near 255, 0
      // and 0 becomes [1, 0, 0].
      return channels.slice(0, 3).map(({ mean }) => (mean > 200 ? 1 : 0));
    }),
  );
  assert.deepEqual(colours, [
    [1, 0, 0],
    [0, 0, 1],
  ]);
});

test('each picture shows its own part of the atlas, as soon as that is there and whole', async t => {
  const { desktop, state, userDataPath, addPetFiles } = setUp(t);
  const atlas = 'burrowly-installed://spritesheet/fern';
  // Gives the colour as three digits for red, green and blue, or the status as a number when there
  // is no picture.
  async function colourAt(row: number, first: number) {
    const cut = { columns: 2, rows: 2, row, first, count: 1, width: 16, height: 16, durationMs: 400 };
    const { status, body } = await desktop.fetch(petClipUrl({ atlas, ...cut }));
    if (status !== 200) return status;
    const { channels } = await sharp(body as Buffer).stats();
    return channels
      .slice(0, 3)
      .map(({ mean }) => (mean > 200 ? 1 : 0))
      .join('');
  }
  // Asked before the pet exists. The same address has to work after the installation, so this miss
  // must not be remembered.
  assert.equal(await colourAt(0, 0), 404);
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  // A quarter of the sheet: 1536 / 2 by 1872 / 2.
  const size = { width: 768, height: 936, channels: 4 } as const;
  const part = async (background: string, left: number, top: number) => ({
    input: await sharp({ create: { ...size, background } })
      .png()
      .toBuffer(),
    ...{ left, top },
  });
  // Red fills the sheet and three quarters are laid over it: green at the top right, blue at the
  // bottom left and yellow at the bottom right. Mixing up rows and columns would swap '010' and
  // '001' below.
  await sharp({ create: { ...size, width: 1536, height: 1872, background: '#f00' } })
    .composite([await part('#0f0', 768, 0), await part('#00f', 0, 936), await part('#ff0', 768, 936)])
    .webp({ lossless: true })
    .toFile(join(userDataPath, 'pets/fern/spritesheet.webp'));
  assert.deepEqual(
    [await colourAt(0, 0), await colourAt(0, 1), await colourAt(1, 0), await colourAt(1, 1)],
    ['100', '010', '001', '110'],
  );
  // The file is still on the disk and readable. The mark in the state alone is enough to stop the
  // atlas from being served.
  state.markPetBroken('fern', 'damaged');
  assert.equal((await desktop.fetch(atlas)).status, 404);
});

test('a file that people choose is unpacked, and a folder is taken as it is', async t => {
  const asked: string[] = [];
  // Notes which way was taken and with what. Only the last part of the path is kept, since the
  // folder before it differs from run to run.
  const ask = (what: string) => async (path: string) => {
    asked.push(`${what} ${basename(path)}`);
    return {} as never;
  };
  const { desktop, openPage, userDataPath } = setUp(t, {
    installs: { ...installs, installPetFromFolder: ask('folder'), installPetFromZipFile: ask('zip') },
  });
  const page = openPage();
  // An empty object makes an empty folder. Neither entry is a real pet, as the recorders never
  // look inside.
  writeFiles(join(userDataPath, 'disk'), { 'fern.zip': 'PK', fern: {} });
  for (const [button, name] of [
    ['ZIP', 'fern.zip'],
    ['Folder', 'fern'],
  ] as const) {
    desktop.answerNext(button);
    desktop.answerNext([join(userDataPath, 'disk', name)]);
    await desktop.request(page, controlCenterRequests.installLocalPet);
  }
  assert.deepEqual(asked, ['zip fern.zip', 'folder fern']);
});

test('the built-in pet’s picture is its own, whoever is the default pet', async t => {
  const { desktop, state, addPetFiles } = setUp(t);
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  // Compares pictures by their size in bytes, which is enough to tell the two pets apart.
  const look = async (which: string) =>
    (await desktop.fetch(`burrowly-pet-preview://spritesheet/${which}`)).body?.length;
  const own = await look('builtin');
  // Nobody has chosen a default yet, so both addresses lead to the built-in pet.
  assert.equal(await look('default'), own);
  state.setDefaultPet('fern');
  assert.equal(await look('builtin'), own);
  assert.notEqual(await look('default'), own);
});
