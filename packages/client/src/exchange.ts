import { connect } from 'node:net';
import type { IpcEndpoint } from './endpoint.js';

/** Nobody answered, or not in time. */
export class BurrowlyUnavailableError extends Error {
  override readonly name = 'BurrowlyUnavailableError';

  constructor(readonly reason: 'not_running' | 'no_answer') {
    super(reason === 'not_running' ? 'Burrowly is not running.' : 'Burrowly did not answer.');
  }
}

interface Response {
  ok?: boolean;
  error?: unknown;
}

/** One request and its answer, each a line of JSON, over a connection of their own. */
export function exchange<R extends Response>(
  endpoint: IpcEndpoint,
  line: string,
  timeoutMs: number,
): Promise<R> {
  return new Promise((resolve, reject) => {
    const socket = connect(endpoint.kind === 'tcp' ? endpoint : { path: endpoint.path });
    let answer = '';
    // Not the socket's own time-out: that one starts afresh with every byte. On a busy machine it may be over before the
    // socket had its first turn, so that one comes before the end.
    const timer = setTimeout(() => setImmediate(() => socket.destroy()), timeoutMs);
    socket.setEncoding('utf8');
    socket.on('connect', () => socket.write(line));
    socket.on('data', piece => {
      answer += piece;
    });
    socket.on('error', () => {});
    socket.on('close', () => {
      clearTimeout(timer);
      const response = readResponse<R>(answer);
      if (response) resolve(response);
      else reject(new BurrowlyUnavailableError(socket.bytesWritten > 0 ? 'no_answer' : 'not_running'));
    });
  });
}

/** Nothing for half an answer, or for the words of a program that has taken over the address since a crash. */
function readResponse<R extends Response>(answer: string): R | undefined {
  try {
    const response = JSON.parse(answer) as R | null;
    return response?.ok || response?.error ? response : undefined;
  } catch {
    return undefined;
  }
}
