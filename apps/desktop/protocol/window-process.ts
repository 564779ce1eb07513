/**
 * The seam between the host and its window process. One line of JSON a message: `[name, parameters]`, with a number
 * behind it where an answer is awaited. Long texts and bytes travel as files of the exchange folder, since a long line
 * would stop the window process until its end has come.
 */
import {
  anything,
  boolean,
  type Check,
  type Checked,
  integer,
  list,
  mapOf,
  nullable,
  number,
  oneOf,
  optional,
  params,
  record,
  text,
} from './check';

/** Host to window process, without an answer. */
export interface Order<P extends readonly unknown[]> {
  readonly kind: 'order';
  readonly name: string;
  readonly fits: Check<P>;
}

/** Host to window process, with an answer. */
export interface Question<P extends readonly unknown[], R> {
  readonly kind: 'question';
  readonly name: string;
  readonly fits: Check<P>;
  readonly answerFits: Check<R>;
}

/** Window process to host. */
export interface Report<P extends readonly unknown[]> {
  readonly kind: 'report';
  readonly name: string;
  readonly fits: Check<P>;
}

const order = <P extends readonly unknown[]>(name: string, fits: Check<P>): Order<P> => ({
  kind: 'order',
  name,
  fits,
});
const question = <P extends readonly unknown[], R>(
  name: string,
  fits: Check<P>,
  answerFits: Check<R>,
): Question<P, R> => ({ kind: 'question', name, fits, answerFits });
const report = <P extends readonly unknown[]>(name: string, fits: Check<P>): Report<P> => ({
  kind: 'report',
  name,
  fits,
});

/** The longest text that travels in a line. It fits the pipe at once, so that neither side waits for the other. */
export const longestInlineText = 64 * 1024;
/** The most that one message between a page and the host may carry. */
export const largestParcel = 100 * 1024 * 1024;

const id = integer;
const point = record({ x: number, y: number });
const size = record({ width: number, height: number });
const rect = record({ x: number, y: number, width: number, height: number });
export type WireRect = { x: number; y: number; width: number; height: number };

/** A text for a page, or one from it: in the line, or as a file of the exchange folder with its bytes behind it. */
const parcel = record({ text: optional(text(longestInlineText)), file: optional(text()) });

/** An image file, or one of bare pixels (red, green, blue, alpha) where a size is given. */
const picture = record({ path: text(), size: optional(size) });
export type WirePicture = Checked<typeof picture>;

// Windows

const movingPicture = record({
  layer: oneOf('under', 'over', 'on'),
  frames: list(text()),
  frameMs: number,
  rounds: optional(integer),
  startsAt: number,
  middle: number,
  bottom: number,
  width: number,
  height: number,
  mirrored: boolean,
  opacity: number,
  rise: optional(record({ from: number, startsAt: number, lastsMs: number })),
});
export type WireMovingPicture = Checked<typeof movingPicture>;

const glow = record({
  bodies: list(text()),
  lights: list(text()),
  ring: text(),
  roundMs: number,
  widest: number,
  width: number,
  bottom: number,
  tint: list(number, 3),
  opacity: number,
  ringStartsAt: number,
  withinMs: number,
});
export type WireGlow = Checked<typeof glow>;

const windowFields = {
  title: text(),
  visible: boolean,
  minimized: boolean,
  focusable: boolean,
  onTop: oneOf('no', 'floating', 'screen-saver'),
  onAllWorkspaces: boolean,
  inputShape: nullable(list(rect)),
  clickThrough: boolean,
  movingPictures: list(movingPicture),
  glow: nullable(glow),
  opacity: number,
};

const windowRecord = record({
  id,
  kind: oneOf('companion', 'ordinary'),
  bounds: rect,
  minimumSize: optional(size),
  backgroundColor: optional(text()),
  icon: optional(picture),
  parent: optional(id),
  isUndraggable: boolean,
  isQuestion: boolean,
  isAboveAll: boolean,
  /** Nobody sees it, and `window.picture` tells how it looks. */
  offscreen: boolean,
  page: record({
    script: text(),
    /** JSON text. */
    argument: text(),
    processGroup: optional(text()),
    storage: text(),
    worksHidden: optional(boolean),
    accelerated: boolean,
    mayLoad: optional(list(text())),
    /** `locked`: the system can lock its process up. */
    sandbox: optional(record({ megabytes: integer, folder: optional(text()), locked: boolean })),
    zoom: number,
    url: text(),
    load: integer,
  }),
  ...windowFields,
});
export type WindowRecord = Checked<typeof windowRecord>;

const windowChange = record({
  title: optional(windowFields.title),
  visible: optional(windowFields.visible),
  minimized: optional(windowFields.minimized),
  focusable: optional(windowFields.focusable),
  onTop: optional(windowFields.onTop),
  onAllWorkspaces: optional(windowFields.onAllWorkspaces),
  inputShape: optional(windowFields.inputShape),
  clickThrough: optional(windowFields.clickThrough),
  movingPictures: optional(windowFields.movingPictures),
  glow: optional(windowFields.glow),
  opacity: optional(windowFields.opacity),
});
export type WindowChangeRecord = Checked<typeof windowChange>;

