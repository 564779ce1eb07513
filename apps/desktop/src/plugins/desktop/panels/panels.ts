/**
 * A panel's page is its plugin's. It has a process, a storage and a line to the plugin of its own, and reads nothing but the
 * plugin's files.
 */
import { randomBytes } from 'node:crypto';
import { realpath, stat } from 'node:fs/promises';
import { pathToFileURL } from 'node:url';
import { panelCloses, panelMessage, panelRefused, tellPanel } from '../../../../protocol/panel';
import { paperColorOf } from '../../../app';
import { getActiveLocaleLang, inOneShortLine, t } from '../../../i18n';
import type { Log, LogLevel } from '../../../log';
import { comesBackFromLostDisplays } from '../../../motion';
import type { PetWindows } from '../../../pet-window';
import type { DesktopWindow, Platform } from '../../../platform';
import type { PluginPanelHandle, PluginPanelOptions } from '../../capabilities';
import { isUnderPath } from '../../package';
import { logPluginDiagnostic, type PluginDiagnosticFields } from '../../runtime/diagnostics';
import type { createToasts } from '../toasts';
import { createWaitingRoom, type MayAppear } from '../waiting-room';
import { createDoor } from './door';
import { openLater } from './later';
import { placePanel } from './place';
import { longestName, signTitle } from './title';

interface PanelDeps {
  log: Log;
  platform: Pick<Platform, 'windows' | 'bridge' | 'displays' | 'session'>;
  petWindows: Pick<PetWindows, 'whatPetsNeed'>;
  defaultPet: MayAppear;
  /** As people know the plugin. */
  nameOf(pluginId: string): string;
  /** Of all plugins together. Each takes a process, and room on somebody's screen. */
  mostUninvitedPanels(): number;
  showToast: ReturnType<typeof createToasts>;
}

const megabytes = 400;

/**
 * Answers the one function that opens panels, for all plugins. The set of open windows, the
 * waiting room and the door are therefore shared: panels of different plugins avoid each other on
 * the screen and compete for the same uninvited places.
 */
