/** Reaches the pet of somebody at another machine, who has paired this one. */
import { isAbsolute } from 'node:path';
import { type IpcEndpoint, parseIpcEndpoint } from './endpoint.js';
import { exchange } from './exchange.js';
import {
  burrowlyRemoteProtocol,
  burrowlyRemoteVersion,
  isRemoteMethod,
  type RemoteErrorCode,
  type RemoteMethod,
  type RemoteMethods,
  type RemoteResponse,
  validateReaction,
  validateSayMessage,
} from './protocol/index.js';

/** As pairing tells it, for the environment of whoever starts agents here. */
export interface RemoteDesktop {
  endpoint: string;
  token: string;
  clientId?: string;
}

export function findRemoteDesktop(): RemoteDesktop | undefined {
  const {
    BURROWLY_REMOTE_ENDPOINT: endpoint,
    BURROWLY_REMOTE_TOKEN: token,
    BURROWLY_REMOTE_CLIENT_ID: clientId,
  } = process.env;
  return endpoint && token ? { endpoint, token, ...(clientId && { clientId }) } : undefined;
}

/** The other machine only ever tells a code, or nothing could be asked of it from here. */
export class BurrowlyRemoteError extends Error {
  override readonly name = 'BurrowlyRemoteError';

  constructor(
    readonly code: RemoteErrorCode,
    message = sentences[code],
  ) {
    super(message);
  }
}

const otherVersion = 'Burrowly has different versions on the two machines. Update the older one.';
const sentences: Record<RemoteErrorCode, string> = {
  invalid_request:
    "The token or the client ID isn't whole. Rotate the token in Burrowly's settings, and copy all lines.",
  invalid_version: otherVersion,
  unknown_method: otherVersion,
  invalid_params: otherVersion,
  unauthorized:
    "The pairing isn't valid any more. Rotate the token or pair anew in Burrowly's settings, under “Remote Control”, and set the new lines here.",
  forbidden:
    "This machine may let the pet react, but not speak. Pair it anew in Burrowly's settings, and allow “say”.",
  rate_limited: 'That was a lot for one minute. Try again in the next one.',
  request_failed: "Burrowly couldn't do that. Its log tells why.",
  response_too_large: "Burrowly's answer was too long.",
};

export async function requestRemotely(
  desktop: RemoteDesktop,
  method: string,
  params: object,
  timeoutMs: number,
): Promise<object> {
  if (!isRemoteMethod(method))
    throw new BurrowlyRemoteError('unknown_method', 'That works only on the machine where the pets live.');
  const { endpoint, ...proof } = desktop;
  const envelope = { id: `${process.pid}`, protocol: burrowlyRemoteProtocol, version: burrowlyRemoteVersion };
  const line = `${JSON.stringify({ ...envelope, ...proof, method, params: remoteParams(method, params) })}\n`;
  const answer = await exchange<RemoteResponse>(parseEndpoint(endpoint), line, timeoutMs);
  if (!answer.ok) throw new BurrowlyRemoteError(answer.error.code);
  return { ok: true, ...answer.result };
}

/** The other machine doesn't say what it dislikes, so that is found out here. Nor does it know any leases. */
function remoteParams(
  method: RemoteMethod,
  { message, reaction }: { message?: unknown; reaction?: unknown },
): RemoteMethods[RemoteMethod]['params'] {
  if (method === 'status') return {};
  if (method === 'pet.react') return { reaction: validateReaction(reaction) };
  const line = { message: validateSayMessage(message) };
  return reaction === undefined ? line : { ...line, reaction: validateReaction(reaction) };
}

function parseEndpoint(text: string): IpcEndpoint {
  try {
    const endpoint = parseIpcEndpoint(text, { allowNonLoopback: true });
    // On a server that others use too, SSH can lead to the pet through a file that nobody else may open.
    if (endpoint.kind === 'tcp' || isAbsolute(endpoint.path)) return endpoint;
  } catch {}
  throw new Error(
    `BURROWLY_REMOTE_ENDPOINT should look like tcp://192.168.1.50:18420 or /home/you/.burrowly.sock, not like "${text}".`,
  );
}
