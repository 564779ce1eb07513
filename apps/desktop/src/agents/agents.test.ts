/*
 * Runs the agents' server with a simulated desktop and talks to it as clients do, mostly through
 * the client's own request function and once with raw lines over the socket. A typical test
 * acquires a lease, sends reactions or words under its id, and then looks at the session's
 * windows, the page content sent to them, the notices or the log. Page content and window places
 * can follow later than the answer to a request, so such checks wait with until, while leases and
 * the number of windows are mostly checked at once. Every test starts agents of its own, so pets,
 * leases and preferences don't carry over.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import {
  type DesktopStatus,
  getDiscoveryFilePath,
  type IpcParams,
  type LeaseSnapshot,
  readDiscoveryFile,
  request,
} from '@burrowly/client';
import sharp from 'sharp';
import { bubbleDismissed, petContentState } from '../../protocol/pet-page';
import type { DesktopWindow, ForeignWindow, Rect } from '../platform';
import { until } from '../testing';
import { startTestAgents } from './testing';

/**
 * Without parameters the session names no pet and no process, so it takes whatever the pool has
 * free, or else the default pet.
 */
const acquire = (params: IpcParams<'lease.acquire'> = {}) => request('lease.acquire', params);

/**
 * A missing window gives two undefined values, so a comparison fails with a readable difference
 * instead of throwing.
 */
const placeOf = (window: DesktopWindow | undefined) => {
  const { x, y } = window?.getBounds() ?? {};
  return [x, y];
};

/** What the server answers to a line as it stands, with `TOKEN` replaced. */
function sendLine(line: string): Promise<string> {
  // Endpoint and token are read anew for each line, from the same discovery file that real clients
  // use.
  const { endpoint = '', token = '' } = readDiscoveryFile() ?? {};
  const socket = connect({ path: endpoint });
  // Written by hand because the client's request function would build a well-formed request, and
  // these lines are often meant to be malformed. Node holds the bytes back until the socket is
  // connected.
  socket.write(`${line.replace('TOKEN', token)}\n`);
  let answer = '';
  socket.setEncoding('utf8').on('data', piece => {
    answer += piece;
  });
  // Resolves on close and not on the first data, since an answer may come in pieces. It therefore
  // relies on the server ending the connection after one answer; otherwise the test would hang.
  return new Promise(resolve => socket.on('close', () => resolve(answer.trim())));
}

// Whole strings are compared, so the order of the keys and the null ids are part of the promise to
// clients. The rows also fix the order of the checks: a wrong token together with an unknown
// method is answered with invalid_token. "toString" must be unknown although every plain object
// inherits a member of that name. An unknown lease is no protocol error: the outer ok is true and
// the inner one false.
test('the answers are those that clients were written for', async t => {
  const { defaultPet } = await startTestAgents(t);
  defaultPet.showDefaultPet();
  // The first row expects shown to be true, so the pet has to be on the screen before any line is
  // sent.
  await until(defaultPet.isDefaultPetVisible);
  for (const [line, answer] of [
    [
      '{"id":"a","version":1,"token":"TOKEN","method":"pet.react","params":{"reaction":"success"}}',
      '{"id":"a","ok":true,"result":{"ok":true,"reaction":"success","shown":true}}',
    ],
    [
      '{"id":"a","version":1,"token":"TOKEN","method":"pet.say","params":{"message":"let\'s go"}}',
      '{"id":"a","ok":false,"error":{"code":"invalid_params","message":"Message looks like code."}}',
    ],
    [
      '{"id":"a","version":"1","token":"TOKEN","method":"hello"}',
      '{"id":null,"ok":false,"error":{"code":"invalid_version","message":"Unsupported IPC protocol version."}}',
    ],
    [
      '{"id":"a","version":1,"token":"TOKEN","method":"hello","params":7}',
      '{"id":"a","ok":true,"result":{"ok":true,"protocol":"burrowly-ipc","protocolVersion":1,"appVersion":"4.1.0"}}',
    ],
    [
      '{"id":"a","version":1,"token":"wrong","method":"nope"}',
      '{"id":null,"ok":false,"error":{"code":"invalid_token","message":"Invalid IPC token."}}',
    ],
    [
      '{"id":"a","version":1,"token":"TOKEN","method":"toString"}',
      '{"id":null,"ok":false,"error":{"code":"unknown_method","message":"Unknown IPC method."}}',
    ],
    [
      '[]',
      '{"id":null,"ok":false,"error":{"code":"invalid_request","message":"IPC request id is invalid."}}',
    ],
    [
      '7',
      '{"id":null,"ok":false,"error":{"code":"invalid_request","message":"IPC request must be an object."}}',
    ],
    [
      '{"id":',
      '{"id":null,"ok":false,"error":{"code":"invalid_request","message":"IPC request must be valid JSON."}}',
    ],
    [
      '{"id":"a","version":1,"token":"TOKEN","method":"status","params":{"leaseId":"gone"}}',
      '{"id":"a","ok":true,"result":{"ok":false,"appRunning":true,"leaseId":"gone","leaseActive":false,"staleReason":"unknown_lease"}}',
    ],
  ] as const)
    assert.equal(await sendLine(line), answer);
});