/** By the desktop's screen reader, if there is one. */
export const readOut = order('window.read-out', params(text()));
export const createWindow = order('window.create', params(windowRecord));
/** Carries a count of the window's places, which reports of places repeat: an outdated report is then known as such. */
export const placeWindow = order('window.place', params(id, integer, integer, integer, integer, integer));
export const changeWindow = order('window.change', params(id, windowChange));
export const focusWindow = order('window.focus', params(id));
/** The desktop moves it with the pointer, whose left button is held over it. */
export const dragWindow = order('window.drag', params(id));
export const destroyWindow = order('window.destroy', params(id));
export const askNativeId = question('window.native-id', params(id), nullable(integer));

const bitmapFields = { width: integer, height: integer, scale: number, rowBytes: integer, file: text() };
const bitmap = record(bitmapFields);
export type WireBitmap = Checked<typeof bitmap>;

// Off-screen windows

/** What has changed, and where, in its own pixels. It may come again as `number`. */
const pictureChange = record({ ...bitmapFields, x: integer, y: integer, number: integer });
export type WirePictureChange = Checked<typeof pictureChange>;
/** From now on it looks as it did under these numbers, in turn, and the window process sleeps until it looks otherwise. */
const round = record({ numbers: list(integer), frameMs: number, startsAt: number });
export type WireRound = Checked<typeof round>;
const look = record({ change: optional(pictureChange), round: optional(round) });
export type WireLook = Checked<typeof look>;
/**
 * Answers how it looks: at once and as a whole for the first question of a `watch`, then as soon as it has changed since the last
 * answer. Null where another watch has begun, or the window is gone. The last parameter: with the pixels of the sharpest monitor.
 */
export const askPicture = question('window.picture', params(id, integer, boolean), nullable(look));
const touch = record({
  kind: oneOf('move', 'press', 'release'),
  button: oneOf('left', 'middle', 'right'),
  at: point,
  pointer: point,
});
export type WireTouch = Checked<typeof touch>;
/** What the pointer does there. */
export const touchWindow = order('window.touch', params(id, touch));

export const windowMoved = report('window.moved', params(id, integer, integer, integer, integer, integer));
export const windowFocused = report('window.focused', params(id, boolean));
/** To a window that no window manager gives it to, by its native number; null: back to whoever had it before. */
export const keyboardMoves = report('keyboard.moves', params(nullable(integer)));
export const windowMinimized = report('window.minimized', params(id, boolean));
export const windowCloseAsked = report('window.close-asked', params(id));
export const windowPainted = report('window.painted', params(id));

// Pages

export const loadPage = order('page.load', params(id, text(), integer));
export const zoomPage = order('page.zoom', params(id, number));
export const pushToPage = order('page.push', params(id, parcel));
export const answerPage = order('page.answer', params(id, integer, parcel));
/** Answers JSON text: `{ value }`, or `{ name, message }` of the failure; a long one as the name of a file. */
export const runScript = question('page.run', params(id, text()), parcel);
export const capturePage = question('page.capture', params(id), bitmap);

export const pageDomReady = report('page.dom-ready', params(id, integer));
export const pageLoaded = report('page.loaded', params(id, integer));
export const pageFailed = report('page.failed', params(id, integer, integer, text()));
export const pageConsole = report(
  'page.console',
  params(id, record({ level: oneOf(0, 1, 2, 3), message: text(), line: number, source: text() })),
);
export const pageTitled = report('page.titled', params(id, text()));
export const pageMenuAsked = report('page.menu-asked', params(id, point));
/** Of other people's code: the number of the process in which it begins to run now. */
export const pageEntered = report('page.entered', params(id, integer));
export const pageGone = report('page.gone', params(id, text()));
export const pageStuck = report('page.stuck', params(id));
/** Both carry the pointer's place at that moment: a page's own idea of it is wrong while its window moves. */
export const pageAsks = report('page.asks', params(id, integer, parcel, point));
export const pageTells = report('page.tells', params(id, parcel, point));

// Own address schemes

export const serveScheme = order('scheme.serve', params(text()));
export const answerScheme = order(
  'scheme.answer',
  params(
    integer,
    record({ status: integer, headers: mapOf(text()), file: optional(text()), length: integer }),
  ),
);
export const schemeAsked = report(
  'scheme.asked',
  params(integer, record({ method: text(), url: text(), headers: mapOf(text()) })),
);

// Displays

const display = record({ id: text(), bounds: rect, workArea: rect, scale: number });
export type WireDisplay = Checked<typeof display>;

