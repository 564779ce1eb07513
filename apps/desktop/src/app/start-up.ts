/** Brings the program up, one service after the other. The order holds for services that come later too. */
import { setLocaleFromPreference, t } from '../i18n';
import { type Logger, messageOf } from '../log';
import { createPetFolders } from '../pets';
import type { Platform } from '../platform';
import { areReleasesPublished } from './addresses';
import type { DeepLinks } from './deep-links';
import { explainFailure } from './explain-failure';
import { InstallLockHeld, letOtherStartFinish } from './install-lock';
import type { Lifecycle } from './lifecycle';
import { parseDevPluginEnv, resolveBundledOfficialPluginRoots } from './plugin-folders';
import type { ReleaseCheck } from './release-check';
import { getRemoteStatusSnapshot } from './remote-status';
import type { Services } from './services';
import type { AppShortcuts } from './shortcuts';
import type { AppStateStore } from './state/store';
import type { AppTray } from './tray';

/**
 * Taken from the plugin service's own method, so the two can't drift apart. `NonNullable` is
 * needed because the service may be absent.
 */
type DevelopmentPlugins = Parameters<NonNullable<Services['plugins']>['loadLocalPlugins']>[0];

export interface StartUpDeps {
  platform: Platform;
  log: Logger;
  state: AppStateStore;
  services: Services;
  lifecycle: Lifecycle;
  links: DeepLinks;
  shortcuts: AppShortcuts;
  tray: AppTray;
  releases: ReleaseCheck;
  environment: NodeJS.ProcessEnv;
  args: readonly string[];
  /** The display backend that the command line asks for. */
  requestedBackend: string | null;
  throwaway?: boolean;
  failure?: unknown;
}

/** Never fails: a start that can't be finished ends the program in order. */
export async function startUp(deps: StartUpDeps): Promise<void> {
  const { log, state, lifecycle } = deps;
  try {
    await startServices(deps);
  } catch (error) {
    // Released before the message, which waits for somebody to close it. Otherwise the lock would
    // be held for as long as the dialog stays open.
    state.releaseStartupInstallLock();
    log.error('app', 'startup failed', error);
    console.error('Failed to start Burrowly desktop shell.', error);
    // Awaited, so that the program doesn't quit before the message has been read.
    if (!deps.throwaway) await tellWhy(deps.platform, error);
    lifecycle.quitBurrowly(1);
  } finally {
    // Covers the early returns of `startServices` when the program is quitting. After a finished
    // or failed start this is a second release, so releasing has to be harmless when nothing is
    // held.
    state.releaseStartupInstallLock();
  }
}

/** Hardly anybody sees the terminal. */
async function tellWhy({ app, dialogs }: Platform, error: unknown): Promise<void> {
  // The failure may have come before the preferences were read, so the language of the system has
  // to do.
  setLocaleFromPreference('system', app.locale);
  await dialogs
    .showMessage({
      type: 'error',
      title: app.name,
      message: t('start.failed'),
      detail: `${explainFailure(error)}\n\n${t('start.folder', { folder: app.paths.userData })}`,
      buttons: [t('start.close')],
    })
    .catch(() => {});
}

