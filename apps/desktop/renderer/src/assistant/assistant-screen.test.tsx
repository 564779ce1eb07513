/*
 * Exercises the archive and the provider panels as a user would: by visible labels, against a host
 * whose answers are faked in each test. A test shows a panel, presses, types or chooses, and then
 * checks both the words on screen and the calls that reached the host, written as a name followed
 * by its arguments. Those calls are consumed in order, so a step that leaves some unread must
 * clear them before the next comparison. The provider tests share one fixed snapshot and override
 * single answers where they need a failure or a result.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { type ProviderConfigurationSaveInput, providerPresets } from '../../../protocol/providers';
import { until } from '../../../src/testing';
import { writeTime } from '../app/dates';
import {
  type Answers,
  askedSince,
  choose,
  host,
  nextAsked,
  offers,
  press,
  pressKey,
  show,
  shows,
  text,
  type,
  valueIn,
} from '../testing';

/**
 * Loaded by await, so the panels are evaluated only after all static imports above, the testing
 * helpers among them.
 */
const { ArchivePanel } = await import('./ArchivePanel');
const { ProvidersPanel } = await import('./providers/ProvidersPanel');

test('what was said is forgotten one by one, or all at once after a question', async t => {
  // Gives m0, "Tea?" from the user at 12:00 UTC, and m1, "With milk." from the assistant at 12:01.
  // The index serves as id, role and minute at once.
  let messages = ['Tea?', 'With milk.'].map((text, at) => ({
    ...{
      id: `m${at}`,
      turnId: 'a',
      role: at ? 'assistant' : 'user',
      text,
      createdAt: Date.UTC(2027, 0, 1, 12, at),
    },
  }));
  // Kept apart from the list, because the restore further down must hand back this whole message
  // after the list has lost it.
  const [, answer] = messages;
  show(t, <ArchivePanel />, {
    getConversationHistory: () => messages,
    deleteConversationHistoryMessage(id: string) {
      messages = messages.filter(message => message.id !== id);
      return { deleted: true };
    },
    restoreConversationHistoryMessage(message: never) {
      messages = [...messages, message];
      return messages;
    },
    // Leaves the list untouched, so the empty archive at the end has to come from the panel acting
    // on the answer, not from reading the history again.
    clearConversationHistory: () => ({ cleared: true }),
  });
  await shows('2 messages');
  // Capitals against "With milk." show that the filter ignores case. Only the assistant's message
  // is left once "Tea?" has gone.
  await type('Filter archived messages...', 'MILK');
  await until(() => !text().includes('Tea?'));
  // The label holds a time written for the local zone, so the expected text is built with the same
  // writeTime as a fixed string would fail elsewhere.
  await press(
    `Delete message from ${writeTime(Date.UTC(2027, 0, 1, 12, 1), undefined, 'second')}: Assistant`,
  );
  assert.deepEqual(await nextAsked(), ['deleteConversationHistoryMessage', 'm1']);
  await press('Bring it back');
  assert.deepEqual(await nextAsked(), ['restoreConversationHistoryMessage', answer]);
  await shows('With milk.');
  // The filter is still on after the restore; "Tea?" can come back only when it is emptied.
  await type('Filter archived messages...', '');
  await shows('Tea?');
  await press('Clear Archive');
  await press('Cancel');
  // Neither opening the question nor cancelling it may reach the host.
  assert.deepEqual(askedSince(), []);
  await press('Clear Archive');
  await shows('Clear conversation archive?');
  // The same words name the button that asks and the one that confirms. Waiting for the question
  // first makes sure that this press meets the dialog.
  await press('Clear Archive');
  assert.deepEqual(await nextAsked(), ['clearConversationHistory']);
  await shows('No archived messages');
});

/**
 * In use for text and with a key stored. Its header is known by name alone, without a value.
 */
const vendor = {
  ...{ id: 'vendor', label: 'Vendor', adapter: 'openai-compatible-text', model: 'large' },
  ...{
    baseUrl: 'https://ai.example/v1',
    headerNames: ['X-Team'],
    hasCredential: true,
    lacksCredential: false,
  },
};
/**
 * The counterpart: the same endpoint, but neither chosen nor given a key.
 */
const second = { ...vendor, id: 'second', label: 'Second', hasCredential: false };
const off = { state: 'disabled' };
const snapshot = {
  profiles: [vendor, second],
  selections: { text: 'vendor', stt: null, tts: null },
  statuses: { text: { state: 'ready' }, stt: off, tts: off, realtime: off },
  presets: providerPresets,
};

/**
 * Every write answers with the same snapshot, so the screen goes on showing Vendor as active
 * whatever was asked. A test's own answers are spread last and replace these.
 */
