/** Keeps one key in the desktop's secret service. A locked one is left alone unless its user waits for it. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import Secret from 'gi://Secret';
import { askSecretKey } from '../protocol/window-process';
import { call, sessionBus } from './bus';
import type { Host } from './host';

// A service that waits for somebody must not hold up the program's start.
const patienceMs = 2_000;
/** As long as it may take somebody to find their password. */
const passwordPatienceMs = 120_000;
const lookForKeyringEveryMs = 1_000;

const secretService = {
  name: 'org.freedesktop.secrets',
  path: '/org/freedesktop/secrets',
  iface: 'org.freedesktop.Secret.Service',
};
const schemaName = 'org.burrowly.Key';

export function serveSecretKey(host: Host, name: string): void {
  const schema = Secret.Schema.new(schemaName, Secret.SchemaFlags.NONE, {
    application: Secret.SchemaAttributeType.STRING,
  });
  const attributes = { application: name };

  host.answer(askSecretKey, async (fresh, isAwaited) => {
    const cancel = new Gio.Cancellable();
    const longestMs = isAwaited ? passwordPatienceMs : patienceMs;
    let timer = 0;
    // Cancelling alone may end nothing: some services never end their prompt.
    const patienceEnds = new Promise<null>(resolve => {
      timer = GLib.timeout_add(GLib.PRIORITY_DEFAULT, longestMs, () => {
        cancel.cancel();
        resolve(null);
        return true;
      });
    });
    try {
      return await Promise.race([keyOrNew(fresh, isAwaited, cancel), patienceEnds]);
    } catch {
      return null;
    } finally {
      cancel.cancel();
      GLib.source_remove(timer);
    }
  });

  async function keyOrNew(
    fresh: string,
    isAwaited: boolean,
    cancel: Gio.Cancellable,
  ): Promise<string | null> {
    const service = await finished<Secret.Service>(
      ready => Secret.Service.get(Secret.ServiceFlags.OPEN_SESSION, cancel, ready),
      result => Secret.Service.get_finish(result),
    );
    const collection = await findKeyring(service, cancel);
    // A new key makes every secret unreadable, and a locked collection may hide the one that there is. Without a
    // collection, storing makes one, and its user chooses a password for it.
    const mayStore = collection
      ? !collection.get_locked() || (isAwaited && (await unlock(service, collection, cancel)))
      : isAwaited;
    const [open, locked] = await findKeys(attributes);
    if (open.length > 0 || (locked.length > 0 && isAwaited && mayStore))
      return finished(
        ready => Secret.password_lookup(schema, attributes, cancel, ready),
        result => Secret.password_lookup_finish(result),
      );
    if (locked.length > 0 || !mayStore) return null;
    const label = `${name}: key for stored secrets`;
    const stored = finished(
      ready =>
        Secret.password_store(schema, attributes, Secret.COLLECTION_DEFAULT, label, fresh, cancel, ready),
      result => Secret.password_store_finish(result),
    );
    await (collection ? stored : Promise.race([stored, othersMakeKeyring(service, cancel)]));
    return fresh;
  }
}

/**
 * Only where they are. GNOME's service can read a key that another computer with the same home has put into the keyring, but
 * until its user's next login it fails whoever asks for more of it.
 */
async function findKeys(attributes: Record<string, string>): Promise<[open: string[], locked: string[]]> {
  const bus = await sessionBus();
  if (!bus) throw new Error('There is no bus');
  const wanted = new GLib.Variant('(a{ss})', [{ 'xdg:schema': schemaName, ...attributes }]);
  return (await call(bus, secretService, 'SearchItems', wanted)).recursiveUnpack() as [string[], string[]];
}

/**
 * Fails once there is a keyring beside the one that is being made: another computer with the same home has made it. GNOME's
 * service then shows no password window, never ends its prompt, and can't use that keyring before its user's next login.
 */
async function othersMakeKeyring(service: Secret.Service, cancel: Gio.Cancellable): Promise<void> {
  // Its own is there for a moment, too, before the key is in it.
  for (let seen = 0; seen < 2; ) {
    await new Promise<void>(resolve =>
      GLib.timeout_add(GLib.PRIORITY_DEFAULT, lookForKeyringEveryMs, () => {
        resolve();
        return false;
      }),
    );
    const isThere = await findKeyring(service, cancel).then(
      keyring => keyring !== null,
      () => true,
    );
    seen = isThere ? seen + 1 : 0;
  }
  throw new Error('another computer has made the keyring');
}

const findKeyring = (service: Secret.Service, cancel: Gio.Cancellable): Promise<Secret.Collection | null> =>
  finished(
    ready =>
      Secret.Collection.for_alias(
        service,
        Secret.COLLECTION_DEFAULT,
        Secret.CollectionFlags.NONE,
        cancel,
        ready,
      ),
    result => Secret.Collection.for_alias_finish(result),
  );

/** Answers whether its user has agreed. */
async function unlock(
  service: Secret.Service,
  collection: Secret.Collection,
  cancel: Gio.Cancellable,
): Promise<boolean> {
  const [unlocked] = await finished<[number, unknown]>(
    ready => service.unlock([collection], cancel, ready),
    result => service.unlock_finish(result),
  );
  return unlocked > 0;
}

function finished<T>(
  start: (ready: (source: unknown, result: Gio.AsyncResult) => void) => void,
  finish: (result: Gio.AsyncResult) => T,
): Promise<T> {
  return new Promise((resolve, reject) =>
    start((_, result) => {
      try {
        resolve(finish(result));
      } catch (error) {
        reject(error);
      }
    }),
  );
}
