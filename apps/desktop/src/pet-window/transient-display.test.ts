/*
 * Checks the policy that decides how long a pet's display lasts, how long its animation plays and
 * how a new request combines with the current one. One policy with fixed preferences serves all
 * cases, and the tables turn each row into a test of its own. Only the language test touches state
 * outside the policy, and it puts that back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { localizedReactionMessagePools, setLocaleFromPreference } from '../i18n';
import { createPetTransientPolicy, type PetTransientDisplay } from './transient-display';

/**
 * A random value of 0 picks the first line of a pool, which the language test relies on. The
 * override lets "error" play the looping "running".
 */
const policy = createPetTransientPolicy(
  () => ({ waitingAnimationDurationMs: 1010, reactionAnimationOverrides: { error: 'running' } }),
  () => 0,
);

// Text counts 70 ms a character between a floor and a ceiling: 20 give 1400, raised to 4000; 100
// give 7000; 200 give 14,000, cut to 12,000. A picture ignores its text, and a duration of its own
// passes the ceiling.
for (const [name, display, lasts] of [
  ['a reaction', { reaction: 'thinking' }, 4000],
  ['a success', { reaction: 'success' }, 5000],
  ['20 characters', { message: 'x'.repeat(20) }, 4000],
  ['100 characters', { message: 'x'.repeat(100) }, 7000],
  ['200 characters', { message: 'x'.repeat(200) }, 12_000],
  ['a picture', { mediaPath: '/tmp/a.png', message: 'x'.repeat(200) }, 8000],
  ['a picture for a time of its own', { mediaPath: '/tmp/a.png', displayDurationMs: 20_000 }, 20_000],
] as [string, PetTransientDisplay, number][])
  test(`${name} stays for ${lasts} ms`, () =>
    assert.equal(policy.getTransientDisplayDurationMs(display), lasts));

for (const [reaction, plays] of [
  ['waving', 1400],
  ['celebrating', 1680],
  ['editing', undefined],
  ['error', undefined],
] as const)
  test(`${reaction} plays ${plays ? `for ${plays} ms` : 'on'}`, () =>
    assert.equal(policy.getTransientReactionAnimationMs({ reaction }), plays));

test('a message stays while the work behind it changes, until somebody else speaks', () => {
  const { mergePetTransientDisplay: merge } = policy;
  const said = merge(undefined, { message: 'Reading', reaction: 'thinking' });
  const going = merge(said, { reaction: 'editing' });
  assert.deepEqual(going, { message: 'Reading', reaction: 'editing' });
  // New words replace the whole display, so "editing" goes as well.
  assert.deepEqual(merge(going, { message: 'Done' }), { message: 'Done' });
});

test('a bare reaction gets a line of the active language, unless the voice speaks', t => {
  const { mergePetTransientDisplay: merge } = policy;
  // The locale is shared by the whole process, so it would leak into later tests.
  t.after(() => setLocaleFromPreference('en', ''));
  setLocaleFromPreference('fr', '');
  const line = localizedReactionMessagePools.fr?.testing[0];
  assert.equal(merge(undefined, { reaction: 'testing' }).reactionMessage, line);
  assert.equal(
    merge(undefined, { reaction: 'testing', suppressReactionMessage: true }).reactionMessage,
    undefined,
  );
});
