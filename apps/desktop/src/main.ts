/** Puts the program together: the one file that knows every domain. */

import { closeSync } from 'node:fs';
import { join } from 'node:path';
import { createAgents } from './agents';
import { type AppStateStore, createAppState, createShell, type PetOwners, type Services } from './app';
import { createPetAssistant } from './assistant';
import { createCaptureSession } from './capture';
import { createManagerCheckIns } from './check-ins';
import { createControlCenter, tellInPace } from './control-center';
import {
  createDefaultPet,
  createDefaultPetChat,
  createDefaultPetCheckIns,
  createPinnedPets,
} from './default-pet';
import {
  args,
  captureFolder,
  environment,
  failure,
  log,
  ownEnvironment,
  platform,
  requestedBackend,
  userData,
} from './ground';
import { appVersion, isPackaged, resourcesFolder } from './installation';
import { createInstalls } from './installs';
import { createIntegrations } from './integrations';
import { createMotion, createPetDisplayCoordinator } from './motion';
import { createStandInInternet, internet } from './network';
import { createPetWindows } from './pet-window';
import { createWatch } from './platform';
import { createPluginService } from './plugins';
import { createProviders } from './providers';
import { createRemoteControl } from './remote-control';
import { createSecretsStore } from './secrets';
import { createTalk } from './talk';
import { createTeamService } from './teams';
import { createPetOfAgents, createVisits } from './visits';
import { createVoice } from './voice';
import { createLayerShell, isLayerShellBackendRequested } from './wayland';

