/** Small secrets by owner and key. Each is encrypted by the desktop's own secret store, or not kept at all. */
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import { keepCorrupt, openDocumentFile, replaceFile } from '../files';
import { type Log, messageOf } from '../log';
import type { Secrets } from '../platform';

export interface SecretsStore {
  /** Nothing, too, for one that can't be decrypted now. */
  get(owner: string, key: string): Promise<string | undefined>;
  set(owner: string, key: string, value: string): Promise<void>;
  delete(owner: string, key: string): Promise<void>;
  /** Also one that can't be decrypted is there. */
  has(owner: string, key: string): Promise<boolean>;
  /** All that the owner has. */
  clear(owner: string): Promise<void>;
}

export interface SecretsStoreDeps {
  log: Log;
  userDataPath: string;
  secrets: Secrets;
}

type Sealed = ReadonlyMap<string, ReadonlyMap<string, string>>;

export function createSecretsStore({ log, userDataPath, secrets }: SecretsStoreDeps): SecretsStore {
  const path = join(userDataPath, 'plugin-secrets.json');
  let known: Sealed | undefined;

  /** A file that can't be read now may be whole: nothing is answered from it, and nothing takes its place. */
  function read(): Sealed {
    const stored = openDocumentFile(path).read();
    if (stored.found === 'locked') throw stored.error;
    if (stored.found === 'nothing') return new Map();
    if (stored.found === 'document' && isRecord(stored.document))
      return new Map(
        membersOf(stored.document).map(([owner, sealed]) => [
          owner,
          new Map(membersOf(sealed).filter(isText)),
        ]),
      );
    log.error('app', 'damaged secrets kept aside', { rescued: keepCorrupt(path) });
    return new Map();
  }

  function all(): Sealed {
    known ??= read();
    return known;
  }

  function change(owner: string, sealed: ReadonlyMap<string, string> | undefined): void {
    const next = new Map(all());
    if (sealed) next.set(owner, sealed);
    else next.delete(owner);
    const document = Object.fromEntries([...next].map(([name, keys]) => [name, Object.fromEntries(keys)]));
    replaceFile(path, JSON.stringify(document, null, 2), { isSecret: true });
    known = next;
  }

  return {
    async get(owner, key) {
      const sealed = all().get(owner)?.get(key);
      if (sealed === undefined) return undefined;
      try {
        return secrets.decrypt(Buffer.from(sealed, 'base64'));
      } catch (error) {
        log.warn('app', 'secret could not be decrypted', { reason: messageOf(error) });
        return undefined;
      }
    },
    async set(owner, key, value) {
      if (!secrets.isAvailable()) throw new Error('Secret storage encryption is unavailable on this system.');
      const sealed = Buffer.from(secrets.encrypt(value)).toString('base64');
      change(owner, new Map(all().get(owner)).set(key, sealed));
    },
    async delete(owner, key) {
      const remaining = new Map(all().get(owner));
      if (remaining.delete(key)) change(owner, remaining);
    },
    has: async (owner, key) => all().get(owner)?.has(key) ?? false,
    async clear(owner) {
      if (all().has(owner)) change(owner, undefined);
    },
  };
}

const membersOf = (value: unknown) => (isRecord(value) ? Object.entries(value) : []);
const isText = (member: [string, unknown]): member is [string, string] => typeof member[1] === 'string';
