/** The plugin service for tests, on a disk of its own, with a desktop in memory and a pet that remembers what it did. */
import { cpSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { TestContext } from 'node:test';
import { panelMessage } from '../../protocol/panel';
import { type PluginErrandAnswer, pluginErrandsDone } from '../../protocol/plugin-errands';
import type { ToastContent } from '../../protocol/toast';
import { createTestAppState } from '../app/testing';
import { createDefaultPet } from '../default-pet';
import { inTurn } from '../files';
import { newFolder } from '../files/testing';
import { type Files, writeFiles } from '../installs/testing';
import type { PetBubbleArbiter } from '../pet-window';
import { createPetWindowsOn } from '../pet-window/testing';
import type { DesktopWindow, WindowOptions } from '../platform';
import { createFakePlatform, type FakeDesktop } from '../platform/testing';
import { createProviders } from '../providers';
import { createSecretsInMemory } from '../providers/testing';
import { createVoice } from '../voice';
import { runPluginPages } from './cage/testing';
import { createPluginTexts, pluginManifestFileName } from './package';
import { createPluginService, type PluginService } from './service';
import type { PluginStateRecord } from './state';

export const drinkWater = {
  manifestVersion: 1,
  id: 'drink.water',
  name: 'Drink Water',
  version: '1.0.0',
  runtime: 'declarative',
  permissions: ['timer', 'pet:speak'],
  triggers: [{ on: 'timer', everyMinutes: 5, actions: [{ type: 'pet.speak', message: 'Drink!' }] }],
};

export const drinkByScript = {
  ...drinkWater,
  manifestVersion: 3,
  runtime: 'javascript',
  sdkVersion: '3.0.0',
  entry: './main.js',
  permissions: [],
  triggers: undefined,
};

/** What the program keeps of a plugin from its catalog, or of one of its own. */
export const catalogPlugin = (id: string, bundled = false): PluginStateRecord => ({
  id,
  version: '1.0.0',
  manifestPath: '',
  installPath: '',
  source: 'catalog',
  ...(bundled && { bundled }),
  enabled: true,
  approvedPermissions: [],
  config: {},
});

export const writePlugin = (folder: string, manifest: object | string, files: Files = {}): string =>
  writeFiles(folder, {
    'burrowly.plugin.json': typeof manifest === 'string' ? manifest : JSON.stringify(manifest),
    ...files,
  });

/** Answers what the host has plugins' pages do, each time as their code would. */
export function answerErrands(
  desktop: FakeDesktop,
  answer: (name: string, args: string) => PluginErrandAnswer = () => ({}),
): void {
  desktop.hearPushes((page, { channel, params }) => {
    const [, token] = channel.split('burrowly:plugin-errands:');
    if (!token) return;
    const errands = params[0] as [number, string, string][];
    void desktop.request(
      page,
      pluginErrandsDone(token),
      errands.map(([errand, name, args]) => [errand, JSON.stringify(answer(name, args))]),
    );
  });
}

/** Nobody listens there. */
const nowhere = 'http://127.0.0.1:9';

/** With the user data of an earlier one, it is the program's next start. */
export function createTestPlugins(
  t: { after(stop: () => void): void },
  userData?: string,
  catalogOrigin = nowhere,
) {
  const appState = createTestAppState(userData ? { userDataPath: userData } : {});
  const { userDataPath, state } = appState;
  // The pictures that come with the program lie there.
  const application = join(import.meta.dirname, '../..');
  const { platform, desktop } = createFakePlatform({ userData: userDataPath, application });
  answerErrands(desktop);
  const pets = createPetWindowsOn(t, platform, appState);
  const { log, lines, messages } = pets;
  const shown: string[] = [];
  const show = (what: string) => {
    shown.push(what);
    return { shown: true };
  };
  let changes = 0;
  const opened: string[] = [];
  const shell = { refreshTrayMenu() {}, openExternalUrl: async (url: string) => void opened.push(url) };
  const defaultPet = createDefaultPet({ ...pets, ...shell });
  t.after(defaultPet.close);
  const pet = { ...defaultPet, applyExternalPetSay: show, applyExternalPetReaction: show };
  const secretsStore = createSecretsInMemory();
  const providers = createProviders({ ...pets, secretsStore });
  const plugins = createPluginService({
    ...pets,
    ...shell,
    defaultPet: pet,
    secretsStore,
    providers,
    voice: createVoice({ ...pets, defaultPet, gateway: providers.ai }),
    environment: { BURROWLY_CATALOG_URL: catalogOrigin },
    getControlCenterWindow: () => undefined,
    pluginsChanged: () => void changes++,
    openPlugins() {},
  });
  t.after(plugins.stopPluginService);
  return {
    plugins,
    platform,
    desktop,
    state,
    log,
    lines,
    messages,
    userDataPath,
    secretsStore,
    providers,
    pet,
    /** What the pet said and how it reacted. */
    shown,
    /** Pages in the user's browser. */
    opened,
    /** How often the rest of the program has heard that plugins are other than before. */
    changes: () => changes,
    /** As people do: they choose a folder and answer the question. */
    pick(folder: string, answer?: 'Load plugin' | 'Cancel') {
      desktop.answerNext([folder]);
      if (answer) desktop.answerNext(answer);
      return plugins.loadLocal();
    },
  };
}

const official = join(import.meta.dirname, '../../../../plugins/official');

export interface SaidByPet {
  pluginId: string;
  text: string | undefined;
  at: number;
  /** A button of the bubble. */
  press(action: string): Promise<void>;
}

/** Plugins that come with the program. */
export function runOfficialPlugins(t: TestContext, ...ids: string[]) {
  const root = newFolder('official');
  for (const id of ids) cpSync(join(official, id), join(root, id), { recursive: true });
  const folders = ids.map(id => join(official, id));
  return run(t, folders, async ({ initializePluginService, startPluginService, getSnapshot, setEnabled }) => {
    initializePluginService({ officialPluginRoots: [root], seedsOfficialPlugins: true });
    await startPluginService();
    // Some wait for their user to want them.
    const { plugins } = await getSnapshot();
    for (const { id, enabled } of plugins) if (!enabled && ids.includes(id)) await setEnabled(id, true);
  });
}

/** Plugins of others. */
export const runPlugins = (t: TestContext, ...folders: string[]) =>
  run(t, folders, async ({ startPluginService, loadLocalPlugins }) => {
    await startPluginService();
    await loadLocalPlugins({ roots: [], paths: folders });
  });

/**
 * Runs the real code of the plugins in these folders. It is a Monday morning, and time passes as the test wishes. Nobody else
 * says anything, so `said` holds every bubble of the pet, and `toasts` every toast.
 */
async function run(t: TestContext, folders: string[], start: (plugins: PluginService) => Promise<void>) {
  const ids: string[] = folders.map(
    folder => JSON.parse(readFileSync(join(folder, pluginManifestFileName), 'utf8')).id,
  );
  const program = createTestPlugins(t);
  const { plugins, platform, desktop, pet } = program;
  const texts = createPluginTexts(program);
  for (const [at, id] of ids.entries()) await texts.ensurePluginLocales(id, folders[at] as string);
  const pages = runPluginPages(desktop, texts.makePluginT);
  async function settle(): Promise<void> {
    await pages.settle();
    // Couriers are drawn first, for letters that no plugin waits for.
    for (const id of ids) await inTurn(`deliveries of ${id}`, async () => {});
    await pages.settle();
  }

  const said: SaidByPet[] = [];
  const arbiter = pet.pluginBubbles as PetBubbleArbiter;
  const { show } = arbiter;
  t.mock.method(arbiter, 'show', (...[pluginId, bubble, callbacks]: Parameters<typeof show>) => {
    const handle = show(pluginId, bubble, callbacks);
    said.push({
      pluginId,
      text: bubble.text ?? bubble.markdownHtml,
      at: Date.now(),
      press(action) {
        arbiter.handleAction(handle.id, action);
        return settle();
      },
    });
    return handle;
  });

  const toasts: string[] = [];
  const { create } = platform.windows;
  t.mock.method(platform.windows, 'create', (options: WindowOptions) => {
    const { script, argument } = options.page;
    if (script === 'toast') toasts.push((argument as ToastContent).text);
    return create(options);
  });

  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'], now: new Date(2027, 0, 4, 9) });
  pet.showDefaultPet();
  await start(plugins);
  await settle();
  const findPanel = () =>
    platform.windows
      .all()
      .findLast(window => desktop.optionsOf(window).page.script === 'panel') as DesktopWindow;
  return {
    ...program,
    said,
    toasts,
    settle,
    /** What the newest panel was told last. */
    shownInPanel: () => desktop.sentTo(findPanel().page).at(-1)?.params[0],
    /** As its page does. */
    sayInPanel(message: unknown) {
      const panel = findPanel();
      const { token } = desktop.optionsOf(panel).page.argument as { token: string };
      desktop.notify(panel.page, panelMessage(token), { json: JSON.stringify(message) });
      return settle();
    },
    /** As the assistant does. */
    async ask(capabilityId: string, input: object) {
      const { list, execute } = plugins.assistantCapabilities;
      const found = list().find(({ capability }) => capability.id === capabilityId);
      const outcome = await execute(found?.handle ?? {}, input);
      if (!outcome.ok) throw new Error(outcome.error.message);
      await settle();
      return outcome.result;
    },
    /** A pet that shall get anywhere meanwhile needs short steps. */
    async pass(minutes: number, stepMs = 10_000) {
      for (let ms = 0; ms < minutes * 60_000; ms += stepMs) {
        t.mock.timers.tick(stepMs);
        await settle();
      }
    },
  };
}
