/** Where the program listens, and whom its user has paired. One document, which nobody else may read. */
import type { RemoteScope } from '@burrowly/client/protocol';
import { isRecord } from '../../protocol/check';
import type { RemoteControlConfig } from '../../protocol/remote-control';
import { openStoreFile } from '../files';
import { type Log, messageOf } from '../log';
import { isValidRemoteBindAddress } from './addresses';
import { isValidOpaqueId, validateRemoteScopeList } from './requests';

/** One paired client. Times are in milliseconds since the epoch. */
export interface RemoteControlClient {
  id: string;
  name: string;
  scopes: RemoteScope[];
  /** The token's SHA-256 digest. */
  tokenVerifier: string;
  createdAt: number;
  updatedAt: number;
  lastActivityAt?: number;
  revokedAt?: number;
}

export interface RemoteControlState {
  version: 1;
  config: RemoteControlConfig;
  clients: readonly RemoteControlClient[];
}

export interface RemoteControlStateFile {
  current(): RemoteControlState;
  /** On the disk when it returns. What can't be written isn't changed either. */
  commit(change: Partial<RemoteControlState>): void;
}

export const disabledRemoteControlConfig: RemoteControlConfig = { enabled: false, address: null, port: null };

export function openRemoteControlState(path: string, log: Log): RemoteControlStateFile {
  const file = openStoreFile(path, {
    log,
    what: 'remote control state',
    isSecret: true,
    read: document => (isRecord(document) && document.version === 1 ? normalizeState(document) : undefined),
  });
  // One that can't be used stays where it is until another takes its place.
  let current = file.readChanges() ?? normalizeState({});

  return {
    current: () => current,
    commit(change) {
      try {
        current = file.save({ ...current, ...change }, current);
      } catch (cause) {
        // Agents are only told that it is in the log.
        log.warn('remote', 'remote control state not saved', { reason: messageOf(cause) });
        throw new Error('Remote control state could not be saved.', { cause });
      }
    },
  };
}

function normalizeState({ config, clients }: Record<string, unknown>): RemoteControlState {
  return {
    version: 1,
    config: isRecord(config) && config.enabled === true ? readPlace(config) : disabledRemoteControlConfig,
    clients: Array.isArray(clients) ? clients.flatMap(readClient) : [],
  };
}

function readPlace(place: Record<string, unknown>): RemoteControlConfig {
  try {
    return validateRemoteControlConfig(place);
  } catch {
    return disabledRemoteControlConfig;
  }
}

/** Whoever switches it off gives up the place, too. */
export function validateRemoteControlConfig({
  enabled,
  address,
  port,
}: Record<string, unknown>): RemoteControlConfig {
  if (enabled === false) return disabledRemoteControlConfig;
  const isPort = Number.isInteger(port) && (port as number) >= 1 && (port as number) <= 65_535;
  if (enabled !== true || !isValidRemoteBindAddress(address) || !isPort)
    throw new Error('Remote control configuration is invalid.');
  return { enabled, address, port: port as number };
}

/** One that can't be used is left out. */
function readClient(value: unknown): RemoteControlClient[] {
  if (!isRecord(value)) return [];
  const { id, name, scopes, tokenVerifier, createdAt, updatedAt, lastActivityAt, revokedAt } = value;
  const isUsable =
    isValidOpaqueId(id) &&
    typeof name === 'string' &&
    name !== '' &&
    name.length <= 80 &&
    typeof tokenVerifier === 'string' &&
    /^[a-f0-9]{64}$/.test(tokenVerifier) &&
    isTime(createdAt) &&
    isTime(updatedAt);
  if (!isUsable) return [];
  try {
    return [
      {
        id,
        name,
        scopes: validateRemoteScopeList(scopes),
        tokenVerifier,
        createdAt,
        updatedAt,
        ...(isTime(lastActivityAt) && { lastActivityAt }),
        ...(isTime(revokedAt) && { revokedAt }),
      },
    ];
  } catch {
    return [];
  }
}

const isTime = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) > 0;
