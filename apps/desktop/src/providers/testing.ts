import { type SecretsStore, secretsUnavailable } from '../secrets';

export type SecretsInMemory = SecretsStore & {
  /** By owner and key, with a blank between them. */
  readonly stored: Map<string, string>;
  /** Those that can't be decrypted. */
  readonly unreadable: Set<string>;
  isLocked: boolean;
  /** Whether its user has the password at hand when they are asked. They may take their time. */
  unlocks: boolean | Promise<boolean>;
};

export function createSecretsInMemory(): SecretsInMemory {
  const stored = new Map<string, string>();
  const unreadable = new Set<string>();
  const name = (owner: string, key: string) => `${owner} ${key}`;
  const store: SecretsInMemory = {
    stored,
    unreadable,
    isLocked: false,
    unlocks: false,
    isOpen: async () => !store.isLocked,
    async unlock() {
      store.isLocked &&= !(await store.unlocks);
      return !store.isLocked;
    },
    get: async (owner, key) =>
      store.isLocked || unreadable.has(name(owner, key)) ? undefined : stored.get(name(owner, key)),
    async set(owner, key, value) {
      if (store.isLocked) throw new Error(secretsUnavailable);
      stored.set(name(owner, key), value);
    },
    delete: async (owner, key) => void stored.delete(name(owner, key)),
    has: async (owner, key) => stored.has(name(owner, key)),
    async clear(owner) {
      for (const known of stored.keys()) if (known.startsWith(name(owner, ''))) stored.delete(known);
    },
  };
  return store;
}
