/** One transparent surface on the layer shell, on which a part of the pet's window can be seen. Clicks go through it unless it takes them. */
import type Gdk from 'gi://Gdk?version=3.0';
import Gtk from 'gi://Gtk?version=3.0';
import GtkLayerShell from 'gi://GtkLayerShell?version=0.1';
import Cairo from 'cairo';
import { edgesOf } from '../monitors';
import type { Box, Frame, Point } from './frame';

export interface Sheet {
  readonly window: Gtk.Window;
  /** Of the pet's window. */
  readonly part: Box;
  /** Goes to where its part is when the window's corner is at this place of the desktop, which is on this monitor. */
  place(corner: Point, monitor: Gdk.Monitor): void;
  /** Settles once this, or something newer, is drawn, or at once while nothing of it can be seen. */
  show(frame: Frame | undefined): Promise<void>;
  takeClicks(where: Cairo.Region): void;
}

/** What lies wholly beside its monitor isn't drawn any more, and could never come back. So much stays, panels or not. */
const leastInside = 50;

/** `closed`: the desktop has closed it, since its monitor went. It can be shown again. */
export function openSheet(part: Box, corner: Point, monitor: Gdk.Monitor, closed: () => void): Sheet {
  const { width, height } = part;
  let presentMonitor: Gdk.Monitor | undefined;
  let shown: Frame | undefined;
  /** How far its picture is moved in it, where it has to stay inside. */
  let shift: Point = { x: 0, y: 0 };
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
  takeClicks(new Cairo.Region());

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
      const { x, y } = shown.pictureAt;
      context.setSourceSurface(shown.picture, x - part.x + shift.x, y - part.y + shift.y);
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
    const edges = edgesOf(on);
    const wanted = { x: x + part.x - edges.x, y: y + part.y - edges.y };
    const left = within(wanted.x, leastInside - width, edges.width - leastInside);
    const top = within(wanted.y, leastInside - height, edges.height - leastInside);
    GtkLayerShell.set_margin(window, GtkLayerShell.Edge.LEFT, left);
    GtkLayerShell.set_margin(window, GtkLayerShell.Edge.TOP, top);
    const next = { x: wanted.x - left, y: wanted.y - top };
    if (next.x !== shift.x || next.y !== shift.y) window.queue_draw_area(0, 0, width, height);
    shift = next;
  }

  function takeClicks(where: Cairo.Region): void {
    window.input_shape_combine_region(where);
    // It goes out with the next drawing.
    window.queue_draw_area(0, 0, 1, 1);
  }

  function redraw({ x, y, width, height }: Box): void {
    window.queue_draw_area(x - part.x + shift.x, y - part.y + shift.y, width, height);
  }

  return {
    window,
    part,
    place,
    takeClicks,
    show(frame) {
      for (const box of [shown, frame]) if (box) redraw(box);
      shown = frame;
      window.queue_draw_area(0, 0, 1, 1);
      return new Promise(drawn => {
        if (window.get_visible()) whenDrawn.push(drawn);
        else drawn();
      });
    },
  };
}

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));
