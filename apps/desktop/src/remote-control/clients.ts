/** Whom the user has paired, and how they prove it. */
import { createHash, randomBytes, randomUUID } from 'node:crypto';
import type { RemoteClientCredentials, RemoteClientSummary } from '../../protocol/remote-control';
import { isSameSecret } from '../network';
import { validateRemoteClientName, validateRemoteScopeList } from './requests';
import type { RemoteControlClient, RemoteControlStateFile } from './state-file';

export interface RemoteClients {
  listClients(): RemoteClientSummary[];
  /** The only time that the token is told, as with the next one. */
  pairClient(name: unknown, scopes: unknown): RemoteClientCredentials;
  /** The old token ends at once. */
  rotateClient(id: string): RemoteClientCredentials;
  /** For good. False: it was revoked before. */
  revokeClient(id: string): { revoked: boolean };
  /** Whose token it is. With an id, it must be that client's. */
  authenticate(token: string, id?: string): RemoteControlClient | undefined;
  recordActivity(client: RemoteControlClient): void;
}

/**
 * Keeps no list of its own: each call asks the state file for its current clients, and each change
 * commits a whole new list.
 */
export function createRemoteClients(file: RemoteControlStateFile): RemoteClients {
  const clients = () => file.current().clients;

  // Finds revoked clients as well, so callers that need a valid one must look at `revokedAt`
  // themselves.
  function find(id: string): RemoteControlClient {
    const client = clients().find(client => client.id === id);
    if (!client) throw new Error('Remote client is unavailable.');
    return client;
  }

  // The changes go over the entry as it is in the file now, not over the client that was passed
  // in, of which only the id counts. A copy that has grown old can't bring back an earlier token
  // or undo a revocation.
  function change({ id }: RemoteControlClient, changes: Partial<RemoteControlClient>): void {
    const changed = clients().map(client =>
      client.id === id ? { ...client, updatedAt: Date.now(), ...changes } : client,
    );
    file.commit({ clients: changed });
  }

  return {
    // The verifier is left out, and the scopes are copied so that a caller can't alter the state
    // through them.
    listClients: () =>
      clients().map(({ id, name, scopes, createdAt, updatedAt, lastActivityAt, revokedAt }) => ({
        id,
        name,
        scopes: [...scopes],
        createdAt,
        updatedAt,
        ...(lastActivityAt && { lastActivityAt }),
        revoked: revokedAt !== undefined,
        ...(revokedAt && { revokedAt }),
      })),

    pairClient(name, scopes) {
      // Name and scopes are validated before the commit, so a refused pairing leaves no trace in
      // the file.
      const [id, token, now] = [randomUUID(), newToken(), Date.now()];
      const client: RemoteControlClient = {
        id,
        name: validateRemoteClientName(name),
        scopes: validateRemoteScopeList(scopes),
        tokenVerifier: digest(token),
        createdAt: now,
        updatedAt: now,
      };
      file.commit({ clients: [...clients(), client] });
      return { clientId: id, token };
    },

    rotateClient(id) {
      const client = find(id);
      if (client.revokedAt) throw new Error('Remote client is unavailable.');
      const token = newToken();
      // A client has one verifier, so replacing it is what ends the old token.
      change(client, { tokenVerifier: digest(token) });
      return { clientId: id, token };
    },

    revokeClient(id) {
      const client = find(id);
      // Revoked clients stay in the list, and the time of the first revocation is kept.
      if (client.revokedAt) return { revoked: false };
      change(client, { revokedAt: Date.now() });
      return { revoked: true };
    },

    authenticate(token, id) {
      const presented = digest(token);
      // All of them, so that the time it takes tells nothing.
      const holders = clients().filter(({ tokenVerifier }) => isSameSecret(presented, tokenVerifier));
      // A known token isn't enough: its client must not be revoked, and a given id must match.
      return holders.findLast(client => !client.revokedAt && (id === undefined || client.id === id));
    },

    // This moves `updatedAt` along too, as every change does.
    recordActivity: client => change(client, { lastActivityAt: Date.now() }),
  };
}

/**
 * 32 random bytes make 43 characters.
 */
const newToken = () => randomBytes(32).toString('base64url');
/**
 * The file holds this digest instead of the token, which therefore can't be told a second time.
 */
const digest = (token: string) => createHash('sha256').update(token).digest('hex');
