/** Sends every request that the page can make, once, and looks at what it did. */
import assert from 'node:assert/strict';
import { existsSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { after, mock, test } from 'node:test';
import { startCatalogServer } from '@burrowly/catalog-server';
import sharp from 'sharp';
import type { Request } from '../../protocol/bridge';
import { controlCenterPushes, controlCenterRequests } from '../../protocol/control-center';
import { type ConversationHistoryMessage, PET_ASSISTANT_CONVERSATION_ID } from '../../protocol/conversation';
import type { AgentSetupSnapshot } from '../../protocol/integrations';
import type { ProviderConfigurationSaveInput, ProviderProfile } from '../../protocol/providers';
import { newFolder, petFiles, writeFiles } from '../installs/testing';
import type { Page } from '../platform';
import { until } from '../testing';
import { createTestControlCenter } from './testing';

type Requests = typeof controlCenterRequests;
/**
 * Takes the types of parameters and answer from the message, so a trial that sends the wrong ones
 * doesn't compile. Trials that mean to send something wrong have to cast it.
 */
type Send = <P extends readonly unknown[], R>(message: Request<P, R>, ...params: P) => Promise<R>;
/**
 * What a trial gets: the test control center with everything in it, and a `send` that speaks for
 * its page.
 */
type Program = ReturnType<typeof createTestControlCenter> & { send: Send };

// A catalog with a plugin, and a pet that has an outfit.

const published = newFolder('requests');
/**
 * Used twice: offered by the catalog, and loaded from a developer's folder. Its one setting is a
 * text and it registers no commands, which several refusals below depend on.
 */
const drinkWater = {
  manifestVersion: 1,
  id: 'drink.water',
  name: 'Drink Water',
  version: '1.0.0',
  runtime: 'declarative',
  permissions: ['timer', 'pet:speak'],
  configSchema: { line: { type: 'text', default: 'Drink!' } },
  triggers: [],
};
writeFiles(join(published, 'water'), { 'burrowly.plugin.json': JSON.stringify(drinkWater) });
/**
 * One transparent picture serves as sprite sheet, as outfit and as the sheet of a Codex pet, since
 * the trials never look at what is drawn.
 */
const atlas = await sharp({ create: { width: 1536, height: 1872, channels: 4, background: '#0000' } })
  .webp()
  .toBuffer();
/**
 * Its one outfit, 'cape', is what `installPetWardrobe` has to fetch.
 */
const elm = {
  id: 'elm',
  displayName: 'Elm',
  description: 'A dog',
  spritesheetPath: 'spritesheet.webp',
  wardrobe: {
    outfits: [{ id: 'cape', displayName: 'Cape', spritesheetPath: 'outfits/cape.webp' }],
    schedule: [],
  },
};
// The loop below writes a picture into `outfits`, so that folder has to be there first.
writeFiles(join(published, 'elm'), {
  'pet.json': JSON.stringify(elm),
  'catalog.json': '{"featured":true}',
  outfits: {},
});
for (const name of ['spritesheet.webp', 'outfits/cape.webp'])
  writeFileSync(join(published, 'elm', name), atlas);
/**
 * Pets and plugins are served from the same folder. The catalog trials thus also show that 'elm'
 * isn't offered as a plugin, nor 'water' as a pet.
 */
const server = await startCatalogServer({ petsFolder: published, pluginsFolder: published });
// The server is closed before the folder that it reads from is removed.
after(async () => {
  await server.close();
  rmSync(published, { recursive: true });
});
// Holds for the whole run, so the program's console lines don't mix with the test report.
mock.method(console, 'log', () => {});

// What the integrations were told to do.
const setUpAgents: unknown[][] = [];
/**
 * Notes the order and answers with an empty object, which is enough because the trial never reads
 * the answer.
 */
const integrations = {
  async runAgentSetupAction(...order: unknown[]) {
    setUpAgents.push(order);
    return {} as AgentSetupSnapshot;
  },
};

// A plugin in a developer's folder.
const pluginFolder = newFolder('plugin');
after(() => rmSync(pluginFolder, { recursive: true, force: true }));
/**
 * Writing again replaces the manifest. `refreshLocalPlugin` uses this to change a plugin that is
 * already loaded.
 */
const writePlugin = (manifest: object) =>
  writeFiles(pluginFolder, { 'burrowly.plugin.json': JSON.stringify(manifest) });

/**
 * The whole answer about check-ins on a device that hasn't joined an organization; two trials
 * compare with it.
 */
const notAsked = {
  availability: 'unenrolled',
  organization: null,
  visibilityNotice: null,
  schedules: [],
  submissions: [],
  devicePaused: false,
  isAnswerKept: false,
};

/**
 * A valid profile on this computer's own address. Trials that just store it need no model running
 * there.
 */
const localModel: ProviderProfile = {
  id: 'local',
  label: 'Local',
  adapter: 'openai-compatible-text',
  model: 'tiny',
  baseUrl: 'http://127.0.0.1:11434/v1',
};
/**
 * The same profile as a filled-in form: new, with a credential, and to be used for text at once.
 */
const newModel: ProviderConfigurationSaveInput = {
  isEditing: false,
  profileId: 'local',
  payload: localModel,
  credentialValue: 'k1',
  activatedRoles: ['text'],
  deactivatedRoles: [],
};

/**
 * Turns the form into one for a transcription model. It activates no role, as the trials test it
 * without saving it.
 */
const newEar: ProviderConfigurationSaveInput = {
  ...newModel,
  payload: { ...localModel, adapter: 'openai-compatible-transcription' },
  activatedRoles: [],
};

async function loadPlugin({ plugins, desktop, send }: Program) {
  // The folder is shared by all trials and one of them renames the plugin, so each load starts by
  // writing the original manifest.
  writePlugin(drinkWater);
  await plugins.startPluginService();
  // Both answers are queued before the request, which would otherwise wait on its dialogs: first
  // the folder, then the consent.
  desktop.answerNext([pluginFolder]);
  desktop.answerNext('Load plugin');
  return send(controlCenterRequests.loadLocalPlugin);
}

// Helpers

const preferences = ({ state }: Program) => state.getAppStateSnapshot().preferences;
/**
 * The built-in pet is in this list, too, so a program with nothing added gives `['builtin']`.
 */
const installedIds = ({ state }: Program) => state.getAppStateSnapshot().pets.installed.map(({ id }) => id);

/**
 * A pet consists of files on disk and an entry in the state; this makes both, without going
 * through an install.
 */
function installFern({ state, addPetFiles }: Program): void {
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
}

/** As if its user had talked with the pet. */
function keepWords({ userDataPath }: Program): ConversationHistoryMessage[] {
  // The question and its answer share conversation, turn and time, and differ in id, role and
  // text.
  const exchange = { conversationId: PET_ASSISTANT_CONVERSATION_ID, turnId: 'a', createdAt: Date.now() };
  const messages: ConversationHistoryMessage[] = [
    { id: '1', ...exchange, role: 'user', text: 'Tea?' },
    { id: '2', ...exchange, role: 'assistant', text: 'With milk.' },
  ];
  // Goes straight into the file, past the program, so the trials also show that the history is
  // read from disk.
  const path = join(userDataPath, 'burrowly-conversation-history.json');
  writeFileSync(path, JSON.stringify({ version: 1, messages }));
  return messages;
}

/**
 * Replaces `fetch` for a single call; the next one would go to the real network again.
 */
function answerWithRelease(version: string): void {
  const html_url = `https://github.com/burrowly/burrowly/releases/tag/v${version}`;
  mock.method(globalThis, 'fetch', async () => Response.json({ tag_name: `v${version}`, html_url }), {
    times: 1,
  });
}

/**
 * Makes a trial out of a request and a pattern: the request must open exactly one page outside the
 * program, and its address must match.
 */
const opens =
  (name: 'openOrganizationsPage' | 'openGallery' | 'openDavovi' | 'openUpdateReleasePage', page: RegExp) =>
  async ({ desktop, send }: Program) => {
    await send(controlCenterRequests[name]);
    assert.equal(desktop.openedExternally().length, 1);
    assert.match(desktop.openedExternally()[0] ?? '', page);
  };

/** One for each: without it, this file doesn't build. */
const trials: { [K in keyof Requests]: (program: Program) => Promise<void> } = {
  // The page reports the screen that it shows. When its process is replaced, the freshly loaded
  // page must be told that screen again, or people would land somewhere else.
  async showsScreen({ desktop, send, controlCenter }) {
    await send(controlCenterRequests.showsScreen, 'plugins');
    const page = controlCenter.getControlCenterWindow()?.page as Page;
    desktop.replaceWindowProcess();
    // Waits for the new page to load; the route is looked up after that.
    await new Promise<void>(done => page.on('loaded', () => done()));
    assert.deepEqual(desktop.sentTo(page, controlCenterPushes.onRouteChange).at(-1), [{ route: 'plugins' }]);
  },
  async getDashboardSnapshot(program) {
    const { defaultPet, installedPetCount, updateStatus } = await program.send(
      controlCenterRequests.getDashboardSnapshot,
    );
    assert.deepEqual(updateStatus, { state: 'idle', currentVersion: '4.1.0' });
    // The single installed pet is the built-in one, so it is counted like the others.
    assert.deepEqual([defaultPet.id, defaultPet.assetName, installedPetCount], ['builtin', 'Quillby', 1]);
  },
  // A letter is named by a number. The text '4' is dropped without an error, so `take` hears of
  // the first letter alone.
  async takeLetter({ plugins, send }) {
    const taken: unknown[] = [];
    mock.method(plugins.deliveries, 'take', (...letter: unknown[]) => taken.push(letter));
    await send(controlCenterRequests.takeLetter, 3, 'later');
    await send(controlCenterRequests.takeLetter, '4' as never);
    assert.deepEqual(taken, [[3, 'later']]);
  },
  async getI18n({ send }) {
    const { locale, messages, availableLocales } = await send(controlCenterRequests.getI18n);
    assert.deepEqual([locale, messages['nav.pets'], availableLocales.length], ['en', 'Pets', 8]);
  },
  // Four pets, of which one may join the pool: 'oak' is marked broken, 'moss' is the default pet,
  // and the built-in one isn't offered either. That leaves 'fern'.
  async getSettingsState(program) {
    installFern(program);
    const { state, addPetFiles } = program;
    for (const id of ['moss', 'oak']) {
      addPetFiles(id);
      state.installPetState({ id, displayName: id });
    }
    state.markPetBroken('oak', 'no atlas');
    state.setDefaultPet('moss');
    // The state says once that it can't keep changes, which must reach the page as `areKept`.
    mock.method(state, 'keepsChanges', () => false, { times: 1 });
    const settings = await program.send(controlCenterRequests.getSettingsState);
    assert.deepEqual(settings.petPoolCandidates, [{ id: 'fern', displayName: 'Fern' }]);
    assert.equal(settings.areKept, false, 'people read that nothing is saved');
    assert.equal(settings.preferences.petScale, 0.75);
    // The language isn't among these preferences.
    assert.ok(!('locale' in settings.preferences));
  },
  // The patch names just `petName` within `personality`, and the tone must survive: nested
  // preferences are merged, not replaced. Both the answer and the state are checked, as one could
  // be right without the other.
  async updatePreferences(program) {
    const { preferences: answered } = await program.send(controlCenterRequests.updatePreferences, {
      petGravityEnabled: true,
      personality: { petName: 'Ada' },
    });
    for (const { petGravityEnabled, personality } of [answered, preferences(program)])
      assert.deepEqual(
        [petGravityEnabled, personality.petName, personality.tone],
        [true, 'Ada', 'Warm and clear'],
      );
  },
  // While the page records a shortcut, pressing one that is taken is reported to the page. After
  // recording it isn't: the keys are pressed twice, yet the page has been told once.
  async recordsShortcut({ desktop, send, controlCenter }) {
    const page = controlCenter.getControlCenterWindow()?.page as Page;
    const keys = 'CommandOrControl+Alt+K';
    await send(controlCenterRequests.updatePreferences, { petToggleShortcut: keys });
    for (const isRecording of [true, false]) {
      await send(controlCenterRequests.recordsShortcut, isRecording);
      desktop.pressShortcut(keys);
      assert.deepEqual(desktop.sentTo(page, controlCenterPushes.onShortcutTaken), [['petToggleShortcut']]);
    }
  },
  async getKeySigns({ send }) {
    assert.deepEqual(await send(controlCenterRequests.getKeySigns), { W: 'Z' });
  },
  // The second reaction stands for the list, with its texts in English.
  async getReactionAnimationSettings({ send }) {
    const { reactions } = await send(controlCenterRequests.getReactionAnimationSettings);
    assert.deepEqual(reactions[1], {
      id: 'thinking',
      label: 'Thinking',
      description: 'Agent is reasoning or reviewing.',
      defaultAnimation: 'review',
    });
  },
  // The test platform starts as one where launching at login isn't supported; the next trial
  // changes that.
  async getLaunchAtLogin({ send }) {
    assert.deepEqual(await send(controlCenterRequests.getLaunchAtLogin), {
      supported: false,
      enabled: false,
    });
  },
  // First refused without an error, since the platform doesn't support it. Then `os` is changed
  // while the program runs, which works because it is looked up at each request.
  async setLaunchAtLogin({ platform, desktop, send }) {
    const refused = await send(controlCenterRequests.setLaunchAtLogin, true);
    assert.deepEqual([refused.enabled, desktop.launchesAtLogin()], [false, false]);
    Object.assign(platform, { os: 'mac' });
    const answer = await send(controlCenterRequests.setLaunchAtLogin, true);
    assert.deepEqual([answer, desktop.launchesAtLogin()], [{ supported: true, enabled: true }, true]);
    assert.equal((await send(controlCenterRequests.setLaunchAtLogin, false)).enabled, false);
  },
  async getUpdateStatus({ send }) {
    assert.deepEqual(await send(controlCenterRequests.getUpdateStatus), {
      state: 'idle',
      currentVersion: '4.1.0',
    });
  },
  // Offers 4.2.0 to a program that is 4.1.0, so there is something new to find.
  async checkForUpdates({ send, agentCalls }) {
    answerWithRelease('4.2.0');
    assert.ok((await send(controlCenterRequests.checkForUpdates)).checkedAt);
    assert.ok(agentCalls.includes('refresh tray'), 'the tray offers it, too');
  },
  openUpdateReleasePage: opens('openUpdateReleasePage', /\/releases$/),
  openOrganizationsPage: opens('openOrganizationsPage', /\/organizations$/),
  async quit({ platform, desktop, send }) {
    // It comes for certain after a while, when other tests run.
    mock.method(platform.app, 'exit', () => {});
    // With `exit` doing nothing, the request must answer and leave the count of endings at zero.
    await send(controlCenterRequests.quit);
    assert.equal(desktop.ended(), 0);
  },
  // The place before the move is what the reset must bring back, so it is read before the window
  // goes to 40, 50.
  async resetDefaultPetPosition({ defaultPet, send }) {
    defaultPet.showDefaultPet();
    const window = defaultPet.getDefaultPetWindow();
    const before = window?.getBounds();
    window?.setPosition({ x: 40, y: 50 });
    await send(controlCenterRequests.resetDefaultPetPosition);
    assert.deepEqual(window?.getBounds(), before);
  },

  async getWhatsNew({ send }) {
    assert.equal((await send(controlCenterRequests.getWhatsNew))?.entries[0]?.version, '4.1.0');
  },
  // Stores the version that is running, not just that something was seen.
  async markWhatsNewSeen({ state, send }) {
    await send(controlCenterRequests.markWhatsNewSeen);
    assert.equal(state.getLastSeenWhatsNewVersion(), '4.1.0');
  },
  // The page names the link by version and id and sends no address, so it can't have the program
  // open a page of its own choosing.
  async openWhatsNewLink({ desktop, send }) {
    const pending = await send(controlCenterRequests.getWhatsNew);
    const [entry] = pending?.entries ?? [];
    const [link] = entry?.links ?? [];
    assert.ok(entry && link);
    await send(controlCenterRequests.openWhatsNewLink, entry.version, link.id);
    assert.equal(desktop.openedExternally().length, 1);
  },

  // The built-in pet and one made of plain pet files have different sprite layouts, 2 and 1, and
  // the page is told which.
  async getPetsState(program) {
    installFern(program);
    const { pets } = await program.send(controlCenterRequests.getPetsState);
    assert.deepEqual(
      pets.installed.map(({ id, spriteLayout }) => [id, spriteLayout?.version]),
      [
        ['builtin', 2],
        ['fern', 1],
      ],
    );
  },
  // The source 'remote' shows that the list came from the server above.
  async getCatalog({ send }) {
    const { source, pets } = await send(controlCenterRequests.getCatalog);
    assert.deepEqual([source, pets.map(({ id }) => id)], ['remote', ['elm']]);
  },
  // Pages are counted from 0.
  async getCatalogPage({ send }) {
    assert.equal((await send(controlCenterRequests.getCatalogPage, 0)).pets[0]?.displayName, 'Elm');
  },
  // Asked without search words, it still offers the pet.
  async getCatalogSearch({ send }) {
    assert.equal((await send(controlCenterRequests.getCatalogSearch)).pets[0]?.id, 'elm');
  },
  // Codex pets are looked for below the test's own folder, so those of whoever runs the tests
  // don't get in. The sheet is overwritten with the full-size picture.
  async getCodexPets({ userDataPath, send }) {
    const moss = writeFiles(join(userDataPath, '.codex/pets/moss'), petFiles('moss'));
    writeFileSync(join(moss, 'spritesheet.webp'), atlas);
    assert.equal((await send(controlCenterRequests.getCodexPets)).pets[0]?.id, 'moss');
  },
  // The pet is pinned first and so has a window of its own. Once it is the default pet, that
  // window must go, or the same pet would be on the screen twice.
  async setDefaultPet(program) {
    installFern(program);
    await program.send(controlCenterRequests.setPetPinned, { petId: 'fern', pinned: true });
    program.defaultPet.showDefaultPet();
    // Watched from here on, so that refreshes during the preparation don't count.
    const refresh = mock.method(program.defaultPet, 'refresh');
    const answer = await program.send(controlCenterRequests.setDefaultPet, 'fern');
    assert.ok(refresh.mock.callCount() > 0);
    assert.deepEqual(program.pinnedPets.getPinnedPetWindowIds(), [], 'one window shows it already');
    assert.deepEqual([answer.preferences.defaultPetId, preferences(program).defaultPetId], ['fern', 'fern']);
    const page = program.controlCenter.getControlCenterWindow()?.page;
    assert.ok(page && program.desktop.sentTo(page, controlCenterPushes.onDashboardRefresh).length > 0);
  },
  // The second 'moss' is dropped and the first keeps its place. None of these pets is installed,
  // so the order may name pets that aren't there.
  async setPetPoolOrder(program) {
    const ids = ['moss', 'fern', 'moss', 'ash'];
    const answer = await program.send(controlCenterRequests.setPetPoolOrder, ids);
    for (const { petPoolOrder } of [answer.preferences, preferences(program)])
      assert.deepEqual(petPoolOrder, ['moss', 'fern', 'ash']);
  },
  // Pins and unpins in one program. The list of calls keeps growing, so finding one release after
  // both rounds proves that unpinning releases nobody.
  async setPetPinned(program) {
    installFern(program);
    for (const pinned of [true, false]) {
      const { preferences } = await program.send(controlCenterRequests.setPetPinned, {
        petId: 'fern',
        pinned,
      });
      // The preference may be missing altogether when nothing is pinned, hence the empty list as
      // its default below.
      const shown = pinned ? ['fern'] : [];
      assert.deepEqual(
        [preferences.pinnedPets ?? [], program.pinnedPets.getPinnedPetWindowIds()],
        [shown, shown],
      );
      // An agent that had it looks for another one when it is pinned, and keeps its pet when it isn't any more.
      assert.deepEqual(
        program.agentCalls.filter(call => call.startsWith('release')),
        ['releasePinnedPet fern'],
      );
    }
  },
  // Until the user picks an outfit, the choice is 'auto'.
  async getPetWardrobe({ send }) {
    const wardrobe = await send(controlCenterRequests.getPetWardrobe, 'builtin');
    assert.deepEqual([wardrobe?.choice, wardrobe?.outfits.length], ['auto', 5]);
  },
  // The chosen outfit must be both worn and stored. 'moss' is made of files without a wardrobe, so
  // the same patch is refused for it.
  async updatePetWardrobe({ state, send, addPetFiles }) {
    const patch = { outfit: 'summer' };
    const { wearing } = await send(controlCenterRequests.updatePetWardrobe, { petId: 'builtin', patch });
    assert.deepEqual([wearing, state.getPetWardrobePreference('builtin')?.outfit], ['summer', 'summer']);
    addPetFiles('moss');
    state.installPetState({ id: 'moss', displayName: 'Moss' });
    const bare = send(controlCenterRequests.updatePetWardrobe, { petId: 'moss', patch });
    await assert.rejects(bare, { message: 'This pet has no wardrobe.' });
  },
  // Preparing leaves one finished atlas in the cache.
  async preparePetOutfit({ send, userDataPath }) {
    await send(controlCenterRequests.preparePetOutfit, { petId: 'builtin', outfit: 'summer' });
    assert.equal(readdirSync(join(userDataPath, 'cache/pet-frames/atlases')).length, 1);
  },
  // The pet is installed without its outfits, but knows the archive that it came from. The request
  // fetches them from there and puts them beside the pet.
  async installPetWardrobe({ state, addPetFiles, userDataPath, send, agentCalls }) {
    addPetFiles('elm');
    const source = { catalogVersion: 2, zip: `${server.origin}/pets/elm.zip`, preview: '' } as const;
    state.installPetState({ id: 'elm', displayName: 'Elm', source });
    // Emptied, so that a refresh from installing the pet can't pass for one that the request
    // caused.
    agentCalls.length = 0;
    await send(controlCenterRequests.installPetWardrobe, 'elm');
    assert.ok(agentCalls.includes('refresh'), 'it may wear something of it now');
    assert.ok(existsSync(join(userDataPath, 'pets/elm/outfits/cape.webp')));
  },
  // Sends nothing but the id; the program finds the pet in the catalog.
  async installPet(program) {
    await program.send(controlCenterRequests.installPet, 'elm');
    assert.deepEqual(installedIds(program), ['builtin', 'elm']);
  },
  // Two dialogs follow each other: one asks what to install from, the next asks for the place. The
  // answers have to be queued in that order.
  async installLocalPet(program) {
    const folder = writeFiles(join(program.userDataPath, 'disk/fern'), petFiles('fern'));
    program.desktop.answerNext('Folder');
    program.desktop.answerNext([folder]);
    const refresh = mock.method(program.defaultPet, 'refresh');
    await program.send(controlCenterRequests.installLocalPet);
    assert.ok(refresh.mock.callCount() > 0, 'the user’s own may be that one');
    assert.deepEqual(installedIds(program), ['builtin', 'fern']);
  },
  // Nobody is asked here: the id is enough to find the folder.
  async importCodexPet(program) {
    writeFiles(join(program.userDataPath, '.codex/pets/moss'), petFiles('moss'));
    await program.send(controlCenterRequests.importCodexPet, 'moss');
    assert.deepEqual(installedIds(program), ['builtin', 'moss']);
  },
  // Both halves must go, the entry in the state and the files on disk.
  async removePet(program) {
    installFern(program);
    await program.send(controlCenterRequests.removePet, 'fern');
    assert.deepEqual(installedIds(program), ['builtin']);
    assert.ok(!existsSync(join(program.userDataPath, 'pets/fern')));
  },
  openGallery: opens('openGallery', /\/gallery$/),
  openDavovi: opens('openDavovi', /\/davovi\?utm_source=burrowly-desktop/),

  // 'fern' is the one choice, as the built-in pet isn't offered, and it isn't marked as the
  // default.
  async getIntegrationsState(program) {
    installFern(program);
    const answer = await program.send(controlCenterRequests.getIntegrationsState, 'fern', 'bundled');
    assert.deepEqual([answer.selectedPetId, answer.commandMode, answer.busy], ['fern', 'bundled', false]);
    assert.deepEqual(answer.petOptions, [{ id: 'fern', displayName: 'Fern', default: false }]);
  },
  // The record is shared by the whole file, so it is emptied while being read.
  async runIntegrationAction({ send }) {
    await send(controlCenterRequests.runIntegrationAction, 'cursor-install', 'fern', 'published');
    assert.deepEqual(setUpAgents.splice(0), [['cursor-install', 'fern', 'published']]);
  },
  // The path of the running Node is used because it surely exists on the machine. The page's
  // `node` is stored as `nodeCommandPath`.
  async updateIntegrationCommandPaths(program) {
    const patch = { node: process.execPath };
    const paths = await program.send(controlCenterRequests.updateIntegrationCommandPaths, patch);
    assert.deepEqual(
      [paths.node, preferences(program).nodeCommandPath],
      [process.execPath, process.execPath],
    );
  },

  async getPluginsSnapshot({ send, plugins }) {
    // The page may be there first.
    const asked = send(controlCenterRequests.getPluginsSnapshot);
    // The request is already waiting when the service starts, and must be answered then rather
    // than fail.
    await plugins.startPluginService();
    assert.deepEqual(await asked, { plugins: [] });
  },
  // Two refusals from different places. 'sip' is a proper command id, so the plugin service looks
  // for it and finds none; 'a sip' has a space and is turned down by the handler before that.
  async executePluginCommand(program) {
    await loadPlugin(program);
    const run = controlCenterRequests.executePluginCommand;
    const { error } = await program.send(run, 'drink.water', 'sip');
    assert.equal(error, 'Plugin command "sip" is not registered for plugin "drink.water".');
    assert.equal((await program.send(run, 'drink.water', 'a sip')).error, 'Invalid plugin command request.');
  },
  // No plugin has been loaded here, and the id is a proper one: the inspector answers with empty
  // values instead of an error.
  async getPluginInspector({ send }) {
    const { commands, activeBubbles } = await send(controlCenterRequests.getPluginInspector, 'drink.water');
    assert.deepEqual([commands, activeBubbles], [[], 0]);
  },
  // A plugin loaded from a folder is on at once, so the dashboard counts one installed and one
  // enabled.
  async loadLocalPlugin(program) {
    const { ok, snapshot } = await loadPlugin(program);
    assert.deepEqual([ok, snapshot.plugins.map(({ name }) => name)], [true, ['Drink Water']]);
    const { plugins } = await program.send(controlCenterRequests.getDashboardSnapshot);
    assert.deepEqual(plugins, { installed: 1, enabled: 1, broken: 0 });
  },
  async setPluginEnabled(program) {
    await loadPlugin(program);
    const off = await program.send(controlCenterRequests.setPluginEnabled, 'drink.water', false);
    assert.deepEqual([off.ok, off.snapshot.plugins[0]?.enabled], [true, false]);
    // 'W' isn't a proper plugin id. The refusal brings an empty list although a plugin is loaded,
    // so the page mustn't take it for the real one.
    const refused = await program.send(controlCenterRequests.setPluginEnabled, 'W', true);
    assert.deepEqual(refused, {
      ok: false,
      error: 'Invalid plugin enable request.',
      snapshot: { plugins: [] },
    });
  },
  // The plugin has no settings besides `line`, so the effective ones are exactly what was saved,
  // in place of the default 'Drink!'.
  async savePluginConfig(program) {
    await loadPlugin(program);
    const config = { line: 'Sip' };
    const { snapshot } = await program.send(controlCenterRequests.savePluginConfig, 'drink.water', config);
    assert.deepEqual(snapshot.plugins[0]?.effectiveConfig, config);
  },
  // The plugin has a text setting and no sound, so it is refused and no dialog needs an answer.
  async pickPluginConfigSound(program) {
    await loadPlugin(program);
    const { error } = await program.send(controlCenterRequests.pickPluginConfigSound, 'drink.water');
    assert.equal(error, 'Plugin does not declare a sound config field.');
  },
  // 'no.such' has the form of an id, so the handler lets it through and the refusal comes from the
  // service.
  async reloadPlugin(program) {
    await loadPlugin(program);
    assert.ok((await program.send(controlCenterRequests.reloadPlugin, 'drink.water')).ok);
    const { error } = await program.send(controlCenterRequests.reloadPlugin, 'no.such');
    assert.equal(error, 'Plugin is not installed.');
  },
  // The manifest changes on disk after loading. The new name shows that refreshing reads the
  // folder again.
  async refreshLocalPlugin(program) {
    await loadPlugin(program);
    writePlugin({ ...drinkWater, name: 'Tea Time' });
    const { snapshot } = await program.send(controlCenterRequests.refreshLocalPlugin, 'drink.water');
    assert.equal(snapshot.plugins[0]?.name, 'Tea Time');
  },
  // The service has to run before it can offer anything. The plugin is offered and marked as not
  // installed.
  async getPluginCatalogSnapshot({ send, plugins }) {
    await plugins.startPluginService();
    const { plugins: offered } = await send(controlCenterRequests.getPluginCatalogSnapshot);
    assert.deepEqual(
      offered.map(({ id, installed }) => [id, installed]),
      [['drink.water', false]],
    );
  },
  // There is no folder to choose, so just the consent is answered.
  async installCatalogPlugin({ send, plugins, desktop }) {
    await plugins.startPluginService();
    desktop.answerNext('Load plugin');
    const { snapshot } = await send(controlCenterRequests.installCatalogPlugin, 'drink.water');
    assert.equal(snapshot.plugins[0]?.source, 'catalog');
  },
  // The catalog does offer this plugin, but one that was never installed can't be updated.
  async updateCatalogPlugin({ send, plugins }) {
    await plugins.startPluginService();
    const { error } = await send(controlCenterRequests.updateCatalogPlugin, 'drink.water');
    assert.equal(error, 'Catalog plugin is not installed.');
  },
  // '..' is no plugin id and is refused before the service could look for something of that name.
  async uninstallPlugin(program) {
    await loadPlugin(program);
    const { ok, snapshot } = await program.send(controlCenterRequests.uninstallPlugin, 'drink.water');
    assert.deepEqual([ok, snapshot.plugins], [true, []]);
    const { error } = await program.send(controlCenterRequests.uninstallPlugin, '..');
    assert.equal(error, 'Invalid plugin uninstall request.');
  },

  // The program has never joined Teams in these trials, so they show what the page gets in that
  // case.
  async getTeamsSnapshot({ send, plugins }) {
    await plugins.startPluginService();
    const { enrolled, pendingEnrollment, teamPets } = await send(controlCenterRequests.getTeamsSnapshot);
    assert.deepEqual([enrolled, pendingEnrollment, teamPets], [false, false, []]);
  },
  // A blank name is refused for itself. 'Lab' would do, but there is no enrollment link waiting
  // for it.
  async submitTeamsEnrollment({ send, plugins }) {
    await plugins.startPluginService();
    const submit = (name: string) => send(controlCenterRequests.submitTeamsEnrollment, name);
    await assert.rejects(submit(' '), /Invalid Teams display name/);
    await assert.rejects(submit('Lab'), /No pending Teams enrollment link/);
  },
  // Without an enrollment, syncing does nothing and isn't an error.
  async syncTeamsNow({ send, plugins }) {
    await plugins.startPluginService();
    assert.equal((await send(controlCenterRequests.syncTeamsNow)).enrolled, false);
  },
  // Shows the limit of the check: a token of 42 characters is refused as such, while one of 43
  // gets as far as the missing enrollment.
  async approveTeamPluginPermissions({ send, plugins }) {
    await plugins.startPluginService();
    const approve = (token: string) =>
      send(controlCenterRequests.approveTeamPluginPermissions, 'stand-up', token);
    await assert.rejects(approve('x'.repeat(42)), /Invalid Team plugin approval request/);
    await assert.rejects(approve('x'.repeat(43)), /not enrolled in Teams/);
  },
  // An id must not end in a dot. 'stand-up' is fine, so it fails later, for want of an enrollment.
  async setTeamPluginEnabled({ send, plugins }) {
    await plugins.startPluginService();
    const enable = (id: string) => send(controlCenterRequests.setTeamPluginEnabled, id, true);
    await assert.rejects(enable('ends.'), /Invalid Team plugin enabled state request/);
    await assert.rejects(enable('stand-up'), /not enrolled in Teams/);
  },
  // Leaving without having joined is answered like a success.
  async leaveTeams({ send, plugins }) {
    await plugins.startPluginService();
    assert.equal((await send(controlCenterRequests.leaveTeams)).enrolled, false);
  },

  async getManagerCheckInsSnapshot({ send }) {
    assert.deepEqual(await send(controlCenterRequests.getManagerCheckInsSnapshot), notAsked);
  },
  async syncManagerCheckIns({ send }) {
    assert.deepEqual(await send(controlCenterRequests.syncManagerCheckIns), notAsked);
  },
  // A cursor may be left out but not be empty. Left out, the request passes the check and then
  // fails because the device belongs to no team.
  async getManagerCheckInsHistory({ send }) {
    const ask = (cursor?: string) => send(controlCenterRequests.getManagerCheckInsHistory, cursor);
    await assert.rejects(ask(''), /Invalid manager check-in history cursor/);
    await assert.rejects(ask(), /Teams device binding is unavailable/);
  },
  async setManagerCheckInDevicePaused({ send }) {
    // The cast lets the text 'yes' past the compiler, as the program has to check for itself what
    // a page sends.
    const pause = (paused: unknown) =>
      send(controlCenterRequests.setManagerCheckInDevicePaused, paused as boolean);
    await assert.rejects(pause('yes'), /Invalid manager check-in pause request/);
    await assert.rejects(pause(true), /Manager check-in state is unavailable/);
  },

  async getConversationHistory(program) {
    const words = keepWords(program);
    assert.deepEqual(await program.send(controlCenterRequests.getConversationHistory), words);
  },
  async deleteConversationHistoryMessage(program) {
    const [question, answer] = keepWords(program);
    // Called without an id it sends one that no message has, which answers `deleted: false` and
    // throws nothing.
    const forget = (id = '') => program.send(controlCenterRequests.deleteConversationHistoryMessage, id);
    assert.deepEqual([await forget(question?.id), await forget()], [{ deleted: true }, { deleted: false }]);
    assert.deepEqual(await program.send(controlCenterRequests.getConversationHistory), [answer]);
  },
  // Each message is deleted and restored in turn. The question must come back in front of its
  // answer, so restoring puts a message in its old place and not at the end.
  async restoreConversationHistoryMessage(program) {
    const [question, answer] = keepWords(program);
    assert.ok(question && answer);
    const { send } = program;
    for (const message of [question, answer]) {
      await send(controlCenterRequests.deleteConversationHistoryMessage, message.id);
      assert.deepEqual(await send(controlCenterRequests.restoreConversationHistoryMessage, message), [
        question,
        answer,
      ]);
    }
    // What the page hands back is checked like new input: a message without text is refused.
    const empty = send(controlCenterRequests.restoreConversationHistoryMessage, { ...question, text: '' });
    await assert.rejects(empty, /Conversation archive message is invalid/);
  },
  // Asks for the history again afterwards, since the answer alone doesn't prove that it is empty.
  async clearConversationHistory(program) {
    keepWords(program);
    assert.deepEqual(await program.send(controlCenterRequests.clearConversationHistory), { cleared: true });
    assert.deepEqual(await program.send(controlCenterRequests.getConversationHistory), []);
  },

  // A fresh program has no profiles, but it already has default quiet hours and can say why text
  // doesn't work.
  async getProviderProfiles({ send }) {
    const { gates, profiles, statuses } = await send(controlCenterRequests.getProviderProfiles);
    assert.deepEqual(profiles, []);
    assert.equal(gates.quietHours.start, '22:00');
    assert.equal(statuses.text.message, 'No text provider profile is selected.');
  },
  // The answer adds what the page can't know, such as whether a credential is stored.
  async createProviderProfile({ send }) {
    const { profiles } = await send(controlCenterRequests.createProviderProfile, localModel);
    assert.deepEqual(profiles, [
      { ...localModel, headerNames: [], hasCredential: false, lacksCredential: false },
    ]);
  },
  // Sends the label alone.
  async updateProviderProfile({ send }) {
    await send(controlCenterRequests.createProviderProfile, localModel);
    const { profiles } = await send(controlCenterRequests.updateProviderProfile, 'local', { label: 'Mine' });
    assert.equal(profiles[0]?.label, 'Mine');
  },
  // One request stores the profile and its credential and selects it for text, because the form
  // lists that role as activated.
  async saveProviderConfiguration({ send }) {
    const { selections, profiles } = await send(controlCenterRequests.saveProviderConfiguration, newModel);
    assert.equal(selections.text, 'local');
    assert.equal(profiles[0]?.hasCredential, true);
  },
  // Nothing is expected to listen at this address, so the test fails. No profile may be left
  // behind either: testing doesn't save.
  async testProviderConfiguration({ send }) {
    const nobody = { ...localModel, baseUrl: 'http://127.0.0.1:9/v1' };
    const test = send(controlCenterRequests.testProviderConfiguration, { ...newModel, payload: nobody });
    await assert.rejects(test);
    assert.deepEqual((await send(controlCenterRequests.getProviderProfiles)).profiles, []);
  },
  async beginProviderTranscriptionTest({ send, desktop }) {
    await send(controlCenterRequests.beginProviderTranscriptionTest, newEar);
    // The microphone may open a little after the request is answered, so this waits for it.
    await until(() => desktop.sound.microphones().length > 0);
  },
  async finishProviderTranscriptionTest({ send }) {
    const { sessionId } = await send(controlCenterRequests.beginProviderTranscriptionTest, newEar);
    // Put in place right before finishing, so that the one made-up answer goes to the
    // transcription.
    mock.method(globalThis, 'fetch', async () => Response.json({ text: 'hello' }), { times: 1 });
    const result = await send(controlCenterRequests.finishProviderTranscriptionTest, sessionId);
    assert.deepEqual(result, { kind: 'stt', detail: 'hello' });
  },
  // This request stays open for as long as the recording lasts. It ends without an error when the
  // microphone disappears; the reason comes out on finishing.
  async awaitProviderTranscriptionTest({ send, desktop }) {
    const { sessionId } = await send(controlCenterRequests.beginProviderTranscriptionTest, newEar);
    let isOver = false;
    const end = send(controlCenterRequests.awaitProviderTranscriptionTest, sessionId).then(() => {
      isOver = true;
    });
    // Gives everything that is ready a chance to run; without this pause the check for `isOver`
    // would prove little.
    await new Promise(setImmediate);
    assert.equal(isOver, false);
    desktop.sound.setDevices([]);
    await end;
    const finish = send(controlCenterRequests.finishProviderTranscriptionTest, sessionId);
    await assert.rejects(finish, /The microphone was disconnected/);
  },
  // An unknown session cancels nothing and leaves the running test alone. The right one closes the
  // microphone. Without a session the answer is true, even though the test is already over by
  // then.
  async cancelProviderTranscriptionTest({ send, desktop }) {
    const { sessionId } = await send(controlCenterRequests.beginProviderTranscriptionTest, newEar);
    const cancel = controlCenterRequests.cancelProviderTranscriptionTest;
    assert.deepEqual(await send(cancel, 'another'), { cancelled: false });
    assert.deepEqual(await send(cancel, sessionId), { cancelled: true });
    assert.deepEqual(desktop.sound.microphones(), []);
    assert.deepEqual(await send(cancel), { cancelled: true });
  },
  // Deleting the profile must also take it out of the role that used it, or the selection would
  // point to nothing.
  async deleteProviderProfile({ send }) {
    await send(controlCenterRequests.saveProviderConfiguration, newModel);
    const { profiles, selections } = await send(controlCenterRequests.deleteProviderProfile, 'local');
    assert.deepEqual([profiles, selections.text], [[], null]);
  },
  // Creating doesn't select, so that is a request of its own; null takes the profile out of the
  // role again.
  async selectProviderProfile({ send }) {
    await send(controlCenterRequests.createProviderProfile, localModel);
    const { statuses } = await send(controlCenterRequests.selectProviderProfile, 'text', 'local');
    assert.equal(statuses.text.state, 'ready');
    const without = await send(controlCenterRequests.selectProviderProfile, 'text', null);
    assert.equal(without.selections.text, null);
  },
  async updateProviderGates({ send, desktop }) {
    // Sends just `enabled`; start and end must keep their values and not be lost.
    const quietHours = { enabled: true };
    const { gates } = await send(controlCenterRequests.updateProviderGates, { quietHours });
    assert.deepEqual(gates.quietHours, { enabled: true, start: '22:00', end: '08:00' });

    // A test of a transcription model uses the microphone, too, so forbidding the microphone must
    // end it: finishing fails and no microphone stays open.
    const { sessionId } = await send(controlCenterRequests.beginProviderTranscriptionTest, newEar);
    await send(controlCenterRequests.updateProviderGates, { allowMicrophone: false });
    const finish = send(controlCenterRequests.finishProviderTranscriptionTest, sessionId);
    await assert.rejects(finish, /cancelled/);
    assert.deepEqual(desktop.sound.microphones(), []);
  },
  // The profile is created without a credential, so the one reported afterwards came from this
  // request.
  async setProviderProfileCredential({ send }) {
    await send(controlCenterRequests.createProviderProfile, localModel);
    const { profiles } = await send(controlCenterRequests.setProviderProfileCredential, 'local', 'k1');
    assert.equal(profiles[0]?.hasCredential, true);
  },
  async getProviderProfileCredentialStatus({ send }) {
    await send(controlCenterRequests.saveProviderConfiguration, newModel);
    const status = await send(controlCenterRequests.getProviderProfileCredentialStatus, 'local');
    assert.deepEqual(status, { hasCredential: true });
  },
  // The profile stays selected without its credential, and the status tells people what is wrong.
  async deleteProviderProfileCredential({ send }) {
    await send(controlCenterRequests.saveProviderConfiguration, newModel);
    const { statuses } = await send(controlCenterRequests.deleteProviderProfileCredential, 'local');
    assert.equal(statuses.text.message, 'The selected provider profile has no credential.');
  },

  async getVoiceDevices({ send }) {
    const { input, output } = await send(controlCenterRequests.getVoiceDevices);
    assert.deepEqual(input.devices, [{ deviceId: 'mic', label: 'Microphone' }]);
    assert.equal(output.status, 'available');
  },
  // Takes the devices away while the program runs; the refreshed answer must notice.
  async refreshVoiceDevices({ send, desktop }) {
    desktop.sound.setDevices([]);
    assert.equal((await send(controlCenterRequests.refreshVoiceDevices)).input.status, 'unavailable');
  },
  // The page and the state use different names for the same device, so this checks that one ends
  // up in the other.
  async saveVoiceDevicePreferences(program) {
    const wanted = { preferredOutputDeviceId: 'speaker' };
    await program.send(controlCenterRequests.saveVoiceDevicePreferences, wanted);
    assert.equal(preferences(program).preferredVoiceOutputDeviceId, 'speaker');
  },
  // The request is answered when the sound is over, so the trial waits until it plays, ends it by
  // hand and then looks at the answer.
  async playProviderPreview({ send, desktop }) {
    const preview = send(controlCenterRequests.playProviderPreview, new Uint8Array(3), 'audio/mpeg');
    await until(() => desktop.sound.played().length > 0);
    desktop.sound.played()[0]?.end();
    assert.equal((await preview).output, 'system-default');
  },
  async stopProviderPreview({ send, desktop }) {
    const preview = send(controlCenterRequests.playProviderPreview, new Uint8Array(3), 'audio/mpeg');
    // The rejection is expected before the stop is sent. Otherwise it could come while nobody
    // handles it, which Node treats as an error.
    const stopped = assert.rejects(preview, /Voice playback was cancelled/);
    await until(() => desktop.sound.played().length > 0);
    await send(controlCenterRequests.stopProviderPreview);
    await stopped;
  },
  async getSystemVoices({ send }) {
    assert.deepEqual(await send(controlCenterRequests.getSystemVoices), [
      { name: 'English', language: 'en' },
    ]);
  },
  // An unknown voice is refused. A known one is like the preview above: the request lasts until
  // the speech has ended.
  async speakSystemVoicePreview({ send, desktop }) {
    await assert.rejects(send(controlCenterRequests.speakSystemVoicePreview, 'Nobody'), /is not installed/);
    const preview = send(controlCenterRequests.speakSystemVoicePreview, 'English');
    await until(() => desktop.sound.said().length > 0);
    desktop.sound.said()[0]?.end();
    await preview;
  },

  // Even when it is off, the page gets the address at which it would be found.
  async getLanStatus({ send }) {
    const { mode, serverUrl, auth, clients } = await send(controlCenterRequests.getLanStatus);
    assert.deepEqual([mode, serverUrl, auth, clients], ['off', 'http://127.0.0.1:3787', 'none', []]);
  },
  async getRemoteSnapshot({ send }) {
    const config = { enabled: false, address: null, port: null, listening: false };
    // Addresses and path depend on the machine, so they are taken out and checked by pattern. The
    // loopback address isn't offered, as other machines can't reach this one by it.
    const { addresses, commandPackage, ...snapshot } = await send(controlCenterRequests.getRemoteSnapshot);
    assert.match(commandPackage, /^\/.*\.tgz$/);
    assert.deepEqual(snapshot, { config, clients: [] });
    assert.ok(!addresses.includes('127.0.0.1'));
  },
  async configureRemote({ send }) {
    const configure = (wanted: object) => send(controlCenterRequests.configureRemote, wanted as never);
    // Port 0 lets the system pick a free one. The server then occupies it, and `unref` keeps it
    // from holding up the end of the run.
    const other = createServer().listen(0, '127.0.0.1').unref();
    await new Promise(resolve => other.once('listening', resolve));
    const { port } = other.address() as { port: number };
    const here = { enabled: true, address: '127.0.0.1', port };
    // Four refusals at different depths: a port of the wrong type stops at the handler, an empty
    // address at the service, and the last two come from the system, as the port is taken or the
    // address belongs to another machine.
    await assert.rejects(configure({ ...here, port: '1' }), /^Error: Invalid remote control configuration r/);
    await assert.rejects(
      configure({ ...here, address: '' }),
      /^Error: Remote control configuration is invalid/,
    );
    await assert.rejects(configure(here), /^Error: Another program uses this port/);
    await assert.rejects(
      configure({ ...here, address: '10.255.255.254' }),
      /^Error: This computer doesn’t have/,
    );
    await new Promise(resolve => other.close(resolve));
    // The very configuration that failed works once the other server has let go of the port.
    assert.deepEqual((await configure(here)).config, { ...here, listening: true });
    // Turning it off needs neither address nor port, and it stops listening, so the port is free
    // again.
    assert.equal((await configure({ enabled: false })).config.listening, false);
  },
  async pairRemoteClient({ send }) {
    const pair = (name: string, scopes: string[]) =>
      send(controlCenterRequests.pairRemoteClient, { name, scopes } as never);
    // The scope 'status' isn't enough by itself; together with 'react' it passes.
    await assert.rejects(pair('CI', ['status']), /^Error: Invalid remote client pair request/);
    // The scopes are right this time, so it is the name of 81 characters that gets refused.
    await assert.rejects(pair('x'.repeat(81), ['status', 'react']), /Remote request rejected/);
    const { clientId, token } = await pair('CI', ['status', 'react', 'say']);
    const { clients } = await send(controlCenterRequests.getRemoteSnapshot);
    assert.deepEqual([clients[0]?.id, token.length], [clientId, 43]);
  },
  // The client keeps its id and gets another token.
  async rotateRemoteClient({ send }) {
    const client = { name: 'CI', scopes: ['status', 'react'] as const };
    const { clientId, token } = await send(controlCenterRequests.pairRemoteClient, client as never);
    const rotated = await send(controlCenterRequests.rotateRemoteClient, clientId);
    assert.equal(rotated.clientId, clientId);
    assert.notEqual(rotated.token, token);
    await assert.rejects(send(controlCenterRequests.rotateRemoteClient, ''), /^Error: Invalid remote client/);
  },
  // Revoking twice isn't an error: the second answer is false. An id like 'x' is refused instead.
  async revokeRemoteClient({ send }) {
    const client = { name: 'CI', scopes: ['status', 'react'] as const };
    const { clientId } = await send(controlCenterRequests.pairRemoteClient, client as never);
    for (const revoked of [true, false])
      assert.deepEqual(await send(controlCenterRequests.revokeRemoteClient, clientId), { revoked });
    await assert.rejects(send(controlCenterRequests.revokeRemoteClient, 'x'), /^Error: Remote client is una/);
  },
};

// Each request gets a test under its own name with a fresh program and page, so trials don't see
// each other's state. The catalog, the plugin folder and the record of integrations are shared,
// which is why trials reset the last two themselves.
for (const [name, trial] of Object.entries(trials))
  test(`${name} does what it says`, async t => {
    // Stored state without preferences, so trials see the defaults.
    const stored = { version: 1, preferences: {} };
    const program = createTestControlCenter(t, { catalog: server.origin, stored, integrations });
    const page = program.openPage();
    // Sends as the opened page does, so the message passes through the program's own handling and
    // not straight to a handler.
    const send: Send = (message, ...params) => program.desktop.request(page, message, ...params);
    await trial({ ...program, send });
  });
