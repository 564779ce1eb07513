/**
 * What the host asks of the desktop it runs on. Drivers implement it (`gtk/`), `fake.ts` records it for tests, and
 * one contract suite holds them all to the same behaviour.
 *
 * What a call changes can be read back the moment it returns. Coordinates are logical pixels of the whole desktop.
 * Every `on…` returns what ends the subscription.
 */
import type { Socket } from 'node:net';
import type { Notice, Push, Request } from '../../protocol/bridge';
import type { SoundDevice } from '../../protocol/sound-process';

export interface Platform {
  readonly os: 'linux' | 'darwin' | 'win32';
  readonly app: Application;
  readonly windows: Windows;
  readonly bridge: Bridge;
  readonly schemes: Schemes;
  readonly displays: Displays;
  readonly tray: Tray;
  readonly menus: Menus;
  readonly dialogs: Dialogs;
  readonly shortcuts: Shortcuts;
  readonly notifications: Notifications;
  readonly clipboard: Clipboard;
  readonly session: DesktopSession;
  readonly machine: Machine;
  readonly sound: Sound;
  readonly secrets: Secrets;
}

export type Stop = () => void;
export type Point = { x: number; y: number };
export type Size = { width: number; height: number };
export type Rect = Point & Size;

// Application

/** One that answers has been handed the later one's arguments. */
export type OtherInstance =
  { answers: true } | { answers: false; where: 'here' | 'other desktop' | { host: string } };

export interface Application {
  readonly name: string;
  readonly version: string;
  /** True for an installed program, false when it runs from the source tree. */
  readonly packaged: boolean;
  readonly paths: ApplicationPaths;
  /** The operating system's language as a tag, such as `pt-PT`. */
  readonly locale: string;
  /** Starts the desktop's other parts, once. Until it has settled, only `app` works. Rejects without a display. */
  whenReady(): Promise<void>;
  /** The display backend that the window process really uses. */
  readonly displayBackend: 'x11' | 'wayland' | 'native';

  /** Asks to be the only instance of this user-data folder, and answers which other one is there already, if any. */
  claimSingleInstance(args: readonly string[]): Promise<OtherInstance | undefined>;
  onSecondInstance(listener: (args: string[]) => void): Stop;
  /** A link that the operating system hands to the running program. */
  onOpenUrl(listener: (url: string) => void): Stop;
  onActivate(listener: () => void): Stop;
  onAllWindowsClosed(listener: () => void): Stop;

  /**
   * Starts a quit: every `onBeforeQuit` listener hears it and may hold it. Unheld, the process ends with `exitCode`; left
   * out, with that of an earlier quit that was held, or 0.
   */
  quit(exitCode?: number): void;
  onBeforeQuit(listener: (quit: { hold(): void }) => void): Stop;
  /** Ends the process at once, without asking anybody. */
  exit(code: number): never;

  getLaunchAtLogin(): boolean;
  setLaunchAtLogin(enabled: boolean): void;
  /** Makes this program the handler of a link scheme; false where the system refuses. */
  registerLinkScheme(scheme: string): boolean;
  /** Opens an address, or a folder as `file:`, with the program that the desktop has for it. */
  openExternally(url: string): Promise<void>;

  /**
   * After an upgrade, every page that opens would be a newer version's. True: that one takes over now, and gets the wish.
   */
  giveWay(wish: object): boolean;
  /** What the version before was asked for when it gave way. */
  readonly inheritedWish?: unknown;
}

export interface ApplicationPaths {
  /** The program's own folder, in which `assets` and `dist` lie. */
  readonly application: string;
  /** Where a packaged program keeps files beside it; the application folder otherwise. */
  readonly resources: string;
  readonly userData: string;
  /** For what can be made again at any time. */
  readonly cache: string;
  readonly home: string;
  readonly temp: string;
}

// Windows and pages

export interface Windows {
  /** Where it doesn't, a window keeps clicks from some others below it, whatever its input shape says. */
  readonly letsClicksThrough: boolean;
  create(options: WindowOptions): DesktopWindow;
  /** A companion for desktops that won't have one of ours: somebody else shows its pictures there. */
  createOffscreen(options: WindowOptions): OffscreenWindow;
  all(): DesktopWindow[];
  /** Frames of other programs' windows, front-most first. */
  foreign(): Promise<ForeignWindow[]>;
  /** Another program's window has come to stand above one of this program's companions. */
  onRestacked(listener: () => void): Stop;
  /** By the desktop's screen reader, if there is one, whichever window has the focus. */
  readOut(text: string): void;
}

