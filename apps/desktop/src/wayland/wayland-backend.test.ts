import assert from 'node:assert/strict';
import { test } from 'node:test';
import { computeEffectiveWaylandBackend, isLayerShellBackendRequested, shouldPetWindowBeFocusable } from '.';

for (const [platform, ozone, session, display, isNative] of [
  ['win32', 'wayland', 'wayland', 'wayland-0', false],
  ['darwin', 'wayland', undefined, undefined, false],
  ['linux', 'wayland', 'x11', undefined, true],
  ['linux', 'x11', 'wayland', 'wayland-0', false],
  ['linux', '', 'x11', 'wayland-0', true],
  ['linux', '', 'x11', '', false],
  ['linux', 'auto', 'wayland', undefined, true],
  ['linux', 'auto', undefined, undefined, false],
] as const)
  test(`${platform} with backend "${ozone}", session ${session}, display ${display}: ${isNative ? '' : 'not '}native`, () =>
    assert.equal(computeEffectiveWaylandBackend(platform, ozone, session, display), isNative));

test('only a pet on native Wayland that takes no typing refuses the focus', () => {
  assert.equal(shouldPetWindowBeFocusable('linux', true), false);
  for (const [platform, isNative, takesTyping] of [
    ['linux', true, true],
    ['linux', false, false],
    ['darwin', false, false],
  ] as const)
    assert.equal(shouldPetWindowBeFocusable(platform, isNative, takesTyping), true);
});

for (const [platform, value, isRequested] of [
  ['linux', '1', true],
  ['darwin', '1', false],
  ['linux', 'true', false],
  ['linux', ' 1', false],
  ['linux', undefined, false],
] as const)
  test(`layer shell is ${isRequested ? '' : 'not '}requested by "${value}" on ${platform}`, () =>
    assert.equal(isLayerShellBackendRequested(platform, { BURROWLY_NATIVE_WAYLAND: value }), isRequested));
