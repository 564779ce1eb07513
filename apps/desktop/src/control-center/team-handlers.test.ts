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
