/** Small secrets by owner and key, of which the disk holds only what the desktop's secret store makes of them. */
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import { inTurn, openStoreFile } from '../files';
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

/** Encrypted, in Base64. Never changed in place. */
type Known = ReadonlyMap<string, ReadonlyMap<string, string>>;

export function createSecretsStore({ userDataPath, log, secrets }: SecretsStoreDeps): SecretsStore {
  const path = join(userDataPath, 'plugin-secrets.json');
  const file = openStoreFile(path, {
    log,
    what: 'secrets',
    isSecret: true,
    read: readOwners,
    write: toDocument,
  });
  let onDisk: Known | undefined;
  /** With what is still to be saved. */
  let known: Known | undefined;
  /** Takes along whatever changes until it begins. */
  let nextSave: Promise<void> | undefined;

  /** Only a missing file is empty: what can't be read now must not be replaced. */
  function read(): Known {
    if (!known) known = onDisk = file.read() ?? new Map();
    else if (known === onDisk) known = onDisk = file.readChanges() ?? known;
    return known;
  }

  async function change(owner: string, edit: (values: Map<string, string>) => void): Promise<void> {
    const all = read();
    const values = new Map(all.get(owner));
    edit(values);
    await save(new Map(all).set(owner, values));
  }

  async function save(all: Known): Promise<void> {
    known = all;
    await (nextSave ??= inTurn(path, async () => {
      nextSave = undefined;
      const next = known as Known;
      if (await file.saveInBackground(next)) onDisk = next;
      else known = onDisk = file.save(known as Known, onDisk);
    }));
  }

  async function get(owner: string, key: string): Promise<string | undefined> {
    const secret = read().get(owner)?.get(key);
    if (secret === undefined || !(await secrets.reach())) return undefined;
    try {
      return secrets.decrypt(Buffer.from(secret, 'base64'));
    } catch {
      // From another machine, or from before the secret store was made anew.
      return undefined;
    }
  }

  return {
    get,
    async set(owner, key, value) {
      if (!(await secrets.reach())) throw new Error(secretsUnavailable);
      // Encrypted anew it would look different, and the whole file would be written for nothing.
      if ((await get(owner, key)) === value && known === onDisk) return;
      const secret = Buffer.from(secrets.encrypt(value)).toString('base64');
      await change(owner, values => {
        const growth = secret.length - (values.get(key) ?? '').length;
        if (growth > 0 && sizeOf(values) + growth > mostBytes)
          throw new Error('Plugin secrets quota exceeded.');
        values.set(key, secret);
      });
    },
    delete: (owner, key) => change(owner, values => void values.delete(key)),
    has: async (owner, key) => read().get(owner)?.has(key) ?? false,
    async clear(owner) {
      const others = new Map(read());
      others.delete(owner);
      await save(others);
    },
    isOpen: secrets.reach,
    unlock: secrets.unlock,
  };
}

function readOwners(document: unknown): Known | undefined {
  if (!isRecord(document)) return undefined;
  const owners = Object.entries(document).flatMap(([owner, values]) =>
    isRecord(values) ? [[owner, new Map(Object.entries(values).filter(isText))] as const] : [],
  );
  return new Map(owners);
}

const toDocument = (all: Known) =>
  Object.fromEntries(Array.from(all, ([owner, values]) => [owner, Object.fromEntries(values)]));

function sizeOf(values: ReadonlyMap<string, string>): number {
  let size = 0;
  for (const [key, secret] of values) size += key.length + secret.length;
  return size;
}

const isText = (member: [string, unknown]): member is [string, string] => typeof member[1] === 'string';
