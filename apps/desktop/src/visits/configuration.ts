/** LAN mode is set up in the environment alone. Nothing there keeps it from starting: what makes no sense is left out. */
import { hostname } from 'node:os';
import { type Log, messageOf } from '../log';
import { type LanTopology, normalizeLanHost, normalizeLanTopology } from './contract';

const defaultPort = 3787;

export interface LanConfiguration {
  mode: 'off' | 'server' | 'client';
  localHost: string;
  port: number;
  serverUrl: string;
  topology: LanTopology;
  /** Each machine has a pet of its own, and they visit each other. Otherwise all share one. */
  multiPetEnabled: boolean;
}

export function readLanConfiguration(environment: NodeJS.ProcessEnv, log: Log): LanConfiguration {
  const port = normalizePort(environment.BURROWLY_LAN_PORT) ?? defaultPort;
  return {
    mode: normalizeMode(environment.BURROWLY_LAN_MODE),
    localHost: normalizeLanHost(environment.BURROWLY_LAN_HOSTNAME) ?? normalizeLanHost(hostname()) ?? '',
    port,
    serverUrl: normalizeServerUrl(environment.BURROWLY_LAN_SERVER, port, log),
    topology: parseLanTopology(environment.BURROWLY_LAN_TOPOLOGY, log),
    multiPetEnabled: environment.BURROWLY_LAN_PETS === 'multi',
  };
}

const normalizeMode = (value: string | undefined): LanConfiguration['mode'] =>
  value === 'server' || value === 'client' ? value : 'off';

function normalizePort(value: string | undefined): number | undefined {
  const port = Number(value || Number.NaN);
  return Number.isInteger(port) && port >= 1 && port <= 65_535 ? port : undefined;
}

function normalizeServerUrl(value: string | undefined, port: number, log: Log): string {
  const ownServer = `http://127.0.0.1:${port}`;
  const address = value && (/^https?:\/\//i.test(value) ? value : `http://${value}`);
  if (!address || !URL.canParse(address)) return ownServer;
  const url = new URL(address);
  if (url.protocol !== 'http:') {
    const reason = { reason: 'unsupported_protocol', protocol: url.protocol };
    log.warn('app', 'lan server url ignored', reason);
    return ownServer;
  }
  if (!url.port) url.port = `${port}`;
  return url.href.replace(/\/$/, '');
}

function parseLanTopology(value: string | undefined, log: Log): LanTopology {
  try {
    return normalizeLanTopology(value ? JSON.parse(value) : undefined);
  } catch (error) {
    log.warn('app', 'lan topology ignored', { error: messageOf(error) });
    return new Map();
  }
}
