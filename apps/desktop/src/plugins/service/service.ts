/*
 * Wires the plugin subsystem together and hands it out as one object. The parts are built once, in
 * dependency order, and share one record store, one runtime and one SDK. Control runs from
 * initializing, which keeps the options, through a start that reads the list of records, puts it
 * in order and only then runs plugins, to a timer that picks up changes made elsewhere. The
 * promise `started` holds back snapshots and answers until the list has been dealt with, and
 * `isListOutOfReach` keeps the runtime idle while that list can't be read.
 */
import { join } from 'node:path';
import { petCatalogOrigin } from '../../../protocol/catalog';
import type { PluginActionResult, PluginCatalogSnapshot, PluginsSnapshot } from '../../../protocol/plugins';
import type { AppStateStore, PetOwner } from '../../app';
import type { DefaultPet } from '../../default-pet';
import { getActiveLocaleLang, inOneShortLine, t } from '../../i18n';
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
import { createPluginFiles, createPluginOauthBroker, type PluginToast } from '../capabilities';
import { createPluginCatalogClient } from '../catalog';
import { createDeliveries, type Deliveries } from '../desktop/courier';
import { createPluginPets } from '../desktop/pets';
import { createReminders } from '../desktop/reminders';
import { createToasts } from '../desktop/toasts';
import { createPluginEvents, type PluginEvents } from '../events';
import {
  createPluginSprites,
  createPluginTexts,
  createUserSounds,
  isUnderPath,
  pluginAssetScheme,
  readSafePluginManifest,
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
import { createPluginActions, type PluginActions } from './actions';
import { createCatalogPlugins } from './catalog-plugins';
import { createCommandForms } from './command-form';
import { createConsent } from './consent';
import { safeCommandError, safeError } from './failure-texts';
import { createPluginHostCapabilities } from './host';
import { createLocalPlugins, type DevelopmentPlugins } from './local';
import { createPluginOrder, type OfficialPlugins } from './order';
import { createPetMenu } from './pet-menu';
import { createPresentation } from './presentation';
import { createPluginRemoval } from './removal';
import { createSecretSettings } from './secret-settings';
import { createSoundPicker } from './sound-picker';
import { createTeamPlugins, type TeamPlugins } from './team-plugins';

/** Whatever is asked before the service has started waits for it. */
export interface PluginService extends PluginActions {
  /** Before any page asks for a plugin's pictures. */
  initializePluginService(options: PluginServiceOptions): void;
  /**
   * Resolves even while the list can't be read, since later tries go on in the background. It
   * rejects if putting the list in order fails, and then whoever waits for the start is rejected
   * too.
   */
  startPluginService(): Promise<void>;
  loadLocalPlugins(named: DevelopmentPlugins): Promise<void>;
  stopPluginService(): void;

  /** Answers for the pictures whose addresses the snapshot tells. */
  answerSpriteRequest(request: SchemeRequest): Promise<SchemeResponse>;

  /**
   * Rejects if the start has failed. An unreadable list is no failure here: it is told as
   * `trouble` in the result.
   */
  getSnapshot(): Promise<PluginsSnapshot>;
  /** Only what is known at once, and nothing while there are no plugins. */
  countPlugins(): { installed: number; enabled: number; broken: number } | undefined;

  /** Reads the catalog, anew if `refresh` asks for it. Never fails. */
  getCatalogSnapshot(refresh?: boolean): Promise<PluginCatalogSnapshot>;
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

/**
 * Has to be given before the start, which hands these options on when it puts the list in order.
 */
export interface PluginServiceOptions extends OfficialPlugins {
  /** Then it is empty. */
  catalogOff?: boolean;
}

/** What the program gives its plugins, and what it hears of them. */
export interface PluginServiceDeps {
  log: Log;
  platform: Platform;
  environment: NodeJS.ProcessEnv;
  /**
   * The install folders, the state file, user sounds, plugin storage and courier frames all lie
   * below this one.
   */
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
  /**
   * Parent for the file dialogs. May be undefined, so it is asked for at the moment a dialog opens
   * and not kept.
   */
  getControlCenterWindow(): DesktopWindow | undefined;
  /** Without anybody having asked for it. */
  pluginsChanged(): void;
  /** Shows people their plugins. */
  openPlugins(): void;
}

/** In letters. */
const longestSignature = 40;
/** While the list of plugins can't be read. */
const nextStartMs = 5000;
/** How soon plugins follow what is changed on another computer with the same home. */
const followEveryMs = 5000;
/** People may be away from their desk. */
const missedMs = 600_000;

export function createPluginService(deps: PluginServiceDeps): PluginService {
  const { log, platform, environment, userDataPath, secretsStore, state, internet = wholeInternet } = deps;
  const { motion, petWindows, defaultPet, providers, voice, openExternalUrl, pluginsChanged } = deps;
  const { dialogs } = platform;
  // `map` returns a plain array of strings, so the cast gives back the fixed length of three. The
  // order of names must match the order of variables.
  const [installed, local, team] = ['plugins', 'plugins-dev', 'team-plugins'].map(name =>
    join(userDataPath, name),
  ) as [string, string, string];
  const roots = [installed, local, team];
  const installRoots = { catalog: installed, local, team };

  const store = createPluginStateStore({
    path: join(userDataPath, 'burrowly-plugin-state.json'),
    log,
    installRoots,
  });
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
  // Records keep their settings sealed. Whoever needs the real values goes through here, and what
  // comes out must not be written back to the store unsealed.
  const openConfig = ({ config }: PluginStateRecord) => secretSettings.open(config);
  const petApi = createPluginPetApi({ log, state, defaultPet });
  const files = createPluginFiles({ log, dialogs });
  const events = createPluginEvents(platform, files);
  // A plugin that isn't running has no entry in the SDK, so its id stands in for its name. `sdk`
  // is declared further down: this may be called only once the whole service is built, not while
  // its parts are being created.
  const nameOf = (pluginId: string) =>
    texts.nameOf(sdk.listRunning().find(({ id }) => id === pluginId) ?? { id: pluginId, name: pluginId });
  // Bundled plugins go unsigned. An id without a record counts as not bundled and is signed, with
  // the id itself if nothing runs under it.
  const signatureOf = (pluginId: string) =>
    store.getRecord(pluginId)?.bundled ? undefined : inOneShortLine(nameOf(pluginId), longestSignature);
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
    signatureOf,
  });
  // One instance serves the host capabilities, the reminders and the developers' access returned
  // below, so they all go through the same deliveries.
  const deliveries = createDeliveries({
    platform,
    petWindows,
    defaultPet,
    nameOf,
    signatureOf,
    log,
    folder: join(userDataPath, 'courier-frames'),
    // A monotonic clock: setting the computer's time doesn't make it jump.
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
      signatureOf,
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
        signatureOf,
      }),
      events,
      files,
      oauth,
    }),
    internet,
    storage,
    pluginsChanged,
    // Waking from sleep and a new time zone both shift wall-clock time against running timers. One
    // listener gets both events, and the returned function ends both subscriptions.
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
    // Not awaited. `tellMissed` needs a snapshot, which waits for `started`; that is settled
    // before the runtime starts, so the two can't block each other.
    pluginsMissed: ids => void tellMissed(ids),
  });
  // User sounds, stored data and OAuth entries live outside a plugin's install folder, so deleting
  // the folder alone would leave them behind. That is why their clearing functions are handed
  // over.
  const removal = createPluginRemoval({
    log,
    store,
    runtime,
    installRoots,
    forgetStored: [sounds.clearPlugin, storage.remove, oauth.clearPlugin],
  });
  // Asks people, for local and catalog plugins. Team plugins don't get it: their approvals come
  // with the organization's terms.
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
  // Later spreads win: where the SDK, the runtime and the local plugins share a name, the last of
  // them counts. Keep the order.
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
    // Has to be a function. `started` is a constant declared further down, and reading it here
    // directly would throw.
    started: () => started,
    readManifest,
    pluginsChanged,
  });
  const pickSound = createSoundPicker({
    log,
    dialogs,
    sounds,
    // `find` turns an unknown id into an error before any manifest is read. The arrow also puts
    // off the use of `readKnownManifest`, which isn't initialized yet at this point.
    readManifest: id => readKnownManifest(find(id)),
    getParentWindow: deps.getControlCenterWindow,
  });

  const putInOrder = createPluginOrder({
    log,
    store,
    installRoots,
    secrets: platform.secrets,
    secretSettings,
    readManifest,
    forgetSounds: sounds.clearPlugin,
  });

  let options: PluginServiceOptions = { officialPluginRoots: [], seedsOfficialPlugins: false };
  // Lets `countPlugins` answer without waiting. It also becomes true when the start went through
  // with the list out of reach.
  let isStarted = false;
  // Set and cleared by `start` alone. While true, the runtime isn't started, changes from outside
  // aren't followed, and snapshots say so.
  let isListOutOfReach = false;
  let nextStart: NodeJS.Timeout | undefined;
  let follower: NodeJS.Timeout | undefined;
  // The `!` holds because a promise runs its executor at once: both functions are assigned before
  // the next statement.
  let settleStart!: { resolve(): void; reject(error: unknown): void };
  const started = new Promise<void>((resolve, reject) => {
    settleStart = { resolve, reject };
  });
  // If the start fails while nobody waits, Node would treat the rejection as unhandled and by
  // default end the process. Those who do await `started` still get the error.
  started.catch(() => {});

  // Allows only the root that the install path lies under: a record in `team-plugins/drink.water`
  // may read from the team folder but not from the other two. A path outside all three leaves the
  // list empty. Id and version must be those of the record.
  function readManifest({ id, version, installPath, manifestPath }: PluginStateRecord) {
    return readSafePluginManifest({
      installPath,
      manifestPath,
      allowedPluginRoots: roots.filter(root => isUnderPath(installPath, root)),
      expectedId: id,
      expectedVersion: version,
    });
  }

  // Gives callers one fixed message whatever went wrong, and keeps the original error as the
  // cause.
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

  /** Nothing is touched before the list can be read: it tells which plugins are there, and which are switched off. */
  async function start(): Promise<void> {
    // A false result means the list couldn't be read. Going on would mean ordering folders without
    // knowing which plugins belong there.
    if (!store.initialize()) {
      isListOutOfReach = true;
      // Each failed try sets the next timer, so tries repeat every five seconds until one
      // succeeds. `unref` keeps the timer from holding the process open.
      nextStart = setTimeout(startAgain, nextStartMs).unref();
      return;
    }
    isListOutOfReach = false;
    // Comes before any `runtime.start`, so that plugins run from a list already put in order.
    await putInOrder(options);
  }

  // Does what the first start had to skip: once the list can be read, it runs the plugins and
  // announces them.
  async function startAgain(): Promise<void> {
    try {
      await start();
      // Still unreadable. `start` has already set the timer for another try.
      if (isListOutOfReach) return;
      await runtime.start();
      pluginsChanged();
    } catch (error) {
      // Called by a timer, so there is no caller to pass the error to.
      log.error('plugin', 'plugins could not be started', error);
    }
  }

  async function followOthers(): Promise<void> {
    if (isListOutOfReach) return;
    const ids = store.takeChangedOutside();
    if (ids.length === 0) return;
    // Reloads finish before the change is announced, so that a snapshot taken in response shows
    // the new state.
    await Promise.all(ids.map(runtime.reloadPlugin));
    pluginsChanged();
  }

  // What people ask for

  async function readPlugin(id: string) {
    // Rejects for a plugin that isn't installed, but gives undefined for one that is switched off.
    const record = find(id);
    if (!record.enabled) return undefined;
    return { manifest: await readManifest(record), installPath: record.installPath };
  }

  async function getSnapshot(): Promise<PluginsSnapshot> {
    await started;
    // The second `trouble` overwrites the first: with plugins lost and the list out of reach, the
    // snapshot says `outOfReach`. If neither holds, the key is absent.
    return {
      plugins: await Promise.all(store.listRecords().map(present)),
      ...(store.hasLostPlugins() && { trouble: 'lost' as const }),
      ...(isListOutOfReach && { trouble: 'outOfReach' as const }),
    };
  }

  async function answer(
    operation: () => Promise<Partial<PluginActionResult> | undefined>,
  ): Promise<PluginActionResult> {
    // Outside the handling below: after a failed start the whole answer rejects instead of
    // carrying `ok: false`.
    await started;
    // The result is spread after `ok`. An operation that gives `{ canceled: true }` becomes `{ ok:
    // true, canceled: true }`, and one that gives undefined becomes just `{ ok: true }`. A
    // rejection turns into a text through `safeError`.
    const outcome = await operation().then(
      result => ({ ok: true, ...result }),
      error => ({ ok: false, error: safeError(error) }),
    );
    // Taken after the operation, also after a failed one, so the caller sees what the list has
    // become.
    return { ...outcome, snapshot: await getSnapshot() };
  }

  /** Whoever has relied on them learns it from the pet: a plugin that is down can't tell. */
  async function tellMissed(ids: string[]): Promise<void> {
    const { plugins } = await getSnapshot();
    // Ids that have left the list meanwhile drop out. A plugin without a name is called by its id.
    const names = plugins.filter(({ id }) => ids.includes(id)).map(({ id, name = id }) => name);
    // Joins names the way the language does: in English, Tea and Water become "Tea and Water".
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
    // Comes before the command because a failure is translated with the plugin's own texts, which
    // have to be loaded by then.
    await texts.ensurePluginLocales(id, installPath);
    await sdk.executeCommand(id, commandId, args).catch(cause => {
      const translate = (text: string) => texts.resolvePluginText(id, text);
      throw new Error(safeCommandError(cause, translate), { cause });
    });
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
      // `started` settles here, before the runtime runs, so snapshots don't wait for plugins to
      // come up. A failure goes both to those waiting and to the caller, and nothing below is
      // reached.
      await start().then(settleStart.resolve, error => {
        settleStart.reject(error);
        throw error;
      });
      isStarted = true;
      // With the list out of reach, `startAgain` starts the runtime later instead.
      if (!isListOutOfReach) await runtime.start();
      // Set even while the list is out of reach; each round then returns at once, and following
      // begins by itself when the list is back.
      follower = setInterval(() => {
        followOthers().catch(error => log.error('plugin', 'plugins could not follow others', error));
      }, followEveryMs).unref();
      pluginsChanged();
    },
    loadLocalPlugins: localPlugins.start,
    stopPluginService() {
      // Clears a waiting retry first, so that it can't start the runtime again after the stop.
      // Clearing does nothing if no timer was ever set.
      clearTimeout(nextStart);
      clearInterval(follower);
      localPlugins.stop();
      runtime.stop();
    },

    ...createPluginActions({
      answer,
      find,
      readKnownManifest,
      openConfig,
      pickSound,
      runCommand,
      store,
      runtime,
      removal,
      secretSettings,
      localPlugins,
      catalogPlugins,
      platform,
      getParentWindow: deps.getControlCenterWindow,
    }),
    answerSpriteRequest,
    getSnapshot,
    countPlugins() {
      const records = isStarted ? store.listRecords() : [];
      if (records.length === 0) return undefined;
      const broken = records.filter(({ brokenReason }) => brokenReason);
      // A broken plugin doesn't count as enabled, though its switch may be on. Of three plugins,
      // one fine, one broken but switched on and one switched off, this tells 3 installed, 1
      // enabled and 1 broken.
      const enabled = records.filter(record => record.enabled && !record.brokenReason);
      return { installed: records.length, enabled: enabled.length, broken: broken.length };
    },

    async getCatalogSnapshot(refresh = false) {
      // Answers at once, without waiting for the start, when the catalog is off or its host is
      // only a placeholder.
      if (options.catalogOff || isPlaceholder(catalogHosts.catalog)) return { plugins: [] };
      // Waits for the list but passes over a failed start: the catalog can be shown all the same.
      await started.catch(() => {});
      return catalogPlugins.getCatalogSnapshot(refresh);
    },
    getInspectorState: sdk.getInspectorState,
    teamPlugins,
    showToast,
    deliveries: { ...deliveries, send: sdk.deliver },
    petMenu: createPetMenu({
      sdk,
      texts,
      runCommand,
      askFor: createCommandForms({ platform, state, petWindows }),
      tellFailure: text => void showToast({ text, tone: 'error' }),
    }),
  };
}
