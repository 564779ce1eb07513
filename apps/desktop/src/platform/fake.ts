/**
 * A desktop in memory for tests. `platform` is what the tested code gets; `desktop` is the test's hand on it: it plays
 * the people, the pages and the other programs, and reads what the tested code did.
 */
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Notice, Push, Request } from '../../protocol/bridge';
import { frameAt } from '../../protocol/moving-picture';
import { pack, unpack } from '../../protocol/parcel';
import { createEmitter } from './emitter';
import { createFakeSound, type FakeSound } from './fake-sound';
import { createMachineWatch } from './machine-watch';
import { nearestDisplay } from './nearest-display';
import { createPageMessages } from './page-messages';
import { noUse } from './page-model';
import type {
  Application,
  Bitmap,
  DesktopWindow,
  Display,
  ForeignWindow,
  LoadFailure,
  MachineState,
  MenuItem,
  MessageBox,
  OpenDialog,
  Page,
  PageEvents,
  Picture,
  PictureListener,
  Platform,
  Point,
  PointerStep,
  PointerTouch,
  ProcessUse,
  Rect,
  SaveDialog,
  SchemeRequest,
  SchemeResponse,
  SessionEvent,
  WindowOptions,
} from './platform';
import { createWindowModels, type WindowModel } from './window-model';

/**
 * Everything may be left out. A given `displays` list needs at least one entry, because the first
 * counts as the primary one and an empty list isn't replaced by the default.
 */
export type FakeOptions = {
  packaged?: boolean;
  userData?: string;
  application?: string;
  locale?: string;
  displays?: Display[];
  displayBackend?: 'x11' | 'wayland';
  inheritedWish?: unknown;
};

export type Call = { name: string; args: unknown[] };
/**
 * The params have been packed and unpacked, so they are never the objects that the tested code
 * passed in.
 */
export type SentPush = { channel: string; params: unknown[] };
export type ShownNotice = { title: string; body: string; audible: boolean; click(): void };
export type ShownMenu = { window: DesktopWindow; at: Point; items: readonly MenuItem[]; close(): void };

export interface FakeDesktop {
  /** What a window was made with. */
  optionsOf(window: DesktopWindow): WindowOptions;
  /** What a window or its page was asked to do, in order; reading and subscribing aside. */
  callsOf(target: DesktopWindow | Page): Call[];

  /** A person or the window manager moves a window. */
  moveWindow(window: DesktopWindow, bounds: Partial<Rect>): void;
  /** A person asks a window to close. */
  closeWindow(window: DesktopWindow): void;
  /** The focus goes to a window, or to another program. */
  focusWindow(window: DesktopWindow | undefined): void;

  /** Loads finish by themselves after the current task, unless they are held. */
  holdLoads(held: boolean): void;
  finishLoad(page: Page): void;
  failLoad(page: Page, failure?: Omit<LoadFailure, 'url'>): void;
  emitPage<E extends keyof PageEvents>(page: Page, event: E, ...args: PageEvents[E]): void;
  /** All pages go, and come back by themselves. */
  replaceWindowProcess(): void;
  /** What a page answers to `runScript`; throwing makes the script fail. */
  answerScripts(answer: (page: Page, code: string) => unknown): void;
  /** The frame of a moving picture that is seen at a point of the screen. */
  seenFrame(at: Point): string | undefined;
  /** What `capture` sees of a page, and who watches its pictures. */
  paint(page: Page, bitmap: Bitmap): void;
  /** What the page of an off-screen window has felt of the pointer. */
  touchesOf(window: DesktopWindow): PointerTouch[];

  /** What the page's process has used by now. */
  setProcessUse(page: Page, use: Partial<ProcessUse>): void;
  /** What the page keeps, alone or with others. */
  storageOf(page: Page): Map<string, string>;
  /** Whether the page could get anything from an address. */
  mayLoad(page: Page, url: string): boolean;
  /** Whether the page's timers run at full speed now. */
  keepsPace(page: Page): boolean;

  request<P extends readonly unknown[], R>(page: Page, message: Request<P, R>, ...params: P): Promise<R>;
  notify<P extends readonly unknown[]>(page: Page, message: Notice<P>, ...params: P): void;
  /** A message as a damaged page would send it; a request's answer or failure. */
  requestRaw(page: Page, channel: string, ...params: unknown[]): Promise<unknown>;
  notifyRaw(page: Page, channel: string, ...params: unknown[]): void;
  /** Everything pushed to a page, or what went out on one channel. */
  sentTo(page: Page): SentPush[];
  sentTo<P extends readonly unknown[]>(page: Page, message: Push<P>): P[];
  /** Called after each push, for a page that answers. */
  hearPushes(listener: (page: Page, push: SentPush) => void): void;

