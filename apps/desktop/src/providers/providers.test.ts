/** Against a vendor of our own, which also does what a good one wouldn't. */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import type { ProviderConfigurationSaveInput, ProviderProfile } from '../../protocol/providers';
import { until } from '../testing';
import {
  assertCredential,
  createProviders,
  ProviderError,
  type ProviderOperationSnapshot,
  type ProviderOperations,
  providerCodeOf,
} from '.';
import { createSecretsInMemory } from './testing';

/**
 * The body is kept as text, so multipart bodies can be searched with plain strings.
 */
type Received = { path: string | undefined; headers: IncomingMessage['headers']; body: string };
/**
 * Gets what arrived beside the response, so one vendor can answer differently by path or body.
 */
type Answer = (response: ServerResponse, received: Received) => void;

const inJson =
  (value: unknown, status = 200): Answer =>
  response =>
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(value));
/**
 * The text lies where the chat completions format has it, in the message of the first choice.
 */
const saying = (content: string) => inJson({ choices: [{ message: { content } }] });

/**
 * A real HTTP server on the loopback address. Port 0 lets the system pick a free one, so tests can
 * run several vendors at once. Without an answer of its own it says 'connected'.
 */
async function startVendor(t: TestContext, answer: Answer = saying('connected')) {
  const received: Received[] = [];
  const server = createServer(async (request, response) => {
    let body = '';
    for await (const piece of request) body += piece;
    const arrived = { path: request.url, headers: request.headers, body };
    // Recorded before the answer is called, so a test can wait for the request of a vendor that
    // doesn't reply.
    received.push(arrived);
    answer(response, arrived);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // Some tests leave requests unanswered. Closing the server alone would wait for such
  // connections, so they are cut first.
  t.after(() => {
    server.closeAllConnections();
    server.close();
  });
  const { port } = server.address() as AddressInfo;
  return { origin: `http://127.0.0.1:${port}`, received };
}

function newFolder(t: TestContext): string {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-providers-'));
  t.after(() => rmSync(folder, { recursive: true }));
  return folder;
}

/**
 * Starts the whole set of providers on a fresh folder and a store in memory. What it returns has
 * userDataPath and secrets again, so it can be passed to another start that is to share the same
 * home.
 */
function start(t: TestContext, { userDataPath = newFolder(t), secrets = createSecretsInMemory() } = {}) {
  const lines: string[] = [];
  // Log lines are kept as JSON, so tests can search them for what must or must not be logged.
  const write = (...line: unknown[]) => void lines.push(JSON.stringify(line));
  const log = { debug: write, info: write, warn: write, error: write };
  const providers = createProviders({ log, userDataPath, secretsStore: secrets });
  providers.initialize();
  return { ...providers, userDataPath, secrets, lines };
}

/**
 * The extra fields come last, so a test can replace the id, the adapter or the model as well.
 */
const profileAt = (baseUrl: string, more: Partial<ProviderProfile> = {}): ProviderProfile => ({
  id: 'mine',
  label: 'Mine',
  adapter: 'openai-compatible-text',
  model: 'tiny',
  baseUrl,
  ...more,
});
/**
 * Saves a new profile and makes it the one for text. Tests for other adapters replace
 * activatedRoles, because a role that the adapter doesn't support makes the save fail.
 */
const saveOf = (payload: ProviderProfile, credentialValue?: string): ProviderConfigurationSaveInput => ({
  isEditing: false,
  profileId: payload.id,
  payload,
  activatedRoles: ['text'],
  deactivatedRoles: [],
  ...(credentialValue === undefined ? {} : { credentialValue }),
});
const question = { messages: [{ role: 'user' as const, content: 'Hello' }] };

test('each vendor gets its key and its question as it wants them', async t => {
  // One server plays both vendors and tells them apart by path. The empty object is enough as
  // second argument, since these answers don't look at it.
  const vendor = await startVendor(t, (response, { path }) =>
    (path === '/v1/messages' ? inJson({ content: [{ type: 'text', text: 'Hi' }] }) : saying('Hi'))(
      response,
      {} as never,
    ),
  );
  const { profiles, ai } = start(t);
  // The slash at the end of the address must not show up twice in the path that is asserted below.
  await profiles.save(saveOf(profileAt(`${vendor.origin}/v1/`), 'k1'));
  assert.deepEqual(await ai.complete(question), { text: 'Hi' });
  // This adapter puts /v1 in front of its path itself, so the address comes without it. Saving
  // hands the text role from 'mine' to 'other', and the next question goes there.
  const anthropic = profileAt(vendor.origin, { id: 'other', adapter: 'anthropic-text' });
  await profiles.save(saveOf(anthropic, 'k1'));
  assert.deepEqual(await ai.complete(question), { text: 'Hi' });

  const [first, second] = vendor.received;
  assert.equal(first?.path, '/v1/chat/completions');
  assert.equal(first?.headers.authorization, 'Bearer k1');
  assert.equal(second?.path, '/v1/messages');
  assert.equal(second?.headers['x-api-key'], 'k1');
  assert.equal(second?.headers['anthropic-version'], '2023-06-01');
  // The question sets no limit, so the 1024 tokens here come from the adapter.
  assert.deepEqual(JSON.parse(second?.body ?? ''), { model: 'tiny', max_tokens: 1024, ...question });
});

const bytes: Answer = response => response.writeHead(200, { 'content-type': 'audio/mpeg' }).end('Hi');
// The voice 'a/b' has a slash on purpose: in a path it must become a%2Fb, while in a body it stays
// as it is. The last row sends its sound as hexadecimal text, where 4869 stands for the bytes of
// 'Hi'.
for (const [adapter, path, header, body, answer] of [
  [
    'openai-compatible-speech',
    '/audio/speech',
    'authorization',
    { model: 'tiny', input: 'Hello', voice: 'a/b', speed: 1.5, response_format: 'mp3' },
    bytes,
  ],
  [
    'elevenlabs-tts',
    '/text-to-speech/a%2Fb',
    'xi-api-key',
    { model_id: 'tiny', text: 'Hello', voice_settings: { speed: 1.5 } },
    bytes,
  ],
  [
    'minimax-tts',
    '/t2a_v2',
    'authorization',
    {
      ...{ model: 'tiny', text: 'Hello', stream: false, output_format: 'hex' },
      ...{ audio_setting: { format: 'mp3' }, voice_setting: { voice_id: 'a/b', speed: 1.5 } },
    },
    inJson({ base_resp: { status_code: 0 }, data: { status: 2, audio: '4869' } }),
  ],
] as const)
  test(`${adapter} speaks, and a refusal is no sound`, async t => {
    // Replaced later in the test, so the same vendor first speaks and then refuses.
    let reply: Answer = answer;
    const vendor = await startVendor(t, (...asked) => reply(...asked));
    const { profiles, ai } = start(t);
    const voice = profileAt(vendor.origin, { adapter, voice: 'a/b' });
    await profiles.save({ ...saveOf(voice, 'k1'), activatedRoles: ['tts'] });
    const { audio } = await ai.synthesizeSpeech('Hello', { rate: 1.5 });
    // If no audio came back, this would compare 'undefined' with 'Hi' and fail.
    assert.equal(String(audio && Buffer.from(audio.bytes)), 'Hi');
    const [asked] = vendor.received;
    assert.equal(asked?.path, path);
    // The end of the header is enough to fit both forms, 'Bearer k1' and the bare key.
    assert.match(String(asked?.headers[header]), /k1$/);
    assert.deepEqual(JSON.parse(asked?.body ?? ''), body);
    // One of them tells only within its answer.
    reply = inJson({ base_resp: { status_code: 1004 } }, adapter === 'minimax-tts' ? 200 : 429);
    await assert.rejects(ai.synthesizeSpeech('Hello', {}), ProviderError);
  });

for (const [adapter, path, field] of [
  ['openai-compatible-transcription', '/audio/transcriptions', 'model'],
  ['elevenlabs-transcription', '/speech-to-text', 'model_id'],
] as const)
  test(`${adapter} hears what was said`, async t => {
    const vendor = await startVendor(t, inJson({ text: 'Hello' }));
    const { profiles, ai } = start(t);
    await profiles.save({ ...saveOf(profileAt(vendor.origin, { adapter }), 'k1'), activatedRoles: ['stt'] });
    // Beginning the operation gives back the function that takes the clip later on.
    const transcribe = await ai.beginTranscriptionOperation();
    const { signal } = new AbortController();
    // The codec behind the semicolon must not get into the file name, which is expected to be
    // speech.ogg.
    assert.equal(await transcribe(Buffer.from('clip'), 'audio/ogg;codecs=opus', signal), 'Hello');
    const [asked] = vendor.received;
    assert.equal(asked?.path, path);
    // In a multipart body an empty line parts the name of a field from its value, so the first
    // text proves that the model was sent under the right name.
    for (const part of [`name="${field}"\r\n\r\ntiny`, 'filename="speech.ogg"', 'clip'])
      assert.ok(asked?.body.includes(part), part);
  });

test('another server gets nothing that was stored for the old one', async t => {
  const [old, other] = [await startVendor(t, saying('Hi')), await startVendor(t, saying('Hi'))];
  const { profiles, ai, tests, secrets } = start(t);
  // X-Team is stored once and not typed again, while the edits below give X-Plan anew. That
  // difference decides which of them may go to another server.
  const headers = [
    { name: 'X-Team', value: 'tide' },
    { name: 'X-Plan', value: 'small' },
  ];
  await profiles.save(saveOf(profileAt(`${old.origin}/v1`, { headers }), 'k1'));
  // An edit of the address that also types X-Plan again with a new value. The key is left out
  // unless one is given.
  const moveTo = (baseUrl: string, credentialValue?: string): ProviderConfigurationSaveInput => ({
    isEditing: true,
    profileId: 'mine',
    payload: {
      baseUrl,
      headerPatch: [{ op: 'replace', oldName: 'X-Plan', name: 'X-Plan', value: 'large' }],
    },
    activatedRoles: [],
    deactivatedRoles: [],
    ...(credentialValue && { credentialValue }),
  });
  // Reads the last request alone. A header that wasn't sent shows as undefined.
  const heard = ({ received }: typeof other) =>
    ['authorization', 'x-team', 'x-plan'].map(name => received.at(-1)?.headers[name]);

  // The server stays the same, so the stored X-Team goes along, but the key is the one being
  // tried.
  await tests.run(moveTo(`${old.origin}/v1`, 'k9'));
  assert.deepEqual(heard(old), ['Bearer k9', 'tide', 'large'], 'who tries a new key tries no other');
  // Without a typed key, the test at the other server must send none, rather than the stored k1.
  await tests.run(moveTo(other.origin));
  assert.deepEqual(heard(other), [undefined, undefined, 'large']);
  // Another path on the same server keeps the key. That k1 is heard again also shows that the test
  // with k9 stored nothing.
  await profiles.save(moveTo(`${old.origin}/v2`));
  await ai.complete(question);
  assert.deepEqual(heard(old), ['Bearer k1', 'tide', 'large']);
  // The key typed for this server is used, while X-Team is dropped from the stored profile.
  await profiles.save(moveTo(other.origin, 'k2'));
  await ai.complete(question);
  assert.deepEqual(heard(other), ['Bearer k2', undefined, 'large']);
  // A move back without a key: k2 belongs to the server that is left, so the reference goes, and
  // with it the stored value, which nobody names any more.
  await profiles.save(moveTo(old.origin));
  assert.equal(await profiles.hasCredential('mine'), false);
  assert.deepEqual([...secrets.stored.values()], []);

  await profiles.save(saveOf(profileAt(old.origin, { id: 'second', headers }), 'k3'));
  // The same rule has to hold for update, which goes another way than save. This patch types no
  // header, so both are lost.
  await profiles.update('second', { baseUrl: other.origin });
  await ai.complete(question);
  assert.deepEqual(heard(other), [undefined, undefined, undefined]);
  assert.ok(![...secrets.stored.values()].includes('k3'));
});

test('a model that is deleted takes its key and its role along, and nothing of the others', async t => {
  const { profiles, settings, secrets, ai } = start(t);
  await profiles.save(saveOf(profileAt('https://example.org'), 'k1'));
  await profiles.save(saveOf(profileAt('https://example.org', { id: 'other' }), 'k2'));
  // Points at the place where the save above put k2, so two profiles share one credential.
  await profiles.create(profileAt('https://example.org', { id: 'sharer', secretRef: 'profile:other' }));
  // The profile chosen for text first, then the stored keys in the order in which they were added.
  const left = () => [settings.current().selections.text, ...secrets.stored.values()];
  // Three changes that must be refused: a role the adapter can't fill, an unknown profile and an
  // id in use. The checks after the loop show that nothing was altered on the way.
  for (const choose of [
    () => profiles.select('tts', 'mine'),
    () => profiles.select('text', 'nobody'),
    () => profiles.create(profileAt('https://example.org', { label: 'Twin' })),
  ])
    await assert.rejects(choose(), /does not support tts|was not found|already in use/);
  assert.deepEqual(left(), ['other', 'k1', 'k2']);
  assert.equal(settings.current().profiles.mine?.label, 'Mine');
  await profiles.delete('mine');
  assert.deepEqual(left(), ['other', 'k2']);
  // Taking away a shared key would also take it from 'sharer', so the refusal names that profile.
  await assert.rejects(profiles.deleteCredential('other'), /"sharer" still references it/);
  await profiles.delete('other');
  // The role is empty now, but k2 stays because 'sharer' still needs it. It goes with the last
  // profile that names it.
  assert.deepEqual(left(), [null, 'k2']);
  assert.equal(await ai.available(), false);
  await profiles.select('text', 'sharer');
  assert.equal(await ai.available(), true);
  await profiles.delete('sharer');
  assert.deepEqual(left(), [null]);
});

test('plugins neither listen nor make up speech until their user allows it, and quiet hours change one by one', async t => {
  const { profiles, settings } = start(t);
  const gates = async () => (await profiles.getSnapshot()).gates;
  // What fresh settings contain: plugins may play sound and use a voice, but microphone and
  // made-up speech are off.
  const first = {
    allowPluginAudio: true,
    allowDynamicSpeech: false,
    allowPluginVoice: true,
    allowMicrophone: false,
    quietHours: { enabled: false, start: '22:00', end: '08:00' },
  };
  assert.deepEqual(await gates(), first);
  // No object, a gate that isn't a boolean, quiet hours that are no object, and an hour that
  // doesn't exist. The pattern demands an error about gates or quiet hours, not some accidental
  // one.
  for (const odd of [7, { allowMicrophone: 'yes' }, { quietHours: 7 }, { quietHours: { start: '24:00' } }])
    await assert.rejects(profiles.updateGates(odd), /^Error: Provider (gate|quiet)/);
  // Two patches set different parts of the quiet hours. The second must keep enabled and start
  // from the first.
  await profiles.updateGates({ quietHours: { enabled: true, start: '00:00' } });
  await profiles.updateGates({ allowPluginVoice: false, quietHours: { end: '12:00' } });
  const quietHours = { enabled: true, start: '00:00', end: '12:00' };
  assert.deepEqual(await gates(), { ...first, allowPluginVoice: false, quietHours });
  for (const [hour, isQuiet] of [
    [3, true],
    [15, false],
  ] as const) {
    // Just the clock is replaced. It must be reset within the loop, because mock timers that are
    // already enabled can't be enabled again. The hours are local: 3 lies between 00:00 and 12:00,
    // 15 doesn't.
    t.mock.timers.enable({ apis: ['Date'], now: new Date(2026, 5, 1, hour) });
    assert.equal(settings.isInQuietHours(), isQuiet);
    t.mock.timers.reset();
  }
});

const tools = [{ name: 'brew', description: 'Makes tea', inputSchema: { type: 'object' } }];
const { name, description, inputSchema } = tools[0] as (typeof tools)[0];
// The same question in two formats. One takes the system text as first message and nests the tool
// in a function; the other has a field for the system text and a flat tool. The arguments of the
// call come as JSON text in the first and as an object in the second, and must end up alike.
for (const [adapter, body, reply] of [
  [
    'openai-compatible-text',
    {
      messages: [{ role: 'system', content: 'Be kind.' }, ...question.messages],
      tools: [{ type: 'function', function: { name, description, parameters: inputSchema } }],
    },
    { choices: [{ message: { tool_calls: [{ id: 'a', function: { name, arguments: '{"cups":2}' } }] } }] },
  ],
  [
    'anthropic-text',
    { ...question, system: 'Be kind.', tools: [{ name, description, input_schema: inputSchema }] },
    { content: [{ type: 'tool_use', id: 'a', name, input: { cups: 2 } }] },
  ],
] as const)
  test(`a plugin’s whole question reaches ${adapter}, and the call of its tool comes back`, async t => {
    const vendor = await startVendor(t, inJson(reply));
    const { profiles, ai } = start(t);
    await profiles.save(saveOf(profileAt(vendor.origin, { adapter }), 'k1'));
    const asked = { ...question, system: 'Be kind.', tools, maxTokens: 50, temperature: 0.5 };
    // The reply holds a call and no words, so the text is empty rather than missing.
    assert.deepEqual(await ai.complete(asked), { text: '', toolCalls: [{ name, input: { cups: 2 } }] });
    const sent = { model: 'tiny', max_tokens: 50, temperature: 0.5, ...body };
    assert.deepEqual(JSON.parse(vendor.received[0]?.body ?? ''), sent);
  });

// Five kinds of operation, all called with a signal, against a vendor that doesn't answer any of
// them.
for (const [what, act] of [
  ['an answer', ({ json }, mine, signal) => json(mine, '/', {}, { signal })],
  ['a stream', ({ stream }, mine, signal) => stream(mine, '/', {}, () => {}, signal)],
  ['a transcript', ({ transcribe }, mine, signal) => transcribe(mine, Buffer.from('x'), 'audio/ogg', signal)],
  ['a voice', ({ synthesize }, mine, signal) => synthesize(mine, 'Hello', {}, signal)],
  ['a call', ({ negotiateRealtime }, mine, signal) => negotiateRealtime(mine, 'v=0\r\n', {}, signal)],
] as [
  string,
  (all: ProviderOperations, mine: ProviderOperationSnapshot, signal: AbortSignal) => Promise<unknown>,
][])
  test(`whoever no longer wants ${what} hangs up`, async t => {
    // Follows the connection as the vendor sees it, which proves that the request is really cut
    // and not just ignored.
    let isOpen = false;
    const vendor = await startVendor(t, response => {
      isOpen = true;
      response.on('close', () => (isOpen = false));
    });
    // Rows that aren't listed here give undefined and keep the text adapter of profileAt.
    const adapter = { 'a transcript': 'openai-compatible-transcription', 'a voice': 'elevenlabs-tts' }[what];
    const profile = { ...profileAt(vendor.origin), ...(adapter && { adapter }) } as ProviderProfile;
    const control = new AbortController();
    let ended: unknown;
    // Not awaited, since it can't end before the abort below. The failure is kept to be looked at
    // afterwards.
    act(start(t).operations, { role: 'text', profile }, control.signal).catch(error => (ended = error));
    // The abort has to come after the request has arrived, or there would be no connection to see
    // closing.
    await until(() => isOpen);
    control.abort();
    // Waits for both sides: the caller has its error and the vendor has lost the connection.
    await until(() => ended && !isOpen);
    assert.equal(providerCodeOf(ended), 'provider.cancelled');
  });

test('an answer beyond any use is given up', async t => {
  // Three MiB of text, and more with the JSON around it. The answer is well-formed, so its size is
  // the one thing that can make it fail.
  const vendor = await startVendor(t, saying('x'.repeat(3 * 1024 * 1024)));
  const { profiles, ai } = start(t);
  await profiles.save(saveOf(profileAt(vendor.origin)));
  await assert.rejects(ai.complete(question), error => {
    assert.equal(providerCodeOf(error), 'provider.response.too_large');
    return true;
  });
});

test('a vendor that wants a key isn’t ready without one, however it is reached', async t => {
  const { profiles } = start(t);
  const statusAt = async (baseUrl: string) => {
    // The length of the address makes the id, 28 and 21 here, so the second save adds a profile
    // instead of meeting the first. Each save takes the text role, which is the one whose status
    // is read.
    await profiles.save(saveOf(profileAt(baseUrl, { id: `at-${baseUrl.length}` })));
    return (await profiles.getSnapshot()).statuses.text.state;
  };
  assert.equal(await statusAt('https://openrouter.ai/api/v1'), 'missing-secret');
  assert.equal(await statusAt('http://127.0.0.1:1/v1'), 'ready');
});

test('a model on one’s own computer misses the key that it had, until it is to do without one', async t => {
  const vendor = await startVendor(t, saying('Hi'));
  const { profiles, ai } = start(t);
  await profiles.save(saveOf(profileAt(vendor.origin), 'k1'));
  // Removes the key but leaves the reference in the profile. That is how a lost key differs from
  // one that was never wanted.
  await profiles.deleteCredential('mine');
  const [lost] = (await profiles.getSnapshot()).profiles;
  assert.equal(lost?.lacksCredential, true);
  // The vendor would have answered without a key, but the request must not be sent that way behind
  // the user's back.
  await assert.rejects(ai.complete(question), /no credential/);

  // Null takes the reference out of the profile, so from here on the missing key is intended and
  // the model can be used.
  await profiles.update('mine', { secretRef: null, auth: null });
  const [without] = (await profiles.getSnapshot()).profiles;
  assert.equal(without?.lacksCredential, false);
  assert.deepEqual(await ai.complete(question), { text: 'Hi' });
});

test('a recording that ended by itself is still there for whoever wants to read it', async t => {
  const vendor = await startVendor(t, inJson({ text: 'hello' }));
  const { tests } = start(t);
  const ear = profileAt(vendor.origin, { adapter: 'openai-compatible-transcription' });
  const ended: string[] = [];
  // Starts a test with a recorder of its own. It hands its clip over at once, without waiting for
  // submit, as a recording does that ends by itself.
  const begin = () =>
    tests.beginTranscription({ ...saveOf(ear), activatedRoles: [] }, transcribe => {
      const clip = { bytes: new Uint8Array(200), mimeType: 'audio/webm' };
      const result = transcribe(clip, new AbortController().signal).then(text => ({ text }));
      // Marks a failure as handled. Otherwise a transcription that is broken off later could count
      // as an unhandled rejection and fail the test.
      result.catch(() => {});
      return {
        begun: Promise.resolve({ result }),
        result,
        submit() {},
        // Keeps the reasons, so that the test can see which sessions were cancelled and why.
        cancel: async reason => void ended.push(reason),
      };
    });
  const first = await begin();
  // By now the clip has been sent although nobody has asked to finish. Finishing must still return
  // its text.
  await until(() => vendor.received.length > 0);
  assert.deepEqual(await tests.finishTranscription(first), { kind: 'stt', detail: 'hello' });
  // Cuts the body at its parts. The first piece lies before them and is dropped; then come the
  // file and the model, in this order.
  const [file, model] = (vendor.received[0]?.body ?? '').split('form-data;').slice(1);
  assert.match(file ?? '', /name="file"; filename="speech.webm"/);
  assert.match(model ?? '', /name="model"\r\n\r\ntiny/);

  // The third session pushes out the second. One reason in the list also shows that the first,
  // which was finished properly, wasn't cancelled afterwards.
  const second = await begin();
  const third = await begin();
  assert.deepEqual(ended, ['Provider transcription test was preempted.']);
  await assert.rejects(tests.finishTranscription(second), /test session is no longer active/);
  // The third is still active, so cancelling it succeeds.
  assert.equal(await tests.cancel(third), true);
});

test('nobody is asked to speak where no microphone is live', async t => {
  const { tests } = start(t);
  const ear = profileAt('http://127.0.0.1:9', { adapter: 'openai-compatible-transcription' });
  // The recorder fails before it has begun. The failure must reach whoever started the test, with
  // its own message.
  const result = Promise.reject(new Error('No microphone.'));
  const begin = tests.beginTranscription({ ...saveOf(ear), activatedRoles: [] }, () => ({
    begun: result,
    result,
    submit() {},
    async cancel() {},
  }));
  await assert.rejects(begin, { message: 'No microphone.' });
});

// Refusals by status, by a broken body and by an error inside an answer with status 200. The key
// is blotted out wherever the vendor repeats it, and so is what follows the name of a key header,
// even if it isn't the stored key. A line break becomes a blank, and a full stop is added where
// none stands.
for (const [what, answer, message] of [
  [
    'a refusal',
    inJson({ error: { type: 'overloaded', message: 'Busy.' } }, 500),
    'Provider request failed with HTTP 500: overloaded: Busy.',
  ],
  [
    'a refusal that repeats the key',
    inJson({ error: 'no such key: k1\nx-api-key: a b c' }, 401),
    'Provider request failed with HTTP 401: no such key: [redacted] x-api-key: [redacted].',
  ],
  ['half an answer', response => response.end('{"choices":'), 'Provider returned malformed JSON.'],
  [
    'a failure that is sent as an answer',
    inJson({ error: { message: 'no credit for k1' } }),
    'Provider request failed: no credit for [redacted].',
  ],
] as [string, Answer, string][])
  test(`${what} is told in the vendor's words, and without the key`, async t => {
    const vendor = await startVendor(t, answer);
    const { profiles, ai, lines } = start(t);
    await profiles.save(saveOf(profileAt(vendor.origin), 'k1'));
    await assert.rejects(ai.complete(question), { message });
    // The log must hold neither the key nor the address nor the question.
    assert.doesNotMatch(lines.join('\n'), /k1|127\.0\.0\.1|Hello/);
    assert.match(lines.at(-1) ?? '', /"outcome":"failed"/);
  });

test('whatever makes a model work again is heard of, and nothing else', async t => {
  let answer: Answer = inJson({ error: { message: 'No' } }, 401);
  const vendor = await startVendor(t, (...asked) => answer(...asked));
  const { profiles, ai, tests, onRecovery } = start(t);
  const model = saveOf(profileAt(vendor.origin));
  let heard = 0;
  onRecovery(() => heard++);
  // The number tells how many times the listener must hear of a step. The order matters: the
  // question and the test are silent while the vendor refuses, and are heard after its answer has
  // been changed to a good one.
  for (const [act, hears] of [
    [() => profiles.save(model), 1],
    [() => ai.complete(question), 0],
    [() => tests.run({ ...model, isEditing: true }), 0],
    [() => profiles.updateGates({ allowMicrophone: false }), 0],
    [() => profiles.select('text', 'gone'), 0],
    [() => (answer = saying('Hi')), 0],
    [() => ai.complete(question), 1],
    [() => tests.run({ ...model, isEditing: true }), 1],
    [() => profiles.select('text', null), 1],
  ] as [() => unknown, number][]) {
    heard = 0;
    // Some steps are plain calls and some fail on purpose. What counts is how often the listener
    // was called, so errors are dropped.
    await Promise.resolve(act()).catch(() => {});
    assert.equal(heard, hears, String(act));
  }
});

test('a key never follows a redirect', async t => {
  const other = await startVendor(t);
  // Points to a second server, which would receive the request if the redirect were followed.
  const vendor = await startVendor(t, response =>
    response.writeHead(302, { location: `${other.origin}/stolen` }).end(),
  );
  const { profiles, ai } = start(t);
  await profiles.save(saveOf(profileAt(vendor.origin), 'k1'));
  await assert.rejects(ai.complete(question));
  // Stricter than the title: not even a request without the key may arrive there.
  assert.deepEqual(other.received, []);
});

test('an error in the middle of a stream is no answer', async t => {
  // More than arrives at once, so that lines and letters are cut in two on the way.
  const half = 'aé€'.repeat(70_000);
  // The three letters take one, two and three bytes in UTF-8, so half is 420,000 bytes long. The
  // error comes in an event of its own behind it and repeats the key, which must be blotted out.
  const pieces = [{ choices: [{ delta: { content: half } }] }, { error: { message: 'k1 is overloaded' } }];
  const vendor = await startVendor(t, response =>
    response.end(pieces.map(piece => `data: ${JSON.stringify(piece)}\r\n\r\n`).join('')),
  );
  const { profiles, ai } = start(t);
  await profiles.save(saveOf(profileAt(vendor.origin), 'k1'));
  const heard: string[] = [];
  // The pieces that arrive before the error are still passed on; it is the promise that fails.
  const stream = ai.stream(question, piece => heard.push(piece));
  await assert.rejects(stream, { message: 'Provider request failed: [redacted] is overloaded.' });
  // Compared by hand, so that a failure doesn't print two texts of 210,000 characters.
  assert.ok(heard.join('') === half);
});

// Linux takes 0.0.0.0 for this computer, and nobody else does.
for (const [host, seconds] of [
  ['127.0.0.1', 300],
  ['0.0.0.0', 30],
] as const)
  test(`a model at ${host} may take ${seconds} seconds`, async t => {
    // Does nothing until a request has come in, and then cuts that request.
    let hangUp = () => {};
    const vendor = await startVendor(t, response => {
      hangUp = () => response.destroy();
    });
    const { operations } = start(t);
    const profile = profileAt(vendor.origin.replace('127.0.0.1', host));
    // Replaces setTimeout alone, so setImmediate below still runs in real time. The vendor has
    // been started before, and its network traffic isn't affected.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    let ended: unknown;
    const answer = operations.json({ role: 'text', profile }, '/', {}).catch(error => {
      ended = error;
    });
    await until(() => vendor.received.length > 0);
    // One millisecond before the limit, at 299,999 or 29,999, the request must still be waiting.
    t.mock.timers.tick(seconds * 1000 - 1);
    // Lets pending callbacks run, so that a request that gave up too early would have set ended by
    // now.
    await new Promise(setImmediate);
    assert.equal(ended, undefined);
    t.mock.timers.tick(1);
    // Whoever still waits hears this instead.
    hangUp();
    await answer;
    assert.equal(providerCodeOf(ended), 'provider.timeout');
  });

test('plugins speak with the desktop’s voice where no other is chosen', async t => {
  const { ai } = start(t);
  // The result holds a voice and no sound, which leaves the speaking to the caller. The name that
  // the plugin asked for is passed on.
  assert.deepEqual(await ai.synthesizeSpeech('Hello', { voice: 'Ada' }), { voice: 'Ada' });
});

test('a chosen voice speaks for plugins until it is given up, and no other takes its place where it fails', async t => {
  const { ai, profiles } = start(t);
  const choose = (profile: ProviderProfile) => profiles.save({ ...saveOf(profile), activatedRoles: ['tts'] });
  // This adapter is the system's own voice: the address is taken out, and the model has to be
  // empty.
  const { baseUrl: _, ...desktop } = profileAt('', { adapter: 'system-tts', model: '', voice: 'Anna' });
  await choose(desktop);
  assert.deepEqual(await ai.synthesizeSpeech('Hello', {}), { voice: 'Anna' });
  const vendor = { id: 'vendor', adapter: 'elevenlabs-tts', voice: 'nova' } as const;
  // Can be saved and chosen without a key. It is speaking that fails, and it must not fall back to
  // Anna, who was chosen before.
  const wantsKey = profileAt('https://speech.example', vendor);
  await choose(wantsKey);
  await assert.rejects(ai.synthesizeSpeech('Hello', {}), /credential/);
  // The whole profile serves as the patch, which is allowed because its id is unchanged. The save
  // just gives up the role.
  const givenUp = { ...saveOf(wantsKey), isEditing: true, activatedRoles: [], deactivatedRoles: ['tts'] };
  await profiles.save(givenUp as ProviderConfigurationSaveInput);
  // The profile with Anna still exists but isn't chosen, so no voice is named.
  assert.deepEqual(await ai.synthesizeSpeech('Hello', {}), { voice: undefined });
});

test('plugins hear none of what a model thinks aloud', async t => {
  // The tags are cut in two between pieces, which a search in single pieces would miss. Thinking
  // counts at the beginning only: the tag that comes after 'Hi, ' is ordinary text and stays.
  const pieces = ['\n<th', 'ink>They ', 'greet me.</thi', 'nk>\n', '\n', 'Hi, ', '<think> is a tag.'];
  const vendor = await startVendor(t, (response, { body }) => {
    // Answers the same text whole or in pieces, depending on what the request asks for, so both
    // ways can be held to one result.
    if (!JSON.parse(body).stream) return saying(pieces.join(''))(response, {} as never);
    for (const content of pieces)
      response.write(`data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`);
    response.end();
  });
  const { profiles, ai } = start(t);
  await profiles.save(saveOf(profileAt(vendor.origin)));
  const text = 'Hi, <think> is a tag.';
  assert.deepEqual(await ai.complete(question), { text });
  const heard: string[] = [];
  assert.deepEqual(await ai.stream(question, piece => heard.push(piece)), { text });
  // What follows the thinking is passed on piece by piece, without the line breaks in between.
  assert.deepEqual(heard, ['Hi, ', '<think> is a tag.']);
});

// Each row pairs a failure with the advice it must lead to. Status 429 appears twice: with
// insufficient_quota in the body it is about credit, without it about too many requests. Where the
// vendor gave a reason, it has to follow the advice.
for (const [what, answer, advice] of [
  [
    'an address that leads elsewhere',
    response => response.writeHead(302, { location: '/' }).end(),
    /Check it/,
  ],
  ['a connection that breaks off', response => response.destroy(), /Check it/],
  ['a website', response => response.end('<html>Welcome</html>'), /end in “\/v1”/],
  [
    "a website's error",
    response => response.writeHead(404).end('<html>'),
    /^The vendor doesn't know this model\..*404/,
  ],
  ['a wrong key', inJson({ error: 'wrong' }, 401), /^The vendor doesn't accept this API key\..*401: wrong/],
  [
    'a model that still loads',
    inJson({ error: 'loading' }, 503),
    /^The model has too much to do right now\..*loading/,
  ],
  [
    'an empty account',
    inJson({ error: { code: 'insufficient_quota', message: 'Pay.' } }, 429),
    /^Your account there has no credit left\..*Pay/,
  ],
  ['an account without money', inJson({}, 402), /^Your account there has no credit left\./],
  ['a key for something else', inJson({}, 403), /^The vendor doesn't accept this API key\./],
  ['a model that is asked too often', inJson({}, 429), /^The model has too much to do right now\./],
  ['a model that says nothing', saying(''), /^The model answers nothing that Burrowly can use/],
  ['half an answer', response => response.end('{"choices":'), /^The model answers nothing/],
] as [string, Answer, RegExp][])
  test(`whoever tests ${what} hears what to do`, async t => {
    const vendor = await startVendor(t, answer);
    await assert.rejects(start(t).tests.run(saveOf(profileAt(vendor.origin))), { message: advice });
  });

test('whoever asks a model without encryption for an encrypted answer learns how to begin its address', async t => {
  const { origin } = await startVendor(t);
  // The vendor speaks plain HTTP on this port, so the attempt at encryption fails before any
  // answer.
  const profile = profileAt(origin.replace('http:', 'https:'));
  await assert.rejects(start(t).tests.run(saveOf(profile)), { message: /begin the address with “http:/ });
});

test('a newer test takes the place of one that is never answered', async t => {
  // The first request is left without an answer, and later ones get theirs.
  let requests = 0;
  const vendor = await startVendor(t, (response, received) => {
    if (++requests > 1) saying('connected')(response, received);
  });
  const { tests, profiles } = start(t);
  const input = saveOf(profileAt(vendor.origin), 'k1');
  // The expectation is attached before the second test begins, because that one makes the first
  // fail.
  const first = assert.rejects(tests.run(input), /cancelled/);
  // Waits until the first request has reached the vendor, so that the second really replaces one
  // under way.
  await until(() => requests > 0);
  assert.deepEqual(await tests.run(input), { kind: 'text', detail: 'connected' });
  await first;
  assert.match(vendor.received[0]?.body ?? '', /Reply with the single word connected\./);
  // Trying a profile out doesn't store it.
  assert.deepEqual((await profiles.getSnapshot()).profiles, []);
});

for (const [more, answer, expected, path] of [
  [
    { adapter: 'elevenlabs-tts', voice: 'nova' },
    bytes,
    { kind: 'tts', bytes: Buffer.from('Hi'), mimeType: 'audio/mpeg' },
    '/text-to-speech/nova',
  ],
  [
    { adapter: 'openai-realtime', realtimeModel: 'talks' },
    inJson({}),
    { kind: 'realtime' },
    '/realtime/sessions',
  ],
] as const)
  test(`${more.adapter} is tried as it will be used`, async t => {
    const vendor = await startVendor(t, answer);
    // Neither of these adapters is to take the text role that saveOf would activate, so the list
    // of roles is emptied.
    const input = { ...saveOf(profileAt(vendor.origin, more), 'k1'), activatedRoles: [] };
    assert.deepEqual(await start(t).tests.run(input), expected);
    assert.equal(vendor.received[0]?.path, path);
  });

test('what the page sees holds no key and no header', async t => {
  const { profiles } = start(t);
  const headers = [{ name: 'X-Team', value: 'private' }];
  await profiles.save(saveOf(profileAt('https://example.org', { headers }), 'k1'));
  const snapshot = await profiles.getSnapshot();
  // Looks through the whole snapshot as text, so a value in an unexpected field would be found
  // too. The reference to the key mustn't show either.
  assert.doesNotMatch(JSON.stringify(snapshot), /private|k1|profile:mine/);
  const { headerNames, hasCredential } = snapshot.profiles[0] ?? {};
  assert.deepEqual([headerNames, hasCredential], [['X-Team'], true]);
});

test('settings that cannot be written put the old key back', async t => {
  const { profiles, secrets, userDataPath, settings } = start(t);
  await profiles.save(saveOf(profileAt('https://example.org'), 'old'));
  // Brings a new key and a new label. The key is stored before the settings are written, so both
  // have to be looked at after the failure.
  const edit = {
    ...saveOf(profileAt('https://example.org'), 'new'),
    isEditing: true,
    payload: { label: 'New' },
  };
  // Nobody can write there, not even root: a folder stands in the file's place.
  const held = join(userDataPath, 'burrowly-plugin-platform.json');
  rmSync(held);
  mkdirSync(join(held, 'full'), { recursive: true });
  await assert.rejects(profiles.save(edit));
  // The store held 'new' for a moment, and undo has set the old value again.
  assert.deepEqual([...secrets.stored.values()], ['old']);
  assert.equal(settings.current().profiles.mine?.label, 'Mine');
});

test('a model whose old key cannot be taken away stays as it was', async t => {
  const { profiles, secrets, settings } = start(t);
  await profiles.save(saveOf(profileAt('https://example.org'), 'old'));
  // Saving still works up to its last step, where the old key is to be deleted.
  secrets.delete = async () => {
    throw new Error('locked');
  };
  // Another server and no typed key: the reference is dropped, and the save tries to delete the
  // key behind it. By then the new settings are written, so they have to be put back.
  const payload = { baseUrl: 'https://other.example' };
  const move = { ...saveOf(profileAt('https://other.example')), isEditing: true, payload };
  await assert.rejects(profiles.save(move), { message: 'locked' });
  const { baseUrl, secretRef } = settings.current().profiles.mine ?? {};
  assert.deepEqual([baseUrl, secretRef], ['https://example.org', 'profile:mine']);
  assert.deepEqual([...secrets.stored.values()], ['old']);
});

test('a key that cannot be read now survives a save that fails', async t => {
  const secrets = createSecretsInMemory();
  const { profiles } = start(t, { secrets });
  await profiles.save(saveOf(profileAt('https://example.org'), 'old'));
  // From here on the store has the key but can't read it, so the save can't remember its value.
  for (const name of secrets.stored.keys()) secrets.unreadable.add(name);
  secrets.set = async () => {
    throw new Error('locked');
  };
  const edit = { ...saveOf(profileAt('https://example.org'), 'new'), isEditing: true, payload: {} };
  await assert.rejects(profiles.save(edit), { message: 'locked' });
  // Deleting would be the way to undo a key that wasn't there before. This one was, so it must be
  // left alone.
  assert.deepEqual([...secrets.stored.values()], ['old']);
});

test('a key that is locked away is not taken for a missing one', async t => {
  const vendor = await startVendor(t);
  const { profiles, ai, tests, secrets } = start(t);
  const profile = profileAt(vendor.origin);
  await profiles.save(saveOf(profile, 'k1'));
  const edit = { ...saveOf(profile), isEditing: true, payload: { label: 'New' } };
  secrets.isLocked = true;
  // Both must pass on the message of the store. Saying that there is no credential would send the
  // user looking for a key that still exists.
  for (const asked of [ai.complete(question), tests.run(edit)])
    await assert.rejects(asked, { message: 'Secret storage encryption is unavailable on this system.' });
  // Changing the label brings no key, so it must work while the store is locked.
  await profiles.save(edit);
  // The store can now be opened if someone is asked. A question from a plugin must not ask, while
  // a test run by the user may.
  secrets.unlocks = true;
  await assert.rejects(ai.complete(question), /unavailable/, 'Nobody may be there.');
  await tests.run(edit);
  // The first request that reached the vendor is the one from the test, so the earlier attempts
  // sent nothing.
  assert.equal(vendor.received[0]?.headers.authorization, 'Bearer k1');
  secrets.isLocked = true;
  await profiles.save({ ...edit, credentialValue: 'k2' });
  assert.deepEqual([...secrets.stored.values()], ['k2'], 'whoever brings a key can open the store for it');
});

// The dots are bullets, which lie outside the characters that a credential may have. The message
// tells the user to copy the key again.
test('a key that was copied with dots in its middle is refused in words', () =>
  assert.throws(() => assertCredential('sk-ab••••yz'), /Copy it anew/));

test('a change made while a save waits for the secret store stays', async t => {
  const { profiles } = start(t);
  // Both begin before either has ended, and the save has to wait for the store in between. Neither
  // result may be lost.
  await Promise.all([
    profiles.save(saveOf(profileAt('https://example.org'), 'k1')),
    profiles.updateGates({ allowMicrophone: true }),
  ]);
  const { gates, profiles: known } = await profiles.getSnapshot();
  assert.deepEqual([gates.allowMicrophone, known.length], [true, 1]);
});

test('a model that was chosen on another computer with the same home is known here, too', async t => {
  const here = start(t);
  // Hands over folder and store of the first, so two programs work on the same home.
  const there = start(t, here);
  await there.profiles.save(saveOf(profileAt('https://example.org')));
  // The first program must look at the file again, since nobody tells it of the change.
  assert.equal(here.settings.current().selections.text, 'mine');
  // The two write in turn. Each has to build on what the other wrote, or the last write would
  // bring back an older state.
  await here.profiles.updateGates({ allowMicrophone: true });
  await there.profiles.select('text', null);
  const { selections, allowMicrophone } = here.settings.current();
  assert.deepEqual([selections.text, allowMicrophone], [null, true]);
});

test('damaged settings are kept for their owner, and so are those kept before', t => {
  const userDataPath = newFolder(t);
  const path = join(userDataPath, 'burrowly-plugin-platform.json');
  // Two different damages in a row: the second start must not write over what the first one set
  // aside.
  for (const damage of ['{', '[']) {
    writeFileSync(path, damage);
    start(t, { userDataPath });
  }
  const kept = readdirSync(userDataPath).map(name => readFileSync(join(userDataPath, name), 'utf8'));
  // Exactly the two damaged texts remain, and no other file. In sorted order '[' comes before '{'.
  assert.deepEqual(kept.sort(), ['[', '{']);
  assert.ok(existsSync(`${path}.corrupt`));
});

test("an older document keeps what is good, and is its owner's alone from then on", t => {
  const userDataPath = newFolder(t);
  const path = join(userDataPath, 'burrowly-plugin-platform.json');
  // Has no version, and its profiles have no id but their key. One profile keeps its talking model
  // in the ordinary field, one has an unknown adapter, and the quiet hours begin at an hour that
  // doesn't exist.
  const old = {
    allowPluginAudio: 0,
    profiles: {
      talk: { label: 'Talk', adapter: 'openai-realtime', model: 'gpt-live', baseUrl: 'https://example.org' },
      mine: {
        label: 'Mine',
        adapter: 'openai-compatible-text',
        model: 'tiny',
        baseUrl: 'https://example.org',
      },
      odd: { label: 'Odd', adapter: 'telepathy' },
    },
    quietHours: { enabled: true, start: '24:00', end: '07:00' },
    selections: { text: 'talk' },
  };
  writeFileSync(path, JSON.stringify(old));
  // Readable for others on purpose, so that the check of the mode below shows a change.
  chmodSync(path, 0o644);
  // From a program that was killed while it saved.
  writeFileSync(`${path}.1.tmp`, '{');
  // Dates the leftover back to 1970, so it can't be taken for a save that is still going on.
  utimesSync(`${path}.1.tmp`, 0, 0);
  const now = start(t, { userDataPath }).settings.current();
  const { profiles, quarantinedProfiles, selections, quietHours } = now;
  assert.equal(profiles.mine?.model, 'tiny');
  // The bad start alone falls back to its default, while enabled and the end are kept.
  assert.deepEqual(quietHours, { enabled: true, start: '22:00', end: '07:00' });
  // The model has moved to the field for realtime, and the ordinary one is left empty.
  assert.deepEqual([profiles.talk?.model, profiles.talk?.realtimeModel], ['', 'gpt-live']);
  // Set aside with its reason instead of being dropped, and the good profiles aren't held up by
  // it.
  assert.equal(quarantinedProfiles.odd?.reason, 'Provider profile adapter is invalid.');
  assert.equal(selections.text, 'talk');
  assert.equal(statSync(path).mode & 0o777, 0o600);
  assert.equal(JSON.parse(readFileSync(path, 'utf8')).version, 1);
  // The leftover of the killed program is gone, and no copy of the old document lies beside the
  // new one.
  assert.deepEqual(readdirSync(userDataPath), ['burrowly-plugin-platform.json']);
});
