/** What strangers, paired agents and the user get from the door for other machines. */
import assert from 'node:assert/strict';
import { EventEmitter } from 'node:events';
import { chmodSync, existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { connect, createServer, Server, type Socket } from 'node:net';
import os from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { test } from 'node:test';
import { until } from '../testing';
import { address, createWorld, exchange, open, startPaired, status } from './testing';

/**
 * Each refusal has the same words, so the code alone tells them apart. The id is null where the
 * request was turned down before its id was taken up.
 */
const refused = (code: string, id: string | null = null) => ({
  id,
  ok: false,
  error: { code, message: 'Remote request rejected.' },
});

const react = { method: 'pet.react', params: { reaction: 'testing' } };

// Cases with two faults fix the order of the checks: the version comes before the token's form,
// and that form before the method. Whether the token is known is looked at later, and from there
// on the answer carries the request's id.
for (const [request, code, id] of [
  [{ version: '1', token: 'short' }, 'invalid_version', null],
  [{ method: 'pets.list' }, 'unknown_method', null],
  [{ method: 'pets.list', token: 'short' }, 'invalid_request', null],
  [{ method: 'status', clientId: null }, 'invalid_request', null],
  [{ method: 'status', protocol: 'burrowly-ipc' }, 'invalid_request', null],
  [{ method: 'status', id: 'two\nlines' }, 'invalid_request', null],
  [{ method: 'status', token: 'x'.repeat(43) }, 'unauthorized', 'a'],
  [{ method: 'status', clientId: 'another' }, 'unauthorized', 'a'],
  [{ method: 'status', params: null }, 'invalid_params', 'a'],
  [{ method: 'status', params: { leaseId: 'x' } }, 'invalid_params', 'a'],
  [{ method: 'pet.react', params: {} }, 'invalid_params', 'a'],
  [{ method: 'pet.react', params: { reaction: 'testing', leaseId: 'x' } }, 'invalid_params', 'a'],
  [{ method: 'pet.say', params: { message: '   ' } }, 'invalid_params', 'a'],
  [{ method: 'pet.say', params: { message: 'no\0thing' } }, 'invalid_params', 'a'],
  [{ method: 'pet.say', params: { message: 'in /usr/local/bin' } }, 'invalid_params', 'a'],
  [{ method: 'pet.say', params: { message: 'Done', reaction: 'dance' } }, 'invalid_params', 'a'],
] as const)
  test(`${JSON.stringify(request)} is refused with ${code}`, async t => {
    const { ask, shown } = await startPaired(t);
    assert.deepEqual(await ask(request), refused(code, id));
    // The answer alone wouldn't prove that the pet was left alone.
    assert.deepEqual(shown, []);
  });

test('a paired agent asks for the status, and lets the pet react and speak', async t => {
  const { send, ask, shown, speakers, token, clientId, service } = await startPaired(t);
  const request = { id: 'a', protocol: 'burrowly-remote', version: 1, token, clientId, method: 'status' };
  // The carriage return stays on the line and is harmless, as JSON takes it for white space. What
  // comes after the line end is dropped and gets no second answer.
  assert.equal(
    await send(`${JSON.stringify(request)}\r\nand more`),
    `${JSON.stringify({ id: 'a', ok: true, result: status })}\n`,
  );
  assert.deepEqual((await ask(react)).result, { shown: true, reaction: 'testing' });
  const say = (params: object) => ask({ method: 'pet.say', params });
  // Spaces around a message are cut off, as the list below shows.
  assert.deepEqual((await say({ message: ' All done ' })).result, { shown: true });
  assert.deepEqual((await say({ message: 'Hm', reaction: 'error' })).result, {
    shown: true,
    reaction: 'error',
  });
  assert.deepEqual(shown, [
    ['react', 'testing'],
    ['say', 'All done', undefined],
    ['say', 'Hm', 'error'],
  ]);
  // Three entries for one reaction and two messages; the status request adds none. The client's id
  // serves as speaker and session, and the name from its pairing as project.
  assert.deepEqual(speakers, Array(3).fill({ speaker: clientId, session: clientId, project: 'CI' }));
  assert.ok(service.listClients()[0]?.lastActivityAt);
});

test('a request may have 4096 bytes with its line end', async t => {
  const { ask, token } = await startPaired(t);
  const bare = { id: 'a', protocol: 'burrowly-remote', version: 1, token, method: 'status', padding: '' };
  // `bare` already has an empty `padding`, so each character added makes the line one byte longer,
  // up to exactly `bytes`.
  const padding = (bytes: number) => 'x'.repeat(bytes - JSON.stringify(bare).length);
  // 4095 bytes and the line end make 4096, which just fits. One more is refused before anything is
  // parsed, so that answer has no id.
  assert.equal((await ask({ method: 'status', padding: padding(4095) })).ok, true);
  assert.deepEqual(await ask({ method: 'status', padding: padding(4096) }), refused('invalid_request'));
});

test('an agent has thirty connections a minute, and takes none from others', async t => {
  // Three places are enough for requests one after another, and few enough for the five idle
  // connections below to fill them if they were counted as guests.
  const { port, send, ask } = await startPaired(t, { limits: { maxConcurrentSockets: 3 } });
  // Nor does a browser take any from them.
  for (let at = 0; at < 32; at++)
    assert.deepEqual(JSON.parse(await send('GET / HTTP/1.1\r\n')), refused('invalid_request'));
  for (let at = 0; at < 30; at++) assert.equal((await ask({ method: 'status' })).ok, true);
  // The 31st is turned away on arrival, before its line is read, hence the missing id.
  assert.deepEqual(await ask({ method: 'status' }), refused('rate_limited'));
  // They neither send anything nor hang up.
  const idle = Array.from({ length: 5 }, () => connect({ port, host: address, allowHalfOpen: true }));
  t.after(() => idle.map(socket => socket.destroy()));
  // `resume` is needed, since a socket whose data nobody reads doesn't come to its `end`. Each of
  // the five must see one, whether it was refused or cut off.
  await Promise.all(idle.map(socket => new Promise(resolve => socket.on('end', resolve).resume())));
  // A neighbour with another address still finds a place, although the idle ones haven't hung up.
  assert.deepEqual(JSON.parse(await send('hello\n', '127.0.0.2')), refused('invalid_request'));
});

test('an agent that has asked too often is heard again afterwards', async t => {
  const limits = { rateLimitMaxRequests: 1, rateLimitWindowMs: 300 };
  const { ask } = await startPaired(t, { limits });
  await ask({ method: 'status' });
  assert.deepEqual(await ask({ method: 'status' }), refused('rate_limited'));
  // Asking again and again doesn't put off the end of the window: a refused request isn't counted,
  // and the window keeps its start.
  await until(async () => (await ask({ method: 'status' })).ok);
});

test('whoever comes when all places are taken is sent away without a word', async t => {
  const { port, send } = await startPaired(t, { limits: { maxConcurrentSockets: 2 } });
  // Two guests who say nothing take both places.
  const guests = [open(port), open(port)];
  await Promise.all(guests.map(guest => new Promise(resolve => guest.once('connect', resolve))));
  assert.equal(await send('hello\n'), '');
  for (const guest of guests) guest.destroy();
  // Tried repeatedly, as the door learns a little later that the guests have left. Any answer will
  // do, even a refusal.
  await until(() => send('hello\n', '127.0.0.2'));
});

test('whoever comes from the internet is sent away, also where a router lets them through', async t => {
  const { send } = await startPaired(t);
  // The address is replaced just before the server hands the connection to its listener. The new
  // property hides the getter of the socket, so the door sees a public address in the form that
  // IPv6 sockets give to IPv4.
  t.mock.method(Server.prototype, 'emit', function (this: Server, event: string, guest?: Socket) {
    if (event === 'connection') Object.defineProperty(guest, 'remoteAddress', { value: '::ffff:8.8.8.8' });
    return EventEmitter.prototype.emit.call(this, event, guest);
  });
  assert.equal(await send('hello\n'), '');
});

/**
 * Opens so many connections and resolves once all stand. They send nothing and stay open.
 */
const arrive = (port: number, count: number) =>
  Promise.all(
    Array.from({ length: count }, () => new Promise(resolve => open(port).once('connect', resolve))),
  );

test('as it comes, the door holds 64 at a time, and none of them for more than 10 s', async t => {
  // Comes before the guests arrive, because each deadline is set on arrival. The limit for silence
  // is set on the socket itself, which has its own timers, so `tick` doesn't move it.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { port, send } = await startPaired(t);
  await arrive(port, 64);
  assert.equal(await send('hello\n'), '');
  t.mock.timers.tick(9000);
  assert.equal(await send('hello\n'), '');
  // 9000 and 1000 ms make the 10,000 of the deadline. All 64 are dropped then, and a new guest
  // gets its answer.
  t.mock.timers.tick(1000);
  await until(() => send('hello\n'));
});

test('with 63 at the door there is a place left', async t => {
  const { port, send } = await startPaired(t);
  await arrive(port, 63);
  // The other side of the limit: this guest is the 64th and is let in, where the test before it
  // sent away the 65th.
  assert.notEqual(await send('hello\n'), '');
});

/**
 * The longest delay that a timer in Node can have; a longer one would fire at once.
 */
const never = 2 ** 31 - 1;
// Each case puts one limit out of reach, so that only the other can end the connection.
for (const [who, limits, isTalking] of [
  ['is silent', { socketTimeoutMs: 20, connectionDeadlineMs: never }, false],
  ['never comes to the end', { socketTimeoutMs: never, connectionDeadlineMs: 200 }, true],
] as const)
  test(`nobody waits for a client that ${who}`, async t => {
    const { port } = await startPaired(t, { limits });
    const client = open(port);
    // A space every 5 ms keeps the client from being silent, and without a line end its request
    // never becomes complete.
    const talk = setInterval(() => isTalking && client.write(' '), 5);
    t.after(() => clearInterval(talk));
    // Resolves only when the connection is over. Whether it ends or breaks off, no word was sent.
    assert.equal(await text(client).catch(() => ''), '');
  });

test('a client does what it was paired for, with its newest token, until it is revoked', async t => {
  const { service, ask, clientId, token: old, read } = await startPaired(t);
  const quiet = service.pairClient('  Quiet one ', ['status', 'react']);
  const say = { method: 'pet.say', params: { message: 'Hm' } };
  // The token is valid, so this is `forbidden` and not `unauthorized`: the client was paired
  // without `say`.
  assert.deepEqual(await ask({ ...say, token: quiet.token }), refused('forbidden', 'a'));
  assert.equal((await ask({ ...react, token: quiet.token, clientId: quiet.clientId })).ok, true);
  // Here a valid token comes with the id of another client. The two must belong together.
  assert.deepEqual(await ask({ ...react, clientId: quiet.clientId }), refused('unauthorized', 'a'));

  const { token } = service.rotateClient(clientId);
  assert.deepEqual(await ask({ ...say, token: old }), refused('unauthorized', 'a'));
  assert.equal((await ask({ ...say, token })).ok, true);
  assert.deepEqual(service.revokeClient(clientId), { revoked: true });
  // To revoke twice is no error, and the answer tells that the first time did it.
  assert.deepEqual(service.revokeClient(clientId), { revoked: false });
  assert.deepEqual(await ask({ ...say, token }), refused('unauthorized', 'a'));
  // A revoked client can't get a new token, and an unknown one can't be revoked. Both are told the
  // same.
  for (const change of [() => service.rotateClient(clientId), () => service.revokeClient('nobody')])
    assert.throws(change, { message: 'Remote client is unavailable.' });

  // The revoked client is still listed, and the name of the other has lost its spaces.
  assert.deepEqual(
    service.listClients().map(({ name, scopes, revoked }) => [name, scopes.length, revoked]),
    [
      ['CI', 3, true],
      ['Quiet one', 2, false],
    ],
  );
  // Neither the old, the renewed nor the second client's token stands in the state file, which
  // holds digests of them.
  for (const secret of [old, token, quiet.token]) assert.ok(!read().includes(secret));
});

// Scopes must be in their order and without repeats: `status` alone, `react` before `status` and a
// second `say` are each refused. The name of 81 characters is too long.
for (const [name, scopes] of [
  ['', ['status', 'react']],
  ['x'.repeat(81), ['status', 'react']],
  ['two\nlines', ['status', 'react']],
  ['CI', ['status']],
  ['CI', ['react', 'status']],
  ['CI', ['status', 'react', 'say', 'say']],
] as const)
  test(`nobody is paired as ${JSON.stringify(name).slice(0, 12)} for ${scopes}`, t => {
    // Pairing works without an open door, so `configure` isn't needed here.
    const service = createWorld(t).start();
    assert.throws(() => service.pairClient(name, scopes), { code: 'invalid_configuration' });
    assert.deepEqual(service.listClients(), []);
  });

// In turn: every address of the machine, a public one, one with leading zeros, one of IPv6, the
// ports just below and just above the valid range, and no address at all.
for (const place of [
  { address: '0.0.0.0', port: 18420 },
  { address: '8.8.8.8', port: 18420 },
  { address: '192.168.001.2', port: 18420 },
  { address: '::1', port: 18420 },
  { address, port: 0 },
  { address, port: 65_536 },
  { port: 18420 },
])
  test(`nobody listens on ${JSON.stringify(place)}`, async t => {
    const { start, statePath } = createWorld(t);
    const configuring = start().configure({ enabled: true, ...place });
    await assert.rejects(configuring, { message: 'Remote control configuration is invalid.' });
    // The place is checked before anything is saved, so not even an empty state file appears.
    assert.ok(!existsSync(statePath));
  });

test('a place that is taken leaves the door where it was', async t => {
  const { service, port, ask, read } = await startPaired(t);
  // Port 0 lets the system choose a free one, which is then certainly taken.
  const other = createServer().listen(0, address).unref();
  t.after(() => other.close());
  await new Promise(resolve => other.once('listening', resolve));
  const before = read();
  const taken = { enabled: true, address, port: (other.address() as { port: number }).port };
  // The message stays general, while `cause` keeps the system's own error for those who want to
  // tell the user why.
  await assert.rejects(service.configure(taken), ({ message, cause }) => {
    assert.equal(message, 'Remote control configuration could not be applied.');
    return cause.code === 'EADDRINUSE';
  });
  assert.equal(read(), before);
  // The old door was open all the time: a new place replaces it only once it can be listened on,
  // and neither the file nor the configuration has changed.
  assert.deepEqual(service.getConfiguration(), { enabled: true, address, port, listening: true });
  assert.equal((await ask(react)).ok, true);
  // Switching off also forgets the address and the port.
  const off = { enabled: false, address: null, port: null, listening: false };
  assert.deepEqual(await service.configure({ enabled: false }), off);
  assert.equal(await exchange(port, 'hello\n'), '');
});

test('a program that starts before its network listens once it can', async t => {
  const { start, port, service, clientId } = await startPaired(t, { retryMs: 20 });
  // Frees the port so that another program can take it, as the state file still names it for the
  // next start.
  await service.stop();
  const other = createServer().listen(port, address).unref();
  await new Promise(resolve => other.once('listening', resolve));
  const later = start();
  // The first start rejects, so that the caller hears of it, and goes on trying by itself.
  // Meanwhile the configuration and the clients can be used.
  await assert.rejects(later.start(), { message: 'Remote control service could not start.' });
  assert.deepEqual(later.getConfiguration(), { enabled: true, address, port, listening: false });
  assert.equal(later.listClients()[0]?.id, clientId);
  other.close();
  await until(() => later.getConfiguration().listening);
  await later.start();
  assert.equal(later.getConfiguration().listening, true, 'to start twice changes nothing');
});

test('a place that is taken is looked at every five seconds, and no more once the program ends', async t => {
  const { start, port, service } = await startPaired(t);
  await service.stop();
  const other = createServer().listen(port, address).unref();
  await new Promise(resolve => other.once('listening', resolve));
  // Switched on only now, so that pairing and stopping above ran on real time, while the wait
  // before the next try is set on the mocked timers.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const later = start();
  await assert.rejects(later.start());
  // The place is free before the clock moves, so time is all that the next try waits for.
  await new Promise(resolve => other.close(resolve));
  const isListeningAfter = async (ms: number) => {
    t.mock.timers.tick(ms);
    // Listening takes real turns of the event loop, which `tick` doesn't bring about.
    // `setImmediate` isn't mocked and lets them pass.
    for (let turns = 0; turns < 100; turns++) await new Promise(setImmediate);
    return later.getConfiguration().listening;
  };
  assert.equal(await isListeningAfter(4900), false);
  // 4900 and 100 ms make the five seconds.
  assert.equal(await isListeningAfter(100), true);
  await later.stop();
  // A minute would be enough for twelve more tries, and none may open the door again.
  assert.equal(await isListeningAfter(60_000), false);
});

for (const [what, stored] of [
  ['damaged', '{"version":1,'],
  ['of a newer version', '{"version":2,"clients":[{}]}'],
] as const)
  test(`a state that is ${what} is kept aside before another takes its place`, t => {
    const { start, statePath, folder, read } = createWorld(t);
    writeFileSync(statePath, stored);
    const service = start();
    // Starting alone doesn't touch the file. It is moved only when the first change has to be
    // written.
    assert.equal(read(), stored);
    service.pairClient('CI', ['status', 'react']);
    // Whoever copies it back may leave it open to others.
    chmodSync(statePath, 0o644);
    service.pairClient('CI 2', ['status', 'react']);
    // The second change builds on the first one's file instead of setting it aside too, which is
    // why a single old file is found below.
    assert.equal(JSON.parse(read()).clients.length, 2);
    // Each write makes the file readable for its owner alone, whatever mode it had before.
    assert.equal(statSync(statePath).mode & 0o777, 0o600);
    const aside = readdirSync(folder).filter(name => name.includes('corrupt'));
    assert.deepEqual(
      aside.map(name => readFileSync(join(folder, name), 'utf8')),
      [stored],
    );
  });

test('two computers with one home hear the same clients, each at its own place', async t => {
  const { service, start, ask, token, clientId, port } = await startPaired(t);
  t.mock.method(os, 'hostname', () => 'other');
  // Modules that import `hostname` by name see the mock only after this call, and the real one
  // again only after the second.
  syncBuiltinESMExports();
  // The service must learn its computer's name while it is made, as the mock is gone before
  // `configure` runs.
  const other = start();
  t.mock.restoreAll();
  syncBuiltinESMExports();
  assert.equal(other.getConfiguration().enabled, false, 'nobody has opened a door there');
  // The same port at another loopback address lets both doors be open at once within one system.
  await other.configure({ enabled: true, address: '127.0.0.3', port });
  assert.equal(other.getConfiguration().address, '127.0.0.3');
  assert.deepEqual(service.getConfiguration(), { enabled: true, address, port, listening: true });

  // Changed through one service and asked of the other: the first must take up what the second has
  // written, both the new token and the revocation.
  const renewed = other.rotateClient(clientId);
  assert.deepEqual(await ask({ ...react, token }), refused('unauthorized', 'a'));
  assert.equal((await ask({ ...react, token: renewed.token })).ok, true);
  other.revokeClient(clientId);
  assert.deepEqual(await ask({ ...react, token: renewed.token }), refused('unauthorized', 'a'));
});

test('a place that an earlier version kept for all computers still holds', t => {
  const { start, statePath } = createWorld(t);
  const config = { enabled: true, address, port: 18420 };
  writeFileSync(statePath, JSON.stringify({ version: 1, config, clients: [] }));
  // The service is made but not started, so it knows its place and isn't listening.
  assert.deepEqual(start().getConfiguration(), { ...config, listening: false });
});
