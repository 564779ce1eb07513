/**
 * The pet's surface: as large as its window, transparent, and open to clicks wherever nothing is seen. It belongs to one
 * monitor, on which it is cut off at the edges.
 */
import Gdk from 'gi://Gdk?version=3.0';
import GdkPixbuf from 'gi://GdkPixbuf';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import GtkLayerShell from 'gi://GtkLayerShell?version=0.1';
import Cairo from 'cairo';

export type Point = { x: number; y: number };
export type Size = { width: number; height: number };
type Box = Point & Size;

export interface Surface {
  readonly window: Gtk.Window;
  /** On the desktop, of the whole surface. */
  corner(): Point;
  /** What is shown, on the surface. */
  frame(): Box;
  showFrame(message: DataView): void;
  /** Stays on its monitor. */
  slideTo(corner: Point): void;
  /** Goes to the monitor on which the pet stands then. */
  moveTo(corner: Point): void;
  /** Goes to the monitor of this point, and nothing of it stays behind. */
  settleAt(point: Point): void;
  setVisible(visible: boolean): void;
}

export function openSurface(size: Size, start: Point, ready: () => void): Surface {
  let corner = start;
  let monitor = monitorAt(bodyAt(start));
  let frame: Box & { picture?: GdkPixbuf.Pixbuf } = { x: 0, y: 0, ...size };
  let shape = '';
  let isReady = false;
  let visible = true;

  const window = createLayerWindow(size);
  window.connect('draw', (_, context) => {
    if (frame.picture) {
      Gdk.cairo_set_source_pixbuf(context, frame.picture, frame.x, frame.y);
      context.paint();
    }
    context.$dispose();
    // Nothing is drawn before the desktop has taken the surface up.
    if (!isReady) {
      isReady = true;
      ready();
      window.set_visible(visible);
    }
    return true;
  });
  GtkLayerShell.set_monitor(window, monitor);
  slideTo(start);
  window.show();

  function showFrame(message: DataView): void {
    const [x, y, width, height, stride] = [0, 4, 8, 12, 16].map(at => message.getInt32(at, true)) as [
      number,
      number,
      number,
      number,
      number,
    ];
    const pixels = new Uint8Array(message.buffer, message.byteOffset + 20, stride * height);
    const picture = GdkPixbuf.Pixbuf.new_from_bytes(
      new GLib.Bytes(pixels),
      GdkPixbuf.Colorspace.RGB,
      true,
      8,
      width,
      height,
      stride,
    );
    window.queue_draw_area(frame.x, frame.y, frame.width, frame.height);
    window.queue_draw_area(x, y, width, height);
    frame = { x, y, width, height, picture };
    takeClicksOn(seenStrips(pixels, frame, stride));
  }

  function takeClicksOn(strips: Box[]): void {
    const text = JSON.stringify(strips);
    if (text === shape) return;
    shape = text;
    const region = new Cairo.Region();
    for (const strip of strips) region.unionRectangle(new Gdk.Rectangle(strip));
    window.input_shape_combine_region(region);
  }

  function slideTo(to: Point): void {
    corner = to;
    const { x, y } = monitor.get_geometry();
    GtkLayerShell.set_margin(window, GtkLayerShell.Edge.LEFT, corner.x - x);
    GtkLayerShell.set_margin(window, GtkLayerShell.Edge.TOP, corner.y - y);
  }

  function changeTo(next: Gdk.Monitor): void {
    if (next === monitor) return;
    monitor = next;
    GtkLayerShell.set_monitor(window, monitor);
  }

  /** A window has its pet at the bottom, in the middle. */
  function bodyAt({ x, y }: Point): Point {
    return { x: x + size.width / 2, y: y + size.height * 0.8 };
  }

  return {
    window,
    corner: () => corner,
    frame: () => frame,
    showFrame,
    slideTo,
    moveTo(to) {
      changeTo(monitorAt(bodyAt(to)));
      slideTo(to);
    },
    settleAt(point) {
      const next = monitorAt(point);
      if (next === monitor) return;
      changeTo(next);
      const edges = next.get_geometry();
      slideTo({
        x: within(edges.x, corner.x + frame.x, edges.x + edges.width - frame.width) - frame.x,
        y: within(edges.y, corner.y + frame.y, edges.y + edges.height - frame.height) - frame.y,
      });
    },
    setVisible(now) {
      visible = now;
      if (isReady) window.set_visible(visible);
    },
  };
}

function createLayerWindow({ width, height }: Size): Gtk.Window {
  const window = new Gtk.Window({ type: Gtk.WindowType.TOPLEVEL, title: 'Burrowly' });
  window.set_visual(window.get_screen().get_rgba_visual());
  window.set_app_paintable(true);
  window.set_size_request(width, height);
  GtkLayerShell.init_for_window(window);
  GtkLayerShell.set_namespace(window, 'burrowly');
  GtkLayerShell.set_layer(window, GtkLayerShell.Layer.OVERLAY);
  // Places count from the corner of what panels leave free, as the host's do.
  GtkLayerShell.set_exclusive_zone(window, 0);
  for (const edge of [GtkLayerShell.Edge.LEFT, GtkLayerShell.Edge.TOP])
    GtkLayerShell.set_anchor(window, edge, true);
  window.input_shape_combine_region(new Cairo.Region());
  return window;
}

const within = (least: number, value: number, most: number) => Math.max(least, Math.min(value, most));

/** The nearest one where there is none. */
function monitorAt({ x, y }: Point): Gdk.Monitor {
  const display = Gdk.Display.get_default();
  const distance = (monitor: Gdk.Monitor) => {
    const edges = monitor.get_geometry();
    const inside = {
      x: within(edges.x, x, edges.x + edges.width - 1),
      y: within(edges.y, y, edges.y + edges.height - 1),
    };
    return Math.hypot(x - inside.x, y - inside.y);
  };
  const monitors = Array.from({ length: display.get_n_monitors() }, (_, at) => display.get_monitor(at));
  return monitors
    .filter(monitor => monitor !== null)
    .reduce((nearest, monitor) => (distance(monitor) < distance(nearest) ? monitor : nearest));
}

const stripPx = 4;
/** Shadows are fainter, and belong to whatever lies below. */
const leastAlpha = 80;

/** Where something is seen, in strips of a few pixels. */
function seenStrips(pixels: Uint8Array, frame: Box, stride: number): Box[] {
  const strips: Box[] = [];
  for (let y = 0; y < frame.height; y += stripPx) {
    let start = -1;
    for (let x = 0; x < frame.width + stripPx; x += stripPx) {
      const isSeen = x < frame.width && (pixels[y * stride + x * 4 + 3] as number) >= leastAlpha;
      if (isSeen && start < 0) start = x;
      if (isSeen || start < 0) continue;
      strips.push({ x: frame.x + start, y: frame.y + y, width: x - start, height: stripPx });
      start = -1;
    }
  }
  return strips;
}
