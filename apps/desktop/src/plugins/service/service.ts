/** What people can do with their plugins, and what the program does with them from its start to its end. */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { petCatalogOrigin } from '../../../protocol/catalog';
import type { PluginActionResult, PluginCatalogSnapshot, PluginsSnapshot } from '../../../protocol/plugins';
import type { AppStateStore, PetOwner } from '../../app';
import type { DefaultPet } from '../../default-pet';
import { getActiveLocaleLang, t } from '../../i18n';
import { findCatalogHosts, isPlaceholder } from '../../installs';
import type { Log } from '../../log';
import type { Motion } from '../../motion';
import { type Internet, internet as wholeInternet } from '../../network';
import type { PetMenuPlugins, PetWindows } from '../../pet-window';
import type { DesktopWindow, Platform, SchemeRequest, SchemeResponse } from '../../platform';
import { createInfoWindow, createSessionMedia } from '../../practice';
import type { Providers } from '../../providers';
import type { SecretsStore } from '../../secrets';
import type { Voice } from '../../voice';
import { createPluginCage, isMachineBusy } from '../cage';
import {
  createPluginFiles,
  createPluginHostCapabilities,
  createPluginOauthBroker,
  type PluginToast,
} from '../capabilities';
import { createPluginCatalogClient } from '../catalog';
import { createDeliveries, type Deliveries } from '../desktop/courier';
import { createPluginPets } from '../desktop/pets';
import { createReminders } from '../desktop/reminders';
import { createToasts } from '../desktop/toasts';
import { createPluginEvents, type PluginEvents } from '../events';
import {
  canonicalizePluginPermissions,
  createPluginSprites,
  createPluginTexts,
  createUserSounds,
  isUnderPath,
  mendInstalledPictures,
  pluginAssetScheme,
  pluginManifestFileName,
  readSafePluginManifest,
  recoverPluginFolders,
  validatePluginConfigReplacement,
} from '../package';
import { createPluginPetApi, createPluginRuntime } from '../runtime';
import {
  type AssistantCapabilities,
  createAssistantCapabilities,
  createPluginSdk,
  createPluginStorage,
  type PluginSdk,
} from '../sdk';
import { createPluginStateStore, type PluginStateRecord } from '../state';
import { createCatalogPlugins } from './catalog-plugins';
import { createCommandForms } from './command-form';
import { createConsent, networkHostsOf } from './consent';
import { safeCommandError, safeError, sanitizePluginUiMessage } from './failure-texts';
import { createLocalPlugins, type DevelopmentPlugins } from './local';
import { pruneStaleBundledPlugins, seedBundledPlugins } from './official-plugins';
import { createPetMenu } from './pet-menu';
import { createPresentation } from './presentation';
import { createPluginRemoval } from './removal';
import { createSecretSettings } from './secret-settings';
import { createSoundPicker } from './sound-picker';
import {
  createTeamPlugins,
  holdsTeamArtifact,
  removeUnknownTeamPlugins,
  type TeamPlugins,
} from './team-plugins';

/** Whatever is asked before the service has started waits for it. */
export interface PluginService {
  /** Before any page asks for a plugin's pictures. */
  initializePluginService(options: PluginServiceOptions): void;
  startPluginService(): Promise<void>;
  loadLocalPlugins(named: DevelopmentPlugins): Promise<void>;
  stopPluginService(): void;

  /** Answers for the pictures whose addresses the snapshot tells. */
  answerSpriteRequest(request: SchemeRequest): Promise<SchemeResponse>;

  getSnapshot(): Promise<PluginsSnapshot>;
  /** Only what is known at once, and nothing while there are no plugins. */
  countPlugins(): { installed: number; enabled: number; broken: number } | undefined;

