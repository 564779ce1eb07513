/** Reports the displays at the start and whenever they change. */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import {
  askPointer,
  displaysAre,
  lookAtDisplays,
  type WireDisplay,
  type WireRect,
} from '../protocol/window-process';
import { besidePanels } from './beside-panels';
import { type FreeAreas, watchFreeAreas } from './free-areas';
import type { Host } from './host';
import { edgesOf, whenMonitorsChange } from './monitors';
import { findPanels } from './panels';
import { type PlasmaPanels, watchPlasmaPanels } from './plasma-panels';
import { pointerPlace } from './pointer';
import { followTextSize, textSize } from './text-size';

/** How long a desktop may take to say what its panels leave free. */
const longestWaitMs = 1_000;

/** Calls `ready` once the host knows of them. */
export function reportDisplays(host: Host, ready: () => void): void {
  const display = Gdk.Display.get_default();
  let known = '';
  let pending = 0;

  function report(isComplete = false): void {
    const monitors = monitorsOf(display);
    freeAreas?.lookAt(monitors.map(({ monitor }) => monitor));
    plasmaPanels?.lookAt(monitors.map(({ name }) => name));
    if (!isComplete && monitors.some(({ monitor }) => freeAreas && !freeAreas.sizeOf(monitor))) return;
    const now = describe(monitors, freeAreas, plasmaPanels);
    const size = textSize();
    const text = JSON.stringify([now, size]);
    // While a cable is being pulled there can be none for a moment.
    if (text === known || now.length === 0) return;
    const isFirst = known === '';
    known = text;
    host.tell(displaysAre, now, size);
    if (isFirst) ready();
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

  const freeAreas = watchFreeAreas(reportSoon);
  const plasmaPanels = freeAreas && watchPlasmaPanels(reportSoon);
  display.connect('monitor-added', reportSoon);
  display.connect('monitor-removed', reportSoon);
  whenMonitorsChange(reportSoon);
  followTextSize(reportSoon);
  host.on(lookAtDisplays, reportSoon);
  // A panel that comes or goes raises no event here, and under Wayland not even the host hears of it.
  GLib.timeout_add(GLib.PRIORITY_DEFAULT, 10_000, () => {
    report(true);
    return true;
  });
  report();
  if (freeAreas)
    GLib.timeout_add(GLib.PRIORITY_DEFAULT, longestWaitMs, () => {
      report(true);
      return false;
    });
  host.answer(askPointer, pointerPlace);
}

type NamedMonitor = { monitor: Gdk.Monitor; name: string };

/** By the name of their sockets, which stay when size and place change. */
function monitorsOf(display: Gdk.Display): NamedMonitor[] {
  const screen = Gdk.Screen.get_default();
  return Array.from({ length: display.get_n_monitors() }, (_, at) => ({
    monitor: display.get_monitor(at),
    name: screen.get_monitor_plug_name(at) ?? 'display',
  })).filter((found): found is NamedMonitor => found.monitor !== null);
}

function describe(
  monitors: readonly NamedMonitor[],
  freeAreas: FreeAreas | undefined,
  plasmaPanels: PlasmaPanels | undefined,
): WireDisplay[] {
  const names = new Map<string, number>();
  const panels = findPanels();
  return [...monitors]
    .sort(({ monitor: one }, { monitor: other }) => Number(other.is_primary()) - Number(one.is_primary()))
    .map(({ monitor, name }) => {
      const count = (names.get(name) ?? 0) + 1;
      names.set(name, count);
      const bounds = edgesOf(monitor);
      const free = freeAreas?.sizeOf(monitor);
      const besidePlasma = plasmaPanels?.freeAreaOf(name);
      return {
        id: count > 1 ? `${name}#${count}` : name,
        bounds,
        workArea: free
          ? workAreaOf(bounds, free, besidePlasma)
          : besidePanels(rect(monitor.get_workarea()), panels),
        scale: monitor.get_scale_factor(),
      };
    });
}

function workAreaOf(
  bounds: WireRect,
  free: Pick<WireRect, 'width' | 'height'>,
  besidePlasma: WireRect | undefined,
): WireRect {
  const isWhole = free.width === bounds.width && free.height === bounds.height;
  if (isWhole && besidePlasma && isInside(besidePlasma, bounds)) return besidePlasma;
  // A layer shell counts places from the corner of what is free.
  return { ...bounds, ...free };
}

const isInside = (inner: WireRect, outer: WireRect) =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.width <= outer.x + outer.width &&
  inner.y + inner.height <= outer.y + outer.height;

const rect = ({ x, y, width, height }: Gdk.Rectangle) => ({ x, y, width, height });
