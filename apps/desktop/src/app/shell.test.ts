/*
 * Runs the shell on a fake desktop through start, shortcuts, tray, links and end.
 * `createTestShell` gives it a real log and a real state in a fresh folder, and
 * `createEveryService` supplies neighbours that note their calls in one list. Tests mostly act as
 * a user would, by choosing tray lines, pressing keys or opening links, and then compare that
 * list, what the desktop recorded or the files left behind. Part of a start and of an end runs in
 * the background, so tests wait with `until` or `setImmediate` before they look.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { createLogger } from '../log';
import type { MenuItem } from '../platform';
import { createFakePlatform, type FakeDesktop } from '../platform/testing';
import { until } from '../testing';
import { areReleasesPublished, releasesPageUrl } from './addresses';
import { type AppStateStore, createAppState } from './index';
import type { Services } from './services';
import { createShell, type Shell } from './shell';

/**
 * Folder of the running test, new for each; log, state and startup lock lie in it.
 */
let userData: string;

beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'burrowly-shell-'));
  for (const output of ['log', 'error'] as const) mock.method(console, output, () => {});
});
afterEach(() => {
  // Undoes what a test replaced, such as `fetch` or `setTimeout`, so that the next one begins with
  // the real ones.
  mock.reset();
  mock.timers.reset();
  rmSync(userData, { recursive: true, force: true });
});

/**
 * `state` is the very store that the shell uses, so a preference changed here counts for the shell
 * too.
 */
interface TestShell {
  shell: Shell;
  desktop: FakeDesktop;
  state: AppStateStore;
}

/**
 * Builds a shell but does not start it, so that a test can first open links, set preferences or
 * lay a lock. `args` is the command line, and `variables` may override the environment, `PATH`
 * included.
 */
function createTestShell(
  services: Services = {},
  args: string[] = [],
  variables: NodeJS.ProcessEnv = {},
  inheritedWish?: unknown,
): TestShell {
  const { platform, desktop } = createFakePlatform({ userData, inheritedWish });
  // No launcher of this machine opens anything.
  const environment = { PATH: userData, ...variables };
  const log = createLogger({
    userDataPath: userData,
    packaged: true,
    environment,
    openExternally: platform.app.openExternally,
  });
  const state = createAppState({ userDataPath: userData, appVersion: platform.app.version, log });
  const shell = createShell({
    platform,
    log,
    state,
    services,
    environment,
    args,
    requestedBackend: 'x11',
  });
  // The listeners have to be in place now, as some tests open a link or quit without a start
  // before it.
  shell.installAppLifecycle();
  return { shell, desktop, state };
}

/** Every neighbour there can be. Each notes what is called and answers what the test says, else a settled nothing. */
function createEveryService(answers: Record<string, (...args: never[]) => unknown> = {}) {
  // One list for all services, so that the order between them shows. It holds bare method names:
  // `start` of one service looks like `start` of another.
  const calls: string[] = [];
  // A service on which any name is a method, so a call the shell makes is noted even if no test
  // has foreseen it.
  const group = () =>
    new Proxy({} as Record<string, unknown>, {
      get:
        (_, name: string) =>
        (...args: never[]) => {
          calls.push(name);
          // Answers are found by method name alone and so hold for every service with such a
          // method. Without one the caller gets a settled promise, which counts as true: a method
          // asked for a yes or no needs an answer of its own.
          return answers[name] ? answers[name](...args) : Promise.resolve();
        },
    });
  // Owners are no methods but objects with a `close`, so they need a proxy of their own. Any name
  // that is read yields an owner, which means none is ever absent.
  const petOwners = new Proxy(
    {},
    { get: (_, owner: string) => ({ close: () => calls.push(`close ${owner} pets`) }) },
  );
  const groups = new Map<string, unknown>([['petOwners', petOwners]]);
  const services = new Proxy({} as Services, {
    get(_, name: string) {
      // Made at the first reading and kept, so that the same name gives the same object each time.
      if (!groups.has(name)) groups.set(name, group());
      return groups.get(name);
    },
  });
  return { services, calls };
}

/**
 * Answers for an uneventful start: no link, no talk, no plugin that listens, and a pet that may
 * appear but isn't seen yet. Tests spread them first and put their own after them, as the later
 * entry wins.
 */
