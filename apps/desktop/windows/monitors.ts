/** Where the monitors stand, and which of them a place of the desktop belongs to. */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import type { WireRect } from '../protocol/window-process';

type Point = Pick<WireRect, 'x' | 'y'>;

const corners = new Map<Gdk.Monitor, Point>();

export function edgesOf(monitor: Gdk.Monitor): WireRect {
  const { x, y, width, height } = monitor.get_geometry();
  return { x, y, width, height, ...corners.get(monitor) };
}

/** The nearest one where there is none. */
export function monitorAt(point: Point): Gdk.Monitor {
  const distance = (monitor: Gdk.Monitor) => {
    const nearest = moveInside(edgesOf(monitor), { ...point, width: 1, height: 1 });
    return Math.hypot(point.x - nearest.x, point.y - nearest.y);
  };
  return monitorsOf(Gdk.Display.get_default()).reduce((nearest, monitor) =>
    distance(monitor) < distance(nearest) ? monitor : nearest,
  );
}

/** Its nearest place at which nothing of it is cut off. */
export function moveInside(edges: WireRect, { x, y, width, height }: WireRect): Point {
  return {
    x: Math.max(edges.x, Math.min(x, edges.x + edges.width - width)),
    y: Math.max(edges.y, Math.min(y, edges.y + edges.height - height)),
  };
}

export const sharpestScale = () =>
  Math.max(1, ...monitorsOf(Gdk.Display.get_default()).map(monitor => monitor.get_scale_factor()));

export const hasMonitors = () => Gdk.Display.get_default().get_n_monitors() > 0;

export function whenMonitorsChange(react: () => void): void {
  const screen = Gdk.Screen.get_default();
  for (const signal of ['monitors-changed', 'size-changed'])
    screen.connect(signal, () => {
      lookForCorners();
      react();
    });
}

/**
 * GDK takes a monitor to stand at the desktop's corner once sway has changed its resolution. A connection that is opened after
 * that knows better.
 */
function lookForCorners(): void {
  corners.clear();
  const name = GLib.getenv('SWAYSOCK') && GLib.getenv('WAYLAND_DISPLAY');
  const display = Gdk.Display.get_default();
  if (!name || display.get_name() !== name) return;
  const fresh = Gdk.Display.open(name);
  if (!fresh) return;
  const monitors = monitorsOf(fresh);
  for (const [at, monitor] of monitorsOf(display).entries()) {
    const { x, y } = (monitors[at] ?? monitor).get_geometry();
    corners.set(monitor, { x, y });
  }
  fresh.close();
}

function monitorsOf(display: Gdk.Display): Gdk.Monitor[] {
  return Array.from({ length: display.get_n_monitors() }, (_, at) => display.get_monitor(at)).filter(
    monitor => monitor !== null,
  );
}