// Pool pets are given out in order, and a session that finds none free still gets a lease, on the
// default pet.
test('two pool pets serve two sessions, the third shares the default pet until one is free', async t => {
  const { sessionPets } = await startTestAgents(t, { pool: ['fern', 'moss'] });
  const first = await acquire();
  const second = await acquire();
  const third = await acquire();
  assert.deepEqual(
    [first, second, third].map(lease => [lease.targetKind, lease.actualTargetPetName]),
    [
      ['explicit', 'FERN'],
      ['explicit', 'MOSS'],
      ['default', 'Quillby'],
    ],
  );
  // The second pet steps aside from the first, 180 to the left and 24 higher: 1040 - 180 is 860
  // and 432 - 24 is 408.
  await until(() => sessionPets().length === 2 && sessionPets().every(window => window.isVisible()));
  assert.deepEqual(sessionPets().map(placeOf), [
    [1040, 432],
    [860, 408],
  ]);

  // Releasing closes the window at once, as the next line counts without waiting, and the freed
  // pet is the one that the next session gets.
  assert.deepEqual(await request('lease.release', { leaseId: first.leaseId }), { released: true });
  assert.equal(sessionPets().length, 1);
  assert.equal((await acquire()).actualTargetPetId, 'fern');
  // The pet is in use again by now, but under a new lease; the old id must not come back to life
  // with it.
  await assert.rejects(request('lease.heartbeat', { leaseId: first.leaseId }), {
    code: 'unknown_lease',
    message: 'Unknown or expired lease.',
  });
});

// Each row holds the id asked for, the pet that is given, the kind of target, the reason for a
// fallback and the number of notices. "oak" is a well-formed id that isn't installed, while "Moss"
// is refused for its capital rather than matched to "moss". Asking for the built-in pet by name is
// no fallback, so it has no reason and gives no notice.
for (const [requestedPetId, petId, targetKind, fallbackReason, notices] of [
  ['moss', 'moss', 'explicit', undefined, 0],
  ['builtin', 'builtin', 'default', undefined, 0],
  ['oak', 'builtin', 'default', 'pet_not_installed', 1],
  ['Moss', 'builtin', 'default', 'invalid_pet_id', 1],
  ['fern', 'builtin', 'default', 'pet_broken', 1],
] as const)
  test(`a session that asks for ${requestedPetId} gets ${petId}`, async t => {
    const { state, desktop } = await startTestAgents(t, { pool: ['fern', 'moss'] });
    // Done for every row but felt only by the last one, where the pet is installed and still can't
    // be used.
    state.markPetBroken('fern', 'no atlas');
    // Asking twice gives the same answer twice but only one notice, so the user isn't told of the
    // same trouble again by each new session.
    for (const _ of ['once', 'and again']) {
      const lease = await acquire({ requestedPetId });
      assert.deepEqual(
        [lease.actualTargetPetId, lease.targetKind, lease.fallbackReason],
        [petId, targetKind, fallbackReason],
      );
    }
    assert.equal(desktop.notices().length, notices);
  });

test("a session's words go to its own pet, everybody else's to the default pet", async t => {
  const { sessionPets, defaultPet, state } = await startTestAgents(t, { pool: ['fern'] });
  const { leaseId } = await acquire();
  const said = await request('pet.say', { message: 'Tests pass', reaction: 'success', leaseId });
  assert.deepEqual(said, { ok: true, shown: true, reaction: 'success', leaseId });
  // Words sent under a lease must not bring up the user's own pet as a side effect.
  assert.equal(defaultPet.getDefaultPetWindow(), undefined);

  // Without a lease id the reaction belongs to the default pet, whose window appears for it.
  await request('pet.react', { reaction: 'testing' });
  await until(defaultPet.isDefaultPetVisible);
  assert.equal(sessionPets().length, 1);
  const { perPetActivityCounts, messagesSent, reactionsSent } = state.getAppStateSnapshot().activity;
  // A message with a reaction counts as one activity of its pet, but adds to both totals. So one
  // say with a reaction and one bare react make one message, two reactions and one activity for
  // either pet.
  assert.deepEqual([perPetActivityCounts, messagesSent, reactionsSent], [{ builtin: 1, fern: 1 }, 1, 2]);

  defaultPet.setDefaultPetPaused(true);
  const refused = { ok: true, reaction: 'idle', shown: false, reason: 'paused' };
  // Being paused is no error for the agent: ok stays true, and the reason says why nothing was
  // shown.
  assert.deepEqual(await request('pet.react', { reaction: 'idle' }), refused);
});

