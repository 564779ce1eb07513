/** The server's side of what the machines of an office tell each other: plain HTTP, and each answer is the whole state. */
import { randomBytes } from 'node:crypto';
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import { isRecord } from '../../protocol/check';
import type { VisitState } from '../../protocol/visits';
import { isSameSecret } from '../network';
import { normalizeVisitEdge, normalizeVisitHost, normalizeVisitPetId, normalizeVisitPoint } from './contract';
import type { VisitCoordinator } from './coordinator';

/**
 * Lower case matters: Node keeps incoming header names that way, and headerOf looks them up as
 * written here.
 */
export const tokenHeader = 'x-burrowly-lan-token';
export const sessionHeader = 'x-burrowly-lan-session';

const mostRequestBytes = 16_384;

/**
 * A refusal travels as one of these keys, with its number as the HTTP status. A new code needs its
 * line here, since the type below is derived from it.
 */
const statusOf = {
  unauthorized: 401,
  missing_host: 400,
  invalid_pet_id: 400,
  unknown_host: 400,
  invalid_activity: 400,
  unknown_pet: 400,
  invalid_return: 400,
  host_identity_conflict: 403,
  host_identity_mismatch: 403,
  not_found: 404,
  body_too_large: 413,
  internal_error: 500,
} as const;
export type VisitErrorCode = keyof typeof statusOf;

type Answer = { state: VisitState; session?: string } | VisitErrorCode;
type Body = Readonly<Record<string, unknown>>;

export interface VisitRequestHandlerOptions {
  /** Before the client hears of it. */
  onError(error: unknown): void;
  /** The shared pet is elsewhere. */
  onStateChange(state: VisitState): void;
  now?(): number;
}