function openProviders(t: TestContext, answers: Answers = {}) {
  const answer = () => snapshot;
  show(t, <ProvidersPanel api={host} />, {
    getProviderProfiles: answer,
    selectProviderProfile: answer,
    deleteProviderProfile: answer,
    setProviderProfileCredential: answer,
    updateProviderProfile: answer,
    saveProviderConfiguration: answer,
    cancelProviderTranscriptionTest: () => undefined,
    stopProviderPreview: () => undefined,
    ...answers,
  });
}

test('a model is chosen, left and deleted, but not while it is in use', async t => {
  openProviders(t);
  await press('Set Pet Brain: Second');
  assert.deepEqual(await nextAsked(), ['selectProviderProfile', 'text', 'second']);
  // Vendor is still the active one in the unchanged snapshot, so pressing it means leaving it, and
  // null is sent instead of an id.
  await press('Pet Brain ✓: Vendor');
  assert.deepEqual(await nextAsked(), ['selectProviderProfile', 'text', null]);
  await choose('Active Pet Brain profile', 'Second (large)');
  assert.deepEqual(await nextAsked(), ['selectProviderProfile', 'text', 'second']);
  // A profile in use gives a reason instead of a question, and nothing is asked of the host.
  await press('Delete this provider profile: Vendor');
  await shows('Unassign this profile');
  assert.deepEqual(askedSince(), []);
  await press('Delete this provider profile: Second');
  await shows('saved key');
  assert.deepEqual(askedSince(), []);
  await press('Delete');
  assert.deepEqual(await nextAsked(), ['deleteProviderProfile', 'second']);
});

test('a key is saved whole, stays when that fails, and goes when its user says so', async t => {
  // Read at the time of each call, so the same fake fails first and succeeds after the switch
  // below.
  let isLocked = true;
  openProviders(t, {
    setProviderProfileCredential() {
      if (isLocked) throw new Error('The keyring is locked.');
      return snapshot;
    },
  });
  await press('Set Key: Second');
  // The drawer is open but empty, so its save button rests.
  assert.ok(!offers('Save Key'));
  await type('Enter API Credential', ' sk-1 ');
  await press('Save Key');
  assert.deepEqual(await nextAsked(), ['setProviderProfileCredential', 'second', 'sk-1']);
  await shows('The keyring is locked.');
  // Only the sent key is trimmed. The field keeps the text with its spaces, which also proves that
  // a failed save leaves the drawer open.
  assert.equal(valueIn('Enter API Credential'), ' sk-1 ');
  isLocked = false;
  await press('Save Key');
  await shows('API credential saved securely.');
  // The button is gone because a successful save closes the drawer.
  assert.ok(!offers('Save Key'));
  // Drops the calls of the second save, so that the check after the question starts from nothing.
  askedSince();
  await press('Change Key: Vendor');
  await press('Remove Key');
  await shows('Remove the key of “Vendor”?');
  assert.deepEqual(askedSince(), []);
  await press('Remove Key');
  // This profile can work without a key, so removal clears the reference and the auth in the
  // profile instead of deleting a credential it would still ask for.
  assert.deepEqual(await nextAsked(), ['updateProviderProfile', 'vendor', { secretRef: null, auth: null }]);
});

/**
 * A recorded call to saveProviderConfiguration: the name first, then its only argument.
 */
type Saved = [name: string, input: ProviderConfigurationSaveInput];

test('a new model needs its key to be used, but not to be kept for later', async t => {
  openProviders(t);
  await press('Add Provider');
  await shows('Start from a template');
  // Using and testing both need the key. Each is refused before a request is made, as the empty
  // list below confirms.
  await press('Save & Activate');
  await press('Test setup');
  await shows('Paste your API key first.');
  assert.deepEqual(askedSince(), []);
  await type('Display Label', 'Mine');
  // What was typed shall not go by accident.
  pressKey('Escape');
  // Escape is ignored once something has been typed; an untouched editor would have closed.
  assert.equal(valueIn('Display Label'), 'Mine');
  await press('Save to Library');
  const [, kept] = (await nextAsked()) as Saved;
  // Saved without a key, and with no role activated, so nothing depends on it yet.
  assert.deepEqual([kept.activatedRoles, kept.payload.label], [[], 'Mine']);
  await shows('Provider profile created and saved to library.');
  askedSince();

  await press('Add Provider');
  await type('API Credential', 'sk-2');
  await press('Save & Activate');
  const [, used] = (await nextAsked()) as Saved;
  assert.deepEqual([used.activatedRoles, used.credentialValue], [['text'], 'sk-2']);
});

// Only the host in the address changes, yet the stored key no longer counts, and the editor stops
// saying that there is one.
test('a model that was moved to another server asks for its key again', async t => {
  openProviders(t);
  await press('Edit: Vendor');
  await shows('Credential Stored');
  await type('Base Endpoint URL', 'https://elsewhere.example/v1');
  await shows('This is another server.');
  assert.ok(!text().includes('Credential Stored'));
});