// Two leases share one window here, and the user's choice has to outlive the words of a session
// that is still running.
test('a pet that its user closed stays away until its last session ends', async t => {
  const { sessionPets, desktop } = await startTestAgents(t, { pool: ['fern'] });
  const { leaseId } = await acquire({ requestedPetId: 'fern' });
  const shared = await acquire({ requestedPetId: 'fern' });
  assert.equal(sessionPets().length, 1);
  const [window] = sessionPets() as [DesktopWindow];
  await until(() => window.isVisible());
  // Closes the pet as its user would, through its context menu. That counts as a wish to be left
  // alone, unlike a window that is merely destroyed.
  desktop.emitPage(window.page, 'context-menu', { x: 10, y: 10 });
  await until(() => desktop.openMenus().length > 0);
  desktop.chooseMenu('Close pet');
  assert.deepEqual(sessionPets(), []);
  // The lease itself is still good: the request is answered, not rejected, and opens no window.
  const answer = await request('pet.react', { reaction: 'testing', leaseId });
  assert.deepEqual([answer.shown, answer.reason, sessionPets()], [false, 'dismissed', []]);

  // Both leases are given up before the pet is asked for again; with no session left on it, the
  // dismissal is forgotten and a new window opens.
  await request('lease.release', { leaseId });
  await request('lease.release', { leaseId: shared.leaseId });
  await acquire({ requestedPetId: 'fern' });
  assert.equal(sessionPets().length, 1);
});

// The first session has its window before the pause and keeps it; the second begins during the
// pause and gets a lease but no window.
test('a paused pet shows nothing of its agent, and one that began meanwhile comes afterwards', async t => {
  const pool = ['fern', 'moss'];
  const { agents, defaultPet, sessionPets } = await startTestAgents(t, { pool });
  const first = await acquire();
  defaultPet.setDefaultPetPaused(true);
  const second = await acquire();
  const say = async ({ leaseId }: { leaseId: string }) => {
    const { shown, reason } = await request('pet.say', { message: 'All tests pass', leaseId });
    return shown || reason;
  };
  // The windows are counted after both attempts to speak, so the 1 also shows that speaking didn't
  // open the second window.
  assert.deepEqual([await say(first), await say(second), sessionPets().length], ['paused', 'paused', 1]);
  defaultPet.setDefaultPetPaused(false);
  agents.pets.refresh();
  // The count is taken before the last say, so the second window comes from the refresh and not
  // from the words.
  assert.deepEqual([sessionPets().length, await say(second)], [2, true]);
});

// A pet at work goes with its lease, while one that has just reported success stays without any.
// The success row comes last because the rest of the test needs the window that it leaves behind.
test('an agent that ends with a cheer leaves its pet until people have seen it', async t => {
  const { sessionPets, desktop } = await startTestAgents(t, { pool: ['fern'] });
  for (const [reaction, stays] of [
    ['working', 0],
    ['success', 1],
  ] as const) {
    const { leaseId } = await acquire({ requestedPetId: 'fern' });
    await request('pet.react', { reaction, leaseId });
    await request('lease.release', { leaseId });
    assert.equal(sessionPets().length, stays, reaction);
  }
  // The next session takes it over as it stands.
  const [window] = sessionPets() as [DesktopWindow];
  const { leaseId } = await acquire({ requestedPetId: 'fern' });
  // The same window and no second one: the lingering pet is taken over, not replaced.
  assert.deepEqual(sessionPets(), [window]);
  // Taking over and letting go again doesn't use up the cheer, so the window is still there to be
  // closed by hand.
  await request('lease.release', { leaseId });
  await until(() => window.isVisible());
  desktop.emitPage(window.page, 'context-menu', { x: 10, y: 10 });
  await until(() => desktop.openMenus().length > 0);
  desktop.chooseMenu('Close pet');
  assert.deepEqual(sessionPets(), []);
  // Closed while no session had it, the pet isn't dismissed for the next one, which gets a window
  // at once.
  await acquire({ requestedPetId: 'fern' });
  assert.equal(sessionPets().length, 1);
});

