import type { SecretsStore } from '../secrets';

export type SecretsInMemory = SecretsStore & {
  /** By owner and key, with a blank between them. */
  readonly stored: Map<string, string>;
  /** Those that can't be decrypted now. */
  readonly unreadable: Set<string>;
};

export function createSecretsInMemory(): SecretsInMemory {
  const stored = new Map<string, string>();
  const unreadable = new Set<string>();
  const name = (owner: string, key: string) => `${owner} ${key}`;
  return {
    stored,
    unreadable,
    get: async (owner, key) => (unreadable.has(name(owner, key)) ? undefined : stored.get(name(owner, key))),
    set: async (owner, key, value) => void stored.set(name(owner, key), value),
    delete: async (owner, key) => void stored.delete(name(owner, key)),
    has: async (owner, key) => stored.has(name(owner, key)),
    async clear(owner) {
      for (const known of stored.keys()) if (known.startsWith(name(owner, ''))) stored.delete(known);
    },
  };
}
