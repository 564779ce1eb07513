/** The program itself, as the desktop sees it. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { createEmitter, type ReportFailure } from '../emitter';
import type { PlatformOptions } from '../options';
import type { Application, ApplicationPaths } from '../platform';
import { forgetLinksIfGone, getsLaunchedAtLogin, launchAtLogin, openLinksWith } from './desktop-entries';
import { cacheFolderFor } from './folders';
import { gjsScript } from './gjs-script';
import { systemLocale } from './locale';
import { claimInstance } from './single-instance';
import { type NextStart, startCommand, takeInheritedWish } from './start-anew';
import type { WindowProcess } from './window-process';

type Deps = {
  gtk: WindowProcess;
  report: ReportFailure;
  /** Hears how. True: whoever did it wants another version, and that takes over. */
  startedAgain(args: readonly string[]): boolean;
  /** The same for what somebody wants of this one. */
  giveWay(next: NextStart): boolean;
  /** What must be known before the program goes on. */
  ready(): Promise<void>;
  /** The last step before the end. */
  ending(): void;
  exit(code: number): never;
};

export interface ApplicationMirror {
  readonly application: Application;
  allWindowsClosed(): void;
}

type Events = {
  'second-instance': [args: string[]];
  'all-closed': [];
  'before-quit': [quit: { hold(): void }];
};

export function createApplication(options: PlatformOptions, deps: Deps): ApplicationMirror {
  const { name, version, packaged, userData } = options;
  const { gtk, report } = deps;
  const { on, emit } = createEmitter<Events>(report);
  const program = { name, command: startCommand(options), userData };
  // Collected for `exit`, which hands them to `forgetLinksIfGone`. A set, so a scheme registered
  // twice counts once.
  const linkSchemes = new Set<string>();
  // Lets a later `quit` without a code, such as one from a signal, end with the code of an earlier
  // one that was held.
  let wantedExitCode = 0;

  function exit(code: number): never {
    // The order matters: `deps.exit` doesn't return, so the last step and the tidying of links
    // must come before it.
    deps.ending();
    forgetLinksIfGone(program, linkSchemes, report);
    return deps.exit(code);
  }

  function quit(exitCode = wantedExitCode): void {
    wantedExitCode = exitCode;
    let isHeld = false;
    emit('before-quit', { hold: () => (isHeld = true) });
    // Read right after the listeners return, so `hold` works only while a listener runs. Whoever
    // holds must call `quit` or `exit` again later, as nothing here resumes the end.
    if (!isHeld) exit(exitCode);
  }

  const paths: ApplicationPaths = {
    application: options.application,
    resources: options.resources ?? options.application,
    userData,
    cache: cacheFolderFor(userData, name),
    home: homedir(),
    temp: tmpdir(),
  };

  let readiness: Promise<void> | undefined;

  async function getReady(): Promise<void> {
    // The session's end, or Ctrl+C in a terminal: services shall stop in order, also where the signal comes twice.
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
      process.on(signal, () => {
        options.log.info('app', 'asked to end', { signal });
        quit();
      });
    await gtk.start();
    await deps.ready();
  }

  const application: Application = {
    name,
    version,
    packaged,
    paths,
    locale: systemLocale(process.env),
    // Asked at each reading, because this object is built before `getReady` starts the window
    // process.
    get displayBackend() {
      return gtk.backend();
    },
    // All callers share one promise, so the signal listeners are set and the process started only
    // once. A failed start is kept as well and not tried again.
    whenReady: () => (readiness ??= getReady()),
    claimSingleInstance: args =>
      claimInstance(userData, args, {
        heard(later) {
          // The tested order is takeover first: listeners hear of the second start only when
          // `startedAgain` doesn't claim it.
          if (!deps.startedAgain(later)) emit('second-instance', later);
        },
        report,
      }),
    onSecondInstance: listener => on('second-instance', listener),
    // Links and activations reach this program as second instances here.
    onOpenUrl: () => () => {},
    onActivate: () => () => {},
    onAllWindowsClosed: listener => on('all-closed', listener),
    quit,
    onBeforeQuit: listener => on('before-quit', listener),
    exit,
    getLaunchAtLogin: () => getsLaunchedAtLogin(name),
    setLaunchAtLogin: enabled => launchAtLogin(program, enabled),
    registerLinkScheme(scheme) {
      // Noted before the registration is tried, so `exit` knows the scheme even if that fails.
      linkSchemes.add(scheme);
      return openLinksWith(program, scheme, report);
    },
    async openExternally(url) {
      const opener = join(options.application, 'dist', 'windows', 'open.js');
      const opening = spawn('gjs', ['-m', gjsScript(opener), url], { stdio: 'ignore', detached: true });
      // Waits for the helper to end, not just to start. If `gjs` can't be started, `once` rejects
      // with the child's error.
      const [code] = await once(opening, 'exit');
      // A helper ended by a signal has the code null, which counts as a failure too.
      if (code !== 0) throw new Error(`The desktop has no program for ${url}`);
    },
    giveWay: wish => deps.giveWay({ wish }),
    inheritedWish: takeInheritedWish(),
  };
  return { application, allWindowsClosed: () => emit('all-closed') };
}
