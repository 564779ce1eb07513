/*
 * Sends real requests to a server on a loopback port and compares status, error code, session and
 * state with what is expected. One helper starts a fresh server for a test and hands back a clock
 * moved by hand, the owners reported so far, and shortcuts for asking and joining. In the table of
 * refusals the rows run in order against one coordinator, so what earlier rows registered decides
 * the answers to later ones.
 */
import assert from 'node:assert/strict';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type TestContext, test } from 'node:test';
import type { VisitState } from '../../protocol/visits';
import { VisitCoordinator } from './coordinator';
import { postJson } from './post-json';
import { createVisitRequestHandler } from './request-handler';

const token = 'open sesame';

/** Over real HTTP, as other makers' clients would. */
async function startServer(t: TestContext, ownToken: string | null = token) {
  const clock = { now: 1000 };
  const owners: (string | null)[] = [];
  const handler = createVisitRequestHandler(new VisitCoordinator({ staleClientMs: 15_000 }), ownToken, {
    // Throwing here rejects the handler's promise before an answer is written, so an unexpected
    // error in a route can't pass as an ordinary 500.
    onError: error => assert.fail(`${error}`),
    onStateChange: ({ currentHost }) => owners.push(currentHost),
    now: () => clock.now,
  });
  // Port 0 lets the system choose a free one, which address() can tell only once the server
  // listens; hence the wait.
  const server = createServer(handler).listen(0, '127.0.0.1');
  await new Promise(resolve => server.once('listening', resolve));
  t.after(() => server.close());
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  async function ask(method: string, path: string, body?: unknown, headers = {}) {
    // A string goes out as it is, so a row can send broken JSON. Headers given by the caller come
    // last and replace the default token.
    const response = await fetch(`${origin}${path}`, {
      method,
      headers: { 'x-burrowly-lan-token': token, ...headers },
      ...(body !== undefined && { body: typeof body === 'string' ? body : JSON.stringify(body) }),
    });
    const answer = (await response.json()) as VisitState & { error?: string };
    const session = response.headers.get('x-burrowly-lan-session') ?? '';
    return { status: response.status, answer, session, said: `${response.status} ${answer.error ?? 'ok'}` };
  }
  const as = (session: string) => ({ 'x-burrowly-lan-session': session });
  const join = async (host: string, petId?: string) =>
    as((await ask('POST', '/register', { host, petId })).session);
  return { origin, clock, owners, ask, as, join };
}