  /** What a page gets for an address of an own scheme; 404 where nobody serves it. */
  fetch(url: string, request?: Partial<SchemeRequest>): Promise<SchemeResponse>;

  movePointer(to: Point): void;
  /** Presses the left button over a companion, and lets it go. */
  stroke(steps: readonly PointerStep[]): void;
  /** Another program's window comes to the front. */
  restackWindows(): void;
  addDisplay(display: Display): void;
  removeDisplay(id: string): void;
  changeDisplay(id: string, change: Partial<Display>): void;
  enlargeTexts(size: number): void;
  setForeignWindows(windows: ForeignWindow[]): void;

  tray(): { icon: Picture | undefined; tooltip: string; menu: readonly MenuItem[] };
  setTrayShown(shown: boolean): void;
  /** Context menus that are open. */
  openMenus(): ShownMenu[];
  /** Chooses an item of the tray menu, or of the newest open context menu, by its labels from the top. */
  chooseTray(...labels: string[]): void;
  chooseMenu(...labels: string[]): void;

  messageBoxes(): MessageBox[];
  fileDialogs(): (OpenDialog | SaveDialog)[];
  /** How the next box or dialog is answered: a button's label, chosen paths, or undefined to cancel. */
  answerNext(answer: string | string[] | undefined): void;

  pressShortcut(accelerator: string): void;
  /** Another program holds the keys. */
  takeShortcut(accelerator: string): void;
  /** To those who can't see it. */
  readOut(): readonly string[];
  shortcuts(): string[];
  notices(): ShownNotice[];
  clipboard(): string;

  setDark(dark: boolean): void;
  setIdleSeconds(seconds: number): void;
  emitSession(event: Exclude<SessionEvent, 'theme-changed'>): void;
  setMachine(change: Partial<MachineState>): void;
  isMachineWatched(): boolean;
  sound: FakeSound;
  setSecretsAvailable(available: boolean): void;
  setNotificationsAvailable(available: boolean): void;

  secondInstance(args: string[]): void;
  openUrl(url: string): void;
  activate(): void;
  /** Another version takes this one's place on the disk. */
  upgrade(): void;
  /** For what this version has given way. */
  leftWishes(): object[];
  /** The exit code once the program has ended. */
  ended(): number | undefined;
  launchesAtLogin(): boolean;
  linkSchemes(): string[];
  openedExternally(): string[];
}

