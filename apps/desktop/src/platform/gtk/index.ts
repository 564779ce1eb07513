/** The desktop of Linux, through a window process that runs GTK and WebKit. */
import { join } from 'node:path';
import { openMenu } from '../../../protocol/window-process';
import type { ReportFailure } from '../emitter';
import type { PlatformOptions } from '../options';
import { createPageMessages } from '../page-messages';
import type { Platform } from '../platform';
import { createApplication } from './application';
import { createClipboard } from './clipboard';
import { createDialogs } from './dialogs';
import { createDisplays } from './displays';
import { createExchange } from './exchange';
import { createKdeShortcuts } from './kde-shortcuts';
import { createMachine } from './machine';
import { numberedMenu } from './menu-numbers';
import { createNotifications } from './notifications';
import { trySandbox } from './sandbox';
import { createSchemes } from './schemes';
import { createSecrets } from './secrets';
import { createSession } from './session';
import { createShortcuts } from './shortcuts';
import { createSound } from './sound';
import {
  findOtherProgram,
  type NextStart,
  startAnewAfterEnd,
  watchForMount,
  watchForReplacement,
} from './start-anew';
import { createTray } from './tray';
import { createWindowProcess, nobodyChose } from './window-process';
import { createWindows } from './windows';
import { closeXConnection, forbidXConnections } from './x-connection';

/** Some homes are mounted after the desktop has started its programs. */
const lookForMountEveryMs = 2000;

export function createGtkPlatform(
  options: PlatformOptions,
  exit: (code: number) => never = process.exit,
): Platform {
  const { log, language = () => 'en' } = options;
  const report: ReportFailure = (what, error) => log.error('platform', what, error);
  const dist = join(options.application, 'dist');
  const exchange = createExchange();
  const messages = createPageMessages(report);
  const sandbox = trySandbox(log);
  const script = join(dist, 'windows', 'main.js');
  const isReplaced = watchForReplacement(script);
  const hasOtherUserData = watchForMount(options.userData);

  const gtk = createWindowProcess({
    log,
    script,
    options: {
      scripts: join(dist, 'pages'),
      exchange: exchange.folder,
      name: options.name,
      icon: options.icon,
    },
    displayBackend: options.displayBackend,
    started() {
      exchange.clear();
      schemes.rebuild();
      windows.rebuild();
      tray.rebuild();
      machine.rebuild();
    },
    lost(reason) {
      // The next window process would be a newer version's, which this one can't talk to.
      if (!giveWay()) return windows.lost(reason);
      gtk.stop();
    },
    gaveUp(reason) {
      log.error('platform', 'the desktop is gone', { reason });
      application.quit(1);
    },
  });

  let hasGivenWay = false;

  /** False: both the program on the disk and its user data are still those with which this one began. */
  function giveWay(next: NextStart = {}): boolean {
    if (!options.packaged || !(next.folder || isReplaced() || hasOtherUserData())) return false;
    if (hasGivenWay) return true;
    hasGivenWay = true;
    log.info('app', 'another program takes its place: it starts anew');
    startAnewAfterEnd(options, next);
    application.quit();
    return true;
  }

  const { application, allWindowsClosed } = createApplication(options, {
    gtk,
    report,
    startedAgain([executable = '', ...args]) {
      // The desktop may open links with another program than people use.
      if (args.some(arg => !arg.startsWith('--'))) return giveWay({ args });
      // Without a tray, this is how people get to the Control Center.
      const wish = tray.tray.isShown() ? undefined : {};
      return giveWay({ args, folder: findOtherProgram(executable), wish });
    },
    giveWay,
    ready: async () => {
      if (gtk.backend() === 'wayland') forbidXConnections();
      await sandbox.tried;
    },
    exit,
    ending() {
      gtk.stop();
      closeXConnection();
    },
  });
  // What this program has in mind belongs to the folder with which it began, and plugins would put it into the real one.
  setInterval(() => hasOtherUserData() && giveWay(), lookForMountEveryMs).unref();

  const displays = createDisplays(gtk, report);
  const windows = createWindows({
    gtk,
    exchange,
    messages,
    displays,
    sandbox,
    log,
    report,
    allClosed: allWindowsClosed,
  });

  const schemes = createSchemes({ gtk, exchange, log });
  const tray = createTray(gtk, exchange);
  const secrets = createSecrets(gtk);
  const machine = createMachine(gtk, report);

  return {
    os: 'linux',
    app: application,
    windows: windows.windows,
    bridge: messages,
    schemes: schemes.schemes,
    displays: displays.displays,
    tray: tray.tray,
    menus: {
      async popup(window, at, items) {
        const menu = numberedMenu(items);
        const chosen = await gtk.ask(openMenu, window.id, at, menu.items, language()).catch(nobodyChose);
        if (chosen !== null) menu.choose(chosen);
      },
    },
    dialogs: createDialogs(gtk, language),
    shortcuts: createKdeShortcuts({ gtk, application, otherwise: createShortcuts(report), report }),
    notifications: createNotifications(gtk),
    clipboard: createClipboard(gtk, exchange, report),
    session: createSession(gtk, report),
    machine: machine.machine,
    sound: createSound({ dist, exchange, language }),
    secrets,
  };
}
