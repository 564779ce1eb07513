/*
 * Checks the chart arithmetic and the naming of pets on small, hand-made counters, without
 * rendering anything.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DashboardSnapshot } from '../../../protocol/control-center';
import { companionBars, donutLength, donutSlices, ranked, topCompanion } from './activity';

test('the ring stays open by the share of the reactions that it leaves out', () => {
  // The counts add up to 12, so each reaction is a twelfth of the ring. `idle` is dropped for its
  // zero, and `testing` is the fifth and gets no slice: 11 twelfths are drawn.
  const slices = donutSlices(ranked({ error: 1, idle: 0, thinking: 6, editing: 1, testing: 1, working: 3 }));
  // Rounding hides the floating-point remainders. The offset is negated by the caller, which also
  // turns the first slice's -0 into the 0 that strict equality asks for.
  const twelfths = (length: number) => Math.round((length / donutLength) * 12);
  assert.deepEqual(
    slices.map(({ id, dash, offset }) => [id, twelfths(dash), twelfths(-offset)]),
    [
      ['thinking', 6, 0],
      ['working', 3, 6],
      ['error', 1, 9],
      ['editing', 1, 10],
    ],
  );
});

test('companions are named as their owner knows them, and the least busy one still shows', () => {
  // Three ways to a name: the default pet's display name, a companion's, or the id with dashes and
  // underscores as spaces. Against the busiest pet's 40, a count of 10 gives 25 per cent; 1 gives
  // 3 and is raised to the minimum of 8.
  const snapshot = {
    defaultPet: { id: 'builtin', displayName: 'Sir Prickles', assetName: 'Quillby' },
    activity: { perPetActivityCounts: { 'fern_the-second': 10, builtin: 40, 'pet-001': 1 } },
    companions: { 'pet-001': { displayName: 'Pip' } },
  } as unknown as DashboardSnapshot;
  assert.deepEqual(
    companionBars(snapshot).map(({ label, width }) => [label, width]),
    [
      ['Sir Prickles', 100],
      ['fern the second', 25],
      ['Pip', 8],
    ],
  );
  assert.equal(topCompanion(snapshot), 'Sir Prickles');
  snapshot.activity.perPetActivityCounts = {};
  assert.equal(topCompanion(snapshot), 'Sir Prickles');
});
