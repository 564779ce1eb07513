/** Keys that KDE's window manager passes on from wherever the focus is, asked for on the session bus. */
import GLib from 'gi://GLib';
import { holdKdeShortcuts, kdeHasShortcuts, kdeShortcutPressed } from '../protocol/window-process';
import { type Bus, call, onName, onSessionBus, onSignal, sessionBus } from './bus';
import type { Host } from './host';

const windowManager = 'org.kde.KWin';
const service = { name: 'org.kde.kglobalaccel', path: '/kglobalaccel', iface: 'org.kde.KGlobalAccel' };
const component = 'org.kde.kglobalaccel.Component';
/** The keys are in use now, and count more than those that the service remembers. */
const presentAndOurs = 2 | 4;
/** Nobody lets go of a key and presses it again as soon as this. */
const shortestPauseMs = 20;
/** A key that is held down repeats by then. Older services don't tell when it is let go. */
const longestUntilRepeatMs = 1_000;

export function serveKdeShortcuts(host: Host, name: string): void {
  /** Whose presses are passed on. */
  let ours: string | undefined;
  /** The shortcuts whose keys are down, with the timers that forget them. */
  const down = new Map<unknown, number>();

  function staysDown(accelerator: unknown, forMs: number): void {
    const earlier = down.get(accelerator);
    if (earlier !== undefined) GLib.source_remove(earlier);
    // After any signal that has already come.
    const timer = GLib.timeout_add(GLib.PRIORITY_LOW, forMs, () => {
      down.delete(accelerator);
      return false;
    });
    down.set(accelerator, timer);
  }

  onSessionBus(bus => {
    if (!bus) return host.tell(kdeHasShortcuts, false);
    for (const either of [windowManager, service.name])
      onName(bus, either, async () => host.tell(kdeHasShortcuts, await isWindowManagers(bus)));
    onSignal(bus, component, 'globalShortcutPressed', ([owner, accelerator]) => {
      if (owner !== ours) return;
      if (!down.has(accelerator)) host.tell(kdeShortcutPressed, accelerator as string);
      staysDown(accelerator, longestUntilRepeatMs);
    });
    onSignal(bus, component, 'globalShortcutReleased', ([owner, accelerator]) => {
      if (owner === ours) staysDown(accelerator, shortestPauseMs);
    });
  });

  host.answer(holdKdeShortcuts, async (owner, shortcuts) => {
    const bus = await sessionBus();
    if (!bus) throw new Error('There is no session bus');
    ours = owner;
    const ask = async (method: string, type: string, ...args: unknown[]) =>
      (await call(bus, service, method, new GLib.Variant(type, args))).recursiveUnpack() as unknown[];
    const giveBack = (accelerator: string) => ask('unregister', '(ss)', owner, accelerator);

    const [known] = (await ask('allActionsForComponent', '(as)', [owner, '', '', ''])) as [string[][]];
    for (const [, accelerator = ''] of known)
      if (!shortcuts.some(shortcut => shortcut.accelerator === accelerator)) await giveBack(accelerator);

    const granted: string[] = [];
    for (const { accelerator, keys } of shortcuts) {
      const action = [owner, accelerator, name, accelerator];
      await ask('doRegister', '(as)', action);
      // Each could be a sequence of four.
      const sequences = keys.map(key => [[key, 0, 0, 0]]);
      const [got] = await ask('setShortcutKeys', '(asa(ai)u)', action, sequences, presentAndOurs);
      if ((got as [number[]][]).every(([[key]]) => key !== 0)) granted.push(accelerator);
      else await giveBack(accelerator);
    }
    return granted;
  });
}

/** Under X11 the service is a program of its own, and hears no more than we do. */
async function isWindowManagers(bus: Bus): Promise<boolean> {
  const daemon = {
    name: 'org.freedesktop.DBus',
    path: '/org/freedesktop/DBus',
    iface: 'org.freedesktop.DBus',
  };
  const ownerOf = async (name: string) =>
    (await call(bus, daemon, 'GetNameOwner', new GLib.Variant('(s)', [name]))).recursiveUnpack() as string[];
  try {
    const [[manager], [owner]] = await Promise.all([ownerOf(windowManager), ownerOf(service.name)]);
    return manager === owner;
  } catch {
    return false;
  }
}