// Covers both ways to the second session: after success it inherits a lingering window, after
// working it gets a fresh one. In neither case may the terminal of the first session still hold
// the pet.
test('a pet that the next session has taken over stays with it, at a place of its own', async t => {
  const { sessionPets, desktop, agents } = await startTestAgents(t, { pool: ['fern'] });
  const bounds = { x: 100, y: 100, width: 500, height: 600 };
  // The test process poses as the agent, so its parent process poses as the terminal that the
  // agent runs in.
  const terminal = { id: 1, pid: process.ppid, program: 'xterm', title: '', bounds, visible: true };
  const heldBy = () => agents.getEffectiveConfinementBounds('agent:fern');
  for (const reaction of ['success', 'working'] as const) {
    desktop.setForeignWindows([terminal]);
    const first = await acquire({ clientPid: process.pid });
    // The terminal is found some time after the lease is given. Without this wait the first
    // session might never have been held, and the later check would prove nothing.
    await until(heldBy);
    await request('pet.react', { reaction, leaseId: first.leaseId });
    await request('lease.release', { leaseId: first.leaseId });
    // This one runs in no window.
    desktop.setForeignWindows([]);
    const { leaseId } = await acquire({ requestedPetId: 'fern' });
    assert.equal(heldBy(), undefined, reaction);
    const [{ page }] = sessionPets() as [DesktopWindow];
    // Reads the token from the content last sent to the page; undefined means that there is no
    // bubble to click away.
    const token = () =>
      /data-dismiss-token="(\d+)"/.exec(
        desktop.sentTo(page, petContentState).at(-1)?.[0].bodyHtml ?? '',
      )?.[1];
    if (reaction === 'success') {
      // Its page may not have been told yet.
      await until(token);
      // Reads the token again at every try and sends it again if the bubble is still there, until
      // the content has none.
      await until(() => {
        const clicked = token();
        if (clicked) desktop.notify(page, bubbleDismissed, clicked);
        return !clicked;
      });
    }
    assert.equal(sessionPets().length, 1, 'there is more to come');
    // With the cheer clicked away there is nothing left to be seen, so this release closes the
    // window immediately, unlike in the test before.
    await request('lease.release', { leaseId });
    assert.equal(sessionPets().length, 0);
  }
});

test('the default pet stops working with the session that it worked for', async t => {
  const { defaultPet, lines } = await startTestAgents(t);
  defaultPet.showDefaultPet();
  await until(defaultPet.isDefaultPetVisible);
  // The badge is read from the log: the last "refresh content" line says what the default pet was
  // drawn with. Renaming that message or its field breaks this test.
  const badge = () => lines.findLast(({ message }) => message === 'refresh content')?.fields?.badge;
  const { leaseId } = await acquire();
  await request('pet.react', { reaction: 'thinking', leaseId });
  await request('lease.release', { leaseId });
  assert.equal(badge(), undefined);

  const other = await acquire();
  await request('pet.react', { reaction: 'thinking', leaseId: other.leaseId });
  // This reaction has no lease, so releasing the other session must not clear it: only what a
  // session itself has set goes with that session.
  await request('pet.react', { reaction: 'testing' });
  await request('lease.release', { leaseId: other.leaseId });
  // By now it works for somebody else.
  await until(() => badge() === 'testing');

  // Two sessions share the default pet. The later reaction is the one shown, but the earlier one
  // is remembered, so the badge goes from editing back to waiting, and to nothing only when both
  // have ended.
  const [asks, works] = [await acquire(), await acquire()];
  await request('pet.say', { message: 'May I?', reaction: 'waiting', leaseId: asks.leaseId });
  await request('pet.react', { reaction: 'editing', leaseId: works.leaseId });
  assert.equal(badge(), 'editing');
  await request('lease.release', { leaseId: works.leaseId });
  assert.equal(badge(), 'waiting', 'somebody else still waits for an answer');
  await request('lease.release', { leaseId: asks.leaseId });
  assert.equal(badge(), undefined);
});

// Of three pool pets one is broken and one is the user's default, so only "reed" can be given away
// and the second session has to share.
test('a session gets neither a broken pet from the pool nor its user’s own', async t => {
  const { state } = await startTestAgents(t, { pool: ['fern', 'moss', 'reed'] });
  state.markPetBroken('fern', 'no atlas');
  state.setDefaultPet('moss');
  assert.equal((await acquire()).actualTargetPetId, 'reed');
  assert.equal((await acquire()).targetKind, 'default');
});

// Broken pets stay in the list with their mark, so an agent can tell a broken pet from one that
// isn't installed.
test('an agent can ask which pets there are, and how the user’s own is', async t => {
  const { state, defaultPet } = await startTestAgents(t, { pool: ['fern', 'moss'] });
  state.markPetBroken('moss', 'no atlas');
  state.setDefaultPet('fern');
  const { pets, defaultPetId } = await request('pets.list', {});
  assert.equal(defaultPetId, 'fern');
  assert.deepEqual(
    pets.map(({ id, displayName, builtIn, broken }) => [id, displayName, builtIn, broken]),
    [
      ['builtin', 'Quillby', true, false],
      ['fern', 'FERN', false, false],
      ['moss', 'MOSS', false, true],
    ],
  );
  defaultPet.showDefaultPet();
  await until(defaultPet.isDefaultPetVisible);
  // Pausing doesn't hide the window, so the status reports the pet as paused and visible at once.
  defaultPet.setDefaultPetPaused(true);
  const status = (await request('status', {})) as DesktopStatus;
  assert.deepEqual(
    [status.defaultPet.id, status.paused, status.defaultPetVisible, status.defaultPetElsewhere],
    ['fern', true, true, false],
  );
});

