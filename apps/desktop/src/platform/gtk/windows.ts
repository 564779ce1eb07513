/** Keeps the window process in step with the windows that the host knows. */
import { setTimeout as sleep } from 'node:timers/promises';
import {
  askNativeId,
  askPicture,
  capturePage,
  changeWindow,
  createWindow,
  destroyWindow,
  dragWindow,
  focusWindow,
  keyboardMoves,
  loadPage,
  pageConsole,
  pageDomReady,
  pageEntered,
  pageFailed,
  pageGone,
  pageLoaded,
  pageMenuAsked,
  pageStuck,
  pageTitled,
  placeWindow,
  readOut,
  runScript,
  touchWindow,
  type WindowRecord,
  type WireBitmap,
  type WirePictureChange,
  windowCloseAsked,
  windowFocused,
  windowMinimized,
  windowMoved,
  windowPainted,
  zoomPage,
} from '../../../protocol/window-process';
import { type Log, messageOf } from '../../log';
import type { ReportFailure } from '../emitter';
import type { PageMessages } from '../page-messages';
import type { Bitmap, Glow, MovingPicture, PictureListener, Size, Stop, Windows } from '../platform';
import { createWindowModels, type WindowModel, type WindowState } from '../window-model';
import type { DisplaysMirror } from './displays';
import type { Exchange } from './exchange';
import { foreignWindows } from './foreign-windows';
import { hasGraphicsCard } from './graphics-card';
import { createMemoryGuard, useOf } from './memory-guard';
import { connectPages } from './pages';
import { moveKeyboard } from './popup-keyboard';
import { boundsInRoom, cutFromRoom, roomOf, shapeInRoom } from './room';
import { repeatRound } from './round';
import type { Sandbox } from './sandbox';
import { isSway, leaveFocusToHint } from './sway-focus';
import type { WindowProcess } from './window-process';

/** While no picture can be had. */
const retryMs = 1_000;

/**
 * What the windows lean on: `gtk` takes orders and answers questions, `exchange` hands over files
 * with pixels and texts, and `displays` tells the scale and the room on the screen.
 */
type Deps = {
  gtk: WindowProcess;
  exchange: Exchange;
  messages: PageMessages;
  displays: DisplaysMirror;
  sandbox: Sandbox;
  log: Log;
  report: ReportFailure;
  allClosed(): void;
};

export interface WindowsMirror {
  /**
   * The windows as the rest of the program uses them. The other two methods follow the life of the
   * window process.
   */
  readonly windows: Windows;
  /** Tells a new window process every window. */
  rebuild(): void;
  lost(reason: string): void;
}

/**
 * The models hold the state of every window, and the driver given to them turns each change into
 * an order for the window process. Events come back through `gtk.on` and go to the model with the
 * same id. An event for an id without a model is dropped.
 */
