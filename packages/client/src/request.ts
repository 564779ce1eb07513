import { connect } from 'node:net';
import { readDiscoveryFile } from './discovery.js';
import { type IpcEndpoint, parseIpcEndpoint } from './endpoint.js';
import {
  burrowlyIpcVersion,
  type IpcMethod,
  type IpcParams,
  IpcProtocolError,
  type IpcResponse,
  type IpcResult,
  maxIpcMessageBytes,
} from './protocol/index.js';

/** Nobody answered, or not in time. */
export class BurrowlyUnavailableError extends Error {
  override readonly name = 'BurrowlyUnavailableError';

  constructor(readonly reason: 'not_running' | 'no_answer') {
    super(reason === 'not_running' ? 'Burrowly is not running.' : 'Burrowly did not answer.');
  }
}

let requests = 0;

/**
 * Asks the running desktop program for one thing. A refusal rejects with an `IpcProtocolError`, silence with a
 * `BurrowlyUnavailableError`.
 */
export async function request<M extends IpcMethod>(
  method: M,
  params: IpcParams<M>,
  { timeoutMs = 5000 } = {},
): Promise<IpcResult<M>> {
  const desktop = readDiscoveryFile();
  if (!desktop) throw new BurrowlyUnavailableError('not_running');
  const id = `${process.pid}-${++requests}`;
  const asked = { id, version: burrowlyIpcVersion, token: desktop.token, method, params };
  const line = `${JSON.stringify(asked)}\n`;
  // The desktop program would hang up without a word.
  if (Buffer.byteLength(line) > maxIpcMessageBytes)
    throw new IpcProtocolError('invalid_params', 'That is far too long.');
  const endpoint = parseIpcEndpoint(desktop.endpoint, { allowNonLoopback: true });
  const answer = await exchange(endpoint, line, timeoutMs);
  if (!answer.ok) throw new IpcProtocolError(answer.error.code, answer.error.message);
  return answer.result as IpcResult<M>;
}

function exchange(endpoint: IpcEndpoint, line: string, timeoutMs: number): Promise<IpcResponse> {
  return new Promise((resolve, reject) => {
    const socket = connect(endpoint.kind === 'tcp' ? endpoint : { path: endpoint.path });
    let answer = '';
    // Not the socket's own time-out: that one starts afresh with every byte.
    const timer = setTimeout(() => socket.destroy(), timeoutMs);
    socket.setEncoding('utf8');
    socket.on('connect', () => socket.write(line));
    socket.on('data', piece => {
      answer += piece;
    });
    socket.on('error', () => {});
    socket.on('close', () => {
      clearTimeout(timer);
      const response = readResponse(answer);
      if (response) resolve(response);
      else reject(new BurrowlyUnavailableError(socket.bytesWritten > 0 ? 'no_answer' : 'not_running'));
    });
  });
}

/** Nothing for half an answer, or for the words of a program that has taken over the address since a crash. */
function readResponse(answer: string): IpcResponse | undefined {
  try {
    const response = JSON.parse(answer) as IpcResponse | null;
    return response?.ok || response?.error ? response : undefined;
  } catch {
    return undefined;
  }
}
