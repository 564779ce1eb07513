/** What people can see of LAN mode: how it is set up, and what the server knows. */
import type { LanStatusSnapshot } from '../../protocol/lan';
import type { Log } from '../log';
import { resolveLanAuthConfig } from './auth';
import { readLanConfiguration } from './configuration';
import { countLanTopologyLinks, validateLanTopology } from './contract';
import type { LanCoordinator } from './coordinator';
import { readPersistedLanState } from './persistence';

export interface LanStatusDeps {
  userDataPath: string;
  environment: NodeJS.ProcessEnv;
  log: Log;
}

export function getLanStatusSnapshot(
  { userDataPath, environment, log }: LanStatusDeps,
  coordinator: LanCoordinator,
  { problem, hasJoined }: Pick<LanStatusSnapshot, 'problem' | 'hasJoined'>,
): LanStatusSnapshot {
  const { mode, localHost, port, serverUrl, topology } = readLanConfiguration(environment, log);
  const serverMode = mode === 'server';
  const auth = resolveLanAuthConfig(userDataPath, environment, { serverMode, generateIfMissing: false });
  const { currentHost, clients, updatedAt } = coordinator.snapshot(Date.now());
  const persisted = serverMode ? readPersistedLanState(userDataPath) : undefined;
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
    topologyLinks: countLanTopologyLinks(topology),
    topologyIssues: validateLanTopology(topology),
    currentHost,
    clients,
    updatedAt,
    persistedCurrentHost: persisted?.currentHost ?? null,
    persistedUpdatedAt: persisted?.updatedAt ?? null,
  };
}