export function createWindows(deps: Deps): WindowsMirror {
  const { gtk, exchange, displays, report } = deps;
  /** How often each window was placed. A report that repeats a smaller count is of a place it has left. */
  const places = new Map<number, number>();
  /** In which process the pages of other people's run. */
  const processes = new Map<number, number>();
  // The guard counts sandboxed pages in two ways: those known to run in a given process, and those
  // whose process nobody has told yet.
  const memory = createMemoryGuard(gtk.processId, {
    countIn: pid => countForeign(process => process === pid),
    countElsewhere: () => countForeign(process => process === undefined),
  });
  /** Who wants the pictures of an off-screen window. */
  const watches = new Map<number, { number: number; listener: PictureListener; isSharp: boolean }>();
  // Goes up with each watch and is never reused, so a loop that was replaced sees that its number
  // is no longer the one in `watches`.
  let lastWatch = 0;
  /** Of windows with room and of that, at which their input shape was told. */
  const sizes = new Map<number, string>();

  // What the window really takes up on the screen: its bounds, or with room around them the larger
  // rectangle that `roomOf` makes for the nearest display.
  const taken = ({ bounds, room }: WindowState) =>
    room ? roomOf(bounds, room, displays.displays.nearestTo(bounds).bounds.height) : bounds;
  const shapeOf = (state: WindowState) => shapeInRoom(state, taken(state));

  /** Xwayland keeps them from Wayland windows. */
  const letsClicksThrough = () => gtk.backend() === 'wayland' || !process.env.WAYLAND_DISPLAY;

  const models = createWindowModels({
    report,
    allClosed: deps.allClosed,
    driver: {
      // The guard starts with the first sandboxed page; `destroy` stops it when none is left.
      create(state) {
        build(state);
        if (state.page.sandbox) memory.watch();
      },
      // The count goes along with the order and comes back in `windowMoved`. After two orders it
      // is 2, so a late report that carries 1 is ignored there.
      place(id) {
        const { state } = models.get(id) as WindowModel;
        const { x, y, width, height } = taken(state);
        // Both sizes are in the key, but no position: a window that only moves keeps its input
        // shape and is not told it again.
        const size = [state.bounds.width, state.bounds.height, width, height].join();
        const count = (places.get(id) ?? 0) + 1;
        places.set(id, count);
        gtk.order(placeWindow, id, count, x, y, width, height);
        // One that has just lost its room had its shape there.
        if ((!state.room && !sizes.has(id)) || size === sizes.get(id)) return;
        sizes.set(id, size);
        gtk.order(changeWindow, id, { inputShape: shapeOf(state) });
      },
      // A change carries the shape without regard to the room, so its value only says that there
      // is news. The shape that is sent is worked out anew from the model's state.
      change: (id, change) =>
        gtk.order(changeWindow, id, {
          ...change,
          ...(change.inputShape !== undefined && {
            inputShape: shapeOf((models.get(id) as WindowModel).state),
          }),
          ...(change.movingPictures && { movingPictures: change.movingPictures.map(wirePicture) }),
          ...(change.glow && { glow: wireGlow(change.glow) }),
        }),
      focus: id => gtk.order(focusWindow, id),
      drag: id => gtk.order(dragWindow, id),
      canPlace: () => gtk.backend() !== 'wayland',
      letsClicksThrough,
      // Forgetting the watch also ends its loop, which looks for its number in `watches` after
      // each answer.
      destroy(id) {
        for (const known of [watches, places, sizes, processes]) known.delete(id);
        gtk.order(destroyWindow, id);
        if (foreignPages().length === 0) memory.stop();
      },
      nativeId: async id => (await gtk.ask(askNativeId, id)) ?? undefined,
      // Centred in the work area, so panels are left out. With a work area of 1920 by 1040 at 0,
      // 40, a window of 800 by 600 comes to 560, 260.
      middleFor({ width, height }) {
        const { workArea } = displays.displays.primary();
        return {
          x: Math.round(workArea.x + (workArea.width - width) / 2),
          y: Math.round(workArea.y + (workArea.height - height) / 2),
        };
      },
      load: (id, url, load) => gtk.order(loadPage, id, url, load),
      zoom: (id, factor) => gtk.order(zoomPage, id, factor),
      push: (id, channel, params) => line.push(id, channel, params),
      runScript: run,
      async capture(id) {
        const picture = await gtk.ask(capturePage, id);
        return bitmapOf(id, picture, await exchange.take(picture.file));
      },
      processUse: id => useOf(processes.get(id)),
      // The old watch always goes first, so a window has at most one. Without a listener that is
      // all that happens.
      watchPictures(id, listener, isSharp = false) {
        watches.delete(id);
        if (listener) void watch(id, listener, isSharp);
      },
      touch(id, touch) {
        displays.pointerWasAt(touch.pointer);
        gtk.order(touchWindow, id, touch);
      },
    },
  });

  const foreignPages = () => models.all().filter(({ state }) => state.page.sandbox);
  /** Pages of one group share a process, and the first that has loaded tells which. */
  function countForeign(isMeant: (process: number | undefined) => boolean): number {
    // A page without a group counts as a group of its own, by its id. If pages 1 and 2 share a
    // group and only page 1 has told process 50, both count for 50 and neither counts as unknown.
    const pages = foreignPages().map(({ state: { id, page } }) => ({
      process: processes.get(id),
      group: page.processGroup ?? `${id}`,
    }));
    const known = pages.filter(({ process }) => process !== undefined);
    const ofGroup = new Map(known.map(({ group, process }) => [group, process]));
    return pages.filter(({ group }) => isMeant(ofGroup.get(group))).length;
  }

  const line = connectPages({
    ...deps,
    pageOf: id => models.get(id)?.page.page,
    pointerWasAt: displays.pointerWasAt,
  });

  // Used for a new window and again for each one after the window process was replaced. The count
  // starts at 0 because the record already carries the place, and no `placeWindow` has been sent
  // yet.
  function build(state: WindowState): void {
    places.set(state.id, 0);
    gtk.order(createWindow, wireRecord(state));
    if (isSway && state.kind === 'ordinary')
      gtk
        .ask(askNativeId, state.id)
        .then(id => (id === null ? undefined : leaveFocusToHint(id)))
        // It is gone again.
        .catch(() => {});
  }

  // The outcome comes as JSON text. One with a `name` is an error of the script, which is thrown
  // here with the same name and message; without it `value` is the result, and is undefined if the
  // script gave none.
  async function run(id: number, code: string): Promise<unknown> {
    const json = await exchange.receiveText(await gtk.ask(runScript, id, code));
    const outcome = JSON.parse(json) as { value?: unknown; name?: string; message?: string };
    if (outcome.name === undefined) return outcome.value;
    throw Object.assign(new Error(outcome.message), { name: outcome.name });
  }

  // Rows may be padded at their end, while a `Bitmap` has none. With a width of 3 and 16 bytes a
  // row, the second row is read from byte 16 to 28 and written at byte 12. The room around the
  // window is cut off last.
  function bitmapOf(id: number, { width, height, scale, rowBytes }: WireBitmap, rows: Uint8Array): Bitmap {
    const { state } = models.get(id) as WindowModel;
    if (rowBytes === width * 4) return cutFromRoom(state, { width, height, scale, data: rows });
    const data = new Uint8Array(width * height * 4);
    for (let y = 0; y < height; y++)
      data.set(rows.subarray(y * rowBytes, y * rowBytes + width * 4), y * width * 4);
    return cutFromRoom(state, { width, height, scale, data });
  }

  // Writes only the changed rectangle into the whole picture. In a picture 100 wide, a change at
  // 10, 5 has its first row written at byte (5 * 100 + 10) * 4 = 2040.
  function renew({ width, data }: Bitmap, change: WirePictureChange): void {
    const rows = exchange.glanceAt(change.file);
    for (let y = 0; y < change.height; y++) {
      const from = y * change.rowBytes;
      data.set(rows.subarray(from, from + change.width * 4), ((change.y + y) * width + change.x) * 4);
    }
  }

  /** Tells one picture after the other, so that none wait in line. */
  async function watch(id: number, listener: PictureListener, isSharp: boolean): Promise<void> {
    const number = ++lastWatch;
    watches.set(id, { number, listener, isSharp });
    // Turns false when the window is destroyed, the watch is stopped or another one takes its
    // place.
    const isWanted = () => watches.get(id)?.number === number;
    const { state } = models.get(id) as WindowModel;
    let whole: Bitmap | undefined;
    let stopRound: Stop = () => {};
    // Shows a picture again by its number alone, without pixels. The answer says whether anybody
    // still sees it.
    const showAgain = (look: number) => {
      const isSeen = isWanted() && state.visible;
      if (isSeen) listener(look);
      return isSeen;
    };
    try {
      while (isWanted()) {
        // An empty answer is no failure: the loop just asks again.
        const { change, round } = (await gtk.ask(askPicture, id, number, isSharp)) ?? {};
        // Whatever the answer holds, the round of the one before ends here, so two never run at
        // once.
        stopRound();
        if (change) {
          // Later changes are written into this same picture, so the listener is handed the same
          // `data` each time, not a copy.
          whole ??= emptyPicture(state.bounds, change.scale);
          renew(whole, change);
          if (isWanted()) listener(change.number, whole);
        }
        if (round) stopRound = repeatRound(round, showAgain);
      }
    } catch (error) {
      // The next attempt is a new watch with its own number and starts from an empty picture.
      stopRound();
      deps.log.debug('platform', 'no picture', { window: id, error: messageOf(error) });
      await sleep(retryMs);
      // With a new window process, `rebuild` has begun anew already.
      if (isWanted()) void watch(id, listener, isSharp);
    }
  }

  const { on } = gtk;
  // Only a report of the latest placement counts. It tells the place with the room, which is taken
  // off before the model hears it.
  on(windowMoved, (id, count, x, y, width, height) => {
    const model = models.get(id);
    if (model && count === places.get(id)) model.moved(boundsInRoom(model.state, { x, y, width, height }));
  });
  on(windowFocused, (id, focused) => models.get(id)?.focusChanged(focused));
  // The popup or the X server may be gone again.
  on(keyboardMoves, popup => void moveKeyboard(popup).catch(() => {}));
  on(windowMinimized, (id, minimized) => models.get(id)?.minimizedChanged(minimized));
  on(windowCloseAsked, id => models.get(id)?.closeRequested());
  on(windowPainted, id => models.get(id)?.painted());
  on(pageDomReady, (id, load) => models.get(id)?.page.domReady(load));
  on(pageLoaded, (id, load) => models.get(id)?.page.loaded(load));
  on(pageFailed, (id, load, code, description) =>
    models.get(id)?.page.loadFailed(load, { code, description }),
  );
  on(pageConsole, (id, entry) => models.get(id)?.page.report('console', entry));
  on(pageTitled, (id, title) => models.get(id)?.page.report('title', title));
  on(pageMenuAsked, (id, at) => models.get(id)?.page.report('context-menu', at));
  // A window that is gone must not get an entry again, as `destroy` has already run and nobody
  // would remove it.
  on(pageEntered, (id, pid) => {
    if (models.get(id)) processes.set(id, pid);
  });
  on(pageGone, (id, reason) => {
    // Has to be asked before the entry is deleted, since the guard knows the ended process by its
    // number.
    const isGreedy = reason === 'crashed' && memory.hasEnded(processes.get(id));
    processes.delete(id);
    models.get(id)?.page.processGone(isGreedy ? 'out of memory' : reason);
  });
  on(pageStuck, id => models.get(id)?.page.report('unresponsive'));

  return {
    windows: {
      get letsClicksThrough() {
        return letsClicksThrough();
      },
      create: options => models.create(options).window,
      createOffscreen: models.createOffscreen,
      all: () => models.all().map(({ window }) => window),
      // On Wayland the list is empty, without asking.
      foreign: async () =>
        gtk.backend() === 'wayland' ? [] : foreignWindows(displays.displays.primary().scale, gtk.processId()),
      onRestacked: displays.onRestacked,
      readOut: text => gtk.order(readOut, text),
    },
    rebuild() {
      // Windows come before their pictures, which are asked for by window id.
      for (const { state } of models.all()) build(state);
      // `watch` sets its entry before it first waits, and setting a key that is there keeps its
      // position in the map. So this loop meets each window once, and the older loops find their
      // numbers replaced.
      for (const [id, { listener, isSharp }] of watches) void watch(id, listener, isSharp);
    },
    // No process is left to tell that the focus went, so each model hears it here, before its page
    // restarts.
    lost(reason) {
      for (const model of models.all()) {
        model.focusChanged(false);
        model.page.restart(reason);
      }
    },
  };

  function wireRecord(state: WindowState): WindowRecord {
    // Icon and page are taken out because they can't go over as they are; they are put back below
    // in their wire form.
    const { icon, page, ...fields } = state;
    return {
      ...fields,
      movingPictures: state.movingPictures.map(wirePicture),
      glow: state.glow && wireGlow(state.glow),
      icon: icon && exchange.keep(icon),
      bounds: taken(state),
      inputShape: shapeOf(state),
      page: {
        ...page,
        argument: JSON.stringify(page.argument ?? null),
        // Transparent pages need the card, also one that is only emulated: without, old pictures stay under the new ones.
        accelerated: state.kind === 'companion' || (hasGraphicsCard() && !page.sandbox),
        sandbox: page.sandbox && { ...page.sandbox, locked: deps.sandbox.canLock() },
      },
    };
  }
}

/**
 * The arrays are copied, so the message shares none with the state.
 */
const wirePicture = (picture: MovingPicture) => ({ ...picture, frames: [...picture.frames] });
const wireGlow = (glow: Glow) => ({
  ...glow,
  bodies: [...glow.bodies],
  lights: [...glow.lights],
  tint: [...glow.tint],
});

/**
 * All bytes are zero, so what no change has filled yet is transparent. Bounds of 200 by 100 at
 * scale 2 give 400 by 200 pixels and 320,000 bytes.
 */
function emptyPicture(bounds: Size, scale: number): Bitmap {
  const [width, height] = [bounds.width * scale, bounds.height * scale];
  return { width, height, scale, data: new Uint8Array(width * height * 4) };
}
