/** What proves to the teams service which computer is asking. The disk holds only what the desktop's secret store makes of it. */
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile, unlessMissing } from '../files';
import type { Secrets } from '../platform';

export interface TeamCredentialStore {
  /** Nothing where there is none that could ever be read again. Fails while the secret store is locked. */
  load(): Promise<string | undefined>;
  /** For somebody who is joining. Fails where the credential wouldn't be there at the next start. */
  save(credential: string): Promise<void>;
  clear(): Promise<void>;
}

export function createTeamCredentialStore(userDataPath: string, secrets: Secrets): TeamCredentialStore {
  const path = join(userDataPath, 'burrowly-team-credential.bin');

  const requireOpen = (isOpen: boolean) => {
    if (!isOpen) throw new Error('Secure Teams credential storage is unavailable.');
  };

  return {
    async load() {
      const sealed = await unlessMissing(readFile(path));
      if (!sealed) return undefined;
      requireOpen(await secrets.reach());
      try {
        return secrets.decrypt(sealed) || undefined;
      } catch {
        // From another machine, or from before the secret store was made anew.
        return undefined;
      }
    },
    async save(credential) {
      requireOpen(await secrets.unlock());
      replaceFile(path, secrets.encrypt(credential), { isSecret: true });
    },
    clear: () => rm(path, { force: true }),
  };
}
