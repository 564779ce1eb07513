/*
 * Checks which hook events a Claude Code version gets, and how they are merged into and taken out
 * of a settings text. The shared `command` goes through `createBurrowlyHookSettingsPreview`. One
 * test hands its result to `withHooks`, then `findHooks` and `withoutHooks`; the others look at
 * its keys and command lines.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { findHooks, withHooks, withoutHooks } from '@burrowly/agent-events/settings';
import { createBurrowlyHookSettingsPreview } from '.';

const command = 'node /x/cli.js hook --burrowly-managed';

test('a version gets only events that it knows: one too many would void all of its settings', () => {
  const unknownTo210 = ['StopFailure', 'Interrupt', 'PostCompact'];
  const eventsFor = (version?: string) => Object.keys(createBurrowlyHookSettingsPreview(command, version));
  // No version counts as 0, so it gets just the events marked '0'. In 2.1.0 the last part is below
  // the 100 of `StopFailure`.
  for (const version of [undefined, '2.1.0 (Claude Code)'])
    assert.deepEqual(
      eventsFor(version).filter(event => unknownTo210.includes(event)),
      [],
    );
  // Parts are compared as numbers from the left: 2.2.0 passes 2.1.358 because 2 > 1 decides before
  // the last part is looked at.
  for (const version of ['2.1.358 (Claude Code)', '2.2.0', '3.0.0'])
    assert.ok(unknownTo210.every(event => eventsFor(version).includes(event)));
});

test('our hooks come and go between the user’s own', () => {
  const own = { matcher: 'Bash', hooks: [{ type: 'command', command: 'echo mine' }] };
  // Indented by four and ended by a line break, because the last assertion compares text and not
  // parsed JSON: the user's layout has to survive both steps.
  const settings = `${JSON.stringify({ model: 'x', hooks: { Stop: [own], Other: [own] } }, null, 4)}\n`;
  const hooks = createBurrowlyHookSettingsPreview(command);
  const made = new Set<string>();
  const installed = withHooks(settings, hooks, made);
  assert.deepEqual(findHooks(installed), hooks);
  assert.deepEqual(JSON.parse(installed).hooks.Stop[0], own);
  assert.equal(withHooks(installed, hooks), installed);
  assert.equal(withoutHooks(installed, made), settings);
});

test('the end of a tool starts our program only while its user is asked something', () => {
  const linesOf = createBurrowlyHookSettingsPreview(command);
  const lineOf = (event: string) => String(linesOf[event]?.[0]?.hooks?.[0]?.command);
  // The shell puts the first match into `$1`. Without a match the pattern itself stays there, no
  // such file exists, and `||` skips the program.
  for (const event of ['PostToolUse', 'PostToolUseFailure', 'SubagentStop'])
    assert.match(lineOf(event), /^set -- .*\.question; \[ ! -e "\$1" \] \|\| node \/x\/cli\.js/, event);
  for (const event of ['PreToolUse', 'Stop', 'Notification']) assert.equal(lineOf(event), command, event);
});
