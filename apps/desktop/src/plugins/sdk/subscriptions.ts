/** What a plugin listens to, until it has heard enough or ends. */
import type { Stop } from '../../platform';
import { check, opaqueId } from './reading';

/** How many of each a plugin may have. */
const kinds = {
  event: { most: 64, word: 'event' },
  bus: { most: 64, word: 'bus' },
  storage: { most: 64, word: 'storage' },
  tick: { most: 64, word: 'tick' },
  menu: { most: Number.POSITIVE_INFINITY, word: 'menu' },
};

export type PluginSubscriptionKind = keyof typeof kinds;

export interface PluginSubscriptions {
  /** `begin` answers what ends it, and isn't called when the plugin has too many of the kind already. */
  add(kind: PluginSubscriptionKind, begin: () => Stop): { subscriptionId: string };
  /** One that isn't there has ended already. */
  end(id: unknown): void;
  endAll(): void;
  /** Without those to what the plugin itself has stored. */
  count(): number;
}

export function createPluginSubscriptions(): PluginSubscriptions {
  const running = new Map<string, { kind: PluginSubscriptionKind; stop: Stop }>();

  /** What the bus and the menu tell are events, too. */
  const isAmong = (kind: PluginSubscriptionKind) => (other: { kind: PluginSubscriptionKind }) =>
    kind === 'event' ? !['storage', 'tick'].includes(other.kind) : other.kind === kind;

  function end(id: unknown): void {
    const subscription = running.get(String(id));
    running.delete(String(id));
    subscription?.stop();
  }

  return {
    add(kind, begin) {
      const { most, word } = kinds[kind];
      const count = [...running.values()].filter(isAmong(kind)).length;
      check(count < most, `Plugin ${word} subscription quota exceeded.`);
      const subscriptionId = opaqueId(kind);
      running.set(subscriptionId, { kind, stop: begin() });
      return { subscriptionId };
    },
    end,
    endAll() {
      for (const id of [...running.keys()]) end(id);
    },
    count: () => [...running.values()].filter(({ kind }) => kind !== 'storage').length,
  };
}