/** Without a token, everybody may ask. */
export function createVisitRequestHandler(
  coordinator: VisitCoordinator,
  token: string | null,
  { onError, onStateChange, now = Date.now }: VisitRequestHandlerOptions,
): RequestListener {
  /** By which a machine proves that it is still the same one. They last as long as the server. */
  const sessions = new Map<string, string>();
  // Starts with the host known at creation, so only a later change is told.
  let toldHost = coordinator.currentHost();

  function carriesSession(request: IncomingMessage, host: string): boolean {
    const session = sessions.get(host);
    return session !== undefined && isSameSecret(headerOf(request, sessionHeader), session);
  }

  // Keys are matched whole, so a trailing slash finds no route. The routes run without awaiting,
  // so no other request comes between a check and the change after it.
  const routes: Record<string, (body: Body, request: IncomingMessage) => Answer> = {
    'POST /register'(body, request) {
      const host = normalizeVisitHost(body.host);
      if (!host) return 'missing_host';
      const petId = normalizeVisitPetId(body.petId);
      // Leaving petId out is fine; sending one that can't be used, such as null, isn't.
      if (!petId && 'petId' in body) return 'invalid_pet_id';
      const isSame = carriesSession(request, host);
      // A name is taken while it has a session and the coordinator still counts its machine as
      // present. Once that machine has gone stale, another may register under the name.
      if (!isSame && sessions.has(host) && coordinator.hasClient(host, now()))
        return 'host_identity_conflict';
      // A machine that proves itself keeps its session. Otherwise the new one overwrites the old,
      // whose holder gets host_identity_mismatch from then on.
      const session = (isSame && sessions.get(host)) || randomBytes(32).toString('base64url');
      sessions.set(host, session);
      const position = normalizeVisitPoint(body.position);
      return { state: coordinator.register(host, position, now(), petId ?? undefined), session };
    },

    'POST /claim'(body, request) {
      const host = normalizeVisitHost(body.host);
      if (!host) return 'unknown_host';
      // Comes before the coordinator is asked, so a well-formed name that never registered gets a
      // mismatch, not unknown_host.
      if (!carriesSession(request, host)) return 'host_identity_mismatch';
      return stateOr('unknown_host', coordinator.claim(host, now()));
    },

    'POST /position'(body, request) {
      const host = normalizeVisitHost(body.host);
      if (!host) return 'missing_host';
      if (!carriesSession(request, host)) return 'host_identity_mismatch';
      const ownerHost = normalizeVisitHost(body.ownerHost) ?? undefined;
      const position = normalizeVisitPoint(body.position);
      const edge = normalizeVisitEdge(body.edge);
      return { state: coordinator.updatePosition(host, position, edge, now(), ownerHost) };
    },

    'POST /activity'({ ownerHost, kind, ...further }, request) {
      const owner = normalizeVisitHost(ownerHost);
      // Further fields are refused, not ignored: { ownerHost: 'a', kind: 'work', sequence: 1 } is
      // invalid because sequence is left over.
      if (!owner || kind !== 'work' || Object.keys(further).length > 0) return 'invalid_activity';
      if (!carriesSession(request, owner)) return 'host_identity_mismatch';
      return stateOr('unknown_pet', coordinator.publishActivity(owner, now()));
    },

    'POST /return'(body, request) {
      const host = normalizeVisitHost(body.host);
      const owner = normalizeVisitHost(body.ownerHost);
      if (!host || !owner) return 'invalid_return';
      // Proof is asked of host alone; ownerHost just says whose pet is meant.
      if (!carriesSession(request, host)) return 'host_identity_mismatch';
      return stateOr('invalid_return', coordinator.returnPet(host, owner, now(), body.reason));
    },
  };

  async function routeVisitRequest(request: IncomingMessage): Promise<Answer> {
    // No machine of ours sends an origin. Pages do, and where no token is asked for, any page could join.
    if (request.headers.origin !== undefined) return 'unauthorized';
    // Checked before the path, so an unauthorized caller gets 401 even for a path that doesn't
    // exist.
    if (token && !isSameSecret(headerOf(request, tokenHeader), token)) return 'unauthorized';
    const path = request.url?.split('?')[0];
    const name = `${request.method} ${path}`;
    if (name === 'GET /status') return { state: coordinator.snapshot(now()) };
    const route = Object.hasOwn(routes, name) ? routes[name] : undefined;
    if (!route) return 'not_found';
    const body = await readBody(request);
    // An empty object is truthy and goes on to its route; undefined alone means too large.
    return body ? route(body, request) : 'body_too_large';
  }

  return async (request, response) => {
    const answer = await routeVisitRequest(request).catch((error): VisitErrorCode => {
      // Nobody waits for an answer there.
      if (!request.destroyed) onError(error);
      return 'internal_error';
    });
    if (typeof answer === 'string') return writeJson(response, statusOf[answer], { error: answer });
    const { state, session } = answer;
    writeJson(response, 200, state, session && { [sessionHeader]: session });
    // Any successful answer can bring a new host to light, even one to GET /status. The answer is
    // written before the change is told.
    if (state.currentHost === toldHost) return;
    toldHost = state.currentHost;
    onStateChange(state);
  };
}

const stateOr = (refusal: VisitErrorCode, state: VisitState | undefined): Answer =>
  state ? { state } : refusal;

const headerOf = ({ headers }: IncomingMessage, name: string): string => `${headers[name] ?? ''}`;

/** Nothing for a body that is too large. */
function readBody(request: IncomingMessage): Promise<Body | undefined> {
  return new Promise((resolve, reject) => {
    const chunks: Buffer[] = [];
    let length = 0;
    request
      .on('data', (chunk: Buffer) => {
        // Past the limit, chunks are counted but not kept, so memory stays bounded while the rest
        // flows by. With two chunks of 10,000 bytes the second makes 20,000 and settles the
        // promise; the resolve at the end then changes nothing.
        length += chunk.length;
        if (length <= mostRequestBytes) chunks.push(chunk);
        else resolve(undefined);
      })
      .on('end', () => resolve(parseBody(Buffer.concat(chunks).toString())))
      .on('error', reject);
  });
}

/** What is no object counts as an empty one, and lacks what its route asks for. */
function parseBody(text: string): Body {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : {};
  } catch {
    // Broken JSON thus ends as a 400 from the route, such as missing_host, and not as a 500.
    return {};
  }
}

function writeJson(response: ServerResponse, status: number, body: object, headers = {}): void {
  // Its length is sent in UTF-8 bytes, since characters can be fewer: 'Büro' has 4 of them but 5
  // bytes.
  const text = JSON.stringify(body);
  response.writeHead(status, {
    'content-type': 'application/json; charset=utf-8',
    'content-length': Buffer.byteLength(text),
    ...headers,
  });
  response.end(text);
}
