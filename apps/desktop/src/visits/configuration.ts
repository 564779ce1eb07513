/** LAN mode is set up in the environment alone. Nothing there keeps it from starting: what makes no sense is left out. */
import { hostname } from 'node:os';
import { type Log, messageOf } from '../log';
import { normalizeVisitHost, normalizeVisitTopology, type VisitTopology } from './contract';

const defaultPort = 3787;

export interface VisitConfiguration {
  mode: 'off' | 'server' | 'client';
  localHost: string;
  port: number;
  serverUrl: string;
  topology: VisitTopology;
  /** Each machine has a pet of its own, and they visit each other. Otherwise all share one. */
  multiPetEnabled: boolean;
}

export function readVisitConfiguration(environment: NodeJS.ProcessEnv, log: Log): VisitConfiguration {
  // Serves twice: as the machine's own port, and as the port of a server address that names none.
  const port = normalizePort(environment.BURROWLY_LAN_PORT) ?? defaultPort;
  return {
    mode: normalizeMode(environment.BURROWLY_LAN_MODE),
    localHost: normalizeVisitHost(environment.BURROWLY_LAN_HOSTNAME) ?? normalizeVisitHost(hostname()) ?? '',
    port,
    serverUrl: normalizeServerUrl(environment.BURROWLY_LAN_SERVER, port, log),
    topology: parseVisitTopology(environment.BURROWLY_LAN_TOPOLOGY, log),
    multiPetEnabled: environment.BURROWLY_LAN_PETS === 'multi',
  };
}

const normalizeMode = (value: string | undefined): VisitConfiguration['mode'] =>
  value === 'server' || value === 'client' ? value : 'off';

/**
 * Number('') would be 0, so an empty value becomes NaN first. Both fail the check, as do fractions
 * and whatever lies outside 1 to 65535, and the caller takes the default.
 */
function normalizePort(value: string | undefined): number | undefined {
  const port = Number(value || Number.NaN);
  return Number.isInteger(port) && port >= 1 && port <= 65_535 ? port : undefined;
}

function normalizeServerUrl(value: string | undefined, port: number, log: Log): string {
  const ownServer = `http://127.0.0.1:${port}`;
  // Without a scheme in front, the parser would take the name in `desk-a:4000` for the scheme.
  const address = value && (/^https?:\/\//i.test(value) ? value : `http://${value}`);
  if (!address || !URL.canParse(address)) return ownServer;
  const url = new URL(address);
  if (url.protocol !== 'http:') {
    const reason = { reason: 'unsupported_protocol', protocol: url.protocol };
    log.warn('app', 'lan server url ignored', reason);
    return ownServer;
  }
  if (!url.port) url.port = `${port}`;
  // Routes such as `/register` are appended with a slash of their own, so the one at the end must
  // go.
  return url.href.replace(/\/$/, '');
}

/**
 * Only text that isn't JSON is warned about. JSON of another shape, such as a list of numbers,
 * gives an empty topology without a word, as does a missing value.
 */
function parseVisitTopology(value: string | undefined, log: Log): VisitTopology {
  try {
    return normalizeVisitTopology(value ? JSON.parse(value) : undefined);
  } catch (error) {
    log.warn('app', 'lan topology ignored', { error: messageOf(error) });
    return new Map();
  }
}
