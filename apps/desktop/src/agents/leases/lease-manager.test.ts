/*
 * Checks how leases begin, last and end, without real processes, windows or waiting. `setUp`
 * builds a manager whose clock is moved by `at` and whose listeners write to `events`, so a test
 * can compare both the answers and the order of what was announced. Tests replace single options
 * to fake processes, the pet's fitness or a broken listener.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { LeaseManager, type LeaseManagerOptions } from './lease-manager';

/** One pool pet, "fern". `events` tells when it came and went. */
function setUp(options: Partial<LeaseManagerOptions> = {}) {
  const events: string[] = [];
  let now = 0;
  // The type is spelled out because `resolveTarget` refers to `leases` within its own initializer,
  // which TypeScript couldn't infer.
  const leases: LeaseManager = new LeaseManager({
    now: () => now,
    resolveTarget: requested => {
      // A named pet is granted even if somebody has it. Without a name, the first session gets
      // "fern" and later ones the default pet until it is free.
      const isFree = requested !== undefined || leases.countExplicitLeases('fern') === 0;
      return isFree
        ? { targetKind: 'explicit', actualPetId: requested ?? 'fern' }
        : { targetKind: 'default', actualPetId: 'builtin' };
    },
    // Differs from the "builtin" of `resolveTarget`, so a test can tell which of the two a lease
    // reports.
    getDefaultPetId: () => 'moss',
    getPetDisplayName: petId => petId,
    isPetEligible: () => true,
    onFirstExplicitLease: petId => events.push(`${petId} comes`),
    onLastExplicitLease: petId => events.push(`${petId} goes`),
    onLeaseReleased: () => events.push('released'),
    onLog() {},
    ...options,
  });
  // Sets the time and doesn't add to it: `at(1000)` after `at(500)` means 1000.
  const at = (ms: number) => {
    now = ms;
  };
  return { leases, events, at };
}

const unknown = { code: 'unknown_lease', message: 'Unknown or expired lease.' };

test('a lease lasts 15 s from its last heartbeat', () => {
  const { leases, events, at } = setUp();
  const { leaseId } = leases.acquire();
  at(14_999);
  // 14,999 + 15,000 = 29,999. The lease still stands at 29,998 and is over at 29,999 itself.
  assert.deepEqual(leases.heartbeat(leaseId), { leaseId, expiresAt: 29_999 });
  at(29_998);
  assert.ok(leases.get(leaseId));
  at(29_999);
  assert.throws(() => leases.heartbeat(leaseId), unknown);
  assert.deepEqual(events, ['fern comes', 'fern goes', 'released']);
});

test('a session keeps its pet while the machine sleeps, or when the clock is set', t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  // The undefined overrides the test's clock, so the manager uses its own. Only `Date` is faked
  // and leaps an hour, which must not age the lease.
  const { leases } = setUp({ now: undefined });
  const { leaseId } = leases.acquire();
  t.mock.timers.tick(3_600_000);
  assert.deepEqual(leases.cleanupExpired(), []);
  assert.ok(leases.get(leaseId));
});

test('an expired lease makes room for the next session, and the sweep finds the others', () => {
  const { leases, at } = setUp();
  leases.acquire();
  at(15_000);
  // Getting "fern" shows that expired leases are dropped before a pet is chosen. Otherwise the old
  // one would still hold it.
  assert.equal(leases.acquire().actualTargetPetId, 'fern');
  at(30_000);
  assert.equal(leases.cleanupExpired().length, 1);
  assert.deepEqual(leases.getExplicitLeaseSnapshots(), []);
});