/** The primary one first, and how large the desktop wants its texts. */
export const displaysAre = report('displays', params(list(display), number));
/** Something about them may have changed. */
export const lookAtDisplays = order('displays.look', params());
export const askPointer = question('pointer', params(), point);
const step = record({ x: integer, y: integer, agoMs: integer });
/** The way of the left button over a companion: nothing when it is pressed, all of it when it is let go. */
export const pointerStroke = report('pointer.stroke', params(list(step)));

// Tray and menus

/** Items carry the number under which their choice is reported. */
export interface WireMenuItem {
  kind: 'normal' | 'checkbox' | 'separator';
  number: number;
  label: string;
  checked: boolean;
  enabled: boolean;
  submenu?: WireMenuItem[] | undefined;
}

const menuItem: Check<WireMenuItem> = record({
  kind: oneOf('normal', 'checkbox', 'separator'),
  number: integer,
  label: text(),
  checked: boolean,
  enabled: boolean,
  submenu: optional((value): value is WireMenuItem[] => menuItems(value)),
});
const menuItems: Check<WireMenuItem[]> = list(menuItem);

export const setTrayIcon = order('tray.icon', params(picture, text()));
export const setTrayMenu = order('tray.menu', params(menuItems));
/** Whether any panel shows tray icons. */
export const trayIsShown = report('tray.shown', params(boolean));
export const trayItemChosen = report('tray.chosen', params(integer));

/** Takes the language of its texts, too. Answers the chosen item's number once the menu has closed, or null. */
export const openMenu = question('menu.open', params(id, point, menuItems, text()), nullable(integer));

// Dialogs

export const showMessage = question(
  'dialog.message',
  params(
    record({
      type: oneOf('question', 'info', 'warning', 'error'),
      language: text(),
      title: text(),
      message: text(),
      detail: optional(text()),
      buttons: list(text()),
      defaultId: optional(integer),
      parent: optional(id),
    }),
  ),
  nullable(integer),
);
export const chooseFiles = question(
  'dialog.files',
  params(
    record({
      action: oneOf('open', 'folder', 'save'),
      title: text(),
      multiple: boolean,
      confirm: optional(text()),
      suggestedName: optional(text()),
      filters: list(record({ name: text(), extensions: list(text()) })),
      parent: optional(id),
    }),
  ),
  nullable(list(text())),
);

// Services of the desktop

export const showNotification = question(
  'notification.show',
  params(integer, record({ title: text(), body: text(), clickable: boolean, audible: boolean })),
  boolean,
);
export const notificationClicked = report('notification.clicked', params(integer));
export const readClipboard = question('clipboard.read', params(), parcel);
export const writeClipboard = order('clipboard.write', params(parcel));
/** Fails where the desktop doesn't tell, as all but GNOME. */
export const askIdleSeconds = question('session.idle', params(), number);
/** The X server shows it, on desktops that tell nobody. */
export const screenIsLocked = order('session.locked', params(boolean));
export const sessionChanged = report('session', params(oneOf('suspend', 'resume', 'lock', 'unlock')));
/** Asks how the machine stands from now on, or not any more. */
export const watchMachine = order('machine.watch', params(boolean));
const machine = record({
  isOnline: boolean,
  battery: optional(record({ percent: number, isPluggedIn: boolean })),
});
export type WireMachine = Checked<typeof machine>;
/** After each change as well. */
export const machineIs = report('machine', params(machine));
export const darkIs = report('dark', params(boolean));
/**
 * Answers the key that the secret service keeps for this program, or null without an unlocked service. Where there is
 * none yet, it keeps the given one. Only where somebody is waiting may the service ask them for its password.
 */
export const askSecretKey = question('secrets.key', params(text(), boolean), nullable(text()));

/** The kernel's numbers, and eight more. */
export const firstKey = 8;
/** Answers what each key types, from the first one on: alone and with Shift, then the same in the second alphabet. */
export const askKeyboard = question('keyboard', params(), list(list(integer)));
/** Whether KDE passes on keys from wherever the focus is. Told again whenever it or the window process is a new one. */
export const kdeHasShortcuts = report('kde-shortcuts.there', params(boolean));
/** All that one owner wants. Answers those that it has got; any other keys of its own are given back. */
export const holdKdeShortcuts = question(
  'kde-shortcuts.hold',
  params(text(), list(record({ accelerator: text(), keys: list(integer) }))),
  list(text()),
);
export const kdeShortcutPressed = report('kde-shortcuts.pressed', params(text()));

// The process itself

/** The first report. */
export const windowsReady = report('ready', params(oneOf('x11', 'wayland')));
export const ping = question('ping', params(), anything);
export const answered = report('answered', params(integer, boolean, anything));

/** What the host tells the window process at its start, as JSON in its first argument. */
export const startOptions = record({
  /** Where the page scripts lie. */
  scripts: text(),
  exchange: text(),
  name: text(),
  icon: optional(text()),
});
export type StartOptions = Checked<typeof startOptions>;