/** Below, each domain gets what it needs. What it needs of a later one it asks for only once all of them stand. */
export function start(): void {
  // The arrows here and below name constants that are declared further down. Calling one before
  // that declaration has run throws a ReferenceError, so a domain may keep such a function while
  // it is being created but must not call it yet.
  const state = createAppState({
    userDataPath: userData,
    appVersion,
    log,
    publishPluginAgentActivity(activity) {
      plugins.events.publishAgentActivity(activity);
      controlCenter.broadcastActivity();
    },
    changedOutside: ({ preferences }) => controlCenter.followChangesOutside(preferences),
  });
  // Both are handed out empty and filled at the end of `start` by `Object.assign`. The shell, the
  // pet windows and the pet displays get these very objects, so they have to be filled in place,
  // never replaced, and their members read late.
  const petOwners: PetOwners = {};
  const services: Services = {};
  const shell = createShell({
    platform,
    log,
    state,
    services,
    environment,
    args,
    requestedBackend,
    throwaway: captureFolder !== undefined,
    failure,
  });
  const { openExternalUrl, refreshTrayMenu } = shell;
  // Wrapped, because passing `controlCenter.broadcastDashboardRefresh` itself would read the
  // constant right here, before it exists. Pet windows, default pet, pinned pets and installs
  // share this function.
  const broadcastDashboardRefresh = () => controlCenter.broadcastDashboardRefresh();
  // Plugins and teams share this one wrapped function, so changes of either go through the same
  // `tellInPace`.
  const broadcastRefresh = tellInPace(() => {
    controlCenter.broadcastPluginRecordsRefresh();
    broadcastDashboardRefresh();
  });

  const arePetsPaused = () => defaultPet.getDefaultPetPaused();
  // Motion and pet windows need each other. Motion comes first and reaches the windows through
  // `getPetOutline`; the windows then get motion itself.
  const motion = createMotion({
    displays: platform.displays,
    log,
    // Asks the state at each call, so motion can follow a changed preference without being created
    // again.
    preferences: () => state.getAppStateSnapshot().preferences,
    getEffectiveConfinementBounds: petHandle => agents.getEffectiveConfinementBounds(petHandle),
    mayPetsWalk: () => !arePetsPaused(),
    getPetOutline: window => petWindows.outlineOf(window),
    placesPath: join(userData, 'burrowly-places.json'),
  });
  const petWindows = createPetWindows({
    platform,
    log,
    motion,
    state,
    layerShell: isLayerShellBackendRequested(process.platform, environment)
      ? createLayerShell({ paths: platform.app.paths, environment, log })
      : undefined,
    owners: petOwners,
    // Being `async`, this hands its caller a rejected promise where the control center would
    // throw.
    openControlCenter: async target => controlCenter.openControlCenterWindowTarget(target),
    settingsChanged: broadcastDashboardRefresh,
    mayAppear: () => defaultPet.mayAnythingAppear(),
    arePetsPaused,
    isFocusActionAvailable: () => agents.isFocusActionAvailable(),
    chat: {
      canOpen: () => defaultPetChat.canOpenDefaultPetChat(),
      open: () => defaultPetChat.setDefaultPetChatCompactOpen(true),
    },
    getTalk: () => talk,
    getPlugins: () => plugins.petMenu,
  });
  const watch = createWatch(platform.session);
  watch.start();
  const { isSomebodyThere } = watch;
  const openProviders = () =>
    controlCenter.openControlCenterWindowTarget({ route: 'assistant', assistantTab: 'providers' });
  // The clean screen mark is left out in a capture run, and also where the environment names no
  // runtime folder to put it in.
  const defaultPet = createDefaultPet({
    state,
    log,
    motion,
    petWindows,
    refreshTrayMenu,
    settingsChanged: broadcastDashboardRefresh,
    // Else it would come back to answer.
    hidden: () => void talk.endTalk(),
    cleanScreenMark:
      captureFolder || !environment.XDG_RUNTIME_DIR
        ? undefined
        : join(environment.XDG_RUNTIME_DIR, 'burrowly-clean-screen'),
    showNote: text => void plugins.showToast({ text, durationMs: 10_000 }),
    openExternalUrl,
    openProviders,
    isVisiting: () => visits.isDefaultPetVisiting(),
    calledHome: () => visits.callDefaultPetHome(),
    calledToWork: () => void visits.callDefaultPetToWork(),
    isSomebodyThere,
    publishPluginPetEvent: (...event) => plugins.events.publishPetEvent(...event),
  });
  const pinnedPets = createPinnedPets({
    state,
    log,
    motion,
    petWindows,
    broadcastDashboardRefresh,
    // Only a focused control center counts: without a window, or with one in the background, this
    // gives undefined.
    workedIn() {
      const window = controlCenter.getControlCenterWindow();
      return window?.isFocused() ? window.getBounds() : undefined;
    },
  });
  const petDisplays = createPetDisplayCoordinator({
    displays: platform.displays,
    session: platform.session,
    owners: petOwners,
    recoverDefaultPetMouseInterop: defaultPet.recoverDefaultPetMouseInterop,
  });
  const installs = createInstalls({
    state,
    application: platform.app,
    environment,
    petInstalled(petId) {
      petWindows.refreshPetWindowsForPetId(petId, 'install');
      petWindows.prepareInstalledPet(petId);
      // It may have been pinned once.
      pinnedPets.syncPinnedPets();
      broadcastDashboardRefresh();
    },
    // The agents let go of the pet before pins and windows are brought up to date. The dashboard
    // is told last, so that its refresh does not begin in the middle of these steps.
    petRemoved(petId) {
      agents.releaseRemovedPet(petId);
      pinnedPets.syncPinnedPets();
      petWindows.refreshPetWindowsForPetId(petId, 'removal');
      defaultPet.refresh();
      broadcastDashboardRefresh();
    },
  });
  // Agents and remote control both get this in place of the bare default pet. `visits` is created
  // much later, hence the arrow.
  const petOfAgents = createPetOfAgents(defaultPet, () => visits.callDefaultPetToWork());
  const agents = createAgents({
    askedIn: pinnedPets.leaveFree,
    platform,
    log,
    state,
    motion,
    petWindows,
    defaultPet: petOfAgents,
    installs,
    openExternalUrl,
    isSomebodyThere,
  });
  const integrations = createIntegrations({
    log,
    state,
    userDataPath: userData,
    home: platform.app.paths.home,
    environment,
    programFolder: resourcesFolder,
  });
  // One store serves both providers and plugins, while teams take `platform.secrets` directly.
  const secretsStore = createSecretsStore({ log, userDataPath: userData, secrets: platform.secrets });
  const providers = createProviders({ log, userDataPath: userData, secretsStore });
  const voice = createVoice({ platform, log, state, defaultPet, gateway: providers.ai });
  // While developing, a server that plays the services to which plugins talk.
  const standIn = isPackaged ? undefined : environment.BURROWLY_INTERNET_URL;
  // In a packaged program `standIn` is undefined whatever the environment says, so plugins get
  // `internet` there.
  const pluginsInternet = standIn ? createStandInInternet(standIn) : internet;
  const plugins = createPluginService({
    platform,
    log,
    state,
    userDataPath: userData,
    motion,
    petWindows,
    defaultPet,
    secretsStore,
    providers,
    voice,
    environment,
    internet: pluginsInternet,
    // The inner `openExternalUrl` is the shell's, not this property. The address first goes
    // through `pageAt` of the same internet that the plugins were given.
    openExternalUrl: url => openExternalUrl(pluginsInternet.pageAt(url)),
    getControlCenterWindow: () => controlCenter.getControlCenterWindow(),
    openPlugins: () => controlCenter.openControlCenterWindow('plugins'),
    pluginsChanged: broadcastRefresh,
  });
  const teams = createTeamService({
    log,
    userDataPath: userData,
    environment,
    packaged: isPackaged,
    secrets: platform.secrets,
    state,
    pets: installs,
    plugins: plugins.teamPlugins,
    invitationChanged: () => controlCenter.openControlCenterWindow('teams'),
    teamsChanged: broadcastRefresh,
  });
  const managerCheckIns = createManagerCheckIns({
    log,
    userDataPath: userData,
    membership: teams.membership,
    session: platform.session,
    // These check-ins and those of the default pet need each other: this side gets a late call,
    // the one below gets `managerCheckIns` itself.
    offerWeeklyCheckIn: (...offer) => defaultPetCheckIns.presentManagerCheckInOffer(...offer),
  });
  const defaultPetCheckIns = createDefaultPetCheckIns({
    bridge: platform.bridge,
    defaultPet,
    checkIns: managerCheckIns,
  });
  const assistant = createPetAssistant({
    log,
    state,
    userDataPath: userData,
    providers,
    plugins,
    defaultPet,
  });
  const talk = createTalk({ log, providers, voice, defaultPet, petWindows, assistant });
  providers.onRecovery(() => void shell.shortcuts.talk.reconsider());
  const defaultPetChat = createDefaultPetChat({
    bridge: platform.bridge,
    defaultPet,
    conversation: assistant.conversation,
    talk,
    // Asks the providers at each call, so a model that becomes ready later counts too. A snapshot
    // that fails rejects towards the chat.
    hasModel: async () => (await providers.profiles.getSnapshot()).statuses.text.state === 'ready',
    openProviders,
  });
  // `ownEnvironment` is spread last and wins where both have a name. While developing, a haste of
  // "20" gives 20; a missing or unreadable one becomes NaN, which like 0 falls back to 1.
  const visits = createVisits({
    userDataPath: userData,
    environment: { ...environment, ...ownEnvironment },
    log,
    state,
    motion,
    petWindows,
    defaultPet,
    // While developing, so that nobody has to wait for what takes half a minute.
    haste: isPackaged ? 1 : Number(environment.BURROWLY_LAN_HASTE) || 1,
  });
  const remoteControl = createRemoteControl({
    statePath: join(userData, 'burrowly-remote-control.json'),
    log,
    defaultPet: petOfAgents,
  });
  // Comes after the domains it takes directly. Once this has run, the functions above that name
  // `controlCenter` can be called.
  const controlCenter = createControlCenter({
    platform,
    log,
    environment,
    state,
    shell,
    installs,
    motion,
    petWindows,
    defaultPet,
    pinnedPets,
    agents,
    integrations,
    plugins,
    teams,
    managerCheckIns,
    providers,
    voice,
    assistant,
    visits,
    remoteControl,
  });

  Object.assign(petOwners, {
    default: defaultPet,
    agent: agents.pets,
    pinned: pinnedPets,
    plugin: plugins.petOwner,
    visits,
  } satisfies PetOwners);
  // `services` could start as an empty object, so its members are optional: here the compiler
  // reports a wrong name or type, but not a domain that was left out.
  Object.assign(services, {
    petOwners,
    installs,
    defaultPet,
    defaultPetChat,
    pinnedPets,
    agents,
    petDisplays,
    controlCenter,
    providers,
    plugins,
    teams,
    managerCheckIns,
    assistant,
    voice,
    talk,
    remoteControl,
    visits,
  } satisfies Services);
  // The control center exists by now, so its method can be passed as it is, without an arrow.
  managerCheckIns.subscribe(controlCenter.broadcastManagerCheckInsRefresh);
  // The shell already has this `services` object, so setting the member is enough to let it find
  // the capture session. It has to happen before `startUp`.
  if (captureFolder)
    services.capture = createCaptureSession({
      sessionDir: captureFolder,
      platform,
      log,
      state,
      petWindows,
      installs,
      defaultPet,
      controlCenter,
      plugins,
      providers,
      assistant,
      teams,
      managerCheckIns,
      defaultPetCheckIns,
    });

  // Comes before the two calls below, so that an error thrown from a callback during start-up
  // already finds its handler.
  mindTheProcess(state);
  shell.installAppLifecycle();
  // Not awaited: `start` returns while this goes on. By default Node.js raises a rejection that
  // nobody handles as an uncaught exception, so it would end up in the log through the handler
  // below.
  void shell.startUp();
}

/**
 * With a listener for `uncaughtException`, Node.js no longer ends the program on such an error; it
 * is logged and the event loop goes on.
 */
function mindTheProcess(state: AppStateStore): void {
  // A fault in one corner shall not take the pets off the desktop.
  process.on('uncaughtException', error => log.error('app', 'unexpected error', error));
  // However the program ends, short of a kill.
  process.on('exit', exitCode => {
    // Node.js runs exit listeners synchronously and waits for nothing they start, so whatever must
    // reach the disk has to be written before this listener returns.
    state.flushActivity();
    log.info('app', 'ended', { exitCode });
    // Flushes after the last entry, so that "ended" is included. The standard streams are closed
    // only afterwards, as nothing can be printed to them from then on.
    log.flush();
    // Node.js now restores its terminal, and crashes when that is gone. What is closed it leaves alone.
    for (const stream of [0, 1, 2]) closeSync(stream);
  });
}
