/*
 * Runs the global shortcut against a fake platform that records which keys are taken and can press
 * them. The tests follow one shortcut through a row of changes, through changes made at the same
 * moment, and through times when its keys are of no use. They compare what the shortcut reports
 * with what the fake desktop really holds, since the two differ for a shortcut that rests.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createFakePlatform } from '../platform/testing';
import { createGlobalShortcut, resolveShortcutPreference } from './shortcut';

test('a shortcut works until its successor does', async () => {
  const { platform, desktop } = createFakePlatform();
  // Another program holds these keys for the whole test, so both rows that ask for them are
  // refused: first with nothing to fall back on, then with `Control+A` still working.
  desktop.takeShortcut('Control+T');
  let pressed = 0;
  const shortcut = createGlobalShortcut({
    registry: platform.shortcuts,
    pressed: () => pressed++,
    disabledReason: 'Off.',
  });
  const off = { accelerator: '', status: 'unavailable', reason: 'Off.' } as const;
  assert.deepEqual(shortcut.getSnapshot(), off);

  // The rows build on each other, so their order counts. `Control+A` comes twice to show that
  // asking for the keys already held succeeds again.
  for (const [requested, snapshot, works, stored] of [
    [
      'Control+T',
      {
        accelerator: 'Control+T',
        status: 'conflict',
        reason: 'Another application already owns this shortcut.',
      },
      [],
      'old',
    ],
    ['Control+A', { accelerator: 'Control+A', status: 'registered' }, ['Control+A'], 'Control+A'],
    ['Control+A', { accelerator: 'Control+A', status: 'registered' }, ['Control+A'], 'Control+A'],
    [
      'Control+T',
      {
        accelerator: 'Control+A',
        status: 'registered',
        reason: 'The requested shortcut is already in use; the previous shortcut remains active.',
      },
      ['Control+A'],
      'old',
    ],
    ['Control+B', { accelerator: 'Control+B', status: 'registered' }, ['Control+B'], 'Control+B'],
    ['', off, [], ''],
  ] as const) {
    const answer = await shortcut.configure(requested);
    assert.deepEqual(answer, snapshot);
    assert.deepEqual(desktop.shortcuts(), works);
    // The stored value changes only when the requested keys work or the shortcut is switched off.
    // In the fourth row the status is `registered`, but for `Control+A` instead of `Control+T`, so
    // `old` stays.
    assert.equal(resolveShortcutPreference('old', requested, answer), stored);
    for (const accelerator of works) desktop.pressShortcut(accelerator);
  }
  // One press each in rows two to five. The first and the last row leave no keys to press.
  assert.equal(pressed, 4);
});

test('changes made at once end with the last', async () => {
  const { platform, desktop } = createFakePlatform();
  const shortcut = createGlobalShortcut({
    registry: platform.shortcuts,
    pressed() {},
    disabledReason: 'Off.',
  });
  // `map` starts all three without waiting, so only the queue inside the shortcut keeps them in
  // order. It also passes an index and the array, which `configure` ignores.
  await Promise.all(['Control+A', 'k', 'Control+B'].map(shortcut.configure));
  assert.deepEqual(desktop.shortcuts(), ['Control+B']);
});

test('keys that could do nothing are left to other programs', async () => {
  const { platform, desktop } = createFakePlatform();
  let isOfUse = false;
  const { configure, reconsider, getSnapshot } = createGlobalShortcut({
    registry: platform.shortcuts,
    pressed() {},
    isOfUse: () => isOfUse,
    disabledReason: 'Off.',
  });
  const resting = { accelerator: 'Control+A', status: 'registered', rests: true } as const;
  const answer = await configure('Control+A');
  assert.deepEqual([answer, desktop.shortcuts()], [resting, []]);
  assert.equal(resolveShortcutPreference('', 'Control+A', answer), 'Control+A', 'it is chosen all the same');
  // Changing the answer does nothing by itself; the keys are taken only when `reconsider` asks
  // again.
  isOfUse = true;
  await reconsider();
  assert.deepEqual(
    [getSnapshot(), desktop.shortcuts()],
    [{ accelerator: 'Control+A', status: 'registered' }, ['Control+A']],
  );
  isOfUse = false;
  await reconsider();
  assert.deepEqual([getSnapshot(), desktop.shortcuts()], [resting, []]);
  // Switching off replaces the resting snapshot, so `reconsider` finds no accelerator to bring
  // back even though the keys would be of use again.
  await configure('');
  isOfUse = true;
  await reconsider();
  assert.deepEqual(desktop.shortcuts(), [], 'what is switched off stays off');
});