export interface WindowOptions {
  title: string;
  bounds: Partial<Point> & Size;
  page: PageOptions;
  /** A small companion: no frame, no shadow, no taskbar entry, transparent, above the others, on every workspace. */
  kind: 'companion' | 'ordinary';
  /** True when left out. */
  focusable?: boolean;
  minimumSize?: Size;
  /**
   * Taken up when the window first grows, and kept. From then on it grows up to this size without being drawn anew:
   * whatever is placed by its bottom edge and its middle stands still on the screen. Its page fills the room, whatever size
   * the window has. Where windows keep clicks from others, it ends once the window is as small as at first.
   */
  room?: Size;
  /** Seen before the page has painted, as `#rrggbb`. */
  backgroundColor?: string;
  icon?: Picture;
  parent?: DesktopWindow;
  /** Only the program moves it. So this companion can be placed on most desktops that let nobody place other windows. */
  isUndraggable?: boolean;
  /** People answer this window or close it: it can't be put away, or fill the screen. */
  isQuestion?: boolean;
  /** This companion stands over everything, full-screen programs too, whatever the desktop thinks of it. It gets no keyboard. */
  isAboveAll?: boolean;
}

export interface PageOptions {
  /** The page's bridge script: `pages/<script>`. */
  script: string;
  /** Readable by the bridge script alone. */
  argument?: unknown;
  zoom?: number;
  /**
   * Pages of one group share a process, and the pictures that they load: a file that has changed needs a new address
   * there, such as one with another query. Without a group a page has a process of its own.
   */
  processGroup?: string;
  /**
   * Pages that name the same storage share what they keep, in memory and until the last of them closes. Those of one process
   * group can't have different ones. Left out, a page in a sandbox shares it with nobody, and all others share one.
   */
  storage?: string;
  /** Its timers keep their pace while nobody sees it. Hidden pages otherwise wake once a second. */
  worksHidden?: boolean;
  /**
   * What the page may load beside the address that the host loads; left out, anything. An address that ends with `/` opens
   * all below it. `data:` addresses bring their content along, so only a page's own policy can refuse them.
   */
  mayLoad?: string[];
  /**
   * For other people's code. Its process gets no file, no network and no graphics card where the system can lock it up, it
   * ends when it needs more memory than that, and it is watched: one that hangs is told of as `unresponsive`. Pages that
   * share a storage have the same. `folder`: the one folder that the process may read.
   */
  sandbox?: { megabytes: number; folder?: string };
}

export interface OffscreenWindow {
  /** For the window's owner, who needn't know who shows it. Another one once it was passed on. */
  readonly window: DesktopWindow;
  /** From now on the surface is told of every wish for place and sight. */
  showOn(surface: WindowSurface): void;
  /**
   * The present picture, then each new one, as long as the window is visible. The next one comes when the listener has done with
   * the last, and is the newest: its bytes are the listener's only until then. A later listener takes the place of an earlier
   * one. `isSharp`: with the pixels of the sharpest screen, where those are smaller than the desktop's.
   */
  onPicture(listener: PictureListener, isSharp?: boolean): Stop;
  /** What the pointer does over the pictures. The page feels it as real. */
  touch(touch: PointerTouch): void;
  /** The surface has moved by itself. */
  moved(to: Point): void;
  /** Nobody else can show it: it becomes a companion like all others, with all that it showed. */
  comeToDesktop(): void;
}

/** Without a picture, the window looks as it last did under that number: a pet shows the same few frames all day. */
export type PictureListener = (look: number, picture?: Bitmap) => void;

export interface WindowSurface {
  /** Each tells a change: a surface begins where the window is, and visible. */
  move(to: Point): void;
  show(): void;
  hide(): void;
  destroy(): void;
}

export interface PointerTouch {
  kind: 'move' | 'press' | 'release';
  /** Of a press and its release. */
  button: 'left' | 'middle' | 'right';
  /** In the page. */
  at: Point;
  /** On the desktop. */
  pointer: Point;
}

