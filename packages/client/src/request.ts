import { readDiscoveryFile } from './discovery.js';
import { parseIpcEndpoint } from './endpoint.js';
import { BurrowlyUnavailableError, exchange } from './exchange.js';
import {
  burrowlyIpcVersion,
  type IpcMethod,
  type IpcParams,
  IpcProtocolError,
  type IpcResponse,
  type IpcResult,
  maxIpcMessageBytes,
  type RemoteStatusSnapshot,
} from './protocol/index.js';
import { findRemoteDesktop, requestRemotely } from './remote.js';

/** Somebody else's desktop tells less of itself. */
export type Answer<M extends IpcMethod> = M extends 'status'
  ? IpcResult<M> | RemoteStatusSnapshot
  : IpcResult<M>;

let requests = 0;

/**
 * Asks the running desktop program for one thing, be it on this machine or on the one that has paired it. A refusal rejects
 * with an `IpcProtocolError` or a `BurrowlyRemoteError`, silence with a `BurrowlyUnavailableError`.
 */
export async function request<M extends IpcMethod>(
  method: M,
  params: IpcParams<M>,
  { timeoutMs = 5000 } = {},
): Promise<Answer<M>> {
  const remote = findRemoteDesktop();
  if (remote) return (await requestRemotely(remote, method, params, timeoutMs)) as Answer<M>;
  const desktop = readDiscoveryFile();
  if (!desktop) throw new BurrowlyUnavailableError('not_running');
  const id = `${process.pid}-${++requests}`;
  const asked = { id, version: burrowlyIpcVersion, token: desktop.token, method, params };
  const line = `${JSON.stringify(asked)}\n`;
  // The desktop program would hang up without a word.
  if (Buffer.byteLength(line) > maxIpcMessageBytes)
    throw new IpcProtocolError('invalid_params', 'That is far too long.');
  const endpoint = parseIpcEndpoint(desktop.endpoint, { allowNonLoopback: true });
  const answer = await exchange<IpcResponse>(endpoint, line, timeoutMs);
  if (!answer.ok) throw new IpcProtocolError(answer.error.code, answer.error.message);
  return answer.result as Answer<M>;
}