const quietAnswers = {
  migrateLegacyCodexV2ImportsAtStartup: async () => ({ repaired: 0, skipped: 0, entries: [] }),
  parseTeamEnrollmentLink: () => null,
  findPetInstallLink: () => undefined,
  createPetInstallLinkHandler: () => ({ handle: async () => {} }),
  getTalkSnapshot: () => ({ status: 'ended' }),
  canTalk: () => true,
  getPluginVoiceOperation: () => null,
  isDefaultPetVisible: () => false,
  canOpenDefaultPetChat: () => true,
  getDefaultPetPaused: () => false,
  mayAnythingAppear: () => true,
  areLettersSealed: () => false,
};

/**
 * Reduces a menu to its texts, with `-` for a separator, so that it compares as a plain list.
 */
const labels = (items: readonly MenuItem[]) =>
  items.map(item => (item.kind === 'separator' ? '-' : item.label));

test('a start brings every service up in its order', async () => {
  const { services, calls } = createEveryService(quietAnswers);
  const { shell, desktop } = createTestShell(services);
  await shell.startUp();
  // `startUp` resolves before the work in the background is through. As all answers here settle at
  // once, one turn of the event loop is enough for the rest.
  await new Promise(setImmediate);
  // Questions that change nothing. They may be asked any number of times, so they are taken out
  // before the order is compared.
  const reads = new Set([
    'parseTeamEnrollmentLink',
    'findPetInstallLink',
    'getTalkSnapshot',
    'canTalk',
    'getPluginVoiceOperation',
    'isDefaultPetVisible',
    'getDefaultPetPaused',
    'mayAnythingAppear',
    'areLettersSealed',
    'canOpenDefaultPetChat',
  ]);
  // The whole order is fixed here, so a new step in the start needs its place in this list.
  // `start` occurs four times, for four services.
  assert.deepEqual(
    calls.filter(call => !reads.has(call)),
    [
      'recoverPetInstallTransactions',
      'migrateLegacyCodexV2ImportsAtStartup',
      'initializeVisitController',
      'initializeRemoteControlService',
      'installInternalUiProtocol',
      'installInternalUiHandlers',
      'installDefaultPetChatIpcHandlers',
      'subscribePluginVoiceOperation',
      'onTalkEvent',
      'start', // pet displays
      'startLocalIpcServer',
      'initialize', // providers
      'initializePluginService',
      'createPetInstallLinkHandler',
      'showDefaultPet',
      'syncPinnedPets',
      'startVisitController',
      'start', // remote control
      'defaultPetAppears',
      'startCaptureSession',
      'openDevControlCenterRoute',
      'startPluginService',
      'start', // teams
      'start', // manager check-ins
      'startPetAssistantHost',
      'startTalkHost',
      'loadLocalPlugins',
    ],
  );
  assert.deepEqual(desktop.linkSchemes(), ['burrowly']);
  assert.deepEqual(desktop.shortcuts(), ['CommandOrControl+Shift+Space']);
  // The lock belongs to the start alone; left behind, it could stop the next one.
  assert.ok(!readdirSync(userData).includes('.hatchkit.lock'));
});

test('two computers with one home may start at the same moment', async () => {
  const { services, calls } = createEveryService(quietAnswers);
  const { shell, state } = createTestShell(services);
  // Taken from the store before it is replaced there, or `beLate` would call itself.
  const { initializeAppState } = state;
  // Lays a lock in the way just before the real call and removes it 50 ms later. The timer cannot
  // fire while that call runs, so the start has to wait and try again.
  const beLate = () => {
    const lock = join(userData, '.hatchkit.lock');
    mkdirSync(lock);
    setTimeout(rmSync, 50, lock, { recursive: true });
    initializeAppState();
  };
  // `times: 1` delays only the first attempt; the next one reaches the real function.
  mock.method(state, 'initializeAppState', beLate, { times: 1 });
  await shell.startUp();
  assert.ok(calls.includes('showDefaultPet'));
});

test('whoever wakes their machine hears at once what their organization wants', async () => {
  const { services, calls } = createEveryService(quietAnswers);
  const { shell, desktop } = createTestShell(services);
  await shell.startUp();
  // Empties the list in place, since the services go on writing to this same array.
  calls.length = 0;
  desktop.emitSession('resume');
  // `teams` and `managerCheckIns` both have a `syncNow`; the list shows no owner, so two entries
  // mean one call for each.
  assert.deepEqual(
    calls.filter(call => call === 'syncNow'),
    ['syncNow', 'syncNow'],
    'pets and plugins, and what it asks',
  );
});