export interface DesktopWindow {
  /** Never used again in this process, but by whoever the window is passed on to. */
  readonly id: number;
  readonly page: Page;
  /** The window's name at the X server, once it has made the window; none elsewhere and for a closed window. */
  nativeId(): Promise<number | undefined>;

  show(): void;
  /** Shows it without taking the focus. */
  showInactive(): void;
  hide(): void;
  /**
   * A companion keeps the keyboard until it may not have it any more. Otherwise it does while somebody types into a field.
   * What people type waits until its page takes it.
   */
  focus(): void;
  minimize(): void;
  restore(): void;
  /** Asks: listeners of `close-request` may refuse. */
  close(): void;
  /** Doesn't ask. */
  destroy(): void;
  /**
   * Closes it for all who know it, and answers the same one to begin anew with: as it stands, its page loaded, and nobody
   * listening. None where the page isn't loaded.
   */
  passOn(): DesktopWindow | undefined;

  isVisible(): boolean;
  isMinimized(): boolean;
  isFocused(): boolean;
  isDestroyed(): boolean;
  /** Somebody else shows its pictures. Then it has no keyboard, no menu of the desktop's, and keeps its size. */
  isOffscreen(): boolean;
  /** False where only the desktop decides where it stands. What the program then wishes can be read back, and no more. */
  canBePlaced(): boolean;

  /** The frame's place, and its content's size. */
  getBounds(): Rect;
  /** Moves and resizes in one step. */
  setBounds(bounds: Rect): void;
  setPosition(position: Point): void;
  setContentSize(size: Size): void;
  /**
   * What its page draws beside and above the window's bounds needs this much, round the middle of their bottom edge. It stays
   * when it isn't needed any more, unless windows keep clicks from others here.
   */
  setRoom(size: Size | null): void;

  setTitle(title: string): void;
  setAlwaysOnTop(onTop: boolean, level?: 'floating' | 'screen-saver'): void;
  setVisibleOnAllWorkspaces(visible: boolean): void;
  setFocusable(focusable: boolean): void;
  /** What takes the pointer, in logical pixels of the window. `null`: all of it. Painting is never clipped. */
  setInputShape(rectangles: readonly Rect[] | null): void;
  /** Where a program can't place its windows: the desktop moves it with the pointer, whose left button is held over it. */
  dragByDesktop(): void;
  /** Lets every click through, while moves still reach the page where the system can do so. */
  setClickThrough(through: boolean): void;
  /** Shows these, the last one in front, and no others. */
  setMovingPictures(pictures: readonly MovingPicture[]): void;
  /** Glides from the light that it shows to this one, or to none. */
  setGlow(glow: Glow | null): void;
  /** Of all that it shows: 1 is opaque. */
  setOpacity(opacity: number): void;

  on<E extends keyof WindowEvents>(event: E, listener: (...args: WindowEvents[E]) => void): Stop;
}

/**
 * A small animation that the window shows beside its page, while the page may sleep. It is placed by the window's bottom
 * edge and its middle, so it stands still on the screen while the window grows up and sideways.
 */
export interface MovingPicture {
  /** The page's own content covers what is `under` it. What is `on` it is seen only where the page has any. */
  layer: 'under' | 'over' | 'on';
  /** PNG files, which must not change. */
  frames: readonly string[];
  frameMs: number;
  /** Then it rests on its first frame. Endless when left out. */
  rounds?: number;
  /** Milliseconds since 1970. What changes its frames at the same moments as others costs the desktop least. */
  startsAt: number;
  /** From the window's middle to the picture's. */
  middle: number;
  /** From the window's bottom edge up to the picture's. */
  bottom: number;
  /** The size in which frames are shown. */
  width: number;
  height: number;
  mirrored: boolean;
  opacity: number;
  /** It comes to its place from so many pixels below, or above where that is less than 0. */
  rise?: { from: number; startsAt: number; lastsMs: number };
}

