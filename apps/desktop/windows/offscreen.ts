/** A window that only the host sees: it gets a picture after each change, and says what the pointer does there. */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import Cairo from 'cairo';
import type {
  WindowChangeRecord,
  WindowRecord,
  WireLook,
  WireRect,
  WireRound,
  WireTouch,
} from '../protocol/window-process';
import { windowPainted } from '../protocol/window-process';
import { pageDrawn } from './cover';
import { createHand } from './hand';
import { sharpestScale } from './monitors';
import { createPage } from './page';
import { sendPicture } from './picture';
import type { DesktopWindow, WindowDeps } from './window';

export interface OffscreenWindow extends DesktopWindow {
  /** At once and as a whole for a new `watch`, then as soon as there is another one. Null for whoever is not the last to ask. */
  picture(watch: number, isSharp: boolean): Promise<WireLook | null>;
  touch(touch: WireTouch): void;
}

/** No pet has more frames in a round. */
const mostRemembered = 8;
/** The number of what won't come again. */
const never = 0;

export function createOffscreenWindow(record: WindowRecord, deps: WindowDeps): OffscreenWindow {
  const { host } = deps;
  const { id } = record;
  const { width, height } = record.bounds;
  const window = new Gtk.OffscreenWindow();
  window.set_visual(window.get_screen().get_rgba_visual());
  window.set_app_paintable(true);

  const takePicture = () => sendPicture(host, window.get_pixbuf(), 1);

  const page = createPage(id, record, {
    host,
    session: deps.session,
    neighbour: deps.neighbour,
    scripts: deps.scripts,
    painted: () => host.tell(windowPainted, id),
    photograph: takePicture,
    keyboard: () => {},
  });
  const view = page.widget;
  view.set_size_request(width, height);
  window.add(view);
  view.show();
  window.realize();
  // GTK gives it the desktop's pixels, though the page draws for the screen's.
  const scale = sharpestScale();
  (window.get_window() as Gdk.Window).connect(
    'create-surface',
    (_: unknown, width: number, height: number) => {
      const surface = new Cairo.ImageSurface(Cairo.Format.ARGB32, width * scale, height * scale);
      surface.setDeviceScale(scale, scale);
      return surface;
    },
  );

  // Pictures

  const all: WireRect = { x: 0, y: 0, width, height };
  /** Where the moving pictures will change with the next drawing, and what has been drawn since the last answer. */
  let due: WireRect | undefined;
  let changed: WireRect | undefined = all;
  /** Under which numbers the host remembers the present page with these frames of its moving pictures. */
  const remembered = new Map<string, number>();
  let drawnFrames: string | undefined;
  /** What it shows by itself, but hasn't been told yet. */
  let round: WireRound | undefined;
  const painter = deps.pictures.paintOn(view, window.get_window() as Gdk.Window, {
    redrawn: area => {
      due = around(due, area);
    },
    repeats({ frames, ...pace }) {
      const numbers = frames.map(frame => remembered.get(frame) ?? never);
      if (changed || numbers.includes(never)) return false;
      round = { ...pace, numbers };
      send();
      return true;
    },
  });
  view.connect('draw', (_, context) => {
    const [left, , right] = context.clipExtents();
    context.$dispose();
    // The page itself is always drawn as a whole.
    const drawn = due && right - left < width ? due : all;
    if (drawn === all) remembered.clear();
    changed = around(changed, drawn);
    due = round = undefined;
    drawnFrames = painter.drawnFrames();
    return false;
  });

  let lastWatch = 0;
  let isSharp = false;
  let answer: ((look: WireLook | Promise<WireLook> | null) => void) | undefined;
  let wasShown = false;
  /** Whether its view has a picture of now: not that of before it was hidden. */
  let isSeen = false;
  let shows = 0;

  /** Whatever was shown without a drawing is missing here. */
  function drawAnew(): void {
    remembered.clear();
    round = undefined;
    view.queue_draw_area(0, 0, width, height);
  }

  function numberOf(frames: string | undefined): number {
    if (frames === undefined) return never;
    if (!remembered.has(frames) && remembered.size < mostRemembered)
      remembered.set(frames, remembered.size + 1);
    return remembered.get(frames) ?? never;
  }

  /** Rejects where there is no room for it. */
  async function take({ x, y, width, height }: WireRect): Promise<WireLook> {
    const number = numberOf(drawnFrames);
    const pixels = isSharp ? scale : 1;
    const surface = window.get_surface();
    surface.setDeviceScale(scale / pixels, scale / pixels);
    const place = [x, y, width, height].map(length => length * pixels) as [number, number, number, number];
    const part = Gdk.pixbuf_get_from_surface(surface, ...place);
    surface.setDeviceScale(scale, scale);
    return { change: { ...sendPicture(host, part, pixels), x: place[0], y: place[1], number } };
  }

  function send(): void {
    if (!answer || !isSeen) return;
    if (round) answer({ round });
    else if (changed) {
      answer(take(changed));
      changed = undefined;
    } else return;
    answer = round = undefined;
  }

  // One drawing comes in several pieces.
  window.connect('damage-event', () => {
    host.worked();
    GLib.idle_add(GLib.PRIORITY_DEFAULT, () => {
      send();
      return false;
    });
    return false;
  });

  async function show(): Promise<void> {
    const show = ++shows;
    window.show();
    if (wasShown) await pageDrawn(page, { width, height });
    if (show !== shows) return;
    wasShown = isSeen = true;
    drawAnew();
    changed = all;
    send();
  }

  function hide(): void {
    shows++;
    isSeen = false;
    window.hide();
  }

  // Orders

  const apply: { [K in keyof WindowChangeRecord]?: (value: NonNullable<WindowChangeRecord[K]>) => void } = {
    visible: visible => (visible ? void show() : hide()),
    movingPictures(pictures) {
      drawAnew();
      painter.show(pictures);
    },
    opacity: opacity => view.set_opacity(opacity),
  };

  function change({ glow, ...changes }: WindowChangeRecord): void {
    if (glow !== undefined) {
      drawAnew();
      painter.shine(glow);
    }
    for (const [name, value] of Object.entries(changes))
      (apply[name as keyof WindowChangeRecord] as ((value: unknown) => void) | undefined)?.(value);
  }

  const { movingPictures, glow, opacity, visible } = record;
  change({ movingPictures, glow, opacity, visible });
  if (record.page.url) page.load(record.page.url, record.page.load);

  return {
    gtk: undefined,
    page,
    processGroup: record.page.processGroup,
    place() {},
    change,
    focus() {},
    drag() {},
    nativeId: () => null,
    picture(watch, isSharpWanted) {
      isSharp = isSharpWanted;
      answer?.(null);
      if (watch !== lastWatch) {
        drawAnew();
        changed = all;
      }
      lastWatch = watch;
      return new Promise(resolve => {
        answer = resolve;
        send();
      });
    },
    touch: createHand(view),
    destroy(isLast) {
      answer?.(null);
      // A drawing may still be on its way, and touching this window then would end the process.
      hide();
      painter.stop();
      page.end(isLast);
      window.destroy();
    },
  };
}

function around(one: WireRect | undefined, other: WireRect): WireRect {
  if (!one) return other;
  const [x, y] = [Math.min(one.x, other.x), Math.min(one.y, other.y)];
  return {
    x,
    y,
    width: Math.max(one.x + one.width, other.x + other.width) - x,
    height: Math.max(one.y + one.height, other.y + other.height) - y,
  };
}
