/** What outlives the service: revisions that never fall, invitations, who has joined, and how they are. */
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';

export interface Records {
  revision: number;
  /** What that revision consists of. */
  digest?: string;
  invitations: Record<string, Invitation>;
  devices: Device[];
  /** Of each schedule of check-ins. */
  schedules: Record<string, { digest: string; revision: number }>;
  /** Answers that somebody may send. */
  receipts: Record<string, { clientGeneratedId: string; expiresAt: string }>;
  /** The oldest first. */
  answers: CheckInAnswer[];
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

export interface CheckInAnswer {
  id: string;
  clientGeneratedId: string;
  scheduleId: string;
  scheduleRevision: number;
  cycleId: string;
  cycleLocalDate: string;
  [detail: string]: unknown;
}

export interface Store {
  records: Records;
  save(): void;
}

/** Without a path they end with the service. */
export function openRecords(path?: string): Store {
  const empty = { revision: 0, invitations: {}, devices: [], schedules: {}, receipts: {}, answers: [] };
  const records: Records = { ...empty, ...(path && read(path)) };
  return {
    records,
    save() {
      if (!path) return;
      writeFileSync(`${path}.new`, JSON.stringify(records, null, 2), { mode: 0o600 });
      renameSync(`${path}.new`, path);
    },
  };
}

function read(path: string): Partial<Records> | undefined {
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : undefined;
}
