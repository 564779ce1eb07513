/** The door for agents on other machines: for private networks, for so many at a time, and for so many a minute. */
import { once } from 'node:events';
import { createServer, type Socket } from 'node:net';
import type { RemoteResponse } from '@burrowly/client/protocol';
import { normalizeRemotePeer } from './addresses';
import { answerRequest, holdConnection, type Patience, refuse } from './connection';
import { errorRemoteResponse, isRemoteLine } from './requests';

export interface Limits extends Patience {
  maxConcurrentSockets: number;
  /** Requests from one address, in one window. */
  rateLimitMaxRequests: number;
  rateLimitWindowMs: number;
}

export const usualLimits: Limits = {
  socketTimeoutMs: 3000,
  connectionDeadlineMs: 10_000,
  maxConcurrentSockets: 64,
  rateLimitMaxRequests: 30,
  rateLimitWindowMs: 60_000,
};

export interface Listener {
  /** Hangs up on everybody. */
  close(): Promise<void>;
}

export interface ListenerDeps {
  address: string;
  port: number;
  limits: Limits;
  handleLine(line: string): RemoteResponse;
  /** It can't go on. */
  failed(): void;
}

/** Rejects with what the system says of the place. */
export async function openListener(deps: ListenerDeps): Promise<Listener> {
  const { address, port, limits, handleLine, failed } = deps;
  const rates = createRateLimit(limits);
  const [guests, refused] = [new Set<Socket>(), new Set<Socket>()];

  function accept(socket: Socket): void {
    const peer = normalizeRemotePeer(socket.remoteAddress);
    if (!peer || guests.size >= limits.maxConcurrentSockets) return void socket.destroy();
    const isWelcome = !rates.isOver(peer);
    // Those who come too often take no place from others.
    const room = isWelcome ? guests : refused;
    if (room.size >= limits.maxConcurrentSockets) return void socket.destroy();
    room.add(socket);
    socket.on('close', () => room.delete(socket));
    holdConnection(socket, limits);
    if (!isWelcome) return void refuse(socket);
    answerRequest(socket, line => {
      // Any web page can have this machine's browser knock here.
      const isAgent = isRemoteLine(line);
      return isAgent && !rates.admits(peer) ? errorRemoteResponse(null, 'rate_limited') : handleLine(line);
    });
  }

  // A client that has nothing more to say still wants its answer.
  const server = createServer({ allowHalfOpen: true }, accept);
  await once(server.listen({ host: address, port }), 'listening');
  server.on('error', failed);

  return {
    close: () =>
      new Promise(resolve => {
        server.close(() => resolve());
        for (const socket of [...guests, ...refused]) socket.destroy();
      }),
  };
}

/** More addresses than a private network should have at once. */
const mostAddresses = 1024;

function createRateLimit({ rateLimitMaxRequests, rateLimitWindowMs }: Limits) {
  const windows = new Map<string, { startedAt: number; count: number }>();
  return {
    /** Whoever asks again now would be refused. */
    isOver(address: string): boolean {
      const window = windows.get(address);
      return (
        window !== undefined &&
        window.count >= rateLimitMaxRequests &&
        performance.now() - window.startedAt < rateLimitWindowMs
      );
    },
    admits(address: string): boolean {
      // The clock may be set back.
      const now = performance.now();
      for (const [known, { startedAt }] of windows)
        if (now - startedAt >= rateLimitWindowMs) windows.delete(known);
      const window = windows.get(address);
      if (!window) {
        if (windows.size > mostAddresses) return false;
        windows.set(address, { startedAt: now, count: 1 });
        return true;
      }
      if (window.count >= rateLimitMaxRequests) return false;
      window.count++;
      return true;
    },
  };
}