  // Each answers with the plugins as they are afterwards, also when it failed.
  setEnabled(id: string, enabled: boolean): Promise<PluginActionResult>;
  saveConfig(id: string, config: unknown): Promise<PluginActionResult>;
  pickConfigSound(id: string): Promise<PluginActionResult>;
  reload(id: string): Promise<PluginActionResult>;
  /** Reads a local plugin's folder again. */
  refreshLocal(id: string): Promise<PluginActionResult>;
  /** Lets the user choose a folder. */
  loadLocal(): Promise<PluginActionResult>;
  /** Reads the catalog, anew if `refresh` asks for it. Never fails. */
  getCatalogSnapshot(refresh?: boolean): Promise<PluginCatalogSnapshot>;
  installCatalog(id: string): Promise<PluginActionResult>;
  updateCatalog(id: string): Promise<PluginActionResult>;
  uninstall(id: string): Promise<PluginActionResult>;
  /** `args` are the answers to the command's form. */
  executeCommand(id: string, commandId: string, args?: unknown): Promise<PluginActionResult>;

  getInspectorState: PluginSdk['getInspectorState'];
  readonly petMenu: PetMenuPlugins;
  readonly assistantCapabilities: Pick<AssistantCapabilities, 'list' | 'execute'>;
  /** What an organization does with the plugins that it brings. People can't change these themselves. */
  readonly teamPlugins: TeamPlugins;
  /** For short lines of the program's own, among those of plugins. */
  showToast(toast: PluginToast): Promise<void>;
  /** The last three are for developers. */
  readonly deliveries: Omit<Deliveries, 'register'> & { send: PluginSdk['deliver'] };
  /** Who sees something happen that plugins may hear of tells it here. */
  readonly events: Pick<PluginEvents, 'publishPetEvent' | 'publishAgentActivity'>;
  /** The pets that plugins have brought along. */
  readonly petOwner: PetOwner;
}

export interface PluginServiceOptions {
  /** Then it is empty. */
  catalogOff?: boolean;
  /** Folders that hold the plugins that come with the program. The first that has one counts. */
  officialPluginRoots: readonly string[];
  /** Without it those of earlier starts stay as they are. */
  seedsOfficialPlugins: boolean;
}

/** What the program gives its plugins, and what it hears of them. */
export interface PluginServiceDeps {
  log: Log;
  platform: Platform;
  environment: NodeJS.ProcessEnv;
  userDataPath: string;
  secretsStore: SecretsStore;
  state: AppStateStore;
  motion: Motion;
  petWindows: PetWindows;
  defaultPet: DefaultPet;
  providers: Pick<Providers, 'ai' | 'settings'>;
  voice: Pick<Voice, 'pluginVoiceSpeak' | 'pluginVoiceListen'>;
  /** Something else in trials and tests. */
  internet?: Internet;
  openExternalUrl(url: string): Promise<void>;
  getControlCenterWindow(): DesktopWindow | undefined;
  /** Without anybody having asked for it. */
  pluginsChanged(): void;
  /** Shows people their plugins. */
  openPlugins(): void;
}

/** While the list of plugins can't be read. */
const nextStartMs = 5000;
/** People may be away from their desk. */
const missedMs = 600_000;