test('what is said to a new ear is understood once its user stops, and left alone when they leave', async t => {
  // Replaced by the resolver of the pending promise, so the test decides when the recording ends
  // by itself.
  let end = () => {};
  openProviders(t, {
    beginProviderTranscriptionTest: () => ({ sessionId: 's1' }),
    awaitProviderTranscriptionTest: () => new Promise<void>(resolve => (end = resolve)),
    finishProviderTranscriptionTest: () => ({ kind: 'stt', detail: 'Hello there' }),
  });
  await press('+ Add a Hearing provider');
  await type('API Credential', 'sk-3');
  await press('Record test sample');
  // Only the name is compared, as the argument is the whole configuration.
  assert.equal((await nextAsked())?.[0], 'beginProviderTranscriptionTest');
  assert.deepEqual(await nextAsked(), ['awaitProviderTranscriptionTest', 's1']);
  await press('Stop & transcribe');
  assert.deepEqual(await nextAsked(), ['finishProviderTranscriptionTest', 's1']);
  await shows('Hello there');
  // The recording ends by itself after it was already finished by hand. The next call seen is the
  // cancel, so this late end asks for no second transcription.
  end();
  await press('Cancel');
  assert.deepEqual(await nextAsked(), ['cancelProviderTranscriptionTest']);
  assert.deepEqual(await nextAsked(), ['stopProviderPreview']);
});

test('a voice is heard before it is kept, and its user hears where it came out', async t => {
  // Undefined stands for a playback that went to the chosen place; a reason is set further down
  // for the second half.
  let reason: string | undefined;
  openProviders(t, {
    getSystemVoices: () => [{ name: 'German', language: 'de' }],
    // The system voice returns no sound, and the panel then has it spoken by name. Other adapters
    // return bytes, which go to playProviderPreview with their type.
    testProviderConfiguration: ({ payload }: ProviderConfigurationSaveInput) =>
      payload.adapter === 'system-tts'
        ? { kind: 'system-tts' }
        : { kind: 'tts', bytes: 'sound', mimeType: 'audio/wav' },
    speakSystemVoicePreview: () => undefined,
    playProviderPreview: () => ({ reason }),
  });
  await press('+ Add a Speech provider');
  await choose('Voice Selection', 'German');
  await press('Test setup');
  await shows('The voice works.');
  // Listing the voices and testing the setup are asked first, so only the last call is compared.
  assert.deepEqual(askedSince().at(-1), ['speakSystemVoicePreview', 'German']);
  await press('ElevenLabs TTS');
  await choose('Voice Presets', 'Rachel (Calm & friendly)');
  // Choosing a preset fills in the id field, which stays visible for other voices.
  assert.equal(valueIn('Voice ID'), '21m00Tcm4TlvDq8ikWAM');
  await type('API Credential', 'sk-4');
  reason = 'rejected';
  await press('Test setup');
  await shows('Your selected speaker is disconnected.');
  assert.deepEqual(askedSince().at(-1), ['playProviderPreview', 'sound', 'audio/wav']);
});

test('somebody’s own headers keep their values unless they are typed anew', async t => {
  openProviders(t);
  await press('Edit: Vendor');
  await press('Add Header');
  // Rows are numbered from 1 and X-Team holds the first, so the new name field ends in 2.
  await type('Header Name (e.g. HTTP-Referer) 2', 'X-New');
  // This label contains the header's name, so the name has to be typed before the value can be
  // found.
  await type('Header Value: X-New', 'one');
  await press('Save to Library');
  const [, { payload }] = (await nextAsked()) as Saved;
  // X-Team was not touched and is absent from the patch: its value is unknown here, and leaving it
  // out is what keeps it.
  assert.deepEqual((payload as { headerPatch?: object }).headerPatch, [
    { op: 'add', name: 'X-New', value: 'one' },
  ]);
  await shows('Provider profile updated successfully.');
  askedSince();
  // The fake's snapshot never took in X-New, so the editor opens with X-Team alone again.
  await press('Edit: Vendor');
  await press('Remove this header: X-Team');
  await press('Save to Library');
  const [, again] = (await nextAsked()) as Saved;
  assert.deepEqual((again.payload as { headerPatch?: object }).headerPatch, [
    { op: 'delete', name: 'X-Team' },
  ]);
});

test('a model that can’t be saved stays in its editor as it was typed', async t => {
  openProviders(t, {
    saveProviderConfiguration() {
      throw new Error('The disk is full.');
    },
  });
  await press('Edit: Vendor');
  await type('Display Label', 'Renamed');
  await press('Save to Library');
  await shows('The disk is full.');
  // The editor closes only after a save that worked, so the typed label is still there to be read.
  assert.equal(valueIn('Display Label'), 'Renamed');
});
