/** The desktop's layer shell: on Wayland, windows stand at a place of their own only there. */
import type Gdk from 'gi://Gdk?version=3.0';
import type Gtk from 'gi://Gtk?version=3.0';
import type { WireRect } from '../protocol/window-process';
import { isWayland } from './backend';
import { edgesOf, monitorAt } from './monitors';

export type LayerShell = typeof imports.gi.GtkLayerShell;

/** Nothing where it isn't installed, or the desktop has none. */
export function findLayerShell(): LayerShell | undefined {
  if (!isWayland()) return undefined;
  try {
    const { GtkLayerShell } = imports.gi;
    return GtkLayerShell.is_supported() ? GtkLayerShell : undefined;
  } catch {
    return undefined;
  }
}

/** For a window that isn't realized yet. Answers what moves it. */
export function standOnLayer(window: Gtk.Window, start: WireRect): ((place: WireRect) => void) | undefined {
  const shell = findLayerShell();
  if (!shell) return undefined;
  const { LEFT, TOP } = shell.Edge;
  let monitor: Gdk.Monitor | undefined;
  shell.init_for_window(window);
  shell.set_layer(window, shell.Layer.OVERLAY);
  shell.set_exclusive_zone(window, 0);
  for (const edge of [LEFT, TOP]) shell.set_anchor(window, edge, true);

  function moveTo({ x, y, width, height }: WireRect): void {
    const next = monitorAt({ x: x + width / 2, y: y + height / 2 });
    // It would vanish for a moment.
    if (next !== monitor) shell?.set_monitor(window, next);
    monitor = next;
    const edges = edgesOf(next);
    shell?.set_margin(window, LEFT, x - edges.x);
    shell?.set_margin(window, TOP, y - edges.y);
  }
  moveTo(start);
  return moveTo;
}
