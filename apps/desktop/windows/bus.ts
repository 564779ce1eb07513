/** Calls on the session's and the system's message bus. Either may be missing. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';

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

const users: ((bus: Bus | undefined) => void)[] = [];
let session = connect(Gio.BusType.SESSION).then(watchOver);
const reconnectAfterMs = 3_000;

/** Nothing where there is none, and while it is being started again. */
export const sessionBus = (): Promise<Bus | undefined> => session;

/** Hands over the session's bus, nothing when it ends, and the next one when that is there. */
export function onSessionBus(use: (bus: Bus | undefined) => void): void {
  users.push(use);
  session.then(use);
}

function watchOver(bus: Bus | undefined): Bus | undefined {
  bus?.connect('closed', () => {
    session = Promise.resolve(undefined);
    for (const use of users) use(undefined);
    reconnectSoon();
  });
  return bus;
}

function reconnectSoon(): void {
  GLib.timeout_add(GLib.PRIORITY_DEFAULT, reconnectAfterMs, () => {
    const authenticated =
      Gio.DBusConnectionFlags.AUTHENTICATION_CLIENT | Gio.DBusConnectionFlags.MESSAGE_BUS_CONNECTION;
    const address = Gio.dbus_address_get_for_bus_sync(Gio.BusType.SESSION, null);
    // The system's own call would answer the connection that has ended.
    Gio.DBusConnection.new_for_address(address, authenticated, null, null, (_, result) => {
      try {
        const bus = Gio.DBusConnection.new_for_address_finish(result);
        session = Promise.resolve(watchOver(bus));
        for (const use of users) use(bus);
      } catch {
        reconnectSoon();
      }
    });
    return false;
  });
}

let system: Bus | undefined;

/** Kept here: the collector takes a connection that nobody holds, and then nobody hears that the machine sleeps or wakes. */
export async function systemBus(): Promise<Bus | undefined> {
  system = await connect(Gio.BusType.SYSTEM);
  return system;
}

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

/** Tells whether a service runs, now and whenever that changes. */
export function onName(bus: Bus, name: string, told: (isThere: boolean) => void): void {
  const { NONE } = Gio.BusNameWatcherFlags;
  Gio.bus_watch_name_on_connection(
    bus,
    name,
    NONE,
    () => told(true),
    () => told(false),
  );
}

/** Signals are heard after every answer that came before them. Answers what ends it. */
export function onSignal(
  bus: Bus,
  iface: string,
  member: string,
  heard: (args: unknown[], sender: string) => void,
  from: string | null = null,
): () => void {
  const subscription = bus.signal_subscribe(
    from,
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
  return () => bus.signal_unsubscribe(subscription);
}
