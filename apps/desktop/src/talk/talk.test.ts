/** Talks with the whole pet: ears, mind and voice. Only the models and the desktop are stand-ins. */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { createPetAssistant, type PetAssistantDeps } from '../assistant';
import { createDefaultPet } from '../default-pet';
import { createTestPetWindows } from '../pet-window/testing';
import { createVoice, type VoiceDeps } from '../voice';
import { createTalk, type TalkDeps } from '.';

type Answer = string | Promise<string>;
interface Models {
  hears?: Answer;
  says?: Answer;
  /** None leaves it to the system's voice. */
  sings?: Uint8Array;
}

async function setUp(t: TestContext, models: Models = {}) {
  const pets = createTestPetWindows(t);
  const pet = createDefaultPet({ ...pets, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  t.after(pet.close);
  const { hears = ' Hi there ', says = 'Hello **you**', sings } = models;
  const operations = {
    snapshot: async () => ({ profile: { id: 'mine', adapter: 'openai-compatible-text', model: 'tiny' } }),
    json: async () => ({ choices: [{ message: { content: await says } }] }),
    synthesize: async () => sings && { bytes: sings, mimeType: 'audio/mpeg' },
  };
  const ai = { beginTranscriptionOperation: async () => async () => hears };
  const voice = createVoice({ ...pets, defaultPet: pet, gateway: ai as unknown as VoiceDeps['gateway'] });
  t.after(voice.shutdownPluginVoice);
  const assistant = createPetAssistant({
    ...pets,
    providers: { operations },
    plugins: { assistantCapabilities: { list: () => [] } },
    defaultPet: pet,
  } as unknown as PetAssistantDeps);
  await assistant.startPetAssistantHost();
  const talk = createTalk({
    ...pets,
    voice,
    assistant,
    defaultPet: pet,
    providers: {
      operations,
      ai,
      settings: { current: () => ({ selections: { tts: sings ? 'mine' : null } }) },
    },
  } as unknown as TalkDeps);
  await talk.startVoiceAssistantHost();
  t.after(talk.stopVoiceAssistantHost);

  const told: string[] = [];
  talk.onVoiceAssistantEvent(() => {
    const { status, activity, canSubmitRecording } = talk.getVoiceAssistantSnapshot();
    const now = [status, activity, canSubmitRecording && 'can submit'].filter(Boolean).join(' ');
    if (told.at(-1) !== now) told.push(now);
  });
  /** Settles once the pet has come so far. */
  async function until(wanted: string): Promise<void> {
    while (told.at(-1) !== wanted) await new Promise(setImmediate);
  }
  return { ...pets, ...talk, pet, voice, assistant, sound: pets.desktop.sound, told, until };
}

const listening = 'active listening can submit';

test('two presses and a few words: the pet answers aloud, and all of it stands in the conversation', async t => {
  const { toggleVoiceAssistant, until, told, sound, assistant, getVoiceAssistantSnapshot } = await setUp(t, {
    sings: new Uint8Array(5),
  });
  await toggleVoiceAssistant();
  await until(listening);
  await assert.rejects(assistant.conversation.sendTypedMessage('Hello'), {
    message: 'Cannot start a typed Pet Assistant turn while a voice turn is active.',
  });
  await toggleVoiceAssistant();
  await until('active speaking');
  // It has nothing to send any more.
  await toggleVoiceAssistant();
  sound.played()[0]?.end();
  await until('ended');
  assert.deepEqual(told, [
    'active listening',
    listening,
    'active thinking',
    'active speaking',
    'ending',
    'ended',
  ]);
  assert.deepEqual(
    assistant.conversation
      .getSnapshot()
      .items.map(item => item.kind === 'message' && [item.turnId, item.text]),
    [
      ['voice-session-1-1', 'Hi there'],
      ['voice-session-1-1', 'Hello **you**'],
    ],
  );
  assert.equal(getVoiceAssistantSnapshot().turnId, 'voice-session-1-1');
  await assistant.conversation.sendTypedMessage('Hello');
});
