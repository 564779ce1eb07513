/**
 * Where the program listens, and whom its user has paired. One document, which nobody else may read. Computers with the same
 * home share the clients, but each listens at a place of its own.
 */
import { hostname } from 'node:os';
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
  /** For computers without a place of their own: earlier versions knew only one for all. */
  config: RemoteControlConfig;
  /** By the computer's name. */
  places: Readonly<Record<string, RemoteControlConfig>>;
  clients: readonly RemoteControlClient[];
}

export interface RemoteControlStateFile {
  /** As it stands on the disk now: whom another computer has revoked is heard here no more. */
  current(): RemoteControlState;
  /** Where this computer listens. */
  place(): RemoteControlConfig;
  /** On the disk when it returns. What can't be written isn't changed either. */
  commit(change: Partial<RemoteControlState>): void;
  setPlace(place: RemoteControlConfig): void;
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
  const computer = hostname();
  let known = normalizeState({});
  const current = () => {
    known = file.readChanges() ?? known;
    return known;
  };

  function commit(change: Partial<RemoteControlState>): void {
    try {
      known = file.save({ ...known, ...change }, known);
    } catch (cause) {
      // Agents are only told that it is in the log.
      log.warn('remote', 'remote control state not saved', { reason: messageOf(cause) });
      throw new Error('Remote control state could not be saved.', { cause });
    }
  }

  return {
    current,
    place() {
      const { places, config } = current();
      return places[computer] ?? config;
    },
    commit,
    setPlace: place => commit({ places: { ...current().places, [computer]: place } }),
  };
}

function normalizeState({ config, places, clients }: Record<string, unknown>): RemoteControlState {
  return {
    version: 1,
    config: readPlace(config),
    places: isRecord(places)
      ? Object.fromEntries(Object.entries(places).map(([computer, place]) => [computer, readPlace(place)]))
      : {},
    clients: Array.isArray(clients) ? clients.flatMap(readClient) : [],
  };
}

function readPlace(place: unknown): RemoteControlConfig {
  try {
    return validateRemoteControlConfig(isRecord(place) ? place : {});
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