export function createFakePlatform(options: FakeOptions = {}): { platform: Platform; desktop: FakeDesktop } {
  // A listener that throws is a fault of the tested code, so the test run shall see it.
  const report = (_what: string, error: unknown) => queueMicrotask(() => Promise.reject(error));

  // Only a path is put together here; nothing is created on the disk. Without `userData`, the
  // cache folder lies beside `user-data`; with it, inside the given folder.
  const application = options.application ?? join(tmpdir(), 'burrowly-fake');
  const appEvents = createEmitter<AppEvents>(report);
  const displayEvents = createEmitter<{ [E in 'added' | 'removed' | 'changed']: [Display] }>(report);
  const desktopEvents = createEmitter<{ 'pointer-moved': []; restacked: [] }>(report);
  const sessionEvents = createEmitter<{ [E in SessionEvent]: [] }>(report);
  const messages = createPageMessages(report);

  // Holds windows and pages alike as keys, each with its own list. Entries outlive the window, so
  // a test can still read the calls after closing it.
  const recorded = new Map<object, Call[]>();
  const made = new Map<number, WindowOptions>();
  const pushes = new Map<Page, SentPush[]>();
  let hearPush: (page: Page, push: SentPush) => void = () => {};
  const painted = new Map<Page, Bitmap>();
  const uses = new WeakMap<Page, ProcessUse>();
  // One listener for each window id; watching again replaces the one before.
  const watchers = new Map<number, PictureListener>();
  const touches = new Map<number, PointerTouch[]>();
  // Keyed by the storage's name, so pages that name the same storage share one map.
  const storages = new Map<string, Map<string, string>>();
  const schemes = new Map<string, (request: SchemeRequest) => SchemeResponse | Promise<SchemeResponse>>();
  const shortcuts = new Map<string, () => void>();
  const takenShortcuts = new Set<string>();
  const readOut: string[] = [];
  const notices: ShownNotice[] = [];
  const boxes: MessageBox[] = [];
  const fileDialogs: (OpenDialog | SaveDialog)[] = [];
  // Answers given ahead of their question. Of this queue and `waitingForAnswer`, at least one is
  // empty at any time: an answer is queued only when nobody waits, and a question waits only when
  // no answer is queued.
  const answers: (string | string[] | undefined)[] = [];
  const waitingForAnswer: ((answer: string | string[] | undefined) => void)[] = [];
  const linkSchemes: string[] = [];
  const opened: string[] = [];
  const leftWishes: object[] = [];
  let isUpgraded = false;
  // Changed in place and handed out as it is, so a tray that a test got earlier shows later
  // changes too.
  const tray = { icon: undefined as Picture | undefined, tooltip: '', menu: [] as readonly MenuItem[] };
  let hasTray = true;

  let openMenus: ShownMenu[] = [];
  let displays = options.displays ?? [
    { id: '1', bounds: rect(0, 0, 1920, 1080), workArea: rect(0, 0, 1920, 1080), scale: 1 },
  ];
  let textSize = 1;
  let pointer: Point = { x: 0, y: 0 };
  let stroke: readonly PointerStep[] = [];
  let foreign: ForeignWindow[] = [];
  let clipboard = '';
  let dark = false;
  let idleSeconds = 0;
  let machineState: MachineState = { isOnline: true };
  // The state is read when the microtask runs, not when `look` is called, so a `setMachine` in the
  // same task still counts.
  const machine = createMachineWatch(report, {
    look: () => queueMicrotask(() => machine.told(machineState)),
    lookAway() {},
  });
  const { sound, hand: soundHand } = createFakeSound();
  let secretsAvailable = true;
  let notificationsAvailable = true;
  let launchAtLogin = false;
  let loadsHeld = false;
  // Undefined as long as the program runs. The first code that gets here stays.
  let exitCode: number | undefined;
  // The code of the latest `quit`, for a later one that names none: after a held `quit(3)`, a
  // plain `quit()` ends with 3.
  let heldExitCode = 0;
  let answerScript: (page: Page, code: string) => unknown = () => undefined;

  const models = createWindowModels({
    report,
    allClosed: () => appEvents.emit('all-closed'),
    dress({ window, page }) {
      // Window and page get separate lists, so a call on the page doesn't show up among those of
      // its window.
      recorded.set(window, recordCalls(window));
      recorded.set(page.page, recordCalls(page.page));
    },
    driver: {
      create({ id, page }) {
        // The microtask lets the code that made the window subscribe to the page's events first.
        // `loadsHeld` is looked at now, so holding loads later doesn't stop one that is already
        // queued.
        if (page.url && !loadsHeld) queueMicrotask(() => finishLoad(id, page.load));
      },
      place() {},
      change(id, { focusable, visible }) {
        // Only an explicit `false` takes the focus away; a change that doesn't mention `focusable`
        // leaves it alone.
        if (focusable === false) models.get(id)?.focusChanged(false);
        if (visible) showPicture(id);
      },
      drag() {},
      // Under Wayland a program can't choose where its windows go, so `displayBackend: 'wayland'`
      // lets a test see how the code copes with that.
      canPlace: () => options.displayBackend !== 'wayland',
      letsClicksThrough: () => true,
      watchPictures(id, listener) {
        if (listener) watchers.set(id, listener);
        else watchers.delete(id);
        // A new watcher gets the present picture without waiting for the next `paint`, but only
        // after the current task. If it has stopped watching by then, or the window is hidden,
        // nothing comes.
        queueMicrotask(() => showPicture(id));
      },
      touch(id, touch) {
        // A new array each time, so what `touchesOf` returned earlier doesn't grow. The touches
        // stay readable after the window has closed.
        touches.set(id, [...(touches.get(id) ?? []), touch]);
      },
      focus: id => focusWindow(models.get(id)),
      destroy(id) {
        watchers.delete(id);
        // A storage lives as long as one of the models still names it. With the last one gone its
        // contents go too, and a later page with the same name starts empty.
        const used = models.all().map(({ state }) => state.page.storage);
        for (const storage of storages.keys()) if (!used.includes(storage)) storages.delete(storage);
      },
      nativeId: async id => 0x400000 + id,
      middleFor: ({ width, height }) => {
        // Measured on the first display, wherever the pointer is. A window of 400 by 300 on the
        // default work area of 1920 by 1080 lands at x = (1920 - 400) / 2 = 760 and y = (1080 -
        // 300) / 2 = 390.
        const { workArea } = displays[0] as Display;
        return {
          x: Math.round(workArea.x + (workArea.width - width) / 2),
          y: Math.round(workArea.y + (workArea.height - height) / 2),
        };
      },
      load(id, _url, load) {
        if (!loadsHeld) queueMicrotask(() => finishLoad(id, load));
      },
      zoom() {},
      push(id, channel, params) {
        const page = modelOf(id).page.page;
        const sent = pushes.get(page) ?? [];
        // Puts the list in the map on the first push; on later ones it sets the same list again.
        pushes.set(page, sent);
        // Copied at the moment of sending, so objects that the tested code changes afterwards
        // don't alter the record.
        const push = { channel, params: crossed(params) as unknown[] };
        sent.push(push);
        // Comes after the recording, so a listener that looks at `sentTo` already finds this push
        // there.
        hearPush(page, push);
      },
      // The answer may be a promise. As the function is async, an `answer` that throws and a
      // window that has closed both become a rejection, not an error at the call.
      runScript: async (id, code) => crossed(await answerScript(modelOf(id).page.page, code)),
      capture: async id => pictureOf(modelOf(id)),
      processUse: id => uses.get(modelOf(id).page.page) ?? noUse,
    },
  });

  function pictureOf({ page, state }: WindowModel): Bitmap {
    const { width, height } = state.bounds;
    // A painted bitmap wins, whatever the window's size. Otherwise the picture is all zero bytes,
    // four for each pixel: 400 bytes for a window of 10 by 10.
    return painted.get(page.page) ?? { width, height, scale: 1, data: new Uint8Array(width * height * 4) };
  }

  function showPicture(id: number): void {
    const model = models.get(id);
    // A hidden window shows its watcher nothing; becoming visible brings the picture through the
    // driver's `change`.
    if (model?.state.visible) watchers.get(id)?.(0, pictureOf(model));
  }

  // For calls that make no sense without a window. Queued steps such as `finishLoad` use
  // `models.get` instead, because the window may close before they run and that is no error.
  function modelOf(id: number): WindowModel {
    const model = models.get(id);
    if (!model) throw new Error('The window is closed');
    return model;
  }

  function pageModel(page: Page) {
    const model = models.all().find(candidate => candidate.page.page === page);
    if (!model) throw new Error("The page's window is closed");
    return model;
  }

  // Tells the steps in a browser's order: the document is ready, then loaded, then the window has
  // painted. A window that closed in the meantime is passed over.
  function finishLoad(id: number, load: number): void {
    const model = models.get(id);
    model?.page.domReady(load);
    model?.page.loaded(load);
    model?.painted();
  }

  function focusWindow(model: WindowModel | undefined): void {
    // The others lose the focus before the new one gets it, so listeners never hear of two focused
    // windows at once.
    for (const other of models.all()) if (other !== model) other.focusChanged(false);
    // A hidden or unfocusable window still takes the focus from the others but gets none itself.
    // With undefined, all lose it, as when another program comes to the front.
    if (model?.state.visible && model.state.focusable) model.focusChanged(true);
  }

  // Serves questions and answers in order of arrival, whichever comes first. With no answer
  // queued, the promise stays open until `answerNext` is called.
  const nextAnswer = () =>
    new Promise<string | string[] | undefined>(resolve => {
      if (answers.length > 0) resolve(answers.shift());
      else waitingForAnswer.push(resolve);
    });

  async function chosenFiles(dialog: OpenDialog | SaveDialog): Promise<string[] | undefined> {
    // Noted before the wait, so a test can look at the open dialog and then decide on its answer.
    fileDialogs.push(dialog);
    const answer = await nextAnswer();
    // A single path becomes a list of one: 'a.txt' gives ['a.txt']. Undefined passes through and
    // means cancelled.
    return typeof answer === 'string' ? [answer] : answer;
  }

  const platform: Platform = {
    os: 'linux',
    app: {
      name: 'Burrowly',
      version: '4.1.0',
      packaged: options.packaged ?? false,
      paths: {
        application,
        resources: application,
        userData: options.userData ?? join(application, 'user-data'),
        cache: join(options.userData ?? application, 'cache'),
        home: join(application, 'home'),
        temp: tmpdir(),
      },
      locale: options.locale ?? 'en-US',
      whenReady: async () => {},
      displayBackend: options.displayBackend ?? 'x11',
      inheritedWish: options.inheritedWish,
      claimSingleInstance: async () => undefined,
      onSecondInstance: listener => appEvents.on('second-instance', listener),
      onOpenUrl: listener => appEvents.on('open-url', listener),
      onActivate: listener => appEvents.on('activate', listener),
      onAllWindowsClosed: listener => appEvents.on('all-closed', listener),
      quit(code = heldExitCode) {
        heldExitCode = code;
        let held = false;
        // `held` is read as soon as the listeners have returned, so `hold` must be called while a
        // listener runs. A call after an `await` comes too late to keep the program from ending.
        appEvents.emit('before-quit', { hold: () => (held = true) });
        // Unlike `exit`, this returns to the caller. A code that is already set stays.
        if (!held) exitCode ??= code;
      },
      onBeforeQuit: listener => appEvents.on('before-quit', listener),
      exit(code) {
        // A program that has ended does nothing more, whatever its timers ring for.
        if (exitCode !== undefined) return undefined as never;
        // Set before the throw, so `ended()` gives the code even where the tested code catches the
        // error. The throw stands in for the real end: nothing after the call may run.
        exitCode = code;
        throw new Error(`The program ended with exit code ${code}`);
      },
      getLaunchAtLogin: () => launchAtLogin,
      setLaunchAtLogin: enabled => {
        launchAtLogin = enabled;
      },
      // `push` returns the new length, so the comparison is always true and registering always
      // succeeds.
      registerLinkScheme: scheme => linkSchemes.push(scheme) > 0,
      openExternally: async url => {
        opened.push(url);
      },
      // Before `upgrade()` this is false and the wish isn't noted. After it, the wish is kept for
      // `leftWishes` and the result is true.
      giveWay: wish => isUpgraded && leftWishes.push(wish) > 0,
    } satisfies Application,
    windows: {
      create(windowOptions) {
        const { window } = models.create(windowOptions);
        // The id is known only once the window exists, so the options are noted after it is made.
        // They are kept when it closes.
        made.set(window.id, windowOptions);
        return window;
      },
      createOffscreen(windowOptions) {
        const offscreen = models.createOffscreen(windowOptions);
        made.set(offscreen.window.id, windowOptions);
        return offscreen;
      },
      letsClicksThrough: true,
      all: () => models.all().map(({ window }) => window),
      foreign: async () => foreign,
      onRestacked: listener => desktopEvents.on('restacked', listener),
      readOut: text => void readOut.push(text),
    },
    bridge: messages,
    schemes: {
      serve(scheme, handler) {
        schemes.set(scheme, handler);
        // Stops only its own handler. If the scheme has since been served by another one, calling
        // this leaves that one in place.
        return () => schemes.get(scheme) === handler && schemes.delete(scheme);
      },
    },
    displays: {
      all: () => displays,
      primary: () => displays[0] as Display,
      nearestTo: place => nearestDisplay(displays, place),
      textSize: () => textSize,
      // A copy, so the caller can't move the pointer by changing the result.
      pointer: () => ({ ...pointer }),
      seesPointer: true,
      lastStroke: () => stroke,
      whenPointerMoves(listener) {
        const stop = desktopEvents.on('pointer-moved', () => {
          // Unsubscribes before calling, so the listener hears one move only and can ask for the
          // next one from within the call.
          stop();
          listener();
        });
        return stop;
      },
      on: displayEvents.on,
    },
    tray: {
      setIcon: (icon, tooltip) => Object.assign(tray, { icon, tooltip }),
      setMenu: menu => {
        tray.menu = menu;
      },
      isShown: () => hasTray,
    },
    menus: {
      // The promise settles when the menu closes, not when it opens. It stays open until the test
      // calls `chooseMenu` or the menu's own `close`.
      popup: (window, at, items) =>
        new Promise(resolve => {
          const menu: ShownMenu = {
            window,
            at,
            items,
            close() {
              openMenus = openMenus.filter(other => other !== menu);
              resolve();
            },
          };
          openMenus.push(menu);
        }),
    },
    dialogs: {
      async showMessage(box) {
        boxes.push(box);
        const answer = await nextAnswer();
        // Without a `cancelId` the last button counts as cancel. With Save, Discard and Cancel, an
        // undefined answer gives 2 and 'Discard' gives 1. A `cancelId` of 0 is kept, as `??`
        // passes over only null and undefined.
        const cancelled = box.cancelId ?? box.buttons.length - 1;
        if (answer === undefined) return cancelled;
        const chosen = box.buttons.indexOf(String(answer));
        // A label that the box lacks fails the call, so a misspelt answer in a test isn't taken
        // for a cancel.
        if (chosen < 0) throw new Error(`The box has no button ${answer}: ${box.buttons.join(', ')}`);
        return chosen;
      },
      openFiles: chosenFiles,
      saveFile: async dialog => (await chosenFiles(dialog))?.[0],
    },
    shortcuts: {
      reachEverywhere: true,
      getKeySigns: async () => ({ W: 'Z' }),
      async register(accelerator, pressed) {
        // Also refuses a second registration by the tested code itself; the first handler stays.
        if (takenShortcuts.has(accelerator) || shortcuts.has(accelerator)) return 'taken';
        // Words of letters joined by plus signs, then a last key of letters or digits.
        // 'Ctrl+Shift+F5' and a bare 'K' pass; 'Ctrl+' and 'Ctrl++' don't.
        if (!/^([A-Za-z]+\+)*[A-Za-z0-9]+$/.test(accelerator)) return 'invalid';
        shortcuts.set(accelerator, pressed);
        return 'registered';
      },
      unregister: accelerator => {
        shortcuts.delete(accelerator);
      },
    },
    notifications: {
      async show({ title, body, audible = false, clicked }) {
        // With notifications unavailable nothing is noted and the caller gets false. Clicking a
        // notice that has no `clicked` does nothing.
        if (notificationsAvailable) notices.push({ title, body, audible, click: () => clicked?.() });
        return notificationsAvailable;
      },
    },
    clipboard: {
      readText: async () => clipboard,
      writeText: text => {
        clipboard = text;
      },
    },
    session: {
      isDark: () => dark,
      idleSeconds: async () => idleSeconds,
      on: sessionEvents.on,
    },
    machine,
    sound,
    secrets: {
      isAvailable: () => secretsAvailable,
      reach: async () => secretsAvailable,
      unlock: async () => secretsAvailable,
      encrypt(text) {
        if (!secretsAvailable) throw new Error('No secret service is available');
        // Flips the same bits in each byte, so doing it twice gives the text back: 'A' is 0x41,
        // becomes 0x1b, and `decrypt` turns that into 0x41 again. It makes the stored bytes differ
        // from the text, no more.
        return Buffer.from(text).map(byte => byte ^ 0x5a);
      },
      decrypt(secret) {
        if (!secretsAvailable) throw new Error('No secret service is available');
        return Buffer.from(secret.map(byte => byte ^ 0x5a)).toString();
      },
    },
  };

  const desktop: FakeDesktop = {
    optionsOf: window => made.get(window.id) as WindowOptions,
    callsOf: target => recorded.get(target) ?? [],

    // Sides that aren't given keep their present value, so `{ x: 50 }` only shifts the window
    // sideways. `getBounds` counts as reading and leaves no trace in `callsOf`.
    moveWindow: (window, bounds) => modelOf(window.id).moved({ ...window.getBounds(), ...bounds }),
    closeWindow: window => modelOf(window.id).closeRequested(),
    focusWindow: window => focusWindow(window && modelOf(window.id)),

    holdLoads: held => {
      loadsHeld = held;
    },
    finishLoad(page) {
      // Finishes the load that the page is at now, so a load that was replaced while held isn't
      // finished by this.
      const { state } = pageModel(page);
      finishLoad(state.id, state.page.load);
    },
    failLoad(page, failure = { code: -1, description: 'refused by the test' }) {
      const model = pageModel(page);
      model.page.loadFailed(model.state.page.load, failure);
    },
    emitPage(page, event, ...args) {
      const model = pageModel(page).page;
      // A lost process goes through the model's own `processGone`; the other events are just
      // reported to the listeners, with the arguments as given.
      if (event === 'process-gone') model.processGone((args[0] as { reason: string }).reason);
      else model.report(event, ...args);
    },
    replaceWindowProcess() {
      for (const { page, state } of models.all()) {
        page.restart('ended');
        // The load is looked up when the microtask runs, after the restart. While loads are held,
        // the pages stay unfinished until the test calls `finishLoad`.
        if (!loadsHeld) queueMicrotask(() => finishLoad(state.id, state.page.load));
      }
    },
    hearPushes: listener => {
      hearPush = listener;
    },
    answerScripts: answer => {
      answerScript = answer;
    },
    paint(page, bitmap) {
      painted.set(page, bitmap);
      // Watchers hear of it only while the window is visible; the bitmap is kept for `capture`
      // either way.
      showPicture(pageModel(page).state.id);
    },
    // Fields that aren't given fall back to `noUse`, not to what an earlier call set.
    setProcessUse: (page, use) => void uses.set(page, { ...noUse, ...use }),
    touchesOf: window => touches.get(window.id) ?? [],
    seenFrame({ x, y }) {
      // Goes from the last window to the first, and likewise through its pictures, so the later
      // one wins where two overlap. `reverse` works in place, hence the copy of `movingPictures`.
      for (const { state } of models.all().reverse())
        for (const picture of [...state.movingPictures].reverse()) {
          const { bounds } = state;
          // Pictures are placed from the middle of the window's lower edge. In a window at (100,
          // 100) of 400 by 300, a picture of 100 by 50 with `middle` 0 and `bottom` 10 starts at x
          // = 100 + 150 = 250 and y = 400 - 10 - 50 = 340.
          const left = bounds.x + (bounds.width - picture.width) / 2 + picture.middle;
          const top = bounds.y + bounds.height - picture.bottom - picture.height;
          const isInside = x >= left && x < left + picture.width && y >= top && y < top + picture.height;
          const pace = { ...picture, count: picture.frames.length };
          // The frame depends on `Date.now()`, so a test that sets the clock decides which one is
          // seen.
          if (state.visible && isInside) return picture.frames[frameAt(pace, Date.now())];
        }
      return undefined;
    },

    storageOf(page) {
      const { storage } = pageModel(page).state.page;
      // Made on first use and then kept, so what a test writes is there for the next call and for
      // other pages of the same storage.
      const kept = storages.get(storage) ?? new Map<string, string>();
      storages.set(storage, kept);
      return kept;
    },
    mayLoad(page, url) {
      const { mayLoad } = pageModel(page).state.page;
      // An entry that ends in a slash opens everything below it, others only the exact address:
      // 'a/' lets 'a/b' through, 'a' only 'a'. No list allows everything, an empty list nothing.
      return mayLoad?.some(open => (open.endsWith('/') ? url.startsWith(open) : url === open)) ?? true;
    },
    keepsPace(page) {
      const { state } = pageModel(page);
      return state.visible || state.page.worksHidden === true;
    },

    request: async (page, message, ...params) =>
      crossed(await messages.answer(page, message.channel, crossed(params))) as never,
    notify: (page, message, ...params) => messages.hear(page, message.channel, crossed(params)),
    requestRaw: async (page, channel, ...params) =>
      crossed(await messages.answer(page, channel, crossed(params))),
    notifyRaw: (page, channel, ...params) => messages.hear(page, channel, crossed(params)),
    sentTo: ((page: Page, message?: Push<readonly unknown[]>) => {
      // Without a message this is the live list, which grows with later pushes; with one it is a
      // new array. Before the first push both are empty and stay so.
      const sent = pushes.get(page) ?? [];
      return message
        ? sent.filter(({ channel }) => channel === message.channel).map(({ params }) => params)
        : sent;
    }) as FakeDesktop['sentTo'],

    async fetch(url, request) {
      // A URL's protocol ends in a colon, which the schemes' names lack, so the last character is
      // cut off.
      const handler = schemes.get(new URL(url).protocol.slice(0, -1));
      // `url` comes last, so the first argument wins over one in `request`. Method and headers can
      // be overridden.
      return (await handler?.({ method: 'GET', headers: {}, ...request, url })) ?? { status: 404 };
    },

    movePointer: to => {
      // Stored before the event, so a listener that asks for `pointer()` gets the new place.
      pointer = to;
      desktopEvents.emit('pointer-moved');
    },
    stroke(steps) {
      // Only sets what `lastStroke` returns; no event is sent.
      stroke = steps;
    },
    restackWindows: () => desktopEvents.emit('restacked'),
    addDisplay(display) {
      displays = [...displays, display];
      displayEvents.emit('added', display);
    },
    removeDisplay(id) {
      // The id must belong to a present display, because the event hands that display to the
      // listeners. It is looked up before the removal, when it can still be found.
      const gone = displays.find(display => display.id === id) as Display;
      displays = displays.filter(display => display !== gone);
      displayEvents.emit('removed', gone);
    },
    changeDisplay(id, change) {
      // The changed display is a new object in a new list, so lists handed out earlier keep the
      // old values. The event carries the new one.
      displays = displays.map(display => (display.id === id ? { ...display, ...change } : display));
      displayEvents.emit('changed', displays.find(display => display.id === id) as Display);
    },
    enlargeTexts(size) {
      textSize = size;
      // The text size has no event of its own and is told as a change of the first display.
      displayEvents.emit('changed', displays[0] as Display);
    },
    setForeignWindows: windows => {
      foreign = windows;
    },

    tray: () => tray,
    setTrayShown: shown => {
      hasTray = shown;
    },
    openMenus: () => openMenus,
    chooseTray: (...labels) => choose(tray.menu, labels),
    chooseMenu(...labels) {
      const menu = openMenus.at(-1);
      if (!menu) throw new Error('No context menu is open');
      // An unknown or disabled label throws here, before `close`, so the menu stays open and its
      // promise pending.
      choose(menu.items, labels);
      menu.close();
    },

    messageBoxes: () => boxes,
    fileDialogs: () => fileDialogs,
    answerNext(answer) {
      const waiting = waitingForAnswer.shift();
      if (waiting) waiting(answer);
      else answers.push(answer);
    },

    pressShortcut(accelerator) {
      const pressed = shortcuts.get(accelerator);
      if (!pressed) throw new Error(`${accelerator} is not registered`);
      pressed();
    },
    readOut: () => readOut,
    takeShortcut: accelerator => takenShortcuts.add(accelerator),
    shortcuts: () => [...shortcuts.keys()],
    notices: () => notices,
    clipboard: () => clipboard,

    setDark(now) {
      dark = now;
      // Sent on every call, also when the value is the same as before.
      sessionEvents.emit('theme-changed');
    },
    setIdleSeconds: seconds => {
      idleSeconds = seconds;
    },
    emitSession: sessionEvents.emit,
    setMachine(change) {
      // Adds to the state built up so far, so fields left out keep their last value.
      machineState = { ...machineState, ...change };
      machine.told(machineState);
    },
    isMachineWatched: machine.isWatched,
    sound: soundHand,
    setSecretsAvailable: available => {
      secretsAvailable = available;
    },
    setNotificationsAvailable: available => {
      notificationsAvailable = available;
    },

    secondInstance: args => appEvents.emit('second-instance', args),
    openUrl: url => appEvents.emit('open-url', url),
    activate: () => appEvents.emit('activate'),
    ended: () => exitCode,
    launchesAtLogin: () => launchAtLogin,
    linkSchemes: () => linkSchemes,
    openedExternally: () => opened,
    upgrade: () => {
      isUpgraded = true;
    },
    leftWishes: () => leftWishes,
  };
  return { platform, desktop };
}

