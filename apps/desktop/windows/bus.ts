/** Calls on the session's and the system's message bus. Either may be missing. */
import Gio from 'gi://Gio';
import type GLib from 'gi://GLib';

export type Bus = Gio.DBusConnection;

function connect(type: Gio.BusType): Promise<Bus | undefined> {
  return new Promise(resolve =>
    Gio.bus_get(type, null, (_, result) => {
      try {
        const bus = Gio.bus_get_finish(result);
        // Otherwise a bus that ends takes this process with it.
        bus.set_exit_on_close(false);
        resolve(bus);
      } catch {
        resolve(undefined);
      }
    }),
  );
}

export const sessionBus: Promise<Bus | undefined> = connect(Gio.BusType.SESSION);
export const systemBus = (): Promise<Bus | undefined> => connect(Gio.BusType.SYSTEM);

export type Remote = { name: string; path: string; iface: string };

/** Rejects where nobody answers. */
export function call(
  bus: Bus,
  { name, path, iface }: Remote,
  method: string,
  args: GLib.Variant | null,
  flags = Gio.DBusCallFlags.NONE,
): Promise<GLib.Variant> {
  return new Promise((resolve, reject) =>
    bus.call(name, path, iface, method, args, null, flags, 5_000, null, (_, result) => {
      try {
        resolve(bus.call_finish(result));
      } catch (error) {
        reject(error);
      }
    }),
  );
}

/** Signals are heard after every answer that came before them. */
export function onSignal(
  bus: Bus,
  iface: string,
  member: string,
  heard: (args: unknown[], sender: string) => void,
): void {
  bus.signal_subscribe(
    null,
    iface,
    member,
    null,
    null,
    Gio.DBusSignalFlags.NONE,
    (_bus, sender, _path, _iface, _signal, args) => {
      // Whoever awaits an answer gets it a step after it has come, so signals take that step as well.
      void Promise.resolve().then(() => heard(args.recursiveUnpack() as unknown[], sender));
    },
  );
}
