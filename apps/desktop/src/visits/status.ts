/** What people can see of LAN mode: how it is set up, and what the server knows. */
import type { VisitStatusSnapshot } from '../../protocol/visits';
import type { Log } from '../log';
import { resolveVisitAuthConfig } from './auth';
import { readVisitConfiguration } from './configuration';
import { countVisitTopologyLinks, validateVisitTopology } from './contract';
import type { VisitCoordinator } from './coordinator';
import { readPersistedVisitState } from './persistence';

export interface VisitStatusDeps {
  userDataPath: string;
  environment: NodeJS.ProcessEnv;
  log: Log;
}

/**
 * Configuration, auth and the persisted state are read anew at each call; problem and hasJoined
 * come from the caller and pass through unchanged.
 */
export function getVisitStatusSnapshot(
  { userDataPath, environment, log }: VisitStatusDeps,
  coordinator: VisitCoordinator,
  { problem, hasJoined }: Pick<VisitStatusSnapshot, 'problem' | 'hasJoined'>,
): VisitStatusSnapshot {
  const { mode, localHost, port, serverUrl, topology } = readVisitConfiguration(environment, log);
  const serverMode = mode === 'server';
  // Looking at the status shouldn't bring a token into being, hence generateIfMissing is false.
  const auth = resolveVisitAuthConfig(userDataPath, environment, { serverMode, generateIfMissing: false });
  const { currentHost, clients, updatedAt } = coordinator.snapshot(Date.now());
  // The server is the one that writes it. For a client both persisted fields become null, as they
  // do when nothing could be read.
  const persisted = serverMode ? readPersistedVisitState(userDataPath) : undefined;
  // The token itself stays out of this: whether there is one, where it came from and a hint are
  // shown instead.
  return {
    mode,
    localHost,
    serverUrl,
    port,
    auth: auth.token === null ? 'none' : 'token',
    authSource: auth.source,
    authInsecure: auth.insecure,
    problem,
    hasJoined,
    tokenHint: auth.tokenHint,
    topologyHosts: topology.size,
    topologyLinks: countVisitTopologyLinks(topology),
    topologyIssues: validateVisitTopology(topology),
    currentHost,
    clients,
    updatedAt,
    persistedCurrentHost: persisted?.currentHost ?? null,
    persistedUpdatedAt: persisted?.updatedAt ?? null,
  };
}