/** A round light in the window's middle, under everything else. Clouds go round in it, through as many moments as it has pictures. */
export interface Glow {
  /** Square PNG files of one size, which must not change: what has a colour of its own, and the light that takes on `tint`. */
  bodies: readonly string[];
  lights: readonly string[];
  /** Runs out from it. */
  ring: string;
  /** For all moments; 0 lets it stand still. */
  roundMs: number;
  /** The largest width that it will have. */
  widest: number;
  width: number;
  /** From the window's bottom edge up to its centre. */
  bottom: number;
  /** Red, green and blue, from 0 to 1. */
  tint: readonly number[];
  opacity: number;
  /** Of the latest ring, in milliseconds since 1970. */
  ringStartsAt: number;
  /** It takes so long to become like this. */
  withinMs: number;
}

export interface WindowEvents {
  /** Any change of place or size, by a person or by the program. */
  move: [bounds: Rect];
  show: [];
  hide: [];
  minimize: [];
  restore: [];
  focus: [];
  blur: [];
  'close-request': [request: { refuse(): void }];
  /** The last event of a window. */
  closed: [];
  /** The content is painted for the first time. */
  'ready-to-show': [];
}

export interface Page {
  /**
   * Loads are the host's alone: a page's own navigations, redirects and new windows are always refused. Settles with the
   * load; one that a newer load or the window's end took over rejects without an event.
   */
  loadFile(path: string, query?: Record<string, string>): Promise<void>;
  loadUrl(url: string): Promise<void>;
  reload(): void;
  isLoading(): boolean;
  /** The address last asked for, or the empty text. */
  getUrl(): string;
  /** True once the window is gone. The object stays comparable. */
  isDestroyed(): boolean;

  send<P extends readonly unknown[]>(message: Push<P>, ...params: P): void;
  /** For what lasts: a page that isn't there yet is told once it is, and told again after each load. */
  keep<P extends readonly unknown[]>(message: Push<P>, ...params: P): void;
  /** The same for what is long: a page that was told the last one hears only what `tellChange` tells it. */
  keepChanging<P extends readonly unknown[]>(
    message: Push<P>,
    params: readonly [...P],
    tellChange: (...last: P) => void,
  ): void;
  /**
   * Runs a script as the page's own. It is the body of an async function: what it returns (plain data) is the answer.
   * Its failure rejects with its name and message.
   */
  runScript(code: string): Promise<unknown>;
  /** What is painted now, with true alpha; moving pictures as well. */
  capture(): Promise<Bitmap>;
  setZoom(factor: number): void;
  /** Of its process, with all pages that share it. Nothing but zeros until a page is there, and for one without a sandbox. */
  processUse(): ProcessUse;

  on<E extends keyof PageEvents>(event: E, listener: (...args: PageEvents[E]) => void): Stop;
}

export interface ProcessUse {
  /** What nobody shares with it. */
  heldBytes: number;
  /** All memory that it has ever asked for. */
  takenBytes: number;
  /** For how long it has worked, or waited for a processor. */
  workMs: number;
}

export interface PageEvents {
  'load-started': [];
  'dom-ready': [];
  loaded: [];
  'load-failed': [failure: LoadFailure];
  console: [line: { level: 0 | 1 | 2 | 3; message: string; line: number; source: string }];
  title: [title: string];
  /** A right click, at a point of the page. The page's own menu never opens. */
  'context-menu': [at: Point];
  /**
   * Its process ended. The window stays; load again to bring the page back. With `loadsAgain` all pages went, through no
   * fault of theirs, and this happens by itself.
   */
  'process-gone': [details: { reason: string; loadsAgain?: true }];
  unresponsive: [];
}

/** Why a load didn't bring its page. */
export interface LoadFailure {
  code: number;
  description: string;
  url: string;
}

/** Four bytes a pixel: red, green, blue, alpha, colours not premultiplied; rows from the top. */
export interface Bitmap extends Size {
  data: Uint8Array;
  /** Pixels of the bitmap per logical pixel. */
  scale: number;
}

/** A picture by its file, or drawn. */
export type Picture = { path: string } | { bitmap: Bitmap };

export interface ForeignWindow {
  id: number;
  pid: number | undefined;
  /** The owning program's name, such as `xterm`. */
  program: string;
  title: string;
  bounds: Rect;
  /** False for one that is minimized, or on another workspace. */
  visible: boolean;
}

// Messages from pages

