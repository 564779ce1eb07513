/** What plugins tell each other. */
import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asText, check, normalizeJson } from '../reading';

const largestPayload = 32 * 1024;

/** Topics of all plugins. */
export interface PluginBus {
  publish(pluginId: string, topic: string, payload: unknown): void;
  subscribe(pluginId: string, topic: string, listener: (payload: unknown) => void): () => void;
}

export function createPluginBus(): PluginBus {
  // Holds entry objects, so a plugin may subscribe to one topic several times and end each
  // subscription by itself.
  const listeners = new Set<{ pluginId: string; topic: string; listener(payload: unknown): void }>();
  return {
    publish(pluginId, topic, payload) {
      // Calls the listeners one after another before publish returns, and leaves out the sender's
      // own, so a plugin doesn't hear itself.
      for (const other of listeners)
        if (other.topic === topic && other.pluginId !== pluginId) other.listener(payload);
    },
    subscribe(pluginId, topic, listener) {
      const entry = { pluginId, topic, listener };
      listeners.add(entry);
      return () => listeners.delete(entry);
    },
  };
}

export function createBusCalls(context: PluginSdkContext, bus: PluginBus): PluginSdkCalls<'bus'> {
  const { needs, pluginId, listenerOf, state } = context;
  return {
    'bus.publish'(topic, payload) {
      needs('bus', 'bus');
      // Both arguments are checked before the bus is called, so nobody hears of a message with a
      // bad topic or too large a payload.
      bus.publish(pluginId, readTopic(topic), normalizeJson(payload, largestPayload, 'bus payload'));
    },
    'bus.subscribe'(topic, listener) {
      needs('bus');
      const name = readTopic(topic);
      // The topic is read beforehand, so a bad one fails before anything is added. The inner
      // function returns the one that removes the listener again.
      return state.subscriptions.add('bus', () => bus.subscribe(pluginId, name, listenerOf(listener)));
    },
    'bus.unsubscribe'(subscription) {
      needs();
      state.subscriptions.end(subscription);
    },
  };
}

function readTopic(value: unknown): string {
  const topic = asText(value);
  check(/^[\w.:/-]{1,128}$/.test(topic), 'Invalid bus topic.');
  return topic;
}
