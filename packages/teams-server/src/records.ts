/** What outlives the service: a revision that never falls, invitations, and who has joined. */
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';

export interface Records {
  revision: number;
  /** What that revision consists of. */
  digest?: string;
  invitations: Record<string, Invitation>;
  devices: Device[];
}

export interface Invitation {
  /** ISO 8601. */
  expiresAt: string;
  /** Who was invited, once they have accepted. */
  displayName?: string;
  /** Of the computer that has joined with it. */
  proof?: string;
  deviceId?: string;
}

export interface Device {
  id: string;
  installationId: string;
  credential: string;
  displayName: string;
}

export interface Store {
  records: Records;
  save(): void;
}

/** Without a path they end with the service. */
export function openRecords(path?: string): Store {
  const records = (path && read(path)) || { revision: 0, invitations: {}, devices: [] };
  return {
    records,
    save() {
      if (!path) return;
      writeFileSync(`${path}.new`, JSON.stringify(records, null, 2), { mode: 0o600 });
      renameSync(`${path}.new`, path);
    },
  };
}

function read(path: string): Records | undefined {
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : undefined;
}
