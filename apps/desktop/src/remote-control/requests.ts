/** What paired agents may send, and what they are answered. Strangers learn from a refusal only that it is one. */
import {
  burrowlyRemoteProtocol,
  burrowlyRemoteVersion,
  isReaction,
  isRemoteMethod,
  type Reaction,
  type RemoteErrorCode,
  type RemoteMethod,
  type RemoteResponse,
  type RemoteScope,
  remoteScopes,
  validateSayMessage,
} from '@burrowly/client/protocol';
import { isRecord } from '../../protocol/check';

/**
 * Serves as the error's message and as the text of each refusal sent back, so the wording never
 * varies with the code.
 */
const refusal = 'Remote request rejected.';

export class RemoteProtocolError extends Error {
  override readonly name = 'RemoteProtocolError';

  /** `invalid_configuration` is for whoever pairs a client, and never travels. */
  constructor(readonly code: RemoteErrorCode | 'invalid_configuration') {
    super(refusal);
  }
}

export interface RemoteControlRequest {
  id: string;
  clientId?: string;
  token: string;
  method: RemoteMethod;
  params: unknown;
}

type Code = RemoteProtocolError['code'];

/**
 * As an assertion it also narrows types: once the checks have passed, `id`, `token` and `method`
 * can be returned without casts.
 */
function check(fits: boolean, code: Code): asserts fits {
  if (!fits) throw new RemoteProtocolError(code);
}

/** The first rule that is broken decides the code. */
export function parseRemoteControlRequest(line: string): RemoteControlRequest {
  const { id, protocol, version, clientId, token, method, params } = parseRecord(line);
  check(isPlainLine(id, 120), 'invalid_request');
  check(protocol === burrowlyRemoteProtocol, 'invalid_request');
  // Comes before the client ID, token and method, so that a client of another version hears
  // `invalid_version` even if those look different there.
  check(version === burrowlyRemoteVersion, 'invalid_version');
  check(clientId === undefined || isValidOpaqueId(clientId), 'invalid_request');
  check(isValidRemoteToken(token), 'invalid_request');
  check(isRemoteMethod(method), 'unknown_method');
  // `params` is passed on unchecked, since what fits depends on the method. An absent `clientId`
  // leaves no key behind, as spreading `false` adds nothing.
  return { id, ...(clientId !== undefined && { clientId }), token, method, params };
}

/** Somebody speaks the protocol, be it badly or without a right to. */
export function isRemoteLine(line: string): boolean {
  try {
    return parseRecord(line).protocol === burrowlyRemoteProtocol;
  } catch {
    return false;
  }
}

function parseRecord(line: string): Record<string, unknown> {
  try {
    const request: unknown = JSON.parse(line);
    if (isRecord(request)) return request;
  } catch {}
  // Reached by text that isn't JSON and by JSON that isn't a record, so both get the same code.
  throw new RemoteProtocolError('invalid_request');
}

const isPlainLine = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value !== '' && value.length <= longest && !/[\0\r\n]/.test(value);

export const isValidOpaqueId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w-]{1,120}$/.test(value);

const isValidRemoteToken = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w-]{43,256}$/.test(value);

// What each method takes

export function validateRemoteStatusParams(params: unknown): void {
  // Absent params and an empty record both pass; a single key of any name is refused.
  check(params === undefined || hasOnly(params, []), 'invalid_params');
}

export function validateRemoteReactParams(params: unknown): { reaction: Reaction } {
  // `hasOnly` has to come first: it makes sure that `params` is a record before a property is
  // read.
  check(hasOnly(params, ['reaction']) && isReaction(params.reaction), 'invalid_params');
  return { reaction: params.reaction };
}

export function validateRemoteSayParams(params: unknown): { message: string; reaction?: Reaction } {
  check(hasOnly(params, ['message', 'reaction']), 'invalid_params');
  const { reaction } = params;
  const message = sayable(params.message);
  check(message !== undefined, 'invalid_params');
  if (reaction === undefined) return { message };
  check(isReaction(reaction), 'invalid_params');
  return { message, reaction };
}

/**
 * Refuses extra names but doesn't notice missing ones, so callers still have to check each value.
 */
const hasOnly = (value: unknown, names: readonly string[]): value is Record<string, unknown> =>
  isRecord(value) && Object.keys(value).every(name => names.includes(name));

function sayable(message: unknown): string | undefined {
  // An error that escaped here would be answered as `request_failed`; `undefined` lets the caller
  // answer `invalid_params`.
  try {
    const line = validateSayMessage(message);
    return line.includes('\0') ? undefined : line;
  } catch {
    return undefined;
  }
}

// What somebody who pairs a client may decide

/** Everybody may ask for the status and let the pet react. */
export function validateRemoteScopeList(value: unknown): RemoteScope[] {
  // Compares position by position, so the list must be the beginning of `remoteScopes`: one that
  // skips a scope or swaps two is refused.
  const isInOrder = Array.isArray(value) && value.every((scope, at) => scope === remoteScopes[at]);
  // The length matters too, because `every` is true for an empty list.
  check(isInOrder && (value.length === 2 || value.length === 3), 'invalid_configuration');
  return remoteScopes.slice(0, value.length);
}

export function validateRemoteClientName(value: unknown): string {
  // Trimmed before the check, so the 80 characters don't count outer spaces, and a name of nothing
  // but spaces is refused as empty.
  const name = typeof value === 'string' ? value.trim() : undefined;
  check(isPlainLine(name, 80), 'invalid_configuration');
  return name;
}

// Answers

export const okRemoteResponse = (id: string, result: object): RemoteResponse => ({ id, ok: true, result });

/**
 * `id` is null when the line was refused before a request could be read from it.
 */
export const errorRemoteResponse = (id: string | null, code: RemoteErrorCode): RemoteResponse => ({
  id,
  ok: false,
  error: { code, message: refusal },
});
