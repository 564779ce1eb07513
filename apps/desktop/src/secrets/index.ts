/** Small secrets by owner and key, of which the disk holds only what the desktop's secret store makes of them. */
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import { inTurn, openDocumentFile, removeUnfinishedSaves, replaceFileInBackground } from '../files';
import type { Log } from '../log';
import type { Secrets } from '../platform';

export interface SecretsStore {
  /** Nothing, too, for one that can't be decrypted now. */
  get(owner: string, key: string): Promise<string | undefined>;
  set(owner: string, key: string, value: string): Promise<void>;
  delete(owner: string, key: string): Promise<void>;
  /** One that can't be decrypted is there all the same. */
  has(owner: string, key: string): Promise<boolean>;
  /** All that the owner has. */
  clear(owner: string): Promise<void>;
  /** False while the desktop's secret store is locked, or missing. */
  isOpen(): Promise<boolean>;
  /** The same for somebody who is waiting: the desktop may ask them for the password of a locked one. */
  unlock(): Promise<boolean>;
}

export const secretsUnavailable = 'Secret storage encryption is unavailable on this system.';

export interface SecretsStoreDeps {
  userDataPath: string;
  log: Log;
  secrets: Secrets;
}

/** Of one owner, encrypted. The file holds those of all, people's own keys too, and is written anew at each change. */
const mostBytes = 1024 * 1024;

/** Encrypted, in Base64. */
type Known = Map<string, Map<string, string>>;

export function createSecretsStore({ userDataPath, log, secrets }: SecretsStoreDeps): SecretsStore {
  const path = join(userDataPath, 'plugin-secrets.json');
  const file = openDocumentFile(path);
  let known: Known | undefined;
  /** Takes along whatever changes until it begins. */
  let nextSave: Promise<void> | undefined;

  /** Only a missing file is empty: what can't be read now must not be replaced. */
  function read(): Known {
    if (known) return known;
    removeUnfinishedSaves(path);
    const stored = file.read();
    if (stored.found === 'locked') throw stored.error;
    const document = stored.found === 'document' ? stored.document : undefined;
    if (stored.found !== 'nothing' && !isRecord(document))
      log.error('app', 'damaged secrets kept aside', { rescued: file.moveAside() });
    known = new Map();
    for (const [owner, values] of Object.entries(isRecord(document) ? document : {}))
      if (isRecord(values)) known.set(owner, new Map(Object.entries(values).filter(isText)));
    return known;
  }

  async function change(edit: (all: Known) => void): Promise<void> {
    const all = read();
    edit(all);
    await (nextSave ??= inTurn(path, async () => {
      nextSave = undefined;
      const document = Object.fromEntries(
        [...all].map(([owner, values]) => [owner, Object.fromEntries(values)]),
      );
      await replaceFileInBackground(path, JSON.stringify(document, null, 2), { isSecret: true });
    }));
  }

  return {
    async get(owner, key) {
      const secret = read().get(owner)?.get(key);
      if (secret === undefined || !(await secrets.reach())) return undefined;
      try {
        return secrets.decrypt(Buffer.from(secret, 'base64'));
      } catch {
        // From another machine, or from before the secret store was made anew.
        return undefined;
      }
    },
    async set(owner, key, value) {
      if (!(await secrets.reach())) throw new Error(secretsUnavailable);
      const secret = Buffer.from(secrets.encrypt(value)).toString('base64');
      await change(all => {
        const values = all.get(owner) ?? new Map<string, string>();
        const growth = secret.length - (values.get(key) ?? '').length;
        if (growth > 0 && sizeOf(values) + growth > mostBytes)
          throw new Error('Plugin secrets quota exceeded.');
        all.set(owner, values.set(key, secret));
      });
    },
    delete: (owner, key) => change(all => all.get(owner)?.delete(key)),
    has: async (owner, key) => read().get(owner)?.has(key) ?? false,
    clear: owner => change(all => all.delete(owner)),
    isOpen: secrets.reach,
    unlock: secrets.unlock,
  };
}

function sizeOf(values: Map<string, string>): number {
  let size = 0;
  for (const [key, secret] of values) size += key.length + secret.length;
  return size;
}

const isText = (member: [string, unknown]): member is [string, string] => typeof member[1] === 'string';