export interface Bridge {
  /** One handler a message. A failure reaches the page with its message. */
  handle<P extends readonly unknown[], R>(
    message: Request<P, R>,
    handler: (sender: Page, ...params: P) => R | Promise<R>,
  ): Stop;
  /** Any number of listeners; each compares the sender with the page it serves. */
  on<P extends readonly unknown[]>(message: Notice<P>, listener: (sender: Page, ...params: P) => void): Stop;
}

// Own address schemes

export interface Schemes {
  /** Answers pages' requests to `<scheme>://…` with bytes. Only this program's own pages reach them. */
  serve(scheme: string, handler: (request: SchemeRequest) => SchemeResponse | Promise<SchemeResponse>): Stop;
}

export interface SchemeRequest {
  method: string;
  /** As the page wrote it. */
  url: string;
  headers: Record<string, string>;
}

export interface SchemeResponse {
  status: number;
  headers?: Record<string, string>;
  body?: Uint8Array;
}

// Displays and pointer

export interface Displays {
  all(): Display[];
  primary(): Display;
  nearestTo(place: Point | Rect): Display;
  /** How large the desktop wants its texts: 1 is the usual size. A change comes as one of the primary display. */
  textSize(): number;
  pointer(): Point;
  /** Whether `pointer` holds wherever it is. Otherwise it is where it was last seen over a pet. */
  readonly seesPointer: boolean;
  /** The way of the left button when it was last held over a companion; nothing while it is. */
  lastStroke(): readonly PointerStep[];
  /** Tells the pointer's next move, once. Nobody has to ask for the pointer while it rests. */
  whenPointerMoves(listener: () => void): Stop;
  on(event: 'added' | 'removed' | 'changed', listener: (display: Display) => void): Stop;
}

/** By the display's own clock: on a busy machine the host hears of a release long after it. */
export interface PointerStep extends Point {
  /** Before the button was let go. */
  agoMs: number;
}

export interface Display {
  id: string;
  bounds: Rect;
  /** Without panels and docks. */
  workArea: Rect;
  scale: number;
}

// Tray, menus, dialogs

export interface Tray {
  /** Shows the one tray icon, or changes it. */
  setIcon(icon: Picture, tooltip: string): void;
  setMenu(items: readonly MenuItem[]): void;
  /** False on a desktop whose panel has no place for such icons, and so gives no way to the menu. */
  isShown(): boolean;
}

export interface Menus {
  /** Opens a context menu at a point of the window's page. Settles when it has closed. */
  popup(window: DesktopWindow, at: Point, items: readonly MenuItem[]): Promise<void>;
}

export type MenuItem =
  | { kind: 'separator' }
  | {
      kind?: 'normal' | 'checkbox';
      label: string;
      checked?: boolean;
      /** True when left out. */
      enabled?: boolean;
      submenu?: readonly MenuItem[];
      click?: () => void;
    };

export interface Dialogs {
  /** Answers the chosen button's index; closing the box answers `cancelId`. */
  showMessage(box: MessageBox): Promise<number>;
  /** Answers the chosen paths, or none when cancelled. */
  openFiles(options: OpenDialog): Promise<string[] | undefined>;
  saveFile(options: SaveDialog): Promise<string | undefined>;
}

export interface MessageBox {
  type: 'question' | 'info' | 'warning' | 'error';
  title: string;
  message: string;
  detail?: string;
  buttons: readonly string[];
  defaultId?: number;
  cancelId?: number;
  parent?: DesktopWindow;
}

export interface FileFilter {
  name: string;
  /** Without the dot. */
  extensions: readonly string[];
}

export interface OpenDialog {
  title: string;
  choose: 'file' | 'folder';
  /** The label of the button that ends the choice, where the system has one to label. */
  confirm?: string;
  multiple?: boolean;
  filters?: readonly FileFilter[];
  parent?: DesktopWindow;
}

export interface SaveDialog {
  title: string;
  suggestedName: string;
  filters?: readonly FileFilter[];
  parent?: DesktopWindow;
}

// Services of the desktop