test('a pet that its user has hidden stays away at the next start', async () => {
  const { services, calls } = createEveryService(quietAnswers);
  const { shell, state } = createTestShell(services);
  // Leaves the state as an earlier run would, with the choice stored. The lock has to be released
  // before `startUp`, which initializes the state once more.
  state.initializeAppState();
  state.updatePreferences({ openDefaultPetOnLaunch: false });
  state.releaseStartupInstallLock();
  await shell.startUp();
  assert.ok(calls.includes('syncPinnedPets') && !calls.includes('showDefaultPet'));
});

test('a second launch brings back the pet, and the Control Center where there is no tray', async () => {
  const findPetInstallLink = (args: string[]) => args.find(arg => arg.startsWith('pet:'));
  const { services, calls } = createEveryService({ ...quietAnswers, findPetInstallLink });
  const { shell, desktop } = createTestShell(services);
  await shell.startUp();
  // Each row gives whether there is a tray, the arguments, and the calls expected. A launch with a
  // link leaves the pet as it is.
  for (const [hasTray, args, shown] of [
    [true, [], ['showDefaultPet']],
    [true, ['pet:a'], []],
    [false, [], ['showDefaultPet', 'openControlCenterWindow']],
  ] as const) {
    calls.length = 0;
    desktop.setTrayShown(hasTray);
    desktop.secondInstance([...args]);
    // Counts only calls that begin with `show` or `open`; what the launch merely asks is passed
    // over.
    assert.deepEqual(
      calls.filter(call => /^(show|open)/.test(call)),
      shown,
    );
  }
});

test('the window of the very first start opens beside the pet, once that stands there', async () => {
  // Does nothing until `defaultPetAppears` is called, which puts the resolver of its promise here.
  let appear = () => {};
  const { services, calls } = createEveryService({
    ...quietAnswers,
    defaultPetAppears: () => new Promise<void>(resolve => (appear = resolve)),
  });
  const { shell } = createTestShell(services, [], {}, { route: 'pets' });
  const starting = shell.startUp();
  const opened = () => calls.includes('openControlCenterWindowTarget');
  // The start calls it twice, and each call overwrites `appear`. Only after the second does
  // `appear` release the promise that the window waits for.
  await until(() => calls.filter(call => call === 'defaultPetAppears').length === 2);
  assert.equal(opened(), false);
  appear();
  await starting;
  assert.equal(opened(), true);
});

test('a start without a tray opens the Control Center where no pet is seen', async () => {
  // Of the three cases only the one with neither tray nor visible pet opens a window.
  for (const [hasTray, isPetVisible, opens] of [
    [true, false, false],
    [false, true, false],
    [false, false, true],
  ] as const) {
    const { services, calls } = createEveryService({
      ...quietAnswers,
      isDefaultPetVisible: () => isPetVisible,
    });
    const { shell, desktop } = createTestShell(services);
    desktop.setTrayShown(hasTray);
    await shell.startUp();
    // Gives the background a turn as well, so that a window opened late would still be noticed in
    // the first two cases.
    await new Promise(setImmediate);
    assert.equal(calls.includes('openControlCenterWindow'), opens);
  }
});

// Each of the two developer variables turns the catalog off and also stops the seeding of official
// plugins; the plain switch turns off the catalog alone.
for (const [environment, roots, paths, catalogOff, seeds] of [
  [{}, [], [], false, true],
  [{ BURROWLY_DISABLE_PLUGIN_CATALOG: '1' }, [], [], true, true],
  [{ BURROWLY_DEV_PLUGIN_ROOTS: '/a' }, ['/a'], [], true, false],
  [{ BURROWLY_DEV_PLUGIN_PATHS: '/a/b' }, [], ['/a/b'], true, false],
] as const)
  test(`plugins with ${JSON.stringify(environment)} are those that are meant`, async () => {
    const told: unknown[] = [];
    const { services } = createEveryService({
      ...quietAnswers,
      initializePluginService: ({ catalogOff, seedsOfficialPlugins }: Record<string, unknown>) =>
        told.push(catalogOff, seedsOfficialPlugins),
      loadLocalPlugins: async (development: unknown) => told.push(development),
    });
    await createTestShell(services, [], environment).shell.startUp();
    // Three entries are due: two from the initialization and one from the folders, which may come
    // only after `startUp` has resolved.
    await until(() => told.length === 3);
    assert.deepEqual(told, [catalogOff, seeds, { roots, paths }]);
  });

