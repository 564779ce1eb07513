/** What Plasma's panels leave free. Before Plasma 6 they don't stand on the layer shell, which then knows nothing of them. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import type { WireRect } from '../protocol/window-process';
import { type Bus, call, onName, onSessionBus } from './bus';

export interface PlasmaPanels {
  /** Nothing as long as Plasma hasn't told it, or where it doesn't run. */
  freeAreaOf(screen: string): WireRect | undefined;
  /** It tells of no change, so it has to be asked now and then. */
  lookAt(screens: readonly string[]): void;
}

const plasma = {
  name: 'org.kde.plasmashell',
  path: '/StrutManager',
  iface: 'org.kde.PlasmaShell.StrutManager',
};

export function watchPlasmaPanels(changed: () => void): PlasmaPanels {
  const areas = new Map<string, WireRect>();
  let bus: Bus | undefined;

  onSessionBus(session => {
    bus = undefined;
    if (!session) return;
    onName(session, plasma.name, isThere => {
      bus = isThere ? session : undefined;
      areas.clear();
      changed();
    });
  });

  async function ask(bus: Bus, screen: string): Promise<void> {
    const name = new GLib.Variant('(s)', [screen]);
    const answer = await call(bus, plasma, 'availableScreenRect', name, Gio.DBusCallFlags.NO_AUTO_START);
    const [[x, y, width, height]] = answer.recursiveUnpack() as [[number, number, number, number]];
    const known = areas.get(screen);
    if (known?.x === x && known.y === y && known.width === width && known.height === height) return;
    areas.set(screen, { x, y, width, height });
    changed();
  }

  return {
    freeAreaOf: screen => areas.get(screen),
    lookAt(screens) {
      // While it starts, or ends, it doesn't answer.
      if (bus) for (const screen of screens) ask(bus, screen).catch(() => {});
    },
  };
}