async function startServices(deps: StartUpDeps): Promise<void> {
  const { platform, log, state, services, lifecycle, links, shortcuts, tray, releases, environment, args } =
    deps;
  log.initializeLogger();
  await platform.app.whenReady();
  // Quitting can begin during any wait. The check is repeated after the waits below, so that a
  // program on its way out doesn't start further services.
  if (lifecycle.isQuitting()) return;
  logBeginning(deps);
  // An earlier failure is held back until the app is ready and the log has its first entry. From
  // here it takes the same way as any other failed start.
  if (deps.failure) throw deps.failure;

  const { userData } = platform.app.paths;
  await letOtherStartFinish(userData);
  if (lifecycle.isQuitting()) return;
  try {
    state.initializeAppState();
  } catch (error) {
    // Only a held lock is worth a second try. If the second try fails too, the error goes up to
    // `startUp` and ends the start.
    if (!(error instanceof InstallLockHeld)) throw error;
    // Both have looked at the same moment, and the other one was quicker.
    await letOtherStartFinish(userData);
    if (lifecycle.isQuitting()) return;
    state.initializeAppState();
  }
  // Before the pet, the tray and the plugins start, so that they don't meet an install that was
  // left half done.
  await recoverInstalls(deps);
  if (lifecycle.isQuitting()) return;
  if (!deps.throwaway) registerLinks(deps);
  await repairImports(deps);
  if (lifecycle.isQuitting()) return;

  const { preferences } = state.getAppStateSnapshot();
  shortcuts.start(preferences);
  // Before the tray and every window, which are made in the user's language.
  setLocaleFromPreference(preferences.locale, platform.app.locale);
  services.visits?.initializeVisitController();
  services.remoteControl?.initializeRemoteControlService({
    getStatusSnapshot: () => getRemoteStatusSnapshot(state.getAppStateSnapshot(), services.defaultPet),
  });
  services.controlCenter?.installInternalUiProtocol();
  services.controlCenter?.installInternalUiHandlers();
  services.defaultPetChat?.installDefaultPetChatIpcHandlers();
  tray.createAppTray();
  services.petDisplays?.start();

  // The last wait under the install lock. The recovery and the repair above are finished by now,
  // so the lock can go before the plugins and the network have their turn.
  await services.agents?.startLocalIpcServer();
  if (lifecycle.isQuitting()) {
    // The end may have passed it by while it was still starting.
    services.agents?.stopLocalIpcServer();
    return;
  }
  state.releaseStartupInstallLock();

  const developmentPlugins = {
    roots: parseDevPluginEnv(environment.BURROWLY_DEV_PLUGIN_ROOTS),
    paths: parseDevPluginEnv(environment.BURROWLY_DEV_PLUGIN_PATHS),
  };
  // Only sets the plugin service up. Starting it and loading the development plugins come later,
  // in `startInBackground`.
  initializePlugins(deps, developmentPlugins);
  catchUpAfterSleep(deps);
  links.start(args);

  // Read anew: the tray has been there for a while, and somebody may have hidden the pet.
  const { openDefaultPetOnLaunch } = state.getAppStateSnapshot().preferences;
  if (openDefaultPetOnLaunch) services.defaultPet?.showDefaultPet();
  services.pinnedPets?.syncPinnedPets();
  services.visits?.startVisitController();
  await listenForRemoteAgents(deps);
  if (lifecycle.isQuitting()) return;
  // The menu was made before most services had started, so it is built again now that they have.
  tray.refreshTrayMenu();

  // Not awaited: the shell counts as ready while these steps still run. The capture session gets
  // the same promise and can tell when they are done.
  const pluginStartup = startInBackground(deps, developmentPlugins);
  pluginStartup
    .catch(error => log.error('app', 'plugin service startup failed', error))
    .then(() => showThatItRuns(deps));
  services.capture?.startCaptureSession(pluginStartup);
  // The check runs alongside the rest, and the menu is refreshed once there is an answer, because
  // the tray reads its update status from `releases`.
  if (areReleasesPublished && !deps.throwaway)
    void releases.checkForGitHubReleaseUpdate().then(tray.refreshTrayMenu);

  log.info('app', 'startup complete', { logFile: log.getLogFilePath(), openDefaultPetOnLaunch });
  const { packaged, inheritedWish } = platform.app;
  if (!packaged) services.controlCenter?.openDevControlCenterRoute(environment.BURROWLY_DEV_ROUTE);
  console.log('Burrowly desktop shell ready.');
  // Without a wish handed over, the start ends here. With one, the wait for the pet is another
  // chance to quit, hence the check before the window opens.
  if (!inheritedWish) return;
  // It opens beside the pet, so it has to know where that stands.
  await services.defaultPet?.defaultPetAppears();
  if (!lifecycle.isQuitting()) services.controlCenter?.openControlCenterWindowTarget(inheritedWish);
}

function logBeginning({ platform, log, environment, requestedBackend }: StartUpDeps): void {
  const { version, packaged, displayBackend } = platform.app;
  const isLinux = platform.os === 'linux';
  const allowsWayland = environment.BURROWLY_ALLOW_WAYLAND === '1';
  const usesLayerShell = isLinux && environment.BURROWLY_NATIVE_WAYLAND === '1';
  // `native` is logged as null, and the warning below shows that as `(auto/system)`. Other names,
  // such as `x11`, are logged as they are.
  const effectiveBackend = displayBackend === 'native' ? null : displayBackend;

  // The first match wins. On Linux with both variables set to `1`, the policy is
  // `native-wayland-layer-shell`, and both messages below are logged.
  const backendPolicy = () => {
    if (usesLayerShell) return 'native-wayland-layer-shell';
    if (allowsWayland) return 'wayland-opt-out';
    return isLinux ? 'x11-default' : 'platform-default';
  };
  log.info('app', 'startup begin', {
    version,
    platform: platform.os,
    arch: process.arch,
    packaged,
    pid: process.pid,
    requestedOzonePlatform: requestedBackend,
    effectiveOzonePlatform: effectiveBackend,
    backendPolicy: backendPolicy(),
  });
  if (isLinux && allowsWayland)
    log.warn(
      'app',
      'native Wayland mode active — pet positioning, gravity, driftwing, and drag are unsupported under native Wayland; remove BURROWLY_ALLOW_WAYLAND=1 to restore full functionality',
      { effectiveOzone: effectiveBackend ?? '(auto/system)' },
    );
  if (usesLayerShell)
    log.info(
      'app',
      'experimental native Wayland layer-shell backend requested (BURROWLY_NATIVE_WAYLAND=1); pet windows will be carried by wlr-layer-shell overlay surfaces',
    );
}

