/** One transparent surface on the layer shell, as large as the pet's window. Clicks go through it unless it takes them. */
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
  /** From the corner of what panels leave free of the monitor. */
  place(corner: Point): void;
  changeMonitor(monitor: Gdk.Monitor): void;
  /** `drawn` is called once this, or something newer, can be seen. */
  show(frame: Frame | undefined, drawn?: () => void): void;
  takeClicks(where: readonly Box[]): void;
}

export function openSheet({ width, height }: Size, monitor: Gdk.Monitor, corner: Point): Sheet {
  let shown: Frame | undefined;
  let whenDrawn = () => {};

  const window = new Gtk.Window({ type: Gtk.WindowType.TOPLEVEL, title: 'Burrowly' });
  window.set_visual(window.get_screen().get_rgba_visual());
  window.set_app_paintable(true);
  window.set_size_request(width, height);
  GtkLayerShell.init_for_window(window);
  GtkLayerShell.set_namespace(window, 'burrowly');
  GtkLayerShell.set_layer(window, GtkLayerShell.Layer.OVERLAY);
  GtkLayerShell.set_monitor(window, monitor);
  // What panels leave free is where the host's places begin.
  GtkLayerShell.set_exclusive_zone(window, 0);
  for (const edge of [GtkLayerShell.Edge.LEFT, GtkLayerShell.Edge.TOP])
    GtkLayerShell.set_anchor(window, edge, true);
  place(corner);
  takeClicks([]);
  window.connect('draw', (_, context) => {
    if (shown) {
      Gdk.cairo_set_source_pixbuf(context, shown.picture, shown.x, shown.y);
      context.paint();
    }
    context.$dispose();
    whenDrawn();
    whenDrawn = () => {};
    return true;
  });
  window.show();

  function place({ x, y }: Point): void {
    GtkLayerShell.set_margin(window, GtkLayerShell.Edge.LEFT, x);
    GtkLayerShell.set_margin(window, GtkLayerShell.Edge.TOP, y);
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
    changeMonitor(next) {
      if (next !== monitor) GtkLayerShell.set_monitor(window, next);
      monitor = next;
    },
    show(frame, drawn = whenDrawn) {
      for (const box of [shown, frame]) if (box) window.queue_draw_area(box.x, box.y, box.width, box.height);
      shown = frame;
      whenDrawn = drawn;
    },
  };
}
