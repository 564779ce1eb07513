/** The door for coding agents: a local socket that takes one request line a connection and answers it. */
import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { createServer, type Server, type Socket } from 'node:net';
import {
  getDiscoveryFilePath,
  type IpcDiscoveryFile,
  type IpcEndpoint,
  type IpcResponse,
  parseIpcEndpoint,
} from '@burrowly/client';
import type { Log } from '../../log';
import { serveConnection } from './connection';
import { removeDiscoveryFile, writeDiscoveryFile } from './discovery-file';
import {
  cleanupUnixSocket,
  getIpcEndpointConfig,
  type IpcEndpointConfig,
  isPrivateOrLocalIpv4,
  isSocketGone,
  protectUnixSocket,
} from './endpoint-config';

export interface LocalIpcServer {
  /** Completes when clients can find the socket. */
  start(): Promise<void>;
  /**
   * Brings back what clients find it by, if that is gone: a desktop may empty the runtime folder at the end of another
   * login. Never fails; whoever calls it does so again.
   */
  assureReachable(): Promise<void>;
  stop(): void;
}

export interface LocalIpcServerDeps {
  appVersion: string;
  log: Log;
  /** Never fails: every failure becomes an answer. */
  handleRawRequest(line: string, token: string): Promise<IpcResponse>;
  /** For a client that is silent or slow. */
  patienceMs?: number;
}

export function createLocalIpcServer(deps: LocalIpcServerDeps): LocalIpcServer {
  const { appVersion, log, handleRawRequest, patienceMs = 3000 } = deps;
  let listener: Server | undefined;
  let discovery: IpcDiscoveryFile | undefined;
  /** Clients can't find it, and the log has been told. */
  let isLost = false;

  async function start(): Promise<void> {
    if (listener) return log.debug('ipc', 'start skipped', { reason: 'already-started' });
    const config = getIpcEndpointConfig();
    const { endpoint } = await open(config, randomBytes(32).toString('base64url'));
    log.info('ipc', 'server started', {
      endpointKind: config.bindEndpoint.kind,
      bindEndpoint: endpointText(config.bindEndpoint),
      advertisedEndpoint: endpoint,
      discoveryPath: getDiscoveryFilePath(),
    });
    process.stdout.write(`Burrowly local IPC listening at ${endpoint}.\n`);
  }

  async function open(config: IpcEndpointConfig, token: string): Promise<IpcDiscoveryFile> {
    cleanupUnixSocket(config.advertisedEndpoint);
    const server = createServer(socket => acceptConnection(socket, config.bindEndpoint, token));
    listener = server;
    try {
      await listen(server, config.bindEndpoint);
      protectUnixSocket(config.advertisedEndpoint);
      discovery = writeDiscoveryFile(listeningEndpoint(server, config), token, appVersion);
    } catch (error) {
      server.close();
      listener = undefined;
      throw error;
    }
    server.on('error', error => {
      log.error('ipc', 'server error', error);
      process.stderr.write('Burrowly local IPC server error.\n');
    });
    return discovery;
  }

  async function assureReachable(): Promise<void> {
    if (!discovery) return;
    const { endpoint, token } = discovery;
    const isDeaf = !listener || isSocketGone(endpoint);
    if (!isDeaf && existsSync(getDiscoveryFilePath())) return;
    try {
      // With the same token, and only to newcomers: whoever is being served notices nothing.
      if (isDeaf) {
        listener?.close();
        await open(getIpcEndpointConfig(), token);
      } else discovery = writeDiscoveryFile(endpoint, token, appVersion);
      log.info('ipc', 'clients can find the socket again', { endpoint: discovery.endpoint });
      isLost = false;
    } catch (error) {
      if (!isLost) log.warn('ipc', 'clients cannot find the socket', { error });
      isLost = true;
    }
  }

  function stop(): void {
    log.info('ipc', 'server stopping', {
      hadServer: listener !== undefined,
      discoveryPath: discovery && getDiscoveryFilePath(),
      endpoint: discovery?.endpoint,
    });
    if (discovery) removeDiscoveryFile(discovery);
    listener?.close();
    if (discovery) cleanupUnixSocket(discovery.endpoint);
    listener = undefined;
    discovery = undefined;
  }

  function acceptConnection(socket: Socket, bound: IpcEndpoint, token: string): void {
    const { remoteAddress } = socket;
    if (bound.kind === 'tcp' && !isAcceptedPeer(remoteAddress, bound.host)) {
      log.info('ipc', 'socket rejected', {
        reason: 'unauthorized-remote',
        remoteAddress,
        bindHost: bound.host,
      });
      socket.destroy();
      return;
    }
    log.debug('ipc', 'socket accepted', { endpointKind: bound.kind, remoteAddress });
    socket.on('error', error => {
      if (isClientGone(error)) return;
      log.error('ipc', 'client socket error', error);
      process.stderr.write('Burrowly local IPC client socket error.\n');
    });

    serveConnection(socket, { handleLine: line => handleRawRequest(line, token), log, patienceMs });
  }

  return { start, assureReachable, stop };
}

function listen(server: Server, endpoint: IpcEndpoint): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(endpoint.kind === 'tcp' ? endpoint : { path: endpoint.path }, () => {
      server.off('error', reject);
      resolve();
    });
  });
}

/** What clients are told: the advertised host, with the port that the system really gave. */
function listeningEndpoint(server: Server, { bindEndpoint, advertisedEndpoint }: IpcEndpointConfig): string {
  if (bindEndpoint.kind === 'path') return bindEndpoint.path;
  const advertised = parseIpcEndpoint(advertisedEndpoint, { allowPortZero: true, allowNonLoopback: true });
  const host = advertised.kind === 'tcp' ? advertised.host : bindEndpoint.host;
  const address = server.address();
  const port = typeof address === 'object' && address ? address.port : bindEndpoint.port;
  return endpointText({ kind: 'tcp', host, port });
}

const endpointText = (endpoint: IpcEndpoint) =>
  endpoint.kind === 'tcp' ? `tcp://${endpoint.host}:${endpoint.port}` : endpoint.path;

/** This machine always; its private network when the person bound the socket to more than loopback. */
export function isAcceptedPeer(address: string | undefined, bindHost: string): boolean {
  if (!address) return false;
  const ipv4 = address.replace(/^::ffff:/, '');
  const isLoopback = address === '::1' || (ipv4.startsWith('127.') && isPrivateOrLocalIpv4(ipv4));
  return isLoopback || (bindHost !== '127.0.0.1' && isPrivateOrLocalIpv4(ipv4));
}

const isClientGone = (error: NodeJS.ErrnoException) =>
  ['EPIPE', 'ECONNRESET', 'ERR_STREAM_DESTROYED', 'ERR_STREAM_WRITE_AFTER_END'].includes(error.code ?? '');
