/*
 * Runs one test per row: an event's name, its further fields and the reaction expected, or
 * undefined where the pet shall not change. The name and the fields are merged into one event for
 * `reactionTo`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { reactionTo } from './events';

const bash = (command: string) => ({ tool_name: 'Bash', tool_input: { command } });

// "latest" contains "test" but starts no tests. "constructor" is found on any plain object, so the
// lookup must heed own keys only. Rows without a hook name fall back to `agent_action_name`, and
// with neither there is no reaction.
for (const [hook_event_name, tool, reaction] of [
  ['UserPromptSubmit', {}, 'thinking'],
  ['PreToolUse', { tool_name: 'MultiEdit' }, 'editing'],
  ['PreToolUse', { tool_name: 'Grep' }, 'working'],
  ['PreToolUse', bash('cd app && npm run test:unit'), 'testing'],
  ['PreToolUse', bash('pytest -q'), 'testing'],
  ['PreToolUse', bash('git commit -m "latest"'), 'running'],
  ['Stop', {}, 'success'],
  ['Notification', { notification_type: 'permission_prompt' }, 'waiting'],
  ['Notification', { notification_type: 'agent_needs_input' }, 'waiting'],
  ['Notification', { notification_type: 'auth_success' }, undefined],
  ['Notification', {}, 'waiting'],
  ['constructor', {}, undefined],
  [undefined, {}, undefined],
  [undefined, { agent_action_name: 'pre_write_code' }, 'editing'],
  [undefined, { agent_action_name: 'pre_run_command', tool_info: { command_line: 'npm test' } }, 'testing'],
] as const)
  test(`${hook_event_name} ${JSON.stringify(tool)} looks like ${reaction}`, () =>
    assert.equal(reactionTo({ hook_event_name, ...tool }), reaction));
