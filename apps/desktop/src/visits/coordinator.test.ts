/*
 * Plays out an office of machines with one-letter names against the coordinator, without network
 * or real time. A report away from the edges arms a pet, and a later report at an edge may then
 * send it on, so most tests report twice for one move. The shared pet and each machine's own pet
 * follow separate paths through the coordinator, and several tests drive both.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { VisitEdge, VisitState } from '../../protocol/visits';
import { normalizeVisitTopology } from './contract';
import { VisitCoordinator } from './coordinator';

/** An office on a clock that stands still unless the test moves it. */
function openOffice(hosts: string, topology?: object) {
  const office = new VisitCoordinator({ staleClientMs: 15_000, topology: normalizeVisitTopology(topology) });
  const clock = { now: 1000 };
  // With an owner, the report moves that owner's own pet. The shared pet is considered either way,
  // if it is with the reporting machine.
  const report = (host: string, edge: VisitEdge | null = null, owner?: string): VisitState =>
    office.updatePosition(host, { x: 100, y: 100 }, edge, clock.now, owner);
  // Each letter is one machine. The first to register gets the shared pet, since nobody has it
  // yet.
  for (const host of hosts) office.register(host, { x: 5, y: 5 }, clock.now, `pet-${host}`);
  // Taking a snapshot also drops the machines that have been silent too long by the test's clock.
  const whereIs = (owner: string) =>
    office.snapshot(clock.now).pets.find(({ ownerHost }) => ownerHost === owner)?.currentHost;
  return { office, clock, report, whereIs };
}

// Without a topology the sorted names form a ring: left from a is index -1, which is c, and right
// from c is 3 % 3 = 0, which is a. Up and down lead somewhere only if a topology names a machine
// there. A named machine that isn't present, such as d, leaves the ring in force.
for (const [hosts, from, edge, to, topology] of [
  ['abc', 'a', 'right', 'b'],
  ['abc', 'a', 'down', 'a'],
  ['abc', 'a', 'left', 'c'],
  ['abc', 'c', 'right', 'a'],
  ['abc', 'c', 'up', 'c'],
  ['a', 'a', 'right', 'a'],
  ['abc', 'a', 'right', 'c', { a: { right: 'c' } }],
  ['abc', 'a', 'right', 'b', { a: { right: 'd' } }],
  ['abc', 'a', 'down', 'c', { a: { down: 'c' } }],
] as const)
  test(`of ${hosts}, a pet goes ${edge} from ${from} to ${to}${topology ? ', as the office stands' : ''}`, () => {
    const { office, clock, report, whereIs } = openOffice(hosts, topology);
    office.claim(from, clock.now);
    // The claim has just disarmed the shared pet. Without this report away from the edges, the
    // next one would move nothing.
    report(from);
    assert.equal(report(from, edge).currentHost, to);

    // The same move again, now for the machine's own pet, which is armed separately.
    report(from, null, from);
    report(from, edge, from);
    assert.equal(whereIs(from), to);
  });

test('a pet that has just come stays, until it has been away from the edges', () => {
  const { report, whereIs } = openOffice('ab');
  report('a');
  assert.equal(report('a', 'right').currentHost, 'b');
  assert.equal(report('b', 'right').currentHost, 'b');
  report('b');
  assert.equal(report('b', 'right').currentHost, 'a');

  // The pet has been at home from the start, but no report has yet shown it away from an edge, so
  // it stays.
  report('a', 'right', 'a');
  assert.equal(whereIs('a'), 'a');
  report('a', null, 'a');
  report('a', 'right', 'a');
  // Its arrival at b left it unarmed, so it doesn't bounce back.
  report('b', 'left', 'a');
  assert.equal(whereIs('a'), 'b');
});

test('a pet at the edge leaves as soon as there is somebody to go to', () => {
  const { office, clock, report } = openOffice('a');
  report('a');
  // Finding no neighbour leaves the shared pet armed, so the next report at the edge is enough.
  assert.equal(report('a', 'right').currentHost, 'a');
  office.register('b', undefined, clock.now);
  assert.equal(report('a', 'right').currentHost, 'b');
});

test('who is silent for more than 15 seconds is gone, with its pet; visitors are home again', () => {
  const { office, clock, report, whereIs } = openOffice('abc');
  for (const owner of ['a', 'c']) {
    report(owner, null, owner);
    report(owner, owner === 'a' ? 'right' : 'left', owner);
  }
  assert.deepEqual([whereIs('a'), whereIs('c')], ['b', 'b']);
  // Exactly 15,000 ms of silence is still allowed. The report from a then renews its own time
  // only, so one more millisecond drops b and c. The pet of c goes with its owner, while the pet
  // of a loses its host and is home again.
  clock.now += 15_000;
  report('a');
  assert.equal(whereIs('a'), 'b');
  clock.now += 1;
  const { clients, pets, currentHost } = office.snapshot(clock.now);
  assert.deepEqual([clients.length, pets.length, currentHost], [1, 1, 'a']);
  assert.equal(whereIs('a'), 'a');
});

test('the shared pet goes back to whom it was with when the server ended', () => {
  const { office, clock, report } = openOffice('');
  // Nobody called b is there yet, so the wish is only remembered. Meanwhile a gets the pet as the
  // first to come, and gives it up when b registers.
  office.setPreferredHost('b');
  assert.equal(office.register('a', undefined, clock.now).currentHost, 'a');
  assert.equal(office.register('b', undefined, clock.now).currentHost, 'b');
  assert.equal(report('a').currentHost, 'b');
  office.setPreferredHost('a');
  assert.equal(office.currentHost(), 'a');
});

test('an owner that comes back finds its pet where it was, and one without a pet takes it away', () => {
  const { office, clock, report, whereIs } = openOffice('ab');
  report('a', null, 'a');
  report('a', 'right', 'a');
  // The new pet id replaces the old one, but the place at b is kept because b is still there.
  office.register('a', undefined, clock.now, 'other');
  assert.equal(whereIs('a'), 'b');
  office.register('a', undefined, clock.now);
  assert.equal(whereIs('a'), undefined);
});

test('only a pet in company is called home, and only its host sends it', () => {
  const { office, clock, report, whereIs } = openOffice('ab');
  assert.equal(office.publishActivity('a', clock.now), undefined);
  assert.equal(office.returnPet('b', 'a', clock.now), undefined);
  report('a', null, 'a');
  report('a', 'right', 'a');
  // The clock stands still, so the second number is the last one plus 1 and not the time again.
  // The sequence thus grows with each call.
  const sequences = [1, 2].map(() => office.publishActivity('a', clock.now)?.pets[0]?.activity?.sequence);
  assert.deepEqual(sequences, [1000, 1001]);
  assert.equal(office.returnPet('a', 'a', clock.now), undefined);
  const home = office.returnPet('b', 'a', clock.now)?.pets[0];
  // At home it takes the position its owner last reported, not the 5, 5 of the registration, and
  // the call to work is gone.
  assert.deepEqual([home?.position, home?.activity], [{ x: 100, y: 100 }, undefined]);
  assert.equal(whereIs('a'), 'a');
});
