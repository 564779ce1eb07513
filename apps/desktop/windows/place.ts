/** Finds out when somebody other than the host has moved or resized a window. */
import GLib from 'gi://GLib';
import type Gtk from 'gi://Gtk?version=3.0';
import type { WireRect } from '../protocol/window-process';
import { isWayland } from './backend';

export interface PlaceWatch {
  /** The host has asked for another place. */
  asked(place: WireRect): void;
  stop(): void;
}

// Every event on the way tells of a place that the window has left already, and while a window manager puts its frame
// round a window it stands at 0,0. So a place counts only after a rest, and when it is read twice.
const restMs = 100;
/**
 * A busy window manager takes longer for the frame, and may lose the place of a window that was hidden for a moment. So no
 * other place counts until the window has been there for this long.
 */
const framingMs = 1000;

/** With `keepsSize` only the place is others' to change. */
export function watchPlace(
  window: Gtk.Window,
  start: WireRect,
  keepsSize: boolean,
  moved: (place: WireRect) => void,
): PlaceWatch {
  let known = start;
  let lastRead = start;
  let corrected: WireRect | undefined;
  let refusedSize = '';
  let lastStir = 0;
  let shownAt = Number.POSITIVE_INFINITY;
  let timer = 0;

  function stir(): void {
    lastStir = GLib.get_monotonic_time();
    timer ||= GLib.timeout_add(GLib.PRIORITY_DEFAULT, restMs, () => {
      const goesOn = isUnsettled();
      if (!goesOn) timer = 0;
      return goesOn;
    });
  }

  function isUnsettled(): boolean {
    if (GLib.get_monotonic_time() - lastStir < restMs * 1000) return true;
    if (!window.get_mapped()) return false;
    const place = placeOf(window, known);
    if (keepsSize && isResized(place)) return true;
    const isConfirmed = isSame(place, lastRead);
    lastRead = place;
    if (isSame(place, known)) {
      correctGdk(place);
      return false;
    }
    if (!isConfirmed) return true;
    if (GLib.get_monotonic_time() - shownAt < framingMs * 1000) {
      // Where an ordinary window appears is the window manager's to decide.
      if (keepsSize) window.get_window()?.move_resize(known.x, known.y, known.width, known.height);
      return true;
    }
    known = place;
    moved(place);
    return false;
  }

  /**
   * GNOME leaves a window at half its size when the display's scale went up and down again. Who refuses the old size
   * once is not asked again.
   */
  function isResized(place: WireRect): boolean {
    const { width, height } = known;
    const wrongSize = `${place.width}x${place.height}`;
    const isWrong = wrongSize !== `${width}x${height}`;
    const isNews = isWrong && wrongSize !== refusedSize;
    refusedSize = isWrong ? wrongSize : '';
    if (isNews) window.get_window()?.move_resize(place.x, place.y, width, height);
    Object.assign(place, { width, height });
    return isNews;
  }

  /**
   * GDK may have noted the place of a moment on the way, and looks there for whatever is dropped on the window. Asking for
   * the place that it has makes the window manager tell it once more.
   */
  function correctGdk(place: WireRect): void {
    const surface = window.get_window();
    if (!surface || isSame(place, corrected)) return;
    const [, x, y] = surface.get_origin();
    const [notedX, notedY] = surface.get_position();
    if (x === notedX && y === notedY) return;
    corrected = place;
    surface.move_resize(place.x, place.y, place.width, place.height);
  }

  window.connect('configure-event', () => {
    stir();
    return false;
  });
  window.connect('map-event', () => {
    shownAt = GLib.get_monotonic_time();
    return false;
  });
  window.connect('unmap', () => {
    shownAt = Number.POSITIVE_INFINITY;
  });

  return {
    asked(place) {
      known = place;
      lastStir = GLib.get_monotonic_time();
    },
    stop() {
      if (timer) GLib.source_remove(timer);
    },
  };
}

/** The frame's corner, and the content's size. On Wayland nobody knows the corner, so it stays what the host takes it for. */
function placeOf(window: Gtk.Window, known: WireRect): WireRect {
  const [x, y] = isWayland() ? [known.x, known.y] : window.get_position();
  const surface = window.get_window();
  return { x, y, width: surface?.get_width() ?? 0, height: surface?.get_height() ?? 0 };
}

const isSame = (one: WireRect, other: WireRect | undefined) =>
  one.x === other?.x && one.y === other.y && one.width === other.width && one.height === other.height;