test('what is installed from this computer is what the agent calls it', async t => {
  const { userDataPath } = await startTestAgents(t);
  // Either row names the wrong kind for its path: the data folder passed as a zip, and a file in
  // it passed as a folder. The message must name the kind that was asked for.
  for (const [path, kind, words] of [
    [userDataPath, 'zip', /must be a zip file/],
    [join(userDataPath, 'burrowly-state.json'), 'folder', /must be a folder/],
  ] as const)
    await assert.rejects(request('pets.install-local', { path, kind }), words);
});

test('a pet whose window somebody has closed comes back with the next word', async t => {
  const { sessionPets } = await startTestAgents(t, { pool: ['fern'] });
  const { leaseId } = await acquire();
  // Destroying the window goes past the menu, so it isn't taken for the user's wish and the lease
  // stays good. The next words open a new window, where "Close pet" would have them refused as
  // dismissed.
  sessionPets()[0]?.destroy();
  assert.deepEqual(sessionPets(), []);
  assert.equal((await request('pet.say', { message: 'All tests pass', leaseId })).shown, true);
  assert.equal(sessionPets().length, 1);
});

test('plain words end what the pet was at', async t => {
  const { sessionPets, desktop } = await startTestAgents(t, { pool: ['fern'] });
  const { leaseId } = await acquire();
  const [window] = sessionPets() as [DesktopWindow];
  const stage = () => desktop.sentTo(window.page, petContentState).at(-1)?.[0].bodyHtml ?? '';
  await request('pet.react', { reaction: 'thinking', leaseId });
  // Waits until the first state has really been sent; otherwise the last check could pass without
  // there ever having been a "Thinking" to end.
  await until(() => stage().includes('Thinking'));
  // Sent without a reaction on purpose: the words alone have to clear the earlier one.
  await request('pet.say', { message: 'All tests pass', leaseId });
  await until(() => stage().includes('All tests pass') && !stage().includes('Thinking'));
});

test('the pet of an agent that was killed goes by itself', async t => {
  // Enabled before the agents start, so that their periodic check runs on the mocked clock. Only
  // intervals are mocked; other timers go on in real time.
  t.mock.timers.enable({ apis: ['setInterval'] });
  const { sessionPets } = await startTestAgents(t, { pool: ['fern'] });
  const agent = spawn('sleep', ['600']);
  await acquire({ clientPid: agent.pid as number });
  // A first round with the agent alive shows that the check doesn't simply take every pet away.
  t.mock.timers.tick(5000);
  assert.equal(sessionPets().length, 1);
  agent.kill('SIGKILL');
  // The signal only asks for the end. Until the exit has been reported the process id may still be
  // found, and the round after it would then see a living agent.
  await new Promise(ended => agent.on('exit', ended));
  t.mock.timers.tick(5000);
  assert.deepEqual(sessionPets(), []);
});

// This lease names no process, so only the time since its last sign of life can end it.
test('an agent that is silent for too long loses its pet, and others find the socket when somebody has tidied up', async t => {
  t.mock.timers.enable({ apis: ['setInterval'] });
  const { sessionPets } = await startTestAgents(t, { pool: ['fern'] });
  await acquire();
  const begun = performance.now();
  // Stands in for the passing of time: a lease silent for 14 seconds survives the round, one
  // silent for 16 seconds doesn't, so the limit lies between the two.
  const silence = t.mock.method(performance, 'now', () => begun + 14_000);
  t.mock.timers.tick(5000);
  assert.equal(sessionPets().length, 1);
  silence.mock.mockImplementation(() => begun + 16_000);
  t.mock.timers.tick(5000);
  assert.deepEqual(sessionPets(), []);
  // The real clock has to be back before the wait below.
  silence.mock.restore();

  // Without the discovery file new clients can't find the socket; the next periodic round has to
  // write it again.
  rmSync(getDiscoveryFilePath());
  t.mock.timers.tick(5000);
  await until(() => existsSync(getDiscoveryFilePath()));
});

// A notice held back during a pause must not count as given. If it did, the second request for
// "oak" would stay silent as a repetition, and the user would never hear of it.
test('whoever wants a clean screen reads later that a pet is missing', async t => {
  const { desktop, defaultPet } = await startTestAgents(t);
  defaultPet.setDefaultPetPaused(true);
  assert.equal((await acquire({ requestedPetId: 'oak' })).fallbackReason, 'pet_not_installed');
  assert.equal(desktop.notices().length, 0);
  defaultPet.setDefaultPetPaused(false);
  await acquire({ requestedPetId: 'oak' });
  assert.equal(desktop.notices().length, 1);
});