test('each refusal has its code', async t => {
  const { ask, join } = await startServer(t);
  const a = await join('a', 'fern');
  // The two long rows sit on both sides of the limit: {"host":"b","more":""} takes 22 bytes, so
  // 16,384 - 22 letters make exactly 16,384 and pass, and one more is refused. Rows without
  // headers carry the token but no session, which is why the same claim for a fails first and then
  // succeeds with a's session.
  for (const [request, body, expected, headers = {}] of [
    ['GET /status', undefined, '401 unauthorized', { 'x-burrowly-lan-token': 'open' }],
    ['GET /nowhere', undefined, '401 unauthorized', { 'x-burrowly-lan-token': '' }],
    ['GET /status', undefined, '401 unauthorized', { origin: 'http://page.example' }],
    ['GET /status?x', undefined, '200 ok'],
    ['POST /status', {}, '404 not_found'],
    ['GET /register', undefined, '404 not_found'],
    ['POST /register/', {}, '404 not_found'],
    ['POST /constructor', {}, '404 not_found'],
    ['POST /register', '{"host"', '400 missing_host'],
    ['POST /register', { host: '  ' }, '400 missing_host'],
    ['POST /register', { host: 'b', petId: null }, '400 invalid_pet_id'],
    ['POST /register', { host: 'a' }, '403 host_identity_conflict'],
    ['POST /register', { host: 'b', more: 'x'.repeat(16_384 - 22) }, '200 ok'],
    ['POST /register', { host: 'b', more: 'x'.repeat(16_384 - 21) }, '413 body_too_large'],
    ['POST /claim', {}, '400 unknown_host'],
    ['POST /claim', { host: 'a' }, '403 host_identity_mismatch'],
    ['POST /claim', { host: 'a' }, '200 ok', a],
    ['POST /position', {}, '400 missing_host'],
    ['POST /position', { host: 'b' }, '403 host_identity_mismatch', a],
    ['POST /position', { host: 'nobody' }, '403 host_identity_mismatch'],
    ['POST /position', { host: 'a', position: 7, edge: 'Left' }, '200 ok', a],
    ['POST /activity', { ownerHost: 'a', kind: 'play' }, '400 invalid_activity', a],
    ['POST /activity', { ownerHost: 'a', kind: 'work', sequence: 1 }, '400 invalid_activity', a],
    ['POST /activity', { ownerHost: 'a', kind: 'work' }, '403 host_identity_mismatch'],
    ['POST /activity', { ownerHost: 'a', kind: 'work' }, '400 unknown_pet', a],
    ['POST /return', { host: 'a' }, '400 invalid_return', a],
    ['POST /return', { host: 'a', ownerHost: 'a' }, '403 host_identity_mismatch'],
    ['POST /return', { host: 'a', ownerHost: 'a' }, '400 invalid_return', a],
  ] as const) {
    const [method, path] = request.split(' ') as [string, string];
    const { said } = await ask(method, path, body, headers);
    assert.equal(said, expected, `${request} ${JSON.stringify(body)?.slice(0, 60)}`);
  }
});

test('a machine is known by its session, until it was silent for 15 seconds', async t => {
  const { clock, ask, as, owners } = await startServer(t);
  const { status, answer, session } = await ask('POST', '/register', {
    host: ' b ',
    position: { x: '20', y: 10.5 },
  });
  // 32 random bytes are 256 bits; at 6 bits a character that takes 43 characters of base64url
  // without padding.
  assert.deepEqual([status, session.length], [200, 43]);
  // The name loses its spaces, '20' becomes a number and 10.5 is rounded to 11.
  assert.deepEqual(answer, {
    enabled: true,
    currentHost: 'b',
    clients: [{ host: 'b', lastSeen: 1000, position: { x: 20, y: 11 } }],
    pets: [],
    updatedAt: 1000,
  });
  assert.equal((await ask('POST', '/register', { host: 'b' }, as(session))).session, session);
  // Last seen at 1000, now 16,001: one millisecond over the 15,000 allowed, so a caller without
  // the session gets the name, and the old session stops counting.
  clock.now += 15_001;
  const stranger = await ask('POST', '/register', { host: 'b' });
  assert.notEqual(stranger.session, session);
  assert.equal(
    (await ask('POST', '/position', { host: 'b' }, as(session))).said,
    '403 host_identity_mismatch',
  );
  assert.deepEqual(owners, ['b']);
});

test('without a token everybody may join, but for the pages that people open', async t => {
  const { ask, join } = await startServer(t, null);
  await join('a');
  // Pages with an opaque origin send the word null, which is still an origin header and is refused
  // even where no token is asked for.
  const { said } = await ask('POST', '/register', { host: 'b' }, { origin: 'null' });
  assert.equal(said, '401 unauthorized');
});

test('an office of a hundred machines with long names still fits into an answer', async t => {
  const { origin, join } = await startServer(t);
  // Padding on the left keeps the number at the end, so the names are 80 characters long and still
  // differ.
  const names = Array.from({ length: 100 }, (_, at) => `${at}`.padStart(80, 'desk '));
  await Promise.all(names.map(name => join(name, 'fern')));
  const options = { token, session: null, timeoutMs: 60_000, signal: new AbortController().signal };
  const state = (await postJson(`${origin}/register`, { host: 'one more' }, options)) as VisitState;
  assert.equal(state.clients.length, 101);
});
