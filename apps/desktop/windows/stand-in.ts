/**
 * A window that grows shows its old picture at its new corner until its page has drawn a new one, and whatever stood still in
 * it jumps. So it grows beside all screens, while a picture of it stands in its place.
 */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import Cairo from 'cairo';
import type { WireRect } from '../protocol/window-process';

/** How long desktops take to show what has been drawn. */
const untilSeenMs = 60;
/** For a display that is busy, or a page that hangs. */
const mostDrawingMs = 500;
const besideAllScreens = { x: -20_000, y: 0 };
/** A callback that falls into a garbage collection is dropped, and its timer with it. */
const rescueMs = 200;

export interface UnseenGrowth {
  /** Goes with the window, on its feet. */
  follow(place: WireRect): void;
  /** There is nothing to see of the window any more. */
  stop(): void;
}

export interface GrowingWindow {
  readonly gtk: Gtk.Window;
  readonly surface: Gdk.Window;
  /** Where it belongs, in its new size. */
  place(): WireRect;
  moveTo(place: WireRect): void;
  /** Settles when its page fills the height. */
  drawn(height: number): Promise<unknown>;
  grown(): void;
}

export function growUnseen({ gtk, surface, place, moveTo, drawn, grown }: GrowingWindow): UnseenGrowth {
  const [width, height] = [surface.get_width(), surface.get_height()];
  const standIn = new Gtk.Window({ type: Gtk.WindowType.POPUP, title: '' });
  let isOver = false;

  async function grow(): Promise<void> {
    await Promise.race([painted, pause(mostDrawingMs)]);
    await pause(untilSeenMs);
    let size: WireRect;
    do {
      if (isOver) return;
      size = place();
      moveTo({ ...size, ...besideAllScreens });
      await Promise.race([drawn(size.height), pause(mostDrawingMs)]);
    } while (size.width !== place().width || size.height !== place().height);
    if (isOver) return;
    moveTo(place());
    await pause(untilSeenMs);
    stop();
  }

  function stop(): void {
    if (isOver) return;
    isOver = true;
    standIn.destroy();
    grown();
  }

  const [x, y] = gtk.get_position();
  const picture = pictureOf(surface);
  standIn.set_visual(gtk.get_screen().get_rgba_visual());
  standIn.set_app_paintable(true);
  // Desktops fade other windows in.
  standIn.set_type_hint(Gdk.WindowTypeHint.DOCK);
  standIn.set_default_size(width, height);
  standIn.move(x, y);
  const painted = new Promise<void>(resolve =>
    standIn.connect('draw', (_, context) => {
      context.setSourceSurface(picture, 0, 0);
      context.paint();
      context.$dispose();
      resolve();
      return false;
    }),
  );
  standIn.realize();
  standIn.input_shape_combine_region(new Cairo.Region());
  standIn.show();
  void grow();

  return {
    follow: to =>
      standIn.move(Math.round(to.x + (to.width - width) / 2), Math.round(to.y + to.height - height)),
    stop,
  };
}

/** As the display server has it. */
function pictureOf(surface: Gdk.Window): Cairo.Surface {
  const size = [surface.get_width(), surface.get_height()] as const;
  const picture = surface.create_similar_surface(Cairo.Content.COLOR_ALPHA, ...size);
  const context = new Cairo.Context(picture);
  Gdk.cairo_set_source_window(context, surface, 0, 0);
  context.paint();
  context.$dispose();
  return picture;
}

const pause = (ms: number): Promise<void> =>
  new Promise(done => {
    for (const wait of [ms, ms + rescueMs])
      GLib.timeout_add(GLib.PRIORITY_DEFAULT, wait, () => {
        done();
        return false;
      });
  });