test('a session’s pet comes back to speak, follows its screen, and leaves its place to nobody', async t => {
  const { sessionPets, agents, motion, lines, platform } = await startTestAgents(t, { pool: ['fern'] });
  const first = await acquire();
  const usual = placeOf(sessionPets()[0]);
  // Moves the pet as if its user had put it elsewhere. The next session must start at the usual
  // place and not inherit this one.
  motion.keepPlace(sessionPets()[0] as DesktopWindow, { x: 100, y: 100 });
  await request('lease.release', { leaseId: first.leaseId });
  const { leaseId } = await acquire();
  const [window] = sessionPets() as [DesktopWindow];
  assert.deepEqual(placeOf(window), usual);
  window.minimize();
  await request('pet.say', { message: 'All tests pass', leaseId });
  assert.equal(window.isMinimized(), false);
  const drawn = () => lines.filter(({ message }) => message === 'explicit content render begin').length;
  // Lets a drawing that the words have set off begin first, so that it is part of the count before
  // and isn't taken for the effect of the new screen size.
  await new Promise(setImmediate);
  const before = drawn();
  agents.pets.reclamp('display-metrics-changed', platform.displays.primary());
  await until(() => drawn() > before);
});

test('a removed pet leaves its session at once, which goes on with the default pet', async t => {
  const { agents, state, sessionPets } = await startTestAgents(t, { pool: ['fern'] });
  // Process id and nonce together let the server know the session again when it asks a second
  // time.
  const session = { requestedPetId: 'fern', clientPid: process.pid, sessionNonce: 'one' };
  const { leaseId } = await acquire(session);
  // A cheer would normally keep the pet on the screen after its session; removal must not wait for
  // that.
  await request('pet.react', { reaction: 'success', leaseId });
  // The state forgets the pet before the agents let go of it, so the session can't be given the
  // same pet again on its return.
  state.removePetState('fern');
  agents.releaseRemovedPet('fern');
  assert.deepEqual(sessionPets(), []);
  await assert.rejects(request('pet.react', { reaction: 'working', leaseId }), { code: 'unknown_lease' });
  const { usingDefaultPet, fallbackReason } = await acquire(session);
  assert.deepEqual([usingDefaultPet, fallbackReason], [true, 'pet_not_installed']);
});

/** Pictures are looked at in a process of their own, which a busy machine starts in its own time. */
const patient = { timeoutMs: 120_000 };

test("a click on a session pet's picture opens its link, once", async t => {
  const { sessionPets, desktop, opened } = await startTestAgents(t, { pool: ['fern'] });
  const { leaseId } = await acquire();
  // Working on the pictures may take longer than a lease may stay silent, so a sign of life goes
  // out each second. Failures are swallowed because one may still be on its way when the server
  // stops, and an unhandled rejection would fail the test.
  const sign = setInterval(() => request('lease.heartbeat', { leaseId }).catch(() => {}), 1000);
  t.after(() => clearInterval(sign));
  const path = join(mkdtempSync(join(tmpdir(), 'burrowly-picture-')), 'CHART.PNG');
  // Nothing has been written to the path yet, so this is the answer for a missing file.
  await assert.rejects(
    request('pet.showMedia', { path, leaseId }, patient),
    /does not exist or is not readable/,
  );
  // Of 65,535 pixels a side, in 13 bytes.
  writeFileSync(path, Buffer.from('GIF89a\xff\xff\xff\xff\0\0\0', 'latin1'));
  // The header alone declares the size, so the picture is refused for what it would take to draw
  // and not for its few bytes. That it is a GIF under a PNG name doesn't hide this.
  await assert.rejects(request('pet.showMedia', { path, leaseId }, patient), /too heavy to draw/);
  const [window] = sessionPets() as [DesktopWindow];
  const stage = () => desktop.sentTo(window.page, petContentState).at(-1)?.[0].bodyHtml ?? '';
  const photo = sharp({ create: { width: 3000, height: 1500, channels: 3, background: 'red' } });
  writeFileSync(path, await photo.png().toBuffer());
  await request('pet.showMedia', { path, leaseId }, patient);
  // The match ends at a question mark, since a query would not belong to the file's path.
  const copy = () => /src="(file:[^"?]+)/.exec(stage())?.[1];
  await until(copy);
  // The page gets a reduced copy and not the agent's file: the original is 3000 wide, the copy
  // 600.
  assert.equal((await sharp(fileURLToPath(copy() as string)).metadata()).width, 600);
  writeFileSync(path, 'picture');
  await request('pet.showMedia', { path, leaseId, clickUrl: 'https://example.org/run/7' }, patient);
  // Looks only for a token on an element marked as a link, so the token of a picture without one
  // can't be taken for it.
  const tokenOfPicture = () => /is-link[^>]*data-dismiss-token="(\d+)"/.exec(stage())?.[1];
  await until(tokenOfPicture);
  const token = tokenOfPicture() as string;
  desktop.notify(window.page, bubbleDismissed, token);
  // A second click with the same token, as from a quick double click, must not open the page
  // again: the first one has used the token up.
  desktop.notify(window.page, bubbleDismissed, token);
  assert.deepEqual(opened, ['https://example.org/run/7']);
  await until(() => !tokenOfPicture());
  rmSync(dirname(path), { recursive: true });
});