test('a returning session gets its lease back unless it asks for another pet or its pet is gone', () => {
  let isEligible = true;
  const { leases, events, at } = setUp({ isPetEligible: () => isEligible });
  const first = leases.acquire(undefined, 7, 'nonce');
  at(1000);
  // Process and nonce both match, so the same lease returns, renewed to 1,000 + 15,000. The three
  // calls below differ in one of them and get new leases.
  assert.deepEqual(leases.acquire(undefined, 7, 'nonce'), { ...first, expiresAt: 16_000 });
  assert.notEqual(leases.acquire(undefined, 7, 'another').leaseId, first.leaseId);
  assert.notEqual(leases.acquire(undefined, 7).leaseId, first.leaseId);
  assert.notEqual(leases.acquire(undefined, 8, 'nonce').leaseId, first.leaseId);
  // The three new leases fell to the default pet, as "fern" was taken, so nothing else was
  // announced.
  assert.deepEqual(events, ['fern comes']);

  const named = leases.acquire('oak', 7, 'nonce');
  assert.equal(leases.get(first.leaseId), undefined);
  isEligible = false;
  assert.notEqual(leases.acquire('oak', 7, 'nonce').leaseId, named.leaseId);
});

test('a lease on the default pet follows the choice of the user', () => {
  const { leases } = setUp();
  leases.acquire();
  const { usingDefaultPet, actualTargetPetId, fallbackReason } = leases.acquire();
  // A pool with no free pet is no fallback, hence no reason.
  assert.deepEqual([usingDefaultPet, actualTargetPetId, fallbackReason], [true, 'moss', undefined]);
});

// Each row gives the error codes when the lease begins and later, by process: 7 is the client, 8
// its terminal. EPERM proves that a process exists, ESRCH that it doesn't. A client that couldn't
// be seen even at the start can't be judged by that later.
for (const [name, before, after, survives] of [
  ['lives', {}, {}, true],
  ['belongs to somebody else', {}, { 7: 'EPERM' }, true],
  ['is gone', {}, { 7: 'ESRCH' }, false],
  ['lost its terminal', {}, { 8: 'ESRCH' }, false],
  ['runs in a container', { 7: 'ESRCH' }, { 7: 'ESRCH' }, true],
] as const)
  test(`a client that ${name} ${survives ? 'keeps' : 'loses'} its pet`, () => {
    let codes: Record<number, string> = before;
    const { leases, events } = setUp({
      probeProcess(pid) {
        const code = codes[pid];
        if (code) throw Object.assign(new Error(code), { code });
      },
    });
    const { leaseId } = leases.acquire(undefined, 7, 'nonce');
    // Changed only after the lease was acquired, since the first probe decides whether the process
    // can be watched at all.
    codes = after;
    leases.setTerminalIdentity(leaseId, { terminalOwnerPid: 8, terminalAppName: 'xterm' });
    assert.equal(leases.checkPidLiveness().length, survives ? 0 : 1);
    assert.equal(events.includes('fern goes'), !survives);
    // An agent outlives its terminal and goes on asking.
    if (name === 'lost its terminal')
      assert.throws(() => leases.acquire(undefined, 7, 'nonce'), { code: 'unknown_lease' });
  });

test('an agent that moves to another terminal is known by that one from then on', () => {
  const probed: number[] = [];
  const { leases } = setUp({ probeProcess: pid => void probed.push(pid) });
  const { leaseId } = leases.acquire(undefined, 7, 'nonce');
  for (const [terminalOwnerPid, terminalAppName] of [
    [8, 'xterm'],
    [9, 'kitty'],
    [9, 'kitty'],
  ] as const)
    leases.setTerminalIdentity(leaseId, { terminalOwnerPid, terminalAppName });
  const [snapshot] = leases.getExplicitLeaseSnapshots();
  assert.deepEqual([snapshot?.terminalOwnerPid, leases.getRawLease(leaseId)?.terminalAppName], [9, 'kitty']);
  // Forgets earlier probes, so that only those of the next check count. The old terminal, 8, must
  // not be among them.
  probed.length = 0;
  leases.checkPidLiveness();
  assert.deepEqual(probed.sort(), [7, 9]);
});

test('a failing listener keeps nobody from hearing of the end', () => {
  const { leases, events } = setUp({
    onLastExplicitLease() {
      throw new Error('window stuck');
    },
  });
  assert.deepEqual(leases.release(leases.acquire().leaseId), { released: true });
  // "fern goes" is missing because the throwing listener replaced the one that notes it. The
  // listener after it was still called.
  assert.deepEqual(events, ['fern comes', 'released']);
  assert.deepEqual(leases.release('unknown'), { released: false });
});
