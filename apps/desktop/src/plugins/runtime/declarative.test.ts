/*
 * Compiles a plugin with one timer, whose interval and words come from its settings, and runs its
 * actions against a pet that merely notes what it is told. The tests hold compileTimers to two
 * things: it refuses a plugin that lacks an approval, and it puts the settings in force into the
 * timer.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginPermission } from '../../../protocol/plugins';
import { compileTimers } from './declarative';

/**
 * Just what the manifest below needs, so that leaving out one of them must fail.
 */
const rights: PluginPermission[] = ['timer', 'pet:speak', 'pet:reaction'];
const config = { often: 7, line: 'Sip' };
const manifest = {
  configSchema: { often: { type: 'number' }, line: { type: 'text' } },
  triggers: [
    {
      on: 'timer',
      everyMinutes: { config: 'often' },
      actions: [
        { type: 'pet.react', reaction: 'success' },
        { type: 'pet.speak', message: { config: 'line' } },
      ],
    },
  ],
};
const compile = (approvedPermissions: PluginPermission[], settings: object = config) =>
  compileTimers(manifest as never, { record: { approvedPermissions }, config: settings } as never);

for (const missing of rights)
  test(`a plugin without code doesn’t run when its user hasn’t approved ${missing}`, () =>
    assert.throws(() => compile(rights.filter(right => right !== missing)), /permission is not approved/));

test('a plugin without code does as often as its user wants what they have written', () => {
  const [timer, ...others] = compile(rights);
  assert.deepEqual([timer?.intervalMs, timer?.actions.length, others], [7 * 60_000, 2, []]);
  const told: unknown[] = [];
  const pet = {
    react: (reaction: string) => told.push(reaction),
    speak: (words: string, { reaction }: { reaction: string }) => told.push(words, reaction),
  };
  for (const act of timer?.actions ?? [])
    act(pet as never, { signal: new AbortController().signal } as never);
  // The reaction comes twice: once by itself, and once more along with the words that follow it.
  assert.deepEqual(told, ['success', 'Sip', 'success']);
  // One is too short, the other not a whole number.
  for (const often of [4, 7.5]) assert.throws(() => compile(rights, { ...config, often }));
});
