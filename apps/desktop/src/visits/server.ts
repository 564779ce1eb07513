/** One machine of the office has this: it keeps the coordinator, and remembers where the shared pet is. */
import { createServer } from 'node:http';
import type { Log } from '../log';
import type { VisitCoordinator } from './coordinator';
import { readPersistedVisitState, writePersistedVisitState } from './persistence';
import { createVisitRequestHandler } from './request-handler';
import type { VisitTimes } from './times';

export interface VisitServerOptions {
  coordinator: VisitCoordinator;
  port: number;
  token: string | null;
  userDataPath: string;
  log: Log;
  times: VisitTimes;
  signal: AbortSignal;
  listens(): void;
  /** For now: a program that has just ended may still hold the port. */
  fails(): void;
}

export function startVisitServer(options: VisitServerOptions): void {
  const { coordinator, port, token, userDataPath, log, times, signal, listens, fails } = options;
  const persisted = readPersistedVisitState(userDataPath);
  if (persisted?.currentHost) {
    const { currentHost, updatedAt } = persisted;
    coordinator.setPreferredHost(currentHost);
    log.info('app', 'lan restored persisted owner', { currentHost, updatedAt });
  }
  const server = createServer(
    // How often it looks for requests that take too long.
    { connectionsCheckingInterval: times.pollMs },
    createVisitRequestHandler(coordinator, token, {
      onError: error => log.error('app', 'lan request failed', error),
      onStateChange(state) {
        try {
          writePersistedVisitState(userDataPath, state);
        } catch (error) {
          log.error('app', 'lan persistence failed', error);
        }
      },
    }),
  );
  // Given to `createServer`, the headers may not have longer than the whole request.
  server.requestTimeout = times.requestTimeoutMs;
  server.headersTimeout = times.headersTimeoutMs;
  signal.addEventListener('abort', () => {
    server.close();
    server.closeAllConnections();
  });
  const listen = () => {
    if (!signal.aborted) server.listen(port, '0.0.0.0');
  };
  let isToldOf = false;
  server.on('error', error => {
    if (!isToldOf) log.error('app', 'lan server error', error);
    isToldOf = true;
    if (server.listening) return;
    fails();
    setTimeout(listen, times.longestPollMs).unref();
  });
  server.on('listening', () => {
    log.info('app', 'lan server listening', { port });
    isToldOf = false;
    listens();
  });
  listen();
}
