/** Keeps one key in the desktop's secret service. A locked service is left alone: nobody is asked for a password. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import Secret from 'gi://Secret';
import { askSecretKey } from '../protocol/window-process';
import type { Host } from './host';

// A service that waits for somebody must not hold up the program's start.
const patienceMs = 2_000;

export function serveSecretKey(host: Host, name: string): void {
  const schema = Secret.Schema.new('org.burrowly.Key', Secret.SchemaFlags.NONE, {
    application: Secret.SchemaAttributeType.STRING,
  });
  const attributes = { application: name };

  host.answer(askSecretKey, async fresh => {
    const cancel = new Gio.Cancellable();
    const timer = GLib.timeout_add(GLib.PRIORITY_DEFAULT, patienceMs, () => {
      cancel.cancel();
      return true;
    });
    try {
      return await keyOrNew(fresh, cancel);
    } catch {
      return null;
    } finally {
      GLib.source_remove(timer);
    }
  });

  async function keyOrNew(fresh: string, cancel: Gio.Cancellable): Promise<string | null> {
    const service = await finished<Secret.Service>(
      ready => Secret.Service.get(Secret.ServiceFlags.OPEN_SESSION, cancel, ready),
      result => Secret.Service.get_finish(result),
    );
    // Looking up the text alone would answer nothing for a locked key, as if there were none, and a new one would
    // make every secret unreadable.
    const [item] = await finished<Secret.Item[]>(
      ready => service.search(schema, attributes, Secret.SearchFlags.ALL, cancel, ready),
      result => service.search_finish(result),
    );
    if (item) {
      if (item.get_locked()) return null;
      await finished(
        ready => item.load_secret(cancel, ready),
        result => item.load_secret_finish(result),
      );
      return item.get_secret()?.get_text() ?? null;
    }
    const collection = await finished<Secret.Collection | null>(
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
    if (!collection || collection.get_locked()) return null;
    const label = `${name}: key for stored secrets`;
    await finished(
      ready =>
        Secret.password_store(schema, attributes, Secret.COLLECTION_DEFAULT, label, fresh, cancel, ready),
      result => Secret.password_store_finish(result),
    );
    return fresh;
  }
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