test('a start goes on without what can be had later', async () => {
  const fail = async () => {
    throw new Error('no luck');
  };
  const { services, calls } = createEveryService({
    ...quietAnswers,
    migrateLegacyCodexV2ImportsAtStartup: fail,
  });
  // Written out by hand, because an answer for `start` in `createEveryService` would make teams,
  // check-ins and pet displays fail too.
  const remoteControl = { initializeRemoteControlService() {}, start: fail, stopRemoteControlService() {} };
  const broken = new Proxy(services, {
    get: (_, name: keyof Services) => (name === 'remoteControl' ? remoteControl : services[name]),
  });
  const { shell, desktop } = createTestShell(broken);
  await shell.startUp();
  await until(() => calls.includes('loadLocalPlugins'));
  // The pet is shown although two steps failed, and `undefined` means that the program has not
  // ended.
  assert.deepEqual([calls.includes('showDefaultPet'), desktop.ended()], [true, undefined]);
});

test('each shortcut does what it is for, and only tells whose it is while somebody chooses new keys', async () => {
  const done: string[] = [];
  let isVisible = true;
  let isExpanded = false;
  const { services } = createEveryService({
    ...quietAnswers,
    toggleTalk: async () => void done.push('talk'),
    isDefaultPetChatExpanded: () => isExpanded,
    // The small chat counts as open as long as opening it was the last thing done, so a second
    // press has to close it.
    isDefaultPetChatCompactOpen: () => done.at(-1) === 'chat true',
    setDefaultPetChatCompactOpen: (open: boolean) => void done.push(`chat ${open}`),
    isDefaultPetVisible: () => isVisible,
    hideDefaultPet: () => {
      isVisible = false;
    },
    showDefaultPet: () => {
      isVisible = true;
    },
  });
  const { shell, desktop, state } = createTestShell(services);
  state.initializeAppState();
  const [talk, chat, pet] = ['T', 'C', 'P'].map(key => `CommandOrControl+Alt+${key}`) as [
    string,
    string,
    string,
  ];
  // Stored before the start, so that the shell registers these keys and not the defaults.
  state.updatePreferences({ voiceAssistantShortcut: talk, chatShortcut: chat, petToggleShortcut: pet });
  state.releaseStartupInstallLock();
  await shell.startUp();
  done.length = 0;
  desktop.pressShortcut(talk);
  for (const open of [true, false]) {
    desktop.pressShortcut(chat);
    assert.equal(done.at(-1), `chat ${open}`);
  }
  // With the large panel open the chat key must do nothing, so the list keeps its three entries.
  isExpanded = true;
  desktop.pressShortcut(chat);
  assert.deepEqual(done, ['talk', 'chat true', 'chat false'], 'an open panel stays');
  // The pet is visible at first: one press hides it, the next brings it back.
  for (const visible of [false, true]) {
    desktop.pressShortcut(pet);
    assert.equal(isVisible, visible);
  }
  done.length = 0;
  // From here on the keys only hand the name of their setting to this callback. That `isVisible`
  // is still true afterwards shows that the pet's key did no more than that.
  shell.shortcuts.rest(name => done.push(name));
  for (const keys of [talk, chat, pet]) desktop.pressShortcut(keys);
  assert.deepEqual(
    [done, isVisible],
    [['voiceAssistantShortcut', 'chatShortcut', 'petToggleShortcut'], true],
  );
});

test('a capture session learns that the start in the background failed', async () => {
  let pluginStartup: Promise<void> | undefined;
  const { services } = createEveryService({
    ...quietAnswers,
    startPluginService: () => Promise.reject(new Error('no plugins today')),
    // The session begins before the plugins do, so it can only be given a promise of their start.
    // `startUp` resolves all the same; the failure reaches whoever awaits that promise.
    startCaptureSession(given: Promise<void>) {
      pluginStartup = given;
    },
  });
  await createTestShell(services).shell.startUp();
  assert.ok(pluginStartup);
  await assert.rejects(pluginStartup, /no plugins today/);
});