test('a pet that cannot be shown leaves no lease behind', async t => {
  const { petWindows } = await startTestAgents(t, { pool: ['fern'] });
  const { createAgentPetWindow } = petWindows;
  // Replaced on the shared object, so this works only as long as the agents call the method
  // through that object and keep no reference of their own.
  petWindows.createAgentPetWindow = () => {
    throw new Error('no display');
  };
  await assert.rejects(acquire(), { code: 'internal_error', message: 'no display' });
  petWindows.createAgentPetWindow = createAgentPetWindow;
  // The pool has a single pet. Had the failed attempt left its lease behind, this session would
  // get the default pet instead.
  assert.equal((await acquire()).actualTargetPetId, 'fern');
});

test('a pet that its user pins leaves the session that had it from the pool, which gets another one', async t => {
  const { agents, state, sessionPets } = await startTestAgents(t, { pool: ['fern', 'moss'] });
  const session = { clientPid: process.pid, sessionNonce: 'one' };
  assert.equal((await acquire(session)).actualTargetPetId, 'fern');
  // The second pet is asked for by name, which makes it the counterexample: pinning takes a pet
  // only from a session that got it by chance.
  await acquire({ requestedPetId: 'moss' });
  for (const petId of ['fern', 'moss']) {
    state.setPetPinned(petId, true);
    agents.releasePinnedPet(petId);
  }
  assert.equal(sessionPets().length, 1, 'a pet that was asked for by name stays');
  // Both pool pets are pinned by now, so for this session only the default pet is left.
  assert.equal((await acquire(session)).targetKind, 'default');
});

test('the pool switched off takes its pets away, and on gives them back', async t => {
  const { agents, state, sessionPets } = await startTestAgents(t, { pool: ['fern', 'moss'] });
  const session = { clientPid: process.pid, sessionNonce: 'one' };
  await acquire(session);
  await acquire({ requestedPetId: 'moss' });
  // The preference is stored first and the agents are told afterwards, so both agree when pets are
  // taken or given back.
  const switchPool = (petPoolEnabled: boolean) => {
    state.updatePreferences({ petPoolEnabled });
    agents.dispatchPoolToggle(petPoolEnabled);
  };
  switchPool(false);
  assert.equal(sessionPets().length, 1, 'a pet that was asked for by name stays');
  assert.equal((await acquire(session)).targetKind, 'default');
  // Switched on again, the pool gives the session that is still running its former pet.
  switchPool(true);
  const { actualTargetPetId, leaseId } = await acquire(session);
  assert.equal(actualTargetPetId, 'fern');
  // From here on the session is over. Switching the pool off and on must not bring its window
  // back, so the one that is counted is the pet asked for by name.
  await request('lease.release', { leaseId });
  switchPool(false);
  switchPool(true);
  assert.equal(sessionPets().length, 1, 'a session that has ended since gets none');
});

test('a pet lives in the terminal of its agent while that can be seen', async t => {
  const { desktop, sessionPets, agents, state } = await startTestAgents(t, { pool: ['fern'] });
  const frame = (id: number, pid: number, bounds: Rect, visible = true): ForeignWindow => ({
    id,
    pid,
    program: `program-${id}`,
    title: '',
    bounds,
    visible,
  });
  // The test plays the agent, so whatever started the test plays the terminal.
  const terminal = (x: number, visible = true) =>
    frame(1, process.ppid, { x, y: 100, width: 500, height: 600 }, visible);
  // Lies over the terminal at its second place, x 600, with the same height, so its width alone
  // decides how much of the terminal is hidden.
  const cover = (width: number) => frame(2, 1, { x: 600, y: 100, width, height: 600 });

  desktop.setForeignWindows([terminal(100)]);
  const { leaseId } = await acquire({ clientPid: process.pid });
  const [window] = sessionPets() as [DesktopWindow];
  // The terminal ends at 600 on the right and 700 below. The free place of 1040 and 432 is moved
  // in to 260 and 280, which leaves the window 340 by 420 inside it.
  await until(() => window.getBounds().x === 260 && window.getBounds().y === 280);
  assert.equal(((await request('status', { leaseId })) as LeaseSnapshot).terminalAppName, 'program-1');

  desktop.setForeignWindows([terminal(600)]);
  // The pet moves no further than it must: from 260 it is pushed to the new left edge at 600, not
  // to the right one.
  await until(() => window.getBounds().x === 600);

  // Windows are listed from front to back. Covering 450 of 500, or 90 percent, counts as hidden,
  // and 449 doesn't; in the last row the other window lies behind. The rows alternate between
  // hidden and seen, so no wait can pass on the state that the row before left.
  for (const [seen, windows] of [
    [false, [cover(450), terminal(600)]],
    [true, [cover(449), terminal(600)]],
    [false, [terminal(600, false)]],
    [true, [terminal(600), cover(500)]],
  ] as const) {
    desktop.setForeignWindows([...windows]);
    await until(() => (agents.getEffectiveConfinementBounds('agent:fern') !== undefined) === seen);
  }
  agents.setConfinementEnabled(false);
  assert.equal(agents.getEffectiveConfinementBounds('agent:fern'), undefined);
  // Whoever has switched that off has it so at each start.
  agents.setConfinementEnabled(true);
  // Takes effect at once in both directions, without a new lease.
  assert.ok(agents.getEffectiveConfinementBounds('agent:fern'));
  // The stored preference is read when the server starts, so it has to be set before the restart.
  state.updatePreferences({ petConfinementEnabled: false });
  agents.stopLocalIpcServer();
  await agents.startLocalIpcServer();
  assert.equal(agents.getEffectiveConfinementBounds('agent:fern'), undefined);
});

