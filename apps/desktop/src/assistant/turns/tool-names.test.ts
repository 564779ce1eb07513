/*
 * Pins the names that capabilities get: plain ones, ones that collide, ones with nothing usable in
 * them and ones that are too long.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { assignProviderToolNames, identitySuffix } from './tool-names';

const namesOf = (...capabilities: [string, string][]) =>
  assignProviderToolNames(capabilities.map(([pluginId, id]) => ({ pluginId, capability: { id } })));

// Both timers shrink to the same base, so both get a hash. The accent of é falls away, while ß has
// no plain form and becomes an underscore.
for (const [capabilities, names] of [
  [[['timers', 'start-timer']], ['timers_start_timer']],
  [
    [
      ['timers', 'start-timer'],
      ['timers', 'start.timer'],
    ],
    ['timers_start_timer_9edba643', 'timers_start_timer_c402c9c4'],
  ],
  [[['Café', 'Größe']], ['cafe_gro_e']],
  [[['...', '---']], ['capability']],
] as [[string, string][], string[]][])
  test(`${capabilities.join(' and ')} become ${names.join(' and ')}`, () =>
    assert.deepEqual(namesOf(...capabilities), names));

test('a long name keeps what fits beside its hash', () => {
  const [name = ''] = namesOf(['p', 'x'.repeat(79)]);
  // 64 less 8 digits and an underscore leaves 55: "p_" and 53 letters.
  assert.match(name, /^p_x{53}_[\da-f]{8}$/);
});

test('a capability that looks like the name of another gets a longer hash, and so does the other', () => {
  // With 8 digits the first would be named exactly like the third, so a second round gives all
  // three 16.
  const names = namesOf(
    ['timers', 'start-timer'],
    ['timers', 'start.timer'],
    ['timers', 'start-timer-9edba643'],
  );
  assert.deepEqual(
    names.map(name => name.replace(/_[\da-f]{16}$/, '')),
    ['timers_start_timer', 'timers_start_timer', 'timers_start_timer_9edba643'],
  );
  assert.equal(identitySuffix('abc'), '1a47e90b42777e7c');
});