describe('the tray', () => {
  test('has its menu before any neighbour exists, and what needs one is grey', async () => {
    const { shell, desktop } = createTestShell();
    await shell.startUp();
    const { menu, tooltip, icon } = desktop.tray();
    assert.equal(tooltip, 'Burrowly');
    assert.ok(icon && 'bitmap' in icon);
    // With rows of 32 pixels and four bytes for each, this is the pixel in row 16, column 16: (16
    // * 32 + 16) * 4 = 2112, up to byte 2115.
    assert.deepEqual(
      [...icon.bitmap.data.subarray((16 * 32 + 16) * 4, (16 * 32 + 17) * 4)],
      [17, 24, 39, 255],
    );
    // There is no line for a talk here, unlike in the next test, where a `talk` service exists.
    // The line for the chat stays even without its service.
    assert.deepEqual(labels(menu), [
      'Burrowly',
      '-',
      'Chat with your pet',
      'Default Pet: Quillby',
      'Show Default Pet',
      'Pause All Pets',
      '-',
      'Manage Pets...',
      'Control Center...',
      'Integrations...',
      'Plugins...',
      'Settings...',
      '-',
      'Website...',
      'Open Logs Folder...',
      '-',
      'Quit Burrowly',
    ]);
    // The fake desktop throws when a disabled line is chosen, which proves that the line is grey.
    // Quitting, in contrast, must work with no service at all.
    assert.throws(() => desktop.chooseTray('Show Default Pet'), /disabled/);
    desktop.chooseTray('Quit Burrowly');
    await until(() => desktop.ended() === 0);
  });

  test('does what its lines say', async () => {
    const done: unknown[] = [];
    let isVisible = false;
    let talks = false;
    // Makes an answer that sets the visibility, for both showing and hiding.
    const show = (visible: boolean) => () => {
      isVisible = visible;
    };
    const { services } = createEveryService({
      ...quietAnswers,
      openControlCenterWindow: (screen: string) => done.push(screen),
      getTalkSnapshot: () => ({ status: talks ? 'active' : 'ended' }),
      toggleTalk: async () => done.push('talk'),
      endTalk: async () => done.push('end'),
      setDefaultPetChatCompactOpen: () => done.push('chat'),
      isDefaultPetVisible: () => isVisible,
      showDefaultPet: show(true),
      hideDefaultPet: show(false),
    });
    const { shell, desktop } = createTestShell(services);
    await shell.startUp();
    for (const [line, effect] of [
      ['Talk to your pet', 'talk'],
      ['Chat with your pet', 'chat'],
      ['Default Pet: Quillby', 'pets'],
      ['Manage Pets...', 'pets'],
      ['Control Center...', 'dashboard'],
      ['Integrations...', 'integrations'],
      ['Plugins...', 'plugins'],
      ['Settings...', 'settings'],
    ] as const) {
      desktop.chooseTray(line);
      // `splice(0)` empties the list as it is compared, so each line is judged by its own effect
      // alone.
      assert.deepEqual(done.splice(0), [effect], line);
    }
    talks = true;
    // No talk event is sent here, so the menu has to be told to ask for the status again before it
    // can offer `End talk`.
    shell.refreshTrayMenu();
    desktop.chooseTray('End talk');
    assert.deepEqual(done.splice(0), ['end']);
    // The start has shown the pet, so the menu offers to hide it. After the click it must offer
    // the opposite without a refresh from the test.
    desktop.chooseTray('Hide Default Pet');
    assert.equal(isVisible, false);
    desktop.chooseTray('Show Default Pet');
    assert.equal(isVisible, true);
    for (const [line, address] of [
      ['Website...', /^https:/],
      ['Open Logs Folder...', /^file:.*\/logs$/],
    ] as const) {
      desktop.chooseTray(line);
      // The click returns before the address is opened, hence the wait. The desktop only records
      // the address.
      await until(() => address.test(desktop.openedExternally().at(-1) ?? ''));
    }
  });

  test('tells of an update, of a plugin that listens, and of what a hidden pet means', async () => {
    const done: string[] = [];
    // What the services answer at this moment. `lines` merges its change into it, so a value stays
    // until a later call sets it anew.
    const now = { phase: 'listening', mayAppear: true, areSealed: false };
    const { services } = createEveryService({
      ...quietAnswers,
      // An empty phase is returned as it is and counts as no operation.
      getPluginVoiceOperation: () => now.phase && { phase: now.phase, cancel: () => done.push('cancelled') },
      mayAnythingAppear: () => now.mayAppear,
      areLettersSealed: () => now.areSealed,
    });
    const { shell, desktop } = createTestShell(services);
    await shell.startUp();
    const lines = (change: Partial<typeof now> = {}) => {
      Object.assign(now, change);
      shell.refreshTrayMenu();
      return labels(desktop.tray().menu);
    };
    // Length of the menu with nothing to tell. Each state tried with `extra` must add exactly one
    // line to it.
    const usual = lines({ phase: '' }).length;
    const extra = (change: Partial<typeof now>) => {
      const all = lines(change);
      assert.equal(all.length, usual + 1, JSON.stringify(change));
      return all;
    };
    const listening = extra({ phase: 'listening' });
    const transcribing = extra({ phase: 'transcribing' });
    // The only line that differs between the two phases, found by comparison, so the test does not
    // depend on its words.
    const [cancel = ''] = transcribing.filter(line => !listening.includes(line));
    desktop.chooseTray(cancel);
    assert.deepEqual(done, ['cancelled']);
    const hidden = extra({ phase: '', areSealed: true });
    // `areSealed` is still true from the call before. Even with both states at once there is a
    // single extra line, and it is another one.
    const clean = extra({ mayAppear: false });
    assert.notDeepEqual(hidden, clean);
    mock.method(globalThis, 'fetch', async () =>
      Response.json({ tag_name: 'v99.0.0', html_url: `${releasesPageUrl}/tag/v99.0.0` }),
    );
    await shell.releases.checkForGitHubReleaseUpdate();
    // Both states are set back first, so that the line with the new version is looked for in an
    // otherwise usual menu.
    const [update] = lines({ mayAppear: true, areSealed: false }).filter(line => line.includes('99'));
    // As long as nothing is published the check asks nobody, so there must be no such line. The
    // test holds for either value of the constant.
    if (!areReleasesPublished) return assert.equal(update, undefined);
    desktop.chooseTray(update as string);
    await until(() => desktop.openedExternally().at(-1)?.endsWith('v99.0.0'));
  });

  test('pauses and wakes all pets, and says which comes next', async () => {
    const told: boolean[] = [];
    const { services } = createEveryService({
      ...quietAnswers,
      // The last order given is the present state; before the first one nothing is paused.
      getDefaultPetPaused: () => told.at(-1) ?? false,
      setDefaultPetPaused: (paused: boolean) => told.push(paused),
    });
    const { shell, desktop } = createTestShell(services);
    await shell.startUp();
    desktop.chooseTray('Pause All Pets');
    // This line exists only if the menu was built anew after the click before.
    desktop.chooseTray('Resume All Pets');
    assert.deepEqual(told, [true, false]);
    assert.ok(labels(desktop.tray().menu).includes('Pause All Pets'));
  });
});

