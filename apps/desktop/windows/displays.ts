/** Reports the displays at the start and whenever they change. */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import { askPointer, displaysAre, lookAtDisplays, type WireDisplay } from '../protocol/window-process';
import type { Host } from './host';
import { pointerPlace } from './pointer';

export function reportDisplays(host: Host): void {
  const display = Gdk.Display.get_default();
  const screen = Gdk.Screen.get_default();
  let known = '';
  let pending = 0;

  function report(): void {
    const now = displays(display);
    const text = JSON.stringify(now);
    // While a cable is being pulled there can be none for a moment.
    if (text === known || now.length === 0) return;
    known = text;
    host.tell(displaysAre, now);
  }

  /** One change comes as several signals, and the work areas follow only when the panels have moved. */
  function reportSoon(): void {
    if (pending) GLib.source_remove(pending);
    pending = GLib.timeout_add(GLib.PRIORITY_DEFAULT, 50, () => {
      pending = 0;
      report();
      return false;
    });
  }

  display.connect('monitor-added', reportSoon);
  display.connect('monitor-removed', reportSoon);
  screen.connect('monitors-changed', reportSoon);
  screen.connect('size-changed', reportSoon);
  host.on(lookAtDisplays, reportSoon);
  // A panel that comes or goes raises no event here, and on Wayland not even the host hears of it.
  GLib.timeout_add(GLib.PRIORITY_DEFAULT, 10_000, () => {
    report();
    return true;
  });
  report();
  host.answer(askPointer, pointerPlace);
}

function displays(display: Gdk.Display): WireDisplay[] {
  const monitors = Array.from({ length: display.get_n_monitors() }, (_, at) => display.get_monitor(at));
  const names = new Map<string, number>();
  return monitors
    .filter(monitor => monitor !== null)
    .sort((one, other) => Number(other.is_primary()) - Number(one.is_primary()))
    .map(monitor => {
      // The name of its socket: it stays when size and place change.
      const name = monitor.get_model() ?? 'display';
      const count = (names.get(name) ?? 0) + 1;
      names.set(name, count);
      return {
        id: count > 1 ? `${name}#${count}` : name,
        bounds: rect(monitor.get_geometry()),
        workArea: rect(monitor.get_workarea()),
        scale: monitor.get_scale_factor(),
      };
    });
}

const rect = ({ x, y, width, height }: Gdk.Rectangle) => ({ x, y, width, height });