type AppEvents = {
  'second-instance': [args: string[]];
  'open-url': [url: string];
  activate: [];
  'all-closed': [];
  'before-quit': [quit: { hold(): void }];
};

const rect = (x: number, y: number, width: number, height: number): Rect => ({ x, y, width, height });

/** What is left of a value after its way between two processes. */
const crossed = (value: unknown) => unpack(pack(value));

function choose(items: readonly MenuItem[], labels: string[]): void {
  const [label, ...inner] = labels;
  // Takes the first item with the label, so a second one of the same name can't be reached.
  const item = items.find(candidate => candidate.kind !== 'separator' && candidate.label === label);
  if (!item || item.kind === 'separator') throw new Error(`The menu has no item ${label}`);
  if (item.enabled === false) throw new Error(`${label} is disabled`);
  // Goes one level down for each label: 'More', 'Sounds' opens 'More' and clicks 'Sounds' in it.
  // Every item on the way must be enabled, and an item without a submenu fails with the inner
  // label.
  if (inner.length > 0) choose(item.submenu ?? [], inner);
  else item.click?.();
}

/**
 * Matches whole names: `on`, `nativeId`, `isVisible` and `getBounds` go unrecorded, while `onward`
 * or `isolate` would be recorded, as a capital must follow `is` or `get`.
 */
const onlyReads = /^(on|nativeId|is[A-Z].*|get[A-Z].*)$/;

/** Notes every later call on the object's operations, which stay the object's own. */
function recordCalls(target: object): Call[] {
  const calls: Call[] = [];
  // `Object.entries` sees only the object's own properties, so methods inherited from a class
  // would go unrecorded.
  const operations = target as Record<string, unknown>;
  for (const [name, operation] of Object.entries(operations))
    if (typeof operation === 'function' && !onlyReads.test(name))
      operations[name] = (...args: unknown[]) => {
        // Noted before the operation runs, so a call that throws is in the list too. The arguments
        // are kept as they are, not copied.
        calls.push({ name, args });
        // Called without a `this`, so the operations must not depend on one.
        return operation(...args);
      };
  return calls;
}