/**
 * Failures aren't caught here, unlike in `repairImports`: a recovery that throws ends the start.
 * Lesser trouble arrives through `onWarning` and is only logged.
 */
async function recoverInstalls({ platform, log, services }: StartUpDeps): Promise<void> {
  await services.installs?.recoverPetInstallTransactions({
    petsRoot: createPetFolders(platform.app.paths.userData).getPetsRoot(),
    onWarning: ({ message, petId }) => log.warn('state', message, { petId }),
  });
}

function registerLinks({ platform, log }: StartUpDeps): void {
  try {
    platform.app.registerLinkScheme('burrowly');
  } catch (error) {
    // Something thrown that isn't an `Error` has no dependable message, so a fixed word stands in
    // for it. Either way the start goes on without the links.
    const reason = error instanceof Error ? error.message : 'registration_failed';
    log.warn('app', 'Teams enrollment protocol registration unavailable', { reason });
  }
}

async function repairImports({ log, services }: StartUpDeps): Promise<void> {
  if (!services.installs) return;
  try {
    const { repaired, skipped, entries } = await services.installs.migrateLegacyCodexV2ImportsAtStartup();
    const skipReasons: Record<string, number> = {};
    // Counts the entries for each reason and passes over those without one. Reasons `a`, `a`, `b`
    // and one missing give `{ a: 2, b: 1 }`.
    for (const { reason } of entries) if (reason) skipReasons[reason] = (skipReasons[reason] ?? 0) + 1;
    log.info('state', 'Codex V2 import metadata migration completed', {
      repaired,
      skipped,
      entries,
      skipReasons,
    });
  } catch (error) {
    log.warn('state', 'Codex V2 import metadata migration unavailable; continuing startup', {
      error: messageOf(error),
    });
  }
}

function initializePlugins(
  { platform, services, environment }: StartUpDeps,
  development: DevelopmentPlugins,
): void {
  // One root or one path is enough. It switches the catalog off and keeps the official plugins
  // from being seeded; with neither, only the environment variable can switch the catalog off.
  const develops = development.roots.length > 0 || development.paths.length > 0;
  services.providers?.initialize();
  services.plugins?.initializePluginService({
    catalogOff: develops || environment.BURROWLY_DISABLE_PLUGIN_CATALOG === '1',
    officialPluginRoots: resolveBundledOfficialPluginRoots(platform.app),
    seedsOfficialPlugins: !develops,
  });
}

/** Timers stand still while the machine sleeps. */
function catchUpAfterSleep({ platform, services }: StartUpDeps): void {
  const { teams, managerCheckIns } = services;
  // The two services are picked out before the listener is added, so one that joins `services`
  // later isn't synced on waking. For a missing one the whole chain is skipped, `catch` included.
  platform.session.on('resume', () => {
    // Both keep their failures in their own state.
    teams?.syncNow().catch(() => {});
    managerCheckIns?.syncNow().catch(() => {});
  });
}

/**
 * The program is useful without remote control, so a listener that fails costs a warning and not
 * the start.
 */
async function listenForRemoteAgents({ log, services }: StartUpDeps): Promise<void> {
  try {
    await services.remoteControl?.start();
  } catch {
    log.warn('remote', 'remote control listener unavailable');
  }
}

/** With a hidden pet and no tray, people would take it for a program that doesn't start. By now panels have had their time. */
function showThatItRuns({ platform, services, lifecycle, throwaway }: StartUpDeps): void {
  if (throwaway || lifecycle.isQuitting()) return;
  // Who has asked for a clean screen knows.
  if (services.defaultPet?.mayAnythingAppear() === false) return;
  // A missing pet service counts as a hidden pet. A visible pet or a tray is enough to leave the
  // window closed.
  if (!platform.tray.isShown() && !services.defaultPet?.isDefaultPetVisible())
    services.controlCenter?.openControlCenterWindow();
}

/** What takes long or needs the network. Each step needs the one before it, so a failure ends the row. */
async function startInBackground(
  { platform, services, lifecycle }: StartUpDeps,
  development: DevelopmentPlugins,
): Promise<void> {
  const { plugins, teams, managerCheckIns, assistant, talk } = services;
  const steps = [
    // Whoever looks for the pet waits for nothing else.
    () => services.defaultPet?.defaultPetAppears(),
    // Plugins and teams open their sealed settings at once.
    () => platform.secrets.reach(),
    () => plugins?.startPluginService(),
    () => teams?.start(),
    () => managerCheckIns?.start(),
    () => assistant?.startPetAssistantHost(),
    () => talk?.startTalkHost(),
    () => plugins?.loadLocalPlugins(development),
  ];
  // The steps are functions so that none begins before its turn. A missing service gives undefined
  // and the row moves on; a failing step rejects the promise, which `startServices` logs.
  for (const step of steps) {
    // Asked before every step, so quitting lets the current step finish and starts no other.
    if (lifecycle.isQuitting()) return;
    await step();
  }
}
