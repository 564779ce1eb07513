/** One transparent surface on the layer shell, on which a pet can be seen. Clicks go through it unless it takes them. */
import Gdk from 'gi://Gdk?version=3.0';
import type GdkPixbuf from 'gi://GdkPixbuf';
import Gtk from 'gi://Gtk?version=3.0';
import GtkLayerShell from 'gi://GtkLayerShell?version=0.1';
import Cairo from 'cairo';

export type Point = { x: number; y: number };
export type Size = { width: number; height: number };
export type Box = Point & Size;
export type Frame = Box & { picture: GdkPixbuf.Pixbuf };

export interface Sheet {
  readonly window: Gtk.Window;
  /** Goes to a place of the desktop, which is on this monitor. */
  place(corner: Point, monitor: Gdk.Monitor): void;
  /** Settles once this, or something newer, is drawn, or at once while nothing of it can be seen. */
  show(frame: Frame | undefined): Promise<void>;
  takeClicks(where: readonly Box[]): void;
}

/** What lies wholly beside its monitor isn't drawn any more, and could never come back. So much stays, panels or not. */
const leastInside = 50;

interface SheetOptions {
  /** So much larger it is on every side. */
  reach?: number;
  /** The desktop has closed it, since its monitor went. It can be shown again. */
  closed?(): void;
}

export function openSheet(
  size: Size,
  corner: Point,
  monitor: Gdk.Monitor,
  { reach = 0, closed = () => {} }: SheetOptions = {},
): Sheet {
  const [width, height] = [size.width + 2 * reach, size.height + 2 * reach];
  let presentMonitor: Gdk.Monitor | undefined;
  let shown: Frame | undefined;
  let whenDrawn: (() => void)[] = [];

  const window = new Gtk.Window({ type: Gtk.WindowType.TOPLEVEL, title: 'Burrowly' });
  window.set_visual(window.get_screen().get_rgba_visual());
  window.set_app_paintable(true);
  window.set_size_request(width, height);
  GtkLayerShell.init_for_window(window);
  GtkLayerShell.set_namespace(window, 'burrowly');
  GtkLayerShell.set_layer(window, GtkLayerShell.Layer.OVERLAY);
  // What panels leave free is where the host's places begin.
  GtkLayerShell.set_exclusive_zone(window, 0);
  for (const edge of [GtkLayerShell.Edge.LEFT, GtkLayerShell.Edge.TOP])
    GtkLayerShell.set_anchor(window, edge, true);
  place(corner, monitor);
  takeClicks([]);
  function tellDrawn(): void {
    for (const tell of whenDrawn) tell();
    whenDrawn = [];
  }

  window.connect('delete-event', () => {
    window.hide();
    tellDrawn();
    closed();
    return true;
  });
  window.connect('draw', (_, context) => {
    if (shown) {
      Gdk.cairo_set_source_pixbuf(context, shown.picture, shown.x + reach, shown.y + reach);
      context.paint();
    }
    context.$dispose();
    tellDrawn();
    return true;
  });
  window.show();

  function place({ x, y }: Point, on: Gdk.Monitor): void {
    if (on !== presentMonitor) GtkLayerShell.set_monitor(window, on);
    presentMonitor = on;
    const edges = on.get_geometry();
    const left = within(x - edges.x - reach, leastInside - width, edges.width - leastInside);
    const top = within(y - edges.y - reach, leastInside - height, edges.height - leastInside);
    GtkLayerShell.set_margin(window, GtkLayerShell.Edge.LEFT, left);
    GtkLayerShell.set_margin(window, GtkLayerShell.Edge.TOP, top);
  }

  function takeClicks(where: readonly Box[]): void {
    const region = new Cairo.Region();
    for (const box of where) region.unionRectangle(new Gdk.Rectangle(box));
    window.input_shape_combine_region(region);
  }

  return {
    window,
    place,
    takeClicks,
    show(frame) {
      const corner = { x: -reach, y: -reach, width: 1, height: 1 };
      for (const box of [shown, frame, corner])
        if (box) window.queue_draw_area(box.x + reach, box.y + reach, box.width, box.height);
      shown = frame;
      return new Promise(drawn => {
        if (window.get_visible()) whenDrawn.push(drawn);
        else drawn();
      });
    },
  };
}

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));