describe('the end', () => {
  // The order expected both after a full start and after a failed one. What runs in the background
  // stops first, and the windows of the pets close last, the default pet's at the very end.
  const ends = [
    'stop', // pet displays
    'stopTalkHost',
    'stopPetAssistantHost',
    'shutdownPluginVoice',
    'stop', // manager check-ins
    'stop', // teams
    'stopPluginService',
    'stopRemoteControlService',
    'stopLocalIpcServer',
    'close plugin pets',
    'close visits pets',
    'close agent pets',
    'close pinned pets',
    'close default pets',
  ];

  test('stops every service in its order, once, also after one that fails', async () => {
    const { services, calls } = createEveryService({
      ...quietAnswers,
      // One service fails by a rejected promise, the other by throwing at once; neither may keep
      // those after it from being stopped.
      stopPetAssistantHost: () => Promise.reject(new Error('stuck')),
      stopLocalIpcServer: () => {
        throw new Error('gone');
      },
    });
    const { shell, desktop } = createTestShell(services);
    await shell.startUp();
    // Lets the background of the start finish, or its calls would land in the list that is emptied
    // next.
    await new Promise(setImmediate);
    calls.length = 0;
    shell.quitBurrowly();
    // The second call must add nothing: the list below holds each stop once.
    shell.quitBurrowly();
    await until(() => desktop.ended() !== undefined);
    assert.deepEqual(calls, ends);
    assert.deepEqual(desktop.shortcuts(), []);
    // Services that fail while they stop do not change the exit code.
    assert.equal(desktop.ended(), 0);
  });

  test('comes after two seconds at the latest', async () => {
    // Replaces `setTimeout` alone; promises settle as usual, and the two seconds pass only by
    // `tick`.
    mock.timers.enable({ apis: ['setTimeout'] });
    const { services } = createEveryService({
      stopTeams: () => {},
      // Never settles, so only the time limit can end the program.
      stopPluginService: () => new Promise(() => {}),
    });
    const { shell, desktop } = createTestShell(services);
    shell.quitBurrowly();
    mock.timers.tick(1999);
    assert.equal(desktop.ended(), undefined);
    // The limit's callback runs inside `tick`, so the error with which the fake desktop marks a
    // forced exit comes out here, at 2000 ms and not before.
    assert.throws(() => mock.timers.tick(1), /exit code 0/);
  });

  test('during the start ends the start', async () => {
    const { services, calls } = createEveryService({
      ...quietAnswers,
      // `shell` is declared further down, which works because this runs only during `startUp`.
      // Quitting here falls in the middle of the start.
      startLocalIpcServer: async () => shell.quitBurrowly(),
    });
    const { shell, desktop } = createTestShell(services);
    await shell.startUp();
    await until(() => desktop.ended() === 0);
    // Both calls follow `startLocalIpcServer` in a full start, so their absence shows that it went
    // no further. The lock must be released on this way out as well.
    assert.ok(!calls.includes('initializePluginService') && !calls.includes('showDefaultPet'));
    assert.ok(!readdirSync(userData).includes('.hatchkit.lock'));
  });

  test('follows a start that fails, with exit code 1', async () => {
    mkdirSync(join(userData, '.hatchkit.lock'));
    // The lock names a process that lives, this very one, and the present time, so nothing about
    // it looks left over.
    writeFileSync(
      join(userData, '.hatchkit.lock/owner.json'),
      JSON.stringify({ pid: process.pid, createdAt: Date.now() }),
    );
    const { services, calls } = createEveryService(quietAnswers);
    const { shell, desktop } = createTestShell(services);
    // Not awaited yet, because the start waits for an answer to its message box, which the test
    // gives only below.
    const starting = shell.startUp();
    await until(() => desktop.messageBoxes().length > 0);
    assert.match(desktop.messageBoxes()[0]?.detail ?? '', /direct pet install is in progress/);
    desktop.answerNext('Close');
    await starting;
    await until(() => desktop.ended() !== undefined);
    assert.equal(desktop.ended(), 1);
    // No call of the start is in the list, yet every stop is: services have to bear being stopped
    // without ever having begun.
    assert.deepEqual(calls, ends);
    // The lock of somebody else is left where it was, and no state has been written.
    assert.deepEqual(readdirSync(userData).sort(), ['.hatchkit.lock', 'logs']);
  });
});

