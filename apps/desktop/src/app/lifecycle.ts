/**
 * The program's answers to what the desktop tells it, and its one orderly end. Closing windows never ends it: it lives
 * in the tray.
 */
import type { Log } from '../log';
import type { Application, Tray } from '../platform';
import type { DeepLinks } from './deep-links';
import { petOwnersInOrder } from './pet-owners';
import type { Services } from './services';

/** However a service hangs, people who quit are rid of the program after this time. */
const hardExitDelayMs = 2000;

export interface Lifecycle {
  installAppLifecycle(): void;
  /** Begins the end. The exit code is 0 unless something failed. */
  quitBurrowly(exitCode?: number): void;
  isQuitting(): boolean;
}

export interface LifecycleDeps {
  app: Application;
  links: DeepLinks;
  services: Services;
  tray: Pick<Tray, 'isShown'>;
  releaseTalkShortcut(): Promise<unknown>;
  log: Log;
}

export function createLifecycle(deps: LifecycleDeps): Lifecycle {
  const { app, links, services, log } = deps;
  let quitting = false;
  let cleanup: 'not started' | 'running' | 'finished' = 'not started';
  let hardExit: NodeJS.Timeout | undefined;
  let exitCode = 0;

  return {
    installAppLifecycle() {
      app.onOpenUrl(links.openUrl);
      app.onSecondInstance(args => {
        log.info('app', 'second instance requested');
        console.log('Second Burrowly launch requested; keeping existing instance.');
        services.controlCenter?.focusOpenTaskWindows();
        if (!links.openArguments(args)) comeBack();
      });
      app.onAllWindowsClosed(() => {
        if (quitting) return;
        log.info('app', 'all task windows closed; tray app kept alive');
        console.log('All Burrowly task windows closed; keeping tray app running.');
      });
      app.onActivate(() => {
        log.info('app', 'activate event');
        console.log('Burrowly activate event received; not opening a dashboard window.');
      });
      app.onBeforeQuit(quit => {
        if (cleanup === 'finished') return;
        quit.hold();
        if (cleanup === 'running') return;
        cleanup = 'running';
        quitting = true;
        log.info('app', 'before quit cleanup begin');
        scheduleHardExitFallback('before-quit');
        void shutDown();
      });
    },
    quitBurrowly(code = 0) {
      quitting = true;
      exitCode = code;
      log.info('app', 'quit requested');
      scheduleHardExitFallback('quit-requested');
      app.quit(code);
    },
    isQuitting: () => quitting,
  };

  /** Whoever starts the program once more misses their pet. Without a tray it is also the only way to the end. */
  function comeBack(): void {
    const { defaultPet, controlCenter } = services;
    if (!defaultPet?.isDefaultPetVisible()) defaultPet?.showDefaultPet();
    if (!deps.tray.isShown()) controlCenter?.openControlCenterWindow();
  }

  /** Nothing here is limited in time by itself, and nothing that fails keeps the rest from stopping. */
  async function shutDown(): Promise<void> {
    for (const [step, stop] of Object.entries(shutdownSteps(deps)))
      try {
        await stop();
      } catch (error) {
        log.warn('app', 'shutdown step failed', { step, error });
      }
    cleanup = 'finished';
    app.quit();
  }

  function scheduleHardExitFallback(reason: string): void {
    if (hardExit) return;
    hardExit = setTimeout(() => {
      log.info('app', 'hard exit fallback', { reason });
      app.exit(exitCode);
    }, hardExitDelayMs).unref();
  }
}

const closingOrder = petOwnersInOrder('plugin', 'visits', 'agent', 'pinned', 'default');

/** Every step accepts a service that never started. */
const shutdownSteps = ({ services, releaseTalkShortcut }: LifecycleDeps): Record<string, () => unknown> => ({
  'pet displays': () => services.petDisplays?.stop(),
  'talk shortcut': releaseTalkShortcut,
  'voice assistant': () => services.talk?.stopTalkHost(),
  'pet assistant': () => services.assistant?.stopPetAssistantHost(),
  'plugin voice': () => services.voice?.shutdownPluginVoice(),
  'manager check-ins': () => services.managerCheckIns?.stop(),
  teams: () => services.teams?.stop(),
  plugins: () => services.plugins?.stopPluginService(),
  'remote control': () => services.remoteControl?.stopRemoteControlService(),
  'agent socket': () => services.agents?.stopLocalIpcServer(),
  ...Object.fromEntries(
    closingOrder.map(name => [`${name} pets`, () => services.petOwners?.[name]?.close()]),
  ),
});
