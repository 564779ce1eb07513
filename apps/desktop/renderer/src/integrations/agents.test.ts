/*
 * Checks which actions one click leads to, and when leftover hooks are reported, by passing bare
 * snapshots to the pure functions in `agents`. Each row of the table becomes a test of its own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { AgentSetupSnapshot } from '../../../protocol/integrations';
import { findNextStep, keepsHooks } from './agents';

/**
 * Builds only the fields that the functions read; the casts hide the rest. The entry is ours
 * unless a row says otherwise.
 */
const claude = (status: object, entry = { isOurs: true }) =>
  ({ status: { burrowlyEntry: { present: true, ...entry }, ...status } }) as AgentSetupSnapshot;
const cursor = (status: object) => ({ cursorStatus: status }) as AgentSetupSnapshot;

// The last column is the step's actions joined by spaces, and '' means that there is no step. For
// the chosen pet, `undefined` means that nobody has chosen, while '' is a real choice, the default
// pet. So '' against 'coral' leads to a replacement and `undefined` doesn't. A new agent ignores
// the choice, as only configured or outdated ones can change pets.
for (const [what, agent, snapshot, chosenPet, actions] of [
  [
    'a new agent',
    'claude',
    claude({ state: 'needs_setup', canConfigure: true }),
    '',
    'configure install-hooks',
  ],
  ['hooks of another version', 'claude', claude({ state: 'needs_update' }), undefined, 'install-hooks'],
  [
    'all of another version',
    'claude',
    claude({ state: 'needs_update', canReplace: true }),
    undefined,
    'replace install-hooks',
  ],
  ['another pet', 'claude', claude({ state: 'configured', petId: 'coral' }), 'fern', 'replace install-hooks'],
  ["a server of the user's own", 'claude', claude({ state: 'configured' }, { isOurs: false }), 'fern', ''],
  ['no choice yet', 'cursor', cursor({ state: 'configured', petId: 'coral' }), undefined, ''],
  ['the pet that it has', 'cursor', cursor({ state: 'configured', petId: 'coral' }), 'coral', ''],
  ['the default pet again', 'cursor', cursor({ state: 'configured', petId: 'coral' }), '', 'cursor-replace'],
] as const)
  test(`what one click does for ${what}`, () =>
    assert.equal(findNextStep(agent, snapshot, chosenPet)?.actions.join(' ') ?? '', actions));

test('hooks without an MCP entry are told of until they are gone', () => {
  // The MCP entry is in `needs_setup` each time, as `keepsHooks` says no for any other state. Only
  // the hooks' own status varies.
  const hooks = (status: string) => ({ ...claude({ state: 'needs_setup' }), hookStatus: { status } });
  const keeps = (snapshot: object) => keepsHooks('claude', snapshot as AgentSetupSnapshot);
  assert.deepEqual(['installed', 'needs_update', 'needs_setup'].map(hooks).map(keeps), [true, true, false]);
});