describe('links', () => {
  /** As the services read them: teams first, then pets. */
  function createLinkedShell(args: string[] = []) {
    // Holds links of both kinds, so that the order between teams and pets shows.
    const opened: string[] = [];
    const screens: string[] = [];
    // Carries the link in `reason`, so that the handler below can note which one reached it;
    // `null` means that the text is no pet link.
    const parseInstall = (text: unknown) =>
      String(text).startsWith('pet:') ? { ok: false as const, reason: String(text) } : null;
    const { services } = createEveryService({
      ...quietAnswers,
      parseTeamEnrollmentLink: (text: string) =>
        text.startsWith('team:') ? { intentId: text.slice(5) } : null,
      // `push` returns the new length, which is above 0, so the link is noted and the answer
      // depends on `?intent=` alone.
      handleDeepLink: (link: string) => opened.push(link) > 0 && link.includes('?intent='),
      openControlCenterWindow: (screen: string) => screens.push(screen),
      openControlCenterWindowTarget: (target: object) => screens.push(JSON.stringify(target)),
      parsePetInstallLink: parseInstall,
      findPetInstallLink: (list: string[]) => list.map(parseInstall).find(link => link !== null),
      createPetInstallLinkHandler: () => ({
        handle: async ({ reason }: { reason: string }) => opened.push(reason),
      }),
    });
    return { ...createTestShell(services, args), opened, screens };
  }

  test('that come before their service wait, the newest of each kind', async () => {
    const { shell, desktop, opened, screens } = createLinkedShell(['app', 'pet:argument', 'team:argument']);
    // Of each kind the later link replaces the earlier one, and the web address, being neither, is
    // dropped.
    for (const link of ['team:a', 'pet:a', 'https://example.org', 'team:b&', 'pet:b']) desktop.openUrl(link);
    assert.deepEqual(opened, []);
    await shell.startUp();
    const enroll = 'burrowly://teams/enroll?intent=';
    // The command line yields its team link, then come the newest of those opened. The `&` turns
    // into `%26`, as it would otherwise end the value in the query.
    assert.deepEqual(opened, [`${enroll}argument`, `${enroll}b%26`, 'pet:b']);
    opened.length = 0;
    screens.length = 0;
    desktop.openUrl('pet:c');
    // Once the start is through, a link reaches its handler at once, and a pet link opens no
    // window by itself.
    assert.deepEqual([opened, screens], [['pet:c'], []]);
    desktop.openUrl('team:c');
    desktop.openUrl('burrowly://teams/enroll?token=c');
    const [whomTheyJoin, whatIsWrong] = ['teams', '{"route":"teams","invitation":"broken"}'];
    // The second link has no `?intent=`, so `handleDeepLink` returns false, and the window opens
    // with word of a broken invitation.
    assert.deepEqual(screens, [whomTheyJoin, whatIsWrong]);
  });

  test('install a pet only where its user agrees, and show it then', async () => {
    // Derived from the service's own type, so a change to the handler's options shows here when
    // types are checked.
    type Options = Parameters<NonNullable<Services['installs']>['createPetInstallLinkHandler']>[0];
    let handler: Options | undefined;
    const installed: unknown[][] = [];
    const { services, calls } = createEveryService({
      ...quietAnswers,
      createPetInstallLinkHandler(options: Options) {
        // Keeps the functions that the shell hands over, so that the test can call them directly
        // without any link.
        handler = options;
        return { handle: async () => {} };
      },
      installPetFromZipUrlWithResult: async (...order: unknown[]) => void installed.push(order),
    });
    const { shell, desktop } = createTestShell(services);
    await shell.startUp();
    const text = { title: 'Install?', message: 'Fern', detail: 'From the catalog' };
    // Only the button `Install` agrees; a box that ends without an answer counts as a refusal.
    for (const [answer, agrees] of [
      ['Install', true],
      ['Cancel', false],
      [undefined, false],
    ] as const) {
      desktop.answerNext(answer);
      assert.equal(await handler?.confirmInstall(text), agrees);
    }
    await handler?.installFromZipUrl('https://pets.example/fern.zip');
    const [url, limits] = installed[0] as [string, { maxBytes: number; validateUrl: unknown }];
    assert.equal(url, 'https://pets.example/fern.zip');
    // Checks that a size limit and a check of the address are handed over, not what they are.
    assert.ok(limits.maxBytes > 0 && typeof limits.validateUrl === 'function');
    calls.length = 0;
    handler?.onInstalled();
    // The pets and the dashboard are brought up to date before the window opens.
    assert.deepEqual(calls, [
      'refresh',
      'syncPinnedPets',
      'broadcastDashboardRefresh',
      'openControlCenterWindow',
    ]);
    // The answer is laid ready beforehand, since `showError` is awaited and its box needs one.
    desktop.answerNext('OK');
    await handler?.showError(text);
    assert.equal(desktop.messageBoxes().at(-1)?.type, 'error');
  });

  test('of a second launch: one, and a team goes first', async () => {
    const { shell, desktop, opened } = createLinkedShell(['app', 'pet:argument']);
    await shell.startUp();
    desktop.secondInstance(['app', 'pet:a', 'team:a']);
    desktop.secondInstance(['app', 'pet:b', 'pet:c']);
    desktop.secondInstance(['app']);
    // Of `pet:a` and `team:a` the team's link is taken, of `pet:b` and `pet:c` the first, unlike
    // links that wait for their service, where the newest counts. A launch without a link adds
    // nothing.
    assert.deepEqual(opened, ['pet:argument', 'burrowly://teams/enroll?intent=a', 'pet:b']);
  });
});
