/** Agents on other machines, as the Control Center shows and pairs them. */
import type { RemoteScope } from '@burrowly/client/protocol';

/** Where the program listens for them. Without a place it doesn't. */
export type RemoteControlConfig =
  { enabled: true; address: string; port: number } | { enabled: false; address: null; port: null };

/** What it was told, and whether it does so: the machine may be in another network now. */
export type RemoteControlStatus = RemoteControlConfig & { listening: boolean };

/** Times are in milliseconds since the epoch. */
export interface RemoteClientSummary {
  id: string;
  name: string;
  scopes: RemoteScope[];
  createdAt: number;
  updatedAt: number;
  lastActivityAt?: number;
  revoked: boolean;
  revokedAt?: number;
}

/** Told once: only a digest of the token is kept. */
export interface RemoteClientCredentials {
  clientId: string;
  token: string;
}

export interface RemoteSnapshot {
  config: RemoteControlStatus;
  /** In the order in which they were paired. */
  clients: RemoteClientSummary[];
  /** Those of this machine at which others can reach it. */
  addresses: string[];
  /** The file from which npm installs the `burrowly` command on another machine. */
  commandPackage: string;
}
