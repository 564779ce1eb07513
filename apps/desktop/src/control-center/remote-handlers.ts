/** Agents on other machines: where they are heard, and who of them is paired. */
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import {
  listBindAddresses,
  type RemoteControl,
  type RemoteControlService,
  validateRemoteScopeList,
} from '../remote-control';
import type { Handlers } from './handlers';

/**
 * The service is fetched at each use and not when the handlers are made, so it needn't exist that
 * early.
 */
export function createRemoteHandlers(
  { getRemoteControlService: service }: Pick<RemoteControl, 'getRemoteControlService'>,
  applicationFolder: string,
) {
  // The default is worked out at each call. `configureRemote` passes the configuration that it has
  // just got instead.
  const snapshot = (config = service().getConfiguration()) => ({
    config,
    clients: service().listClients(),
    addresses: listBindAddresses(),
    commandPackage: join(applicationFolder, 'dist', 'command', 'burrowly-cli.tgz'),
  });
  return {
    // Wrapped, so that an argument from the page can't take the place of `config`.
    getRemoteSnapshot: () => snapshot(),
    async configureRemote(wanted) {
      if (!isConfiguration(wanted)) throw new Error('Invalid remote control configuration request.');
      try {
        return snapshot(await service().configure(wanted));
      } catch (failure) {
        // What the system says of the place tells people more.
        throw rootOf(failure);
      }
    },
    pairRemoteClient(client) {
      const refusal = 'Invalid remote client pair request.';
      if (!isRecord(client) || typeof client.name !== 'string') throw new Error(refusal);
      return service().pairClient(client.name, scopesOf(client.scopes, refusal));
    },
    rotateRemoteClient: id => service().rotateClient(clientId(id, 'Invalid remote client rotate request.')),
    revokeRemoteClient: id => service().revokeClient(clientId(id, 'Invalid remote client revoke request.')),
  } satisfies Partial<Handlers>;
}

/**
 * Taken from the service's own method, so the two can't drift apart.
 */
type Configuration = Parameters<RemoteControlService['configure']>[0];

/**
 * Checks types alone: address and port may be missing, but null is refused, as its `typeof` is
 * 'object'. An empty address passes here and is left to the service.
 */
const isConfiguration = (value: unknown): value is Configuration =>
  isRecord(value) &&
  typeof value.enabled === 'boolean' &&
  ['undefined', 'string'].includes(typeof value.address) &&
  ['undefined', 'number'].includes(typeof value.port);

function scopesOf(scopes: unknown, refusal: string) {
  try {
    return validateRemoteScopeList(scopes);
  } catch (cause) {
    // The page reads the same refusal for every bad list; the details stay in `cause`.
    throw new Error(refusal, { cause });
  }
}

function clientId(value: unknown, refusal: string): string {
  if (typeof value !== 'string' || value === '') throw new Error(refusal);
  return value;
}

/**
 * Follows `cause` down to the innermost one: for A caused by B caused by C it gives C. A failure
 * without a cause comes back as it is.
 */
const rootOf = (failure: unknown): unknown =>
  failure instanceof Error && failure.cause ? rootOf(failure.cause) : failure;
