/*
 * Follows a profile from a template or a stored summary into a draft, through edits and a change
 * of adapter, and out again as the input for saving. The checks call plain functions, with no page
 * and no running provider. Most compare whole payloads with strict equality, so a field too many
 * fails just like a missing one. Two tables at the end register one test per row, for telling
 * local addresses and for completing typed ones.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  isLocalEndpoint,
  type ProviderProfileSummary,
  providerPresets,
} from '../../../../protocol/providers';
import { draftOfProfile, draftOfTemplate, missingIn, newHeader, saveInputOf, withAdapter } from './draft';
import { withScheme } from './offers';

/**
 * Shared by several tests, which spread it into copies and leave it unchanged. It has three header
 * names, one for each fate: kept, changed and dropped.
 */
const stored: ProviderProfileSummary = {
  id: 'mine',
  label: 'Mine',
  adapter: 'openai-compatible-text',
  model: 'm',
  baseUrl: 'https://example.org',
  headerNames: ['X-Keep', 'X-Change', 'X-Drop'],
  hasCredential: true,
  lacksCredential: false,
};

test('headers are changed one by one, since their values never come to the page', () => {
  const draft = draftOfProfile(stored);
  const [keep, change] = draft.headers;
  assert.ok(keep && change);
  // 'X-Drop' is removed simply by being left out, and the last row is one that nobody has filled
  // in.
  const headers = [
    keep,
    { ...change, value: ' new ' },
    newHeader({ name: 'X-New', value: '1' }),
    newHeader(),
  ];
  const { payload, credentialValue } = saveInputOf({ ...draft, headers, credential: ' ' }, { stored });
  // The untouched header and the blank row lead to no operation, and ' new ' is trimmed. The order
  // counts too: first delete, then replace, then add.
  assert.deepEqual('headerPatch' in payload && payload.headerPatch, [
    { op: 'delete', name: 'X-Drop' },
    { op: 'replace', oldName: 'X-Change', name: 'X-Change', value: 'new' },
    { op: 'add', name: 'X-New', value: '1' },
  ]);
  // A key of blanks only comes out as undefined, not as an empty text.
  assert.equal(credentialValue, undefined);
});

test('what was typed is what is saved, for a new model and for one that is changed', () => {
  const auth = { headerName: 'X-Key', strategy: 'raw' } as const;
  const typed = { ...draftOfTemplate(), id: 'mine', label: ' Mine ', model: 'm ', voice: '', auth };
  const draft = { ...typed, baseUrl: 'localhost:1/v1', credential: ' k1 ' };
  const profile = { id: 'mine', label: 'Mine', adapter: 'openai-compatible-text', model: 'm' };
  const saved = { ...profile, baseUrl: 'http://localhost:1/v1', auth };
  const added = saveInputOf({ ...draft, headers: [newHeader({ name: 'X-Team', value: 'tide' })] }, {});
  // A new profile carries whole `headers` and leaves its empty voice out. The address gains its
  // scheme, and spaces around label and model are gone.
  assert.deepEqual(added.payload, { ...saved, headers: [{ name: 'X-Team', value: 'tide' }] });
  const changed = saveInputOf(draftOfProfile({ ...stored, auth }), { stored });
  // A changed profile names its empty fields instead: null for voice and realtime model, and a
  // patch for the headers, which is empty as none were touched.
  assert.deepEqual(changed.payload, {
    ...{ ...profile, baseUrl: 'https://example.org', auth },
    ...{ realtimeModel: null, voice: null, headerPatch: [] },
  });
  assert.deepEqual(
    [added, changed].map(({ isEditing, credentialValue }) => [isEditing, credentialValue]),
    [
      [false, 'k1'],
      [true, undefined],
    ],
  );
});

test('a template needs no more than a key, and takes its place at once', () => {
  // Every preset is tried with only a key added, and the role it would take is joined to its id. A
  // preset added, removed or moved makes the list below fail until it is brought in line.
  const places = providerPresets.map(template => {
    const draft = { ...draftOfTemplate(template), credential: 'k1' };
    assert.equal(missingIn(draft), undefined);
    return `${template.id} ${saveInputOf(draft, { activate: true }).activatedRoles}`;
  });
  assert.deepEqual(places, [
    ...['openrouter text', 'openai text', 'anthropic text', 'ollama text', 'lm-davovi text', 'vllm text'],
    ...['minimax-chat text', 'whisper stt', 'elevenlabs-scribe stt', 'elevenlabs tts', 'system-tts tts'],
  ]);
  assert.equal(missingIn(draftOfTemplate()), 'settings.providers.modal.error.label');
  const free = draftOfTemplate(providerPresets.find(({ realtimeModel }) => realtimeModel));
  assert.ok('realtimeModel' in saveInputOf(free, {}).payload);
  // A realtime model that the template brings along may not be blanked: spaces count as missing.
  assert.ok(missingIn({ ...free, realtimeModel: ' ' }));
});

test('the desktop’s own voice takes nothing along that only a vendor needs', () => {
  const vendor = { ...draftOfProfile(stored), credential: 'k1', voice: 'my own' };
  const own = withAdapter(vendor, 'system-tts');
  assert.equal(missingIn(own), undefined);
  const { payload, credentialValue } = saveInputOf(own, {});
  // Strict equality shows that address, headers, key settings and the vendor's voice are all left
  // behind, and that the model is empty.
  assert.deepEqual(payload, { id: 'mine', label: 'Mine', adapter: 'system-tts', model: '' });
  assert.equal(credentialValue, undefined);

  const speaking = withAdapter(own, 'openai-compatible-speech');
  // Coming from an empty voice, a vendor's adapter fills in one of its own. A preset voice is then
  // exchanged with the vendor, while one written by hand moves along to the next vendor.
  assert.equal(speaking.voice, 'alloy');
  assert.equal(withAdapter(speaking, 'elevenlabs-tts').voice, 'od84OdVweqzO3t6kKlWT');
  assert.equal(withAdapter({ ...speaking, voice: 'my own' }, 'elevenlabs-tts').voice, 'my own');
  assert.equal(missingIn({ ...speaking, voice: ' ' }), 'settings.providers.modal.error.model');
});

for (const [url, isLocal] of [
  ['http://127.0.0.9:1/v1', true],
  ['http://mac.local/v1', true],
  ['http://172.32.0.1', false],
  ['https://10.example.org', false],
  ['', false],
] as const)
  test(`${url || 'nothing'} is ${isLocal ? '' : 'not '}at home`, () =>
    assert.equal(isLocalEndpoint(url), isLocal));

// Without a scheme, local addresses get http and others https. A scheme that was typed stays, even
// http for a public host.
for (const [typed, address] of [
  ['localhost:11434/v1', 'http://localhost:11434/v1'],
  ['192.168.1.5:8000', 'http://192.168.1.5:8000'],
  ['api.example.org/v1', 'https://api.example.org/v1'],
  ['http://example.org', 'http://example.org'],
] as const)
  test(`${typed} leads to ${address}`, () => assert.equal(withScheme(typed), address));