export function createPanels(deps: PanelDeps) {
  const { log, platform, petWindows, defaultPet, nameOf, showToast } = deps;
  const { bridge, displays, session } = platform;
  const open = new Set<DesktopWindow>();
  const uninvited = createWaitingRoom<DesktopWindow>(defaultPet);
  const door = createDoor(deps.mostUninvitedPanels);

  function createWindow(options: PluginPanelOptions, folder: string, token: string) {
    const { pluginId, title, width, height } = options;
    const { workArea } = displays.nearestTo(displays.pointer());
    // Hidden panels don't hold their place. The new window isn't in `open` yet, so it can't be in
    // its own way.
    const others = [...open].filter(other => other.isVisible()).map(other => other.getBounds());
    const window = platform.windows.create({
      title: signTitle(title, nameOf(pluginId), width),
      kind: 'ordinary',
      bounds: {
        ...placePanel({ width, height }, workArea, others, petWindows.whatPetsNeed()),
        width,
        height,
      },
      // The page hears from the engine whether the desktop is dark, and nothing of the program's own choice.
      backgroundColor: paperColorOf({ appearanceTheme: 'system' }, session),
      page: {
        script: 'panel',
        argument: { token, locale: getActiveLocaleLang() },
        mayLoad: [`${pathToFileURL(folder).href}/`],
        sandbox: { megabytes, folder },
      },
    });
    open.add(window);
    comesBackFromLostDisplays(window, displays);
    return window;
  }

  async function openNow(
    options: PluginPanelOptions,
    { folder, path }: { folder: string; path: string },
    makeRoom: () => void,
  ): Promise<PluginPanelHandle> {
    const { pluginId, signal } = options;
    // Names the panel's own channels on the bridge, reaches its page as an argument, and marks its
    // lines in the log.
    const token = randomBytes(16).toString('hex');
    const tell = (level: LogLevel, message: string, fields?: PluginDiagnosticFields) =>
      logPluginDiagnostic(log, level, message, { pluginId, panelId: token, ...fields });
    const window = createWindow(options, folder, token);
    const { page } = window;

    // Listening starts before the page loads, so nothing that it says while loading is lost. Each
    // entry is a function that ends its listening, called when the window has closed.
    const stops = [
      bridge.on(panelMessage(token), (sender, { json, sizeBytes }) => {
        if (sender !== page) return;
        if (json !== undefined) return options.onMessage(JSON.parse(json));
        const reason = sizeBytes === undefined ? 'not-clone-safe' : 'too-large';
        tell('warn', 'plugin panel message dropped', { reason, sizeBytes });
      }),
      bridge.on(panelRefused(token), (sender, what, address) => {
        if (sender !== page) return;
        // An address that can't be parsed leaves both undefined. A `file:` address usually has an
        // empty host, which is logged as undefined too.
        const { host, pathname } = URL.canParse(address) ? new URL(address) : {};
        const reason = what === 'request' ? 'outside-install' : undefined;
        tell('warn', `plugin panel ${what} blocked`, { reason, host: host || undefined, source: pathname });
      }),
      bridge.on(panelCloses(token), sender => sender === page && window.destroy()),
    ];
    page.on('console', ({ level, message, line, source }) =>
      tell(level < 2 ? 'debug' : 'warn', 'plugin panel console', { level, reason: message, line, source }),
    );
    page.on('process-gone', ({ reason }) => giveUp('plugin panel renderer gone', { reason }));
    page.on('unresponsive', () => giveUp('plugin panel renderer unresponsive'));
    /** Only a dead picture would be left. Whoever looks at it, or waits for it, hears why it goes. */
    function giveUp(message: string, fields?: PluginDiagnosticFields): void {
      tell('warn', message, fields);
      // Has to be asked before the window is destroyed, when it still knows whether it is visible.
      // `isWanted` covers a panel that is still loading: it isn't visible yet, but somebody waits
      // for it.
      const isMissed = options.isWanted || window.isVisible();
      window.destroy();
      if (isMissed)
        void showToast({
          text: t('plugins.panelClosed', { name: inOneShortLine(nameOf(pluginId), longestName) }),
          tone: 'error',
        });
    }
    const end = () => window.destroy();
    signal.addEventListener('abort', end);
    // Every end comes through here, be it the plugin's, the page's, the user's or a failed load,
    // so the clean-up stands here alone. The window must leave `open` before `makeRoom`, which may
    // let in the next panel at once: that one looks for its place among the windows in `open`
    // before this handler goes on.
    window.on('closed', () => {
      signal.removeEventListener('abort', end);
      open.delete(window);
      uninvited.leave(window);
      makeRoom();
      for (const stop of stops) stop();
      options.onClosed();
    });

    /** Nobody loses the keyboard to a panel that they haven't asked for. */
    function show(isWanted: boolean): void {
      // Restores a minimized window first, then shows it without the focus. Both kinds of panel
      // use this; a wanted one takes the focus afterwards, while the other may have to wait for
      // its turn.
      const showInactive = () => {
        window.restore();
        window.showInactive();
      };
      if (isWanted) {
        showInactive();
        window.focus();
      } else void uninvited.show(window, showInactive);
    }

    tell('debug', 'panel loading', { source: path });
    try {
      await page.loadFile(path);
    } catch (error) {
      tell('warn', 'plugin panel load failed', { source: path, reason: error });
      // Runs the `closed` handler, which gives back the place at the door. The error goes on to
      // the caller, who gets no handle.
      window.destroy();
      throw error;
    }
    show(options.isWanted);
    tell('info', 'panel opened');
    return {
      show,
      hide() {
        // Without this, a panel hidden while it still waits to appear would come up later.
        uninvited.leave(window);
        window.hide();
      },
      postMessage: message => page.send(tellPanel(token), message),
      close: window.destroy,
    };
  }

  return async (options: PluginPanelOptions): Promise<PluginPanelHandle> => {
    const { signal, isWanted } = options;
    // Symlinks are resolved on both sides before the paths are compared, so a link inside the
    // folder can't lead out of it. A file that doesn't exist fails right here.
    const [folder, path] = await Promise.all([realpath(options.installPath), realpath(options.panelPath)]);
    if (!isUnderPath(path, folder))
      throw new Error('Plugin panel page is outside the plugin install directory.');
    if (!(await stat(path)).isFile()) throw new Error('Plugin panel page is not a file.');
    // The plugin may have ended during the awaits above. An `abort` listener added after that
    // would never be called, and the window would outlive its plugin.
    signal.throwIfAborted();
    // `isWanted` is a parameter because it can change: a panel that nobody asked for becomes
    // wanted when a user has it shown while it waits.
    const open = (isWanted: boolean, makeRoom: () => void) =>
      openNow({ ...options, isWanted }, { folder, path }, makeRoom);
    // A wanted panel neither needs nor takes a place at the door, so it has none to give back. Any
    // other one enters if there is room; if not, the caller gets a handle at once that keeps what
    // it is told until the panel opens.
    const makeRoom = isWanted ? () => {} : door.enterNow();
    return makeRoom ? open(isWanted, makeRoom) : openLater(door, options, open);
  };
}
