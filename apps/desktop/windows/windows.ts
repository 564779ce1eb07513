/** Every window of the program, by the host's number. */
import Atk from 'gi://Atk?version=1.0';
import GObject from 'gi://GObject';
import type Gtk from 'gi://Gtk?version=3.0';
import {
  answerPage,
  askNativeId,
  askPicture,
  capturePage,
  changeWindow,
  createWindow as createWindowOrder,
  destroyWindow,
  dragWindow,
  focusWindow,
  loadPage,
  placeWindow,
  pushToPage,
  readOut,
  runScript,
  touchWindow,
  zoomPage,
} from '../protocol/window-process';
import type { Host } from './host';
import { createMovingPictures } from './moving-pictures';
import { createOffscreenWindow, type OffscreenWindow } from './offscreen';
import type { WebSession } from './web-session';
import { createWindow, type DesktopWindow } from './window';

/** Those on the desktop. Nothing can open over the others. */
export interface Windows {
  /**
   * Takes undefined too, so that a record's optional parent can be looked up as it is.
   */
  gtkOf(id: number | undefined): Gtk.Window | undefined;
  /**
   * Gives undefined for offscreen windows as well as for numbers that are not in use.
   */
  pageOf(id: number): DesktopWindow['page'] | undefined;
  screenLocked(isLocked: boolean): void;
}

/**
 * Subscribes to the host's orders and keeps the two maps they work on. An order for a number no
 * longer in use is dropped by the optional chaining, while running a script or capturing a page
 * fails with an error.
 */
export function createWindows(host: Host, session: WebSession, scripts: string): Windows {
  const windows = new Map<number, DesktopWindow>();
  // Holds a second reference to windows that also stand in `windows` under the same number, so
  // general orders reach them there. Both entries have to go together.
  const offscreen = new Map<number, OffscreenWindow>();
  const pictures = createMovingPictures(host);
  let isLocked = false;
  const gtkOf = (id: number | undefined) => (id === undefined ? undefined : windows.get(id)?.gtk);

  // For requests that need a result from the page: throwing tells the asker that there is none.
  function open(id: number): DesktopWindow {
    const window = windows.get(id);
    if (!window) throw new Error('The window is closed');
    return window;
  }

  /** A window whose page lives in the process of that group. */
  const neighbourIn = (processGroup: string | undefined) =>
    processGroup ? [...windows.values()].find(other => other.processGroup === processGroup) : undefined;

  // Screen readers heed a live region only in a page through which they have gone, and hardly go through one without focus.
  host.on(readOut, text => {
    const root = Atk.get_root();
    // The lookup gives 0 where the installed ATK does not have this signal, and emitting an
    // unknown one would throw.
    const isKnown = GObject.signal_lookup('announcement', GObject.type_from_name('AtkObject')) !== 0;
    if (isKnown) root.emit('announcement', text);
  });
  host.on(createWindowOrder, record => {
    // Searched before the new window enters the map, so it cannot find itself.
    const neighbour = neighbourIn(record.page.processGroup);
    const deps = {
      host,
      session,
      pictures,
      scripts,
      // A function, because the value changes after the window was made.
      isLocked: () => isLocked,
      neighbour: neighbour?.page.widget,
      parent: gtkOf(record.parent),
    };
    // Has to come before the next line, which takes the window from this map and makes an ordinary
    // one only if none is there.
    if (record.offscreen) offscreen.set(record.id, createOffscreenWindow(record, deps));
    windows.set(record.id, offscreen.get(record.id) ?? createWindow(record, deps));
  });
  host.on(placeWindow, (id, ...place) => windows.get(id)?.place(...place));
  host.on(changeWindow, (id, change) => windows.get(id)?.change(change));
  host.on(focusWindow, id => windows.get(id)?.focus());
  host.on(dragWindow, id => windows.get(id)?.drag());
  host.on(destroyWindow, id => {
    const window = windows.get(id);
    windows.delete(id);
    offscreen.delete(id);
    // Tells the window whether it was the last of its process group. With two windows in group
    // "a", the first to go gets false and the second true; one without a group gets true. The
    // window must have left the map by now, or it would find itself and never count as the last.
    window?.destroy(!neighbourIn(window.processGroup));
  });
  host.on(touchWindow, (id, touch) => offscreen.get(id)?.touch(touch));
  host.answer(askPicture, (id, ...wanted) => offscreen.get(id)?.picture(...wanted) ?? null);
  host.answer(askNativeId, id => windows.get(id)?.nativeId() ?? null);

  host.on(loadPage, (id, url, load) => windows.get(id)?.page.load(url, load));
  host.on(zoomPage, (id, factor) => windows.get(id)?.page.zoom(factor));
  host.on(pushToPage, (id, parcel) => windows.get(id)?.page.push(parcel));
  host.on(answerPage, (id, request, parcel) => windows.get(id)?.page.answer(request, parcel));
  host.answer(runScript, (id, code) => open(id).page.run(code));
  host.answer(capturePage, id => open(id).page.capture());

  return {
    gtkOf,
    pageOf: id => (offscreen.has(id) ? undefined : windows.get(id)?.page),
    screenLocked(now) {
      // Set before the loop, since `lockChanged` gets no argument and windows learn the new state
      // through `isLocked()`.
      isLocked = now;
      for (const window of windows.values()) window.lockChanged?.();
    },
  };
}
