/** Which monitor a place of the desktop belongs to. */
import Gdk from 'gi://Gdk?version=3.0';
import type { Box, Point } from './sheet';

/** The nearest one where there is none. */
export function monitorAt(point: Point): Gdk.Monitor {
  const display = Gdk.Display.get_default();
  const monitors = Array.from({ length: display.get_n_monitors() }, (_, at) => display.get_monitor(at));
  const distance = (monitor: Gdk.Monitor) => {
    const nearest = moveInside(monitor.get_geometry(), { ...point, width: 1, height: 1 });
    return Math.hypot(point.x - nearest.x, point.y - nearest.y);
  };
  return monitors
    .filter(monitor => monitor !== null)
    .reduce((nearest, monitor) => (distance(monitor) < distance(nearest) ? monitor : nearest));
}

export function whenMonitorsChange(react: () => void): void {
  const screen = Gdk.Screen.get_default();
  screen.connect('monitors-changed', react);
  screen.connect('size-changed', react);
}

export const hasMonitors = () => Gdk.Display.get_default().get_n_monitors() > 0;

/** Its nearest place at which nothing of it is cut off. */
export function moveInside(edges: Box, { x, y, width, height }: Box): Point {
  return {
    x: Math.max(edges.x, Math.min(x, edges.x + edges.width - width)),
    y: Math.max(edges.y, Math.min(y, edges.y + edges.height - height)),
  };
}
