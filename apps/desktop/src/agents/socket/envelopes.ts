/** Reads request lines and words the answers. */
import {
  burrowlyIpcVersion,
  type IpcErrorCode,
  IpcProtocolError,
  type IpcRequest,
  type IpcResponse,
  isIpcMethod,
} from '@burrowly/client';
import { isSameSecret } from '../../network';

/**
 * Throws at the first check that fails, and then the caller never learns the id, so that answer
 * carries null. The params are passed on unchecked, for each method to validate.
 */
export function parseIpcRequest(line: string, expectedToken: string): IpcRequest {
  const request = parseObject(line);
  const { id, version, token, method, params } = request;
  if (typeof id !== 'string' || id.length < 1 || id.length > 120)
    throw refusal('invalid_request', 'IPC request id is invalid.');
  if (version !== burrowlyIpcVersion) throw refusal('invalid_version', 'Unsupported IPC protocol version.');
  // Comes before the method check, so a caller without the token isn't told which methods exist.
  if (typeof token !== 'string' || !isSameSecret(token, expectedToken))
    throw refusal('invalid_token', 'Invalid IPC token.');
  if (!isIpcMethod(method)) throw refusal('unknown_method', 'Unknown IPC method.');
  return { id, version, token, method, params };
}

function parseObject(line: string): Record<string, unknown> {
  let value: unknown;
  try {
    value = JSON.parse(line);
  } catch {
    throw refusal('invalid_request', 'IPC request must be valid JSON.');
  }
  // An array gets through here, but has no `id` and is refused in parseIpcRequest.
  if (typeof value !== 'object' || value === null)
    throw refusal('invalid_request', 'IPC request must be an object.');
  return value as Record<string, unknown>;
}

export const okResponse = (id: string, result: object): IpcResponse => ({ id, ok: true, result });

/**
 * Only an IpcProtocolError brings its own code; other failures become internal_error. The message
 * of any Error reaches the client, while other thrown values get the general wording.
 */
export function errorResponse(id: string | null, failure: unknown): IpcResponse {
  const code = failure instanceof IpcProtocolError ? failure.code : 'internal_error';
  const message = failure instanceof Error ? failure.message : 'IPC request failed.';
  return { id, ok: false, error: { code, message } };
}

const refusal = (code: IpcErrorCode, message: string) => new IpcProtocolError(code, message);