export interface Shortcuts {
  /** `accelerator` as in `CommandOrControl+Shift+K`. Answers once the desktop has decided. */
  register(
    accelerator: string,
    pressed: () => void,
  ): Promise<'registered' | 'invalid' | 'taken' | 'unavailable'>;
  unregister(accelerator: string): void;
  /** False on a desktop where other programs keep the keys that are pressed in them to themselves. */
  readonly reachEverywhere: boolean;
  /** What people read on the keys that accelerators name otherwise: `{ W: 'Z' }` on a French keyboard. */
  getKeySigns(): Promise<Record<string, string>>;
}

export interface Notifications {
  /** Shows a notice, without a sound unless it is `audible`. False where no notification service runs. */
  show(notice: { title: string; body: string; audible?: boolean; clicked?: () => void }): Promise<boolean>;
}

export interface Clipboard {
  readText(): Promise<string>;
  writeText(text: string): void;
}

export interface DesktopSession {
  isDark(): boolean;
  idleSeconds(): Promise<number>;
  on(event: SessionEvent, listener: () => void): Stop;
}

export type SessionEvent = 'theme-changed' | 'time-zone-changed' | 'suspend' | 'resume' | 'lock' | 'unlock';

export interface Machine {
  /** Tells how it stands, at first without a `before`, and whenever that changes. Nobody looks while nobody watches. */
  watch(listener: (now: MachineState, before: MachineState | undefined) => void): Stop;
}

export interface MachineState {
  /** Whether anything leads out of it. */
  isOnline: boolean;
  /** Where there is one. */
  battery?: { percent: number; isPluggedIn: boolean };
}

export interface Sound {
  devices(signal: AbortSignal): Promise<SoundDevice[]>;
  /**
   * Opens the preferred microphone where it is there, and the default one otherwise: never what only repeats a speaker. Once
   * the signal is aborted, it is free for certain.
   */
  openMicrophone(preferred: string | null, signal: AbortSignal): Promise<Microphone>;
  /** Both devices of a call, chosen in the same way. Whoever is called doesn't hear themselves. */
  openLine(preferred: LineDevices, signal: AbortSignal): Promise<SoundLine>;
  /** Settles when the clip has been heard to its end. One that is still being made finds the speaker ready. */
  play(clip: Uint8Array | Promise<Uint8Array>, options: PlayOptions): Promise<void>;
  /** The voices that the desktop brings along. */
  voices(): Promise<SystemVoice[]>;
  /** In the program's language unless a voice is named. Settles when the text has been heard to its end. */
  speak(text: string, options?: SpeakOptions): Promise<void>;
}

export interface Microphone {
  /** Before this, nothing is heard. Settles once sound comes. */
  record(): Promise<void>;
  /** Ends the recording. */
  finish(): void;
  /** A WebM file, or nothing where nobody spoke. Rejects when the recording is aborted, or loses its microphone. */
  readonly clip: Promise<Uint8Array>;
}

export interface LineDevices {
  microphone: string | null;
  speaker: string | null;
}

export interface SoundLine {
  /**
   * Gives what the microphone hears, and takes what is to be heard: 48000 samples a second, each of 16 bits. Another process can
   * have it before it begins.
   */
  readonly samples: Socket;
  readonly isPreferredSpeaker: boolean;
  /** Before this, nothing is heard. Settles once sound comes. */
  begin(): Promise<void>;
  /** Rejects when it is aborted, or loses its microphone. */
  readonly ended: Promise<void>;
}

export interface PlayOptions {
  /** The default one where it isn't there. */
  speaker: string | null;
  signal: AbortSignal;
  /** It can be heard now. */
  started(on: { isPreferred: boolean }): void;
}

export interface SystemVoice {
  name: string;
  language: string;
}

export interface SpeakOptions {
  /** A voice's name, or a language. */
  voice?: string | undefined;
  /** 1 is its usual pace, 2 twice as fast. */
  rate?: number | undefined;
  signal?: AbortSignal | undefined;
}

export interface Secrets {
  /** False without a secret service; nothing is ever kept in plain text instead. */
  isAvailable(): boolean;
  /** The same, after another look for a service that was missing or locked. */
  reach(): Promise<boolean>;
  /** The same for somebody who is waiting: the desktop may ask them for the password that unlocks the service. */
  unlock(): Promise<boolean>;
  encrypt(text: string): Uint8Array;
  decrypt(secret: Uint8Array): string;
}