export function createPluginService(deps: PluginServiceDeps): PluginService {
  const { log, platform, environment, userDataPath, secretsStore, state, internet = wholeInternet } = deps;
  const { motion, petWindows, defaultPet, providers, voice, openExternalUrl, pluginsChanged } = deps;
  const { dialogs } = platform;
  const [installed, local, team] = ['plugins', 'plugins-dev', 'team-plugins'].map(name =>
    join(userDataPath, name),
  ) as [string, string, string];
  const roots = [installed, local, team];

  const store = createPluginStateStore({ path: join(userDataPath, 'burrowly-plugin-state.json'), log });
  const texts = createPluginTexts({ log });
  const sounds = createUserSounds(join(userDataPath, 'plugin-user-sounds'));
  const media = createSessionMedia({
    log,
    schemes: platform.schemes,
    userDataPath,
    own: {
      folder: join(platform.app.paths.application, 'assets', 'sounds'),
      address: `${petCatalogOrigin}/sounds/`,
    },
  });
  const secretSettings = createSecretSettings(platform.secrets);
  const openConfig = ({ config }: PluginStateRecord) => secretSettings.open(config);
  const petApi = createPluginPetApi({ log, state, defaultPet });
  const files = createPluginFiles({ log, dialogs });
  const events = createPluginEvents(platform, files);
  const nameOf = (pluginId: string) =>
    texts.nameOf(sdk.listRunning().find(({ id }) => id === pluginId) ?? { id: pluginId, name: pluginId });
  const {
    pets,
    bubbles,
    owner: petOwner,
  } = createPluginPets({
    log,
    state,
    motion,
    petWindows,
    defaultPet,
    petApi,
    events,
    nameOf,
  });
  const deliveries = createDeliveries({
    platform,
    petWindows,
    defaultPet,
    nameOf,
    log,
    folder: join(userDataPath, 'courier-frames'),
    now: () => performance.now(),
  });
  const showToast = createToasts(platform, petWindows, defaultPet);
  const oauth = createPluginOauthBroker({ log, secretsStore, internet, openExternalUrl });
  const storage = createPluginStorage({ folder: join(userDataPath, 'plugin-storage'), log });
  const assistantCapabilities = createAssistantCapabilities(store);
  const cage = createPluginCage(platform, isMachineBusy);
  const sdk = createPluginSdk({
    log,
    texts,
    assistant: assistantCapabilities,
    host: createPluginHostCapabilities({
      log,
      platform,
      providers,
      voice,
      petWindows,
      defaultPet,
      secretsStore,
      openExternalUrl,
      petApi,
      pets,
      bubbles,
      sounds,
      media,
      info: createInfoWindow({ log, platform, userDataPath, openExternalUrl }),
      nameOf,
      mostUninvitedPanels: cage.mostUninvitedPanels,
      showToast,
      delivery: deliveries,
      reminders: createReminders({
        platform,
        log,
        defaultPet,
        delivery: deliveries,
        events,
        nameOf,
      }),
      events,
      files,
      oauth,
    }),
    internet,
    storage,
    pluginsChanged,
    whenClockMoves(listener) {
      const stops = (['resume', 'time-zone-changed'] as const).map(event =>
        platform.session.on(event, listener),
      );
      return () => {
        for (const stop of stops) stop();
      };
    },
  });
  const runtime = createPluginRuntime({
    log,
    store,
    petApi,
    cage,
    sdk,
    readManifest,
    openConfig,
    readTexts: texts.ensurePluginLocales,
    forgetPlugin: texts.unregisterPluginLocales,
    pluginsChanged,
    pluginsMissed: ids => void tellMissed(ids),
  });
  const installRoots = { catalog: installed, local, team };
  const removal = createPluginRemoval({
    log,
    store,
    runtime,
    installRoots,
    forgetStored: [sounds.clearPlugin, storage.remove, oauth.clearPlugin],
  });
  const confirmPermissions = createConsent({ dialogs, ...texts });
  const localPlugins = createLocalPlugins({
    log,
    store,
    runtime,
    removePlugin: removal.remove,
    installRoot: local,
    confirmPermissions,
    pluginsChanged,
  });
  const present = createPresentation({
    readManifest,
    openConfig,
    texts,
    ...sdk,
    ...runtime,
    ...localPlugins,
  });
  const catalogHosts = findCatalogHosts(platform.app.packaged, environment);
  const catalogPlugins = createCatalogPlugins({
    log,
    store,
    runtime,
    catalog: createPluginCatalogClient(catalogHosts),
    appVersion: platform.app.version,
    installRoot: installed,
    confirmPermissions,
    forgetLeftovers: removal.forgetLeftovers,
    pluginsChanged,
  });
  const teamPlugins = createTeamPlugins({
    store,
    runtime,
    removal,
    secretSettings,
    installRoot: team,
    started: () => started,
    readManifest,
    pluginsChanged,
  });
  const pickSound = createSoundPicker({
    log,
    dialogs,
    sounds,
    readManifest: id => readKnownManifest(find(id)),
    getParentWindow: deps.getControlCenterWindow,
  });

  const official = {
    log,
    store,
    installRoots,
    forgetSounds: sounds.clearPlugin,
  };

  let options: PluginServiceOptions = { officialPluginRoots: [], seedsOfficialPlugins: false };
  let isStarted = false;
  let isListOutOfReach = false;
  let nextStart: NodeJS.Timeout | undefined;
  let settleStart!: { resolve(): void; reject(error: unknown): void };
  const started = new Promise<void>((resolve, reject) => {
    settleStart = { resolve, reject };
  });
  started.catch(() => {});

  function readManifest({ id, version, installPath, manifestPath }: PluginStateRecord) {
    return readSafePluginManifest({
      installPath,
      manifestPath,
      allowedPluginRoots: roots.filter(root => isUnderPath(installPath, root)),
      expectedId: id,
      expectedVersion: version,
    });
  }

  const readKnownManifest = (record: PluginStateRecord) =>
    readManifest(record).catch(cause => {
      throw new Error('Plugin manifest is unavailable.', { cause });
    });

  function find(id: string): PluginStateRecord {
    const record = store.getRecord(id);
    if (!record) throw new Error('Plugin is not installed.');
    return record;
  }

  // From start to end

  /** Whether a folder that an update left behind belongs to the record that is left of it. */
  async function isRecorded(id: string): Promise<boolean> {
    const record = store.getRecord(id);
    if (record?.source === 'team') return holdsTeamArtifact(record);
    const manifest = record && (await readManifest(record).catch(() => undefined));
    return (
      manifest !== undefined &&
      isDeepStrictEqual(canonicalizePluginPermissions(manifest.permissions), record?.approvedPermissions) &&
      isDeepStrictEqual(networkHostsOf(manifest), record?.approvedNetworkHosts ?? [])
    );
  }

  /** Earlier versions of the program wrote them down as they were. */
  async function sealPlainSecrets(): Promise<void> {
    if (!platform.secrets.isAvailable()) return;
    for (const record of store.listRecords()) {
      if (record.manifestVersion !== 3) continue;
      const manifest = await readManifest(record).catch(() => undefined);
      const config = manifest && secretSettings.seal(manifest.configSchema, record.config);
      if (config && !isDeepStrictEqual(config, record.config)) store.replaceConfig(record.id, config);
    }
  }

  /** Pages drew whatever earlier versions of the program had installed, however heavy it was. */
  async function mendPictures(): Promise<void> {
    for (const record of store.listRecords()) {
      if (record.bundled) continue;
      const manifest = await readManifest(record).catch(() => undefined);
      if (manifest) await mendInstalledPictures(manifest, record.installPath);
    }
  }

  /** Plugins always lie in the folder of their kind, also where a new computer or name has moved their user's home. */
  function findMovedPlugins(): void {
    for (const record of store.listRecords()) {
      const installPath = join(installRoots[record.source], record.id);
      if (record.installPath === installPath) continue;
      store.upsertRecord({ ...record, installPath, manifestPath: join(installPath, pluginManifestFileName) });
    }
  }

  /** Nothing is touched before the list can be read: it tells which plugins are there, and which are switched off. */
  async function start(): Promise<void> {
    if (!store.initialize()) {
      isListOutOfReach = true;
      nextStart = setTimeout(startAgain, nextStartMs).unref();
      return;
    }
    isListOutOfReach = false;
    for (const root of roots) await mkdir(root, { recursive: true });
    findMovedPlugins();
    for (const root of roots) await recoverPluginFolders(root, isRecorded);
    await removeUnknownTeamPlugins(team, id => store.getRecord(id) !== undefined);
    await pruneStaleBundledPlugins(official);
    if (options.seedsOfficialPlugins) await seedBundledPlugins(official, options.officialPluginRoots);
    await sealPlainSecrets();
    await mendPictures();
  }

  async function startAgain(): Promise<void> {
    try {
      await start();
      if (isListOutOfReach) return;
      await runtime.start();
      pluginsChanged();
    } catch (error) {
      log.error('plugin', 'plugins could not be started', error);
    }
  }

  // What people ask for

  async function readPlugin(id: string) {
    const record = find(id);
    if (!record.enabled) return undefined;
    return { manifest: await readManifest(record), installPath: record.installPath };
  }

  async function getSnapshot(): Promise<PluginsSnapshot> {
    await started;
    return {
      plugins: await Promise.all(store.listRecords().map(present)),
      ...(store.hasLostPlugins() && { trouble: 'lost' as const }),
      ...(isListOutOfReach && { trouble: 'outOfReach' as const }),
    };
  }

  async function answer(
    operation: () => Promise<Partial<PluginActionResult> | undefined>,
  ): Promise<PluginActionResult> {
    await started;
    const outcome = await operation().then(
      result => ({ ok: true, ...result }),
      error => ({ ok: false, error: safeError(error) }),
    );
    return { ...outcome, snapshot: await getSnapshot() };
  }

  /** Whoever has relied on them learns it from the pet: a plugin that is down can't tell. */
  async function tellMissed(ids: string[]): Promise<void> {
    const { plugins } = await getSnapshot();
    const names = plugins.filter(({ id }) => ids.includes(id)).map(({ id, name = id }) => name);
    const list = new Intl.ListFormat(getActiveLocaleLang()).format(names);
    defaultPet.pluginBubbles.show(
      'burrowly.plugins',
      {
        text: t('plugins.missed', { names: list }),
        priority: 'high',
        durationMs: missedMs,
        actions: [{ id: 'why', label: t('plugins.missed.why'), style: 'primary' }],
      },
      { onAction: deps.openPlugins, onSubmit() {}, onDismiss() {} },
    );
  }

  async function runCommand(id: string, commandId: string, args?: unknown): Promise<void> {
    const { installPath } = find(id);
    await texts.ensurePluginLocales(id, installPath);
    await sdk.executeCommand(id, commandId, args).catch(cause => {
      const translate = (text: string) => texts.resolvePluginText(id, text);
      throw new Error(safeCommandError(cause, translate), { cause });
    });
  }

  const unlessDeclined = async (agreement: Promise<boolean>): Promise<Partial<PluginActionResult>> =>
    (await agreement) ? {} : { canceled: true };
  const load = (folder: string) => unlessDeclined(localPlugins.loadLocalPath(folder));

  async function uninstall(id: string): Promise<undefined> {
    const record = find(id);
    if (record.source === 'team')
      throw new Error(
        'Team plugins can only be removed by leaving the organization or by organization policy.',
      );
    if (record.bundled) throw new Error('Bundled plugins cannot be uninstalled. Disable the plugin instead.');
    if (record.sourcePath) localPlugins.forgetFolder(record.sourcePath);
    await removal.remove(record);
  }

  const answerSpriteRequest = createPluginSprites({ readPlugin });

  return {
    events,
    petOwner,
    assistantCapabilities,
    initializePluginService(given) {
      options = given;
      platform.schemes.serve(pluginAssetScheme, answerSpriteRequest);
      void media.start();
    },
    async startPluginService() {
      await start().then(settleStart.resolve, error => {
        settleStart.reject(error);
        throw error;
      });
      isStarted = true;
      if (!isListOutOfReach) await runtime.start();
      pluginsChanged();
    },
    loadLocalPlugins: localPlugins.start,
    stopPluginService() {
      clearTimeout(nextStart);
      localPlugins.stop();
      runtime.stop();
    },

    answerSpriteRequest,
    getSnapshot,
    countPlugins() {
      const records = isStarted ? store.listRecords() : [];
      if (records.length === 0) return undefined;
      const broken = records.filter(({ brokenReason }) => brokenReason);
      const enabled = records.filter(record => record.enabled && !record.brokenReason);
      return { installed: records.length, enabled: enabled.length, broken: broken.length };
    },

    setEnabled: (id, enabled) =>
      answer(async () => {
        const { source, catalogDisabled, brokenReason, enabled: isOn } = find(id);
        if (source === 'team') throw new Error('Team plugin settings are managed by your organization.');
        if (enabled && catalogDisabled) throw new Error('Plugin is disabled in the catalog.');
        if (enabled && isOn && brokenReason) throw new Error(sanitizePluginUiMessage(brokenReason));
        store.setEnabled(id, enabled);
        await runtime.reloadPlugin(id);
        // Whoever switches it on again sees whether it works by now.
        const { brokenReason: stillBroken } = find(id);
        if (enabled && stillBroken) throw new Error(sanitizePluginUiMessage(stillBroken));
      }),

    saveConfig: (id, config) =>
      answer(async () => {
        const record = find(id);
        if (record.source === 'team')
          throw new Error('Team plugin configuration is managed by your organization.');
        const manifest = await readKnownManifest(record);
        const settings = validatePluginConfigReplacement(manifest, config);
        if (!settings.ok) throw new Error('Plugin config is invalid.');
        const hasSecret = Object.entries(manifest.configSchema ?? {}).some(
          ([name, { type }]) => type === 'secret' && settings.config[name],
        );
        await (hasSecret ? platform.secrets.unlock() : platform.secrets.reach());
        // What doesn't fit this version of the plugin couldn't be in the form, and may fit the next one.
        const stored = openConfig(record);
        const doesNotFit = ([key]: [string, unknown]) =>
          !validatePluginConfigReplacement(manifest, { [key]: stored[key] }).ok;
        const unused = Object.fromEntries(Object.entries(record.config).filter(doesNotFit));
        const next = { ...unused, ...settings.config };
        store.replaceConfig(id, secretSettings.seal(manifest.configSchema, next, record.config));
        // One that is switched off isn't tried now, and its earlier fault would keep it from being switched on.
        if (!record.enabled) store.clearBrokenReason(id);
        await runtime.reloadPlugin(id);
      }),

    pickConfigSound: id => answer(() => pickSound(id)),

    reload: id =>
      answer(async () => {
        if (find(id).catalogDisabled) throw new Error('Plugin is disabled in the catalog.');
        await runtime.reloadPlugin(id);
      }),

    refreshLocal: id =>
      answer(async () => {
        const { sourcePath } = find(id);
        if (!sourcePath) throw new Error('Plugin does not have a local source folder.');
        return load(sourcePath);
      }),

    loadLocal: () =>
      answer(async () => {
        const folders = await dialogs.openFiles({
          title: t('plugins.footer.loadLocal'),
          choose: 'folder',
          confirm: t('plugins.developer.loadUnpacked'),
          parent: deps.getControlCenterWindow(),
        });
        return folders?.[0] ? load(folders[0]) : { canceled: true };
      }),

    async getCatalogSnapshot(refresh = false) {
      if (options.catalogOff || isPlaceholder(catalogHosts.catalog)) return { plugins: [] };
      await started.catch(() => {});
      return catalogPlugins.getCatalogSnapshot(refresh);
    },
    installCatalog: id => answer(() => unlessDeclined(catalogPlugins.installCatalog(id))),
    updateCatalog: id => answer(() => unlessDeclined(catalogPlugins.updateCatalog(id))),
    uninstall: id => answer(() => uninstall(id)),

    executeCommand: (id, commandId, args) =>
      answer(async () => {
        await runCommand(id, commandId, args);
        return {};
      }),
    getInspectorState: sdk.getInspectorState,
    teamPlugins,
    showToast,
    deliveries: { ...deliveries, send: sdk.deliver },
    petMenu: createPetMenu({
      sdk,
      texts,
      runCommand,
      askFor: createCommandForms({ platform, state }),
      tellFailure: text => void showToast({ text, tone: 'error' }),
    }),
  };
}
