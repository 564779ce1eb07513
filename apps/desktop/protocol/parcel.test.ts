/*
 * Sends values through `pack` and `unpack` where plain JSON would lose or confuse something, then
 * gives `unpack` texts that `pack` doesn't write.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pack, unpack } from './parcel';

// The third entry is what comes back where that differs from what went in.
for (const [name, value, expected = value] of [
  ['absent and null in a list', [undefined, null, 1]],
  ['numbers that JSON has no word for', { a: [Number.NaN, Number.POSITIVE_INFINITY, -0] }],
  ['an absent field', { a: undefined, b: 1 }, { b: 1 }],
  ['a record that looks like a mark', { $: 'undefined', nested: { $: 0, deep: { $: 'record' } } }],
  ['a field named __proto__', JSON.parse('{"__proto__":{"x":1}}')],
  ['a NUL inside a text', ['a\0b']],
  ['a function among parameters', [() => 1, 2], [undefined, 2]],
  [
    'byte arrays of any kind',
    [new Uint8Array([1, 2, 3]).subarray(1), new Uint16Array([258]).buffer],
    [new Uint8Array([2, 3]), new Uint8Array([2, 1])],
  ],
] as [string, unknown, unknown?][])
  test(`crosses the bridge: ${name}`, () => assert.deepEqual(unpack(pack(value)), expected));

test('what another process made up unpacks to data, never to a failure past the JSON', () => {
  assert.throws(() => unpack({ text: '{"$":', bytes: [] }), SyntaxError);
  // 99 points past the empty list of byte arrays, and a mark that is neither text nor a number
  // stays an ordinary field.
  assert.deepEqual(unpack({ text: '[{"$":99},{"$":"record"},{"$":{}},{"$":null}]', bytes: [] }), [
    undefined,
    {},
    { $: {} },
    { $: null },
  ]);
});
