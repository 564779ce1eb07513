/*
 * Feeds the profile rules and the quiet hours tables of cases, where a row becomes a test of its
 * own. The refusals start from one profile that is valid as it stands and lay a change over it, so
 * the expected message shows which check spoke. Two further tests compare whole results, which
 * also catches fields that should have vanished. Nothing is shared but constants, so the tests
 * don't depend on their order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { mergeProviderProfilePatch, validateProviderProfile } from './profile';
import { isInQuietHours } from './settings';

const mine = {
  id: 'mine',
  label: 'Mine',
  adapter: 'openai-compatible-text',
  model: 'm',
  baseUrl: 'https://a.io',
};
const header = (name: string, value = 'v') => ({ name, value });
const notLocal =
  'Provider base URL must use HTTPS; HTTP is allowed only for local endpoints and URLs cannot contain credentials, query, or fragment.';

// The same header 17 times still gets the message about the count, since the length is checked
// before the entries are looked at and duplicates are found.
for (const [what, change, message] of [
  ['an id that ends with a hyphen', { id: 'ab-' }, 'Provider profile id is invalid.'],
  ['a label with a tab', { label: 'a\tb' }, 'Provider profile label is invalid.'],
  ['no model', { model: ' ' }, 'Provider profile model is invalid.'],
  ['an adapter named like a method', { adapter: 'toString' }, 'Provider profile adapter is invalid.'],
  [
    'a foreign field',
    { voice: 'x' },
    'Provider profile field voice is not supported for openai-compatible-text.',
  ],
  ['a public address without TLS', { baseUrl: 'http://example.com/v1' }, notLocal],
  ['a loopback address that few know', { baseUrl: 'http://127.0.0.2' }, notLocal],
  ['a name in the address', { baseUrl: 'https://me@example.com' }, notLocal],
  ['an empty query', { baseUrl: 'https://example.com/v1?' }, notLocal],
  ['a cookie', { headers: [header('Cookie')] }, 'Provider header Cookie is reserved or invalid.'],
  [
    'a header twice',
    { headers: [header('A'), header('a')] },
    'Provider headers must not contain duplicate names.',
  ],
  [
    '17 headers',
    { headers: Array(17).fill(header('A')) },
    'Provider headers must contain at most 16 entries.',
  ],
  [
    'the key header among the others',
    { secretRef: 'r', auth: { headerName: 'X-Key', strategy: 'raw' }, headers: [header('x-key')] },
    'Provider auth header must not also be declared as a static header.',
  ],
] as const)
  test(`a profile with ${what} is refused`, () =>
    assert.throws(() => validateProviderProfile({ ...mine, ...change }), { message }));

test('a profile comes out trimmed, also on a network of its own', () => {
  // The port shows that the text itself comes back: a parsed URL would have dropped :80, the
  // default for HTTP. The empty reference and the empty list must leave no key behind, which the
  // strict comparison would notice.
  const given = {
    ...mine,
    label: ' Mine ',
    baseUrl: 'http://192.168.1.2:80/v1/',
    secretRef: '',
    headers: [],
  };
  assert.deepEqual(validateProviderProfile(given), { ...mine, baseUrl: 'http://192.168.1.2:80/v1' });
});

for (const [host, isOwn] of [
  ['localhost', true],
  ['[::1]', true],
  ['nas.local', true],
  ['10.1.2.3', true],
  ['11.1.2.3', false],
  ['172.15.0.1', false],
  ['172.16.0.1', true],
  ['172.31.0.1', true],
  ['172.32.0.1', false],
  ['192.168.1.2', true],
  ['192.169.1.2', false],
  ['local.example', false],
] as const)
  test(`a key ${isOwn ? 'may' : 'must not'} travel to ${host} without encryption`, () => {
    const validate = () => validateProviderProfile({ ...mine, baseUrl: `http://${host}/v1` });
    if (isOwn) validate();
    else assert.throws(validate, { message: notLocal });
  });

test('headers are changed by name, and fields are taken away with null', () => {
  const stored = validateProviderProfile({ ...mine, headers: [header('A'), header('B')], secretRef: 'r' });
  // The lower-case 'a' finds the stored A, and C takes its place in the list.
  const headerPatch = [
    { op: 'replace', oldName: 'a', name: 'C', value: 'new' },
    { op: 'delete', name: 'B' },
  ];
  const merged = mergeProviderProfilePatch(stored, { headerPatch, secretRef: null });
  assert.deepEqual(merged, { ...mine, headers: [header('C', 'new')] });
  assert.throws(() => mergeProviderProfilePatch(stored, { headerPatch: [{ op: 'delete', name: 'Z' }] }), {
    message: 'Provider header Z was not found.',
  });
  // The adapter is fine by itself. The merged profile fails, because this adapter needs a voice
  // and the stored profile has none.
  const speech = { adapter: 'openai-compatible-speech' };
  assert.throws(() => mergeProviderProfilePatch(stored, speech), { message: 'Provider voice is invalid.' });
});

// The start belongs to the quiet time and the end doesn't: from 22:00 to 08:00 it is quiet at
// 07:59 and no longer at 08:00. The dates carry no zone, so they are read as local time.
for (const [start, end, time, isQuiet] of [
  ['22:00', '08:00', '23:30', true],
  ['22:00', '08:00', '07:59', true],
  ['22:00', '08:00', '08:00', false],
  ['09:00', '17:00', '12:00', true],
  ['08:00', '08:00', '08:00', false],
] as const)
  test(`at ${time} it is ${isQuiet ? '' : 'not '}quiet from ${start} to ${end}`, () =>
    assert.equal(isInQuietHours({ enabled: true, start, end }, new Date(`2027-01-01T${time}`)), isQuiet));
