/** Puts the program's own parts together, ready to start. */
import { type Logger, messageOf } from '../log';
import type { Platform } from '../platform';
import { createDeepLinks } from './deep-links';
import { createExternalUrlOpener, type OpenExternalUrl } from './external-url';
import { createIcons, type Icons } from './icons';
import { createLifecycle } from './lifecycle';
import { createReleaseCheck, type ReleaseCheck } from './release-check';
import type { Services } from './services';
import { type AppShortcuts, createAppShortcuts } from './shortcuts';
import { startUp } from './start-up';
import type { AppStateStore } from './state/store';
import { createTray } from './tray';

/**
 * `services` is one shared object that gets filled in place. The parts made here keep a reference
 * to it, so putting a new object in its place later would leave them looking at the old one.
 */
export interface ShellDeps {
  platform: Platform;
  log: Logger;
  state: AppStateStore;
  /** May be filled until the start. */
  services: Services;
  environment: NodeJS.ProcessEnv;
  args: readonly string[];
  requestedBackend: string | null;
  /** Leaves the links of the desktop to the person's own instance. */
  throwaway?: boolean;
  /** Something has failed already that no start can do without. */
  failure?: unknown;
}

export interface Shell {
  readonly icons: Icons;
  readonly releases: ReleaseCheck;
  readonly shortcuts: AppShortcuts;
  openExternalUrl: OpenExternalUrl;
  refreshTrayMenu(): void;
  quitBurrowly(exitCode?: number): void;
  /** Answers the desktop from now on. Before `startUp`, so that a link that starts the program isn't lost. */
  installAppLifecycle(): void;
  startUp(): Promise<void>;
}

/**
 * Every part is built from the ones above it, so the order of the constants matters: the lifecycle
 * needs the links, and the tray needs `lifecycle.quitBurrowly`. Where a part needs one that comes
 * later, it gets a closure instead.
 */
export function createShell(deps: ShellDeps): Shell {
  const { platform, log, state, services, environment } = deps;
  const { app } = platform;

  const openExternalUrl = createExternalUrlOpener({
    platform: platform.os,
    environment,
    openWithShell: app.openExternally,
    onXdgFailure: error => log.warn('app', 'xdg-open failed', { reason: messageOf(error) }),
  });
  const icons = createIcons(app.paths.application);
  const releases = createReleaseCheck({ appVersion: app.version, openExternalUrl });
  const links = createDeepLinks({ services, dialogs: platform.dialogs, log });
  const shortcuts = createAppShortcuts({
    registry: platform.shortcuts,
    services,
    log,
    // `tray` is declared further down, so this has to stay a closure. Passing
    // `tray.refreshTrayMenu` itself would read the constant before it has a value and throw.
    refreshTrayMenu: () => tray.refreshTrayMenu(),
  });
  const lifecycle = createLifecycle({
    app,
    tray: platform.tray,
    links,
    services,
    log,
    // An empty accelerator gives the keys back. The call waits behind changes to this shortcut
    // that are still under way, so none of them can take the keys again afterwards.
    releaseTalkShortcut: () => shortcuts.talk.configure(''),
  });
  const tray = createTray({
    tray: platform.tray,
    icons,
    services,
    log,
    openExternalUrl,
    getAppStateSnapshot: state.getAppStateSnapshot,
    getUpdateStatus: releases.getUpdateStatus,
    openUpdateReleasePage: releases.openUpdateReleasePage,
    openLogsFolder: log.openLogsFolder,
    quitBurrowly: lifecycle.quitBurrowly,
  });

  return {
    icons,
    releases,
    shortcuts,
    openExternalUrl,
    refreshTrayMenu: tray.refreshTrayMenu,
    quitBurrowly: lifecycle.quitBurrowly,
    installAppLifecycle: lifecycle.installAppLifecycle,
    // The spread happens when the start is called, so `failure` and the other plain fields of
    // `deps` count as they are then, not as they were when the shell was made.
    startUp: () => startUp({ ...deps, lifecycle, links, shortcuts, tray, releases }),
  };
}
