/** Whole calls for tests: a vendor's stand-in, the pet's mind, and people who talk with it. The desktop is in memory. */
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { type Model, startModelServer } from '@burrowly/model-server';
import { createPetAssistant, type PetAssistantDeps } from '../assistant';
import { createDefaultPet } from '../default-pet';
import { createTestPetWindows } from '../pet-window/testing';
import type { Sound } from '../platform';
import { createProviders } from '../providers';
import { createSecretsInMemory } from '../providers/testing';
import { createVoice } from '../voice';
import { createTalk } from '.';

const callProgram = fileURLToPath(new URL('../../dist/host/call.js', import.meta.url));

/**
 * Gives 48 samples for each millisecond, so 250 ms become 12000 samples. The sine turns once in
 * about 63 samples. The loudness is its peak and has to stay within 16 bits, or samples wrap
 * around.
 */
const hum = (ms: number, loudness = 8000) =>
  Int16Array.from({ length: ms * 48 }, (_, at) => loudness * Math.sin(at / 10));

interface Options {
  model?: Partial<Model> | undefined;
  tools?: Record<string, () => Promise<object>> | undefined;
  /** Real devices, in place of those in memory. */
  sound?: Sound;
}

/** All of it ends with the test, or with whatever else it is for. */
export async function openCalls(
  t: { after(stop: () => unknown): void },
  { model, tools = {}, sound }: Options = {},
) {
  const vendor = await startModelServer({
    understand: () => 'Hello',
    // Longer answers take longer to say: the 9 characters of "Hello you" make 450 ms of sound.
    speak: text => hum(text.length * 50),
    answer: () => ({ say: 'Hello you' }),
    ...model,
  });
  t.after(vendor.close);
  const pets = createTestPetWindows(t);
  // Changes the platform object itself, before the pet, the providers and the voice are built from
  // it.
  if (sound) Object.assign(pets.platform, { sound });
  const pet = createDefaultPet({ ...pets, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  t.after(pet.close);
  const secrets = createSecretsInMemory();
  const providers = createProviders({ ...pets, secretsStore: secrets });
  // The adapter is what createTalk looks at to open a call instead of a session by turns, and with
  // it canTalk needs no choice for stt. It is saved before startTalkHost, which looks at the
  // devices only if a text model is selected.
  await providers.profiles.save({
    isEditing: false,
    profileId: 'free',
    payload: {
      id: 'free',
      label: 'Free',
      adapter: 'openai-realtime',
      model: 'writes',
      realtimeModel: 'talks',
      baseUrl: vendor.baseUrl,
    },
    credentialValue: 'key',
    activatedRoles: ['text'],
    deactivatedRoles: [],
  });
  const voice = createVoice({ ...pets, defaultPet: pet, gateway: providers.ai });
  t.after(voice.shutdownPluginVoice);
  // The handle equals the key in tools, which is how execute finds the function to run.
  const entries = Object.keys(tools).map(id => ({
    pluginId: 'test',
    capability: { id, description: id, inputSchema: { type: 'object' } },
    handle: id,
  }));
  const assistantCapabilities = {
    list: () => [...entries],
    execute: async (id: string) => ({ ok: true, result: await tools[id]?.() }),
  };
  const assistant = createPetAssistant({
    ...pets,
    providers,
    plugins: { assistantCapabilities },
    defaultPet: pet,
  } as unknown as PetAssistantDeps);
  await assistant.startPetAssistantHost();
  const talk = createTalk({ ...pets, voice, assistant, defaultPet: pet, providers, callProgram });
  // Until this has run, every attempt to begin a session is refused.
  await talk.startTalkHost();
  t.after(talk.stopTalkHost);

  // Holds changes only, not repeats: paused, paused, ended is kept as paused, ended. It stays
  // empty until the first event, although the snapshot already says ended.
  const told: string[] = [];
  talk.onTalkEvent(() => {
    const { status, activity } = talk.getTalkSnapshot();
    const now = activity ?? status;
    if (told.at(-1) !== now) told.push(now);
  });
  /** Fails when the call ends before. */
  async function until(isSo: () => boolean): Promise<void> {
    // The condition is asked first, so one that already holds succeeds even after the call has
    // ended. There is no time limit here: a condition that never holds keeps waiting while the
    // call goes on.
    while (!isSo()) {
      if (told.at(-1) === 'ended') throw new Error(`The call has ended: ${told}`);
      await sleep(10);
    }
  }
  const { desktop, platform } = pets;
  const badge = () =>
    platform.windows.all().find(window => window.isVisible() && desktop.optionsOf(window).isAboveAll);
  return { ...talk, pet, vendor, secrets, assistant, desktop, badge, sound: desktop.sound, told, until };
}
