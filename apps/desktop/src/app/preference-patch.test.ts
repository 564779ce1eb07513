/*
 * Checks which preference patches pass, what is dropped or trimmed from them, and with which words
 * the others are refused. Two tables yield a test for each entry: the first expects the patch back
 * unchanged, the second expects an exact message. The cases share no state, so a new one needs
 * only a line in its table.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { validatePreferencePatch } from './preference-patch';

for (const patch of [
  {},
  { petScale: 1, hudScale: 2, locale: 'system', petBounciness: 0, petFloorFriction: 1 },
  { chatShortcut: '', petToggleShortcut: 'Control+Shift+K' },
  { reactionAnimationOverrides: { error: 'waving' } },
])
  test(`${JSON.stringify(patch)} passes`, () => assert.deepEqual(validatePreferencePatch(patch), patch));

// Strict `deepEqual` tells a key that holds `undefined` from one that is absent, so the overrides
// must be there, while `defaultPetId` and `mood` must be gone.
test('what nobody may change is left out, and texts are trimmed', () =>
  assert.deepEqual(
    validatePreferencePatch({
      defaultPetId: 'cat',
      showChatButton: true,
      personality: { petName: ' Ada ', mood: 'x' },
      reactionAnimationOverrides: { thinking: 'review' },
    }),
    { showChatButton: true, personality: { petName: 'Ada' }, reactionAnimationOverrides: undefined },
  ));

// Checks run in the order of `settings`, not of the patch, and the first that throws gives the
// message. A key that is present with `undefined` is judged too, as presence is asked with `in`.
for (const [patch, message] of [
  [[], 'Invalid preferences patch.'],
  [{ openDefaultPetOnLaunch: undefined }, 'Invalid open-on-launch value.'],
  [{ petButtonsSize: 'huge', locale: 'xx' }, 'Invalid locale value.'],
  [{ openDefaultPetOnLaunch: true, petScale: 1.5 }, 'Invalid pet scale value.'],
  [{ petScale: '0.75' }, 'Invalid pet scale value.'],
  [{ hudScale: 3 }, 'Invalid HUD scale value.'],
  [{ waitingAnimationDurationMs: 1000 }, 'Invalid waiting animation duration value.'],
  [{ petBounciness: 1.01 }, 'Invalid petBounciness value.'],
  [{ petFloorFriction: Number.NaN }, 'Invalid petFloorFriction value.'],
  [{ chatShortcut: 'ctrl+k' }, 'Invalid voice assistant shortcut.'],
  [{ reactionAnimationOverrides: { dancing: 'idle' } }, 'Invalid reaction animation reaction.'],
  [{ personality: { petName: ' ' } }, 'Invalid pet name.'],
  [{ personality: { ownerAddress: 'é'.repeat(49) } }, 'Owner address is too large.'],
  [{ personality: { responseLength: 'long' } }, 'Invalid response-length preference.'],
] as const)
  test(`${JSON.stringify(patch)}: ${message}`, () =>
    assert.throws(() => validatePreferencePatch(patch), { message }));
