/*
 * Checks which default pet is reported when the chosen one, `cat`, is whole, broken or not
 * installed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { InstalledPet } from '../../protocol/state';
import { getRemoteStatusSnapshot } from './remote-status';
import { createDefaultState } from './state/document';

const pet = (id: string, more: Partial<InstalledPet> = {}): InstalledPet => ({
  id,
  displayName: id,
  builtIn: false,
  protected: false,
  installed: true,
  ...more,
});
const quillby = pet('builtin', { builtIn: true });

// A broken choice gives way to the built-in pet but is reported itself where there is no other.
// With no pet at all only the id falls back to `builtin`; the flag `builtIn` stays false.
for (const [installed, reported] of [
  [[quillby, pet('cat')], { id: 'cat', builtIn: false, broken: false }],
  [[quillby, pet('cat', { broken: true })], { id: 'builtin', builtIn: true, broken: false }],
  [[pet('cat', { broken: true })], { id: 'cat', builtIn: false, broken: true }],
  [[], { id: 'builtin', builtIn: false, broken: false }],
] as const)
  test(`with ${installed.map(({ id, broken }) => `${id}${broken ? ' (broken)' : ''}`).join(', ') || 'no pet'}, agents elsewhere are told of ${reported.id}`, () => {
    const state = createDefaultState();
    state.preferences.defaultPetId = 'cat';
    // Passes no default pet service, so the snapshot must do without one.
    const status = getRemoteStatusSnapshot({ ...state, pets: { installed: [...installed] } }, undefined);
    assert.deepEqual(status.defaultPet, reported);
  });
