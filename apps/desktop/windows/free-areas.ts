/**
 * What panels leave free of each monitor. Nobody tells a program on Wayland. But a surface between two edges gets just that
 * length, so two of them lie on each monitor, a pixel thick and unseen.
 */
import type Gdk from 'gi://Gdk?version=3.0';
import Gtk from 'gi://Gtk?version=3.0';
import Cairo from 'cairo';
import { findLayerShell, type LayerShell } from './layer';

export interface FreeAreas {
  /** Nothing as long as the desktop hasn't told it. */
  sizeOf(monitor: Gdk.Monitor): { width: number; height: number } | undefined;
  /** Monitors came or went. */
  lookAt(monitors: readonly Gdk.Monitor[]): void;
}

/** Nothing where GTK tells the work areas itself, or nobody can. */
export function watchFreeAreas(changed: () => void): FreeAreas | undefined {
  const layerShell = findLayerShell();
  if (!layerShell) return undefined;
  const rulers = new Map<Gdk.Monitor, { width: Ruler; height: Ruler }>();

  return {
    sizeOf(monitor) {
      const { width, height } = rulers.get(monitor) ?? {};
      const size = { width: width?.length(), height: height?.length() };
      return size.width && size.height ? { width: size.width, height: size.height } : undefined;
    },
    lookAt(monitors) {
      for (const [monitor, { width, height }] of rulers) {
        if (monitors.includes(monitor)) continue;
        rulers.delete(monitor);
        width.remove();
        height.remove();
      }
      for (const monitor of monitors) {
        if (rulers.has(monitor)) continue;
        const lay = (side: 'width' | 'height') => layRuler(layerShell, monitor, side, changed);
        rulers.set(monitor, { width: lay('width'), height: lay('height') });
      }
    },
  };
}

interface Ruler {
  length(): number | undefined;
  remove(): void;
}

function layRuler(
  shell: LayerShell,
  monitor: Gdk.Monitor,
  side: 'width' | 'height',
  changed: () => void,
): Ruler {
  let length: number | undefined;
  const window = new Gtk.Window({ type: Gtk.WindowType.TOPLEVEL, title: '' });
  window.set_visual(window.get_screen().get_rgba_visual());
  window.set_app_paintable(true);
  window.set_size_request(1, 1);
  shell.init_for_window(window);
  shell.set_layer(window, shell.Layer.BACKGROUND);
  shell.set_monitor(window, monitor);
  shell.set_exclusive_zone(window, 0);
  const { LEFT, TOP, RIGHT, BOTTOM } = shell.Edge;
  for (const edge of [LEFT, TOP, side === 'width' ? RIGHT : BOTTOM]) shell.set_anchor(window, edge, true);
  window.connect('size-allocate', (_: unknown, size: Gdk.Rectangle) => {
    // Until the desktop has answered, it is as small as it can be.
    if (size[side] <= 1 || size[side] === length) return;
    length = size[side];
    changed();
  });
  window.realize();
  window.input_shape_combine_region(new Cairo.Region());
  window.show();
  return { length: () => length, remove: () => window.destroy() };
}
