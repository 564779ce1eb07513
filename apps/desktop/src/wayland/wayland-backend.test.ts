/*
 * Tests that the layer shell counts as requested for exactly "1" on Linux, while "true", a leading
 * space, an unset variable or another platform refuse it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isLayerShellBackendRequested } from '.';

for (const [platform, value, isRequested] of [
  ['linux', '1', true],
  ['darwin', '1', false],
  ['linux', 'true', false],
  ['linux', ' 1', false],
  ['linux', undefined, false],
] as const)
  test(`layer shell is ${isRequested ? '' : 'not '}requested by "${value}" on ${platform}`, () =>
    assert.equal(isLayerShellBackendRequested(platform, { BURROWLY_NATIVE_WAYLAND: value }), isRequested));
