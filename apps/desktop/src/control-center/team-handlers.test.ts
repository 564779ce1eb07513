/*
 * Runs the handlers from `createTeamHandlers` on hand-made services that write each call into a
 * `steps` array, so a test compares the order of calls as well as their arguments. The first loop
 * leaves an organization with and without a failing `leave`; the second joins with names on both
 * sides of the length limit and with blanks alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createTeamHandlers } from './team-handlers';

for (const fails of [false, true])
  test(`who leaves an organization is asked nothing meanwhile, and goes on afterwards${fails ? ', also when that fails' : ''}`, async () => {
    const steps: string[] = [];
    const step = (name: string) => async () => void steps.push(name);
    const { leaveTeams } = createTeamHandlers(
      {
        unlock: step('unlock'),
        async leave() {
          steps.push('leave');
          if (fails) throw new Error('no network');
        },
      } as never,
      { stop: step('stop asking'), start: step('ask again') } as never,
    );
    await leaveTeams().catch(() => steps.push('failed'));
    assert.deepEqual(steps, ['unlock', 'stop asking', 'leave', 'ask again', ...(fails ? ['failed'] : [])]);
  });

for (const [typed, joinsAs] of [
  [' Noor ', 'Noor'],
  ['N'.repeat(120), 'N'.repeat(120)],
  ['N'.repeat(121), undefined],
  ['  ', undefined],
] as const)
  test(`whoever joins as ${JSON.stringify(typed)} ${joinsAs ? 'hears at once what is asked today' : 'is told that this is no name'}`, async () => {
    const steps: string[] = [];
    const { submitTeamsEnrollment } = createTeamHandlers(
      { submitEnrollment: async (name: string) => void steps.push(name) } as never,
      {
        // This sync rejects, yet joining must still resolve: the handler keeps that failure to
        // itself.
        async syncNow() {
          steps.push('asks');
          throw new Error('no network');
        },
      } as never,
    );
    // The async wrapper turns even a synchronous throw into a rejection, which `assert.rejects`
    // can wait for.
    const joined = (async () => submitTeamsEnrollment(typed))();
    await (joinsAs ? joined : assert.rejects(joined, { message: 'Invalid Teams display name.' }));
    assert.deepEqual(steps, joinsAs ? [joinsAs, 'asks'] : []);
  });
