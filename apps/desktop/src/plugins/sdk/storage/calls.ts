/*
 * Turns a plugin's storage calls into reads and writes of its own values, and tells its listeners
 * what has changed. Changes come from the plugin's own calls or from other computers, and both go
 * through the same function, which picks the listeners by key. Others are followed only while
 * somebody listens.
 */
import type { Stop } from '../../../platform';
import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asText, validateStorageKey } from '../reading';
import type { PluginStorage } from './plugin-storage';

export function createStorageCalls(
  { needs, listenerOf, pluginId, signal, state }: PluginSdkContext,
  storage: Pick<PluginStorage, 'open'>,
): PluginSdkCalls<'storage'> {
  const values = storage.open(pluginId, signal);
  const listeners = new Set<{ key: string; tell(value: unknown): void }>();

  let stopFollowing: Stop | undefined;

  function tellAll(changed: string, value?: unknown): void {
    for (const { key, tell } of listeners) if (key === changed) tell(value);
  }

  return {
    // Values come and go as JSON texts: what else a call carries is cut where it is long.
    async 'storage.get'(key) {
      needs('storage');
      return JSON.stringify(await values.get(validateStorageKey(key)));
    },
    async 'storage.set'(key, text) {
      needs('storage');
      const name = validateStorageKey(key);
      // Without a text the value stays undefined, which the storage takes as a deletion.
      const value: unknown = text === undefined ? undefined : JSON.parse(asText(text));
      await values.set(name, value);
      // Comes after the write, so nobody is told of a change that failed.
      tellAll(name, value);
    },
    async 'storage.delete'(key) {
      needs('storage');
      const name = validateStorageKey(key);
      await values.delete(name);
      tellAll(name);
    },
    'storage.keys'() {
      needs('storage');
      return values.keys();
    },
    'storage.subscribe'(key, callback) {
      needs('storage');
      return state.subscriptions.add('storage', () => {
        // A bad key throws here, before a listener is added or a following begins.
        const listener = { key: validateStorageKey(key), tell: listenerOf(callback) };
        listeners.add(listener);
        stopFollowing ??= values.followOthers(tellAll);
        return () => {
          listeners.delete(listener);
          // The following serves all listeners, so it may end only with the last of them.
          if (listeners.size > 0) return;
          stopFollowing?.();
          stopFollowing = undefined;
        };
      });
    },
    'storage.unsubscribe'(id) {
      needs();
      state.subscriptions.end(id);
    },
  };
}