test('a pet with weight stands on the lower edge of its terminal, wherever that goes', async t => {
  const { desktop, sessionPets, state } = await startTestAgents(t, { pool: ['fern'] });
  state.updatePreferences({ petGravityEnabled: true });
  const open = (height: number) => {
    const bounds = { x: 100, y: 100, width: 500, height };
    const terminal = { id: 1, pid: process.ppid, program: 'xterm', title: '', bounds, visible: true };
    desktop.setForeignWindows([terminal]);
  };
  // The lower edge is at 100 + 600, or 700; less the 420 that the window takes up, the pet stands
  // at 280.
  open(600);
  await acquire({ clientPid: process.pid });
  const height = () => sessionPets()[0]?.getBounds().y;
  await until(() => sessionPets()[0]?.isVisible() && height() === 280);
  await new Promise(resolve => setTimeout(resolve, 100));
  open(750);
  // The edge is now at 850, so the pet has to come down to 430. Without weight it could have
  // stayed at 280, which still lies within the taller terminal.
  await until(() => height() === 430);
});

// Rows hold the terminal's frame and the place expected for the pet. In the first, the middle is
// at 250 and the lower edge at 500; for a window of 340 by 420 that gives 80 and 80. In the last,
// the pet stays at 1040 and 432, where it would stand without a terminal.
for (const [name, frame, x, y] of [
  ['smaller than its window holds it by the middle of its lower edge', [100, 300, 300, 200], 80, 80],
  [
    'that hangs over the edge of the screen keeps it in the part that can be seen',
    [1000, 600, 900, 600],
    1040,
    480,
  ],
  ['of which next to nothing is on the screen lets it go', [1420, 600, 900, 600], 1040, 432],
] as const)
  test(`a terminal ${name}`, async t => {
    const { desktop, sessionPets, agents, messages } = await startTestAgents(t, { pool: ['fern'] });
    const [left, top, width, height] = frame;
    const bounds = { x: left, y: top, width, height };
    const terminal = { id: 1, pid: process.ppid, program: 'xterm', title: '', bounds, visible: true };
    desktop.setForeignWindows([terminal]);
    await acquire({ clientPid: process.pid });
    // Waits for the log and not for a move, since in the last row the pet doesn't move at all and
    // there would be nothing to wait for.
    await until(() => messages().includes('terminal identity resolved'));
    assert.deepEqual(placeOf(sessionPets()[0]), [x, y]);
    // Only the row whose terminal begins at 1420 leaves the pet unconfined.
    assert.equal(agents.getEffectiveConfinementBounds('agent:fern') === undefined, left === 1420);
  });

// With the user's pet already on the desktop, the session's pet first stands beside it. Inside the
// terminal it must not keep that sidestep.
test('a pet that stepped aside on the desktop takes the place that its terminal has for it', async t => {
  const { desktop, defaultPet, sessionPets } = await startTestAgents(t, { pool: ['fern'] });
  defaultPet.showDefaultPet();
  const bounds = { x: 700, y: 100, width: 700, height: 600 };
  desktop.setForeignWindows([
    { id: 1, pid: process.ppid, program: 'xterm', title: '', bounds, visible: true },
  ]);
  await acquire({ clientPid: process.pid });
  // Where lines end, above the user's own pet.
  await until(() => sessionPets()[0]?.getBounds().y === 280);
  // 1040 already fits between the terminal's left edge at 700 and 1060, the furthest right that a
  // window of 340 can stand, so only the height changes: 700 - 420 is 280.
  assert.deepEqual(placeOf(sessionPets()[0]), [1040, 280]);
});

// The id is chosen to collide. If the motion engine kept both pets under one key, the second would
// take the place of the first and the count would be 1.
test("a pet with the id of the user's own pet is another pet", async t => {
  const { defaultPet, sessionPets, motion } = await startTestAgents(t, { pool: ['default'] });
  defaultPet.showDefaultPet();
  const { leaseId } = await acquire();
  assert.equal(sessionPets().length, 1);
  assert.equal(motion.engine.petWindows().length, 2);
  await request('lease.release', { leaseId });
  // Releasing must take out the session's pet only; mixing up the two would stop the user's own
  // from being moved.
  assert.deepEqual(motion.engine.petWindows(), [defaultPet.getDefaultPetWindow()]);
});
