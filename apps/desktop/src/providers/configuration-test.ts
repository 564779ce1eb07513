/** Tries a profile that isn't saved yet. Whoever starts another test, or leaves, is done with the last one. */
import {
  type ProviderConfigurationSaveInput,
  type ProviderProfile,
  type ProviderTestResult,
  providerDefinition,
  providerSupportsRole,
} from '../../protocol/providers';
import { inTurn } from '../files';
import { type Log, messageOf } from '../log';
import { adviceOn } from './advice';
import type { ProviderCredentials } from './credentials';
import type { ProviderProfiles } from './profiles';
import {
  createProviderOperationSnapshot,
  type ProviderOperationSnapshot,
  type ProviderOperations,
} from './service';
import { createTextModel } from './text-model';
import { providerCodeOf } from './transport';

export interface ConfigurationTests {
  run(input: ProviderConfigurationSaveInput): Promise<ProviderTestResult>;
  /** Has `start` record for a model that hears, and answers the recording's id. */
  beginTranscription(input: ProviderConfigurationSaveInput, start: StartTranscriptionTest): Promise<string>;
  /** Ends the recording, unless it has ended by itself, and answers what was understood. */
  finishTranscription(sessionId: string): Promise<ProviderTestResult>;
  /** Settles once that recording has ended, whoever ended it. */
  awaitRecording(sessionId: unknown): Promise<void>;
  /** That recording, or whatever is being tried. False where there is no such recording. Settles once it has ended. */
  cancel(sessionId?: string): Promise<boolean>;
}

/** A recording and its text, however the program hears. */
export interface TranscriptionTest {
  /** Settles once the microphone is live, with the end of the recording. */
  readonly begun: Promise<{ result: Promise<unknown> }>;
  readonly result: Promise<{ text: string }>;
  submit(): void;
  cancel(reason: string): Promise<void>;
}

export type StartTranscriptionTest = (
  transcribe: (clip: { bytes: Uint8Array; mimeType: string }, signal: AbortSignal) => Promise<string>,
) => TranscriptionTest;

type Deps = {
  log: Log;
  profiles: Pick<ProviderProfiles, 'preview'>;
  credentials: Pick<ProviderCredentials, 'get'>;
  operations: Pick<ProviderOperations, 'json' | 'synthesize' | 'transcribe'>;
};

const question = 'Reply with the single word connected.';
const previewText = 'This is a Burrowly provider configuration test.';
const longestDetail = 240;

export function createConfigurationTests(deps: Deps): ConfigurationTests {
  const { log, profiles, credentials, operations } = deps;
  const running = new Set<AbortController>();
  let sessions = 0;
  /** Also once it has ended by itself: whoever spoke that long still wants to read it. */
  let session: { id: string; test: TranscriptionTest } | undefined;

  async function cancel(sessionId?: string, reason = 'Provider transcription test was cancelled.') {
    if (sessionId !== undefined && sessionId !== session?.id) return false;
    if (sessionId === undefined) for (const test of running) test.abort();
    const { test } = session ?? {};
    session = undefined;
    await test?.cancel(reason);
    return true;
  }

  /** Whatever was being tried before has ended then. */
  async function alone<T>(
    what: 'configuration' | 'transcription',
    begin: (signal: AbortSignal) => Promise<T>,
  ): Promise<T> {
    const preempted = cancel(undefined, `Provider ${what} test was preempted.`);
    const test = new AbortController();
    const { signal } = test;
    running.add(test);
    try {
      return await inTurn('provider test', async () => {
        await preempted;
        const check = () => {
          if (signal.aborted) throw new Error(`Provider ${what} test was cancelled.`);
        };
        check();
        const begun = await begin(signal);
        check();
        return begun;
      });
    } finally {
      running.delete(test);
    }
  }

  async function snapshotOf(input: ProviderConfigurationSaveInput, profile: ProviderProfile) {
    const { id: profileId, adapter, secretRef } = profile;
    log.debug('provider', 'Testing unsaved provider configuration', { profileId, adapter });
    const stored = secretRef === undefined ? undefined : await credentials.get(secretRef);
    // One that can talk freely is chosen for that.
    const role = adapter === 'openai-realtime' ? 'realtime' : providerDefinition(adapter).role;
    return createProviderOperationSnapshot(profile, role, input.credentialValue ?? stored);
  }

  async function ask(snapshot: ProviderOperationSnapshot, signal: AbortSignal): Promise<ProviderTestResult> {
    const request = { messages: [{ role: 'user', content: question } as const], tools: [] };
    const answer = await createTextModel(operations, snapshot).generate(request, signal);
    const detail = answer.type === 'text' ? answer.text : 'Provider returned a tool request.';
    return { kind: 'text', detail: detail.slice(0, longestDetail) };
  }

  async function call(snapshot: ProviderOperationSnapshot, signal: AbortSignal): Promise<ProviderTestResult> {
    const { model } = snapshot.profile;
    await operations.json(snapshot, '/realtime/sessions', { model }, { signal });
    return { kind: 'realtime' };
  }

  async function hear(snapshot: ProviderOperationSnapshot, signal: AbortSignal): Promise<ProviderTestResult> {
    const speech = await operations.synthesize(snapshot, previewText, {}, signal);
    if (!speech?.bytes.length) throw new Error('The selected provider did not return speech audio.');
    return { kind: 'tts', ...speech };
  }

  return {
    run: input =>
      alone('configuration', async signal => {
        const profile = profiles.preview(input);
        if (profile.adapter === 'system-tts') return { kind: 'system-tts' };
        try {
          const snapshot = await snapshotOf(input, profile);
          if (snapshot.role === 'stt')
            throw new Error('Transcription tests must use a host capture session.');
          const attempts = { text: ask, tts: hear, realtime: call };
          return await attempts[snapshot.role](snapshot, signal);
        } catch (failure) {
          throw explained(failure);
        }
      }),
    beginTranscription: (input, start) =>
      alone('transcription', async signal => {
        const profile = profiles.preview(input);
        if (!providerSupportsRole(profile.adapter, 'stt'))
          throw new Error('The selected provider does not support transcription tests.');
        const snapshot = await snapshotOf(input, profile);
        if (signal.aborted) return '';
        const test = start(({ bytes, mimeType }, signal) =>
          operations.transcribe(snapshot, bytes, mimeType, signal).catch(failure => {
            throw explained(failure);
          }),
        );
        const id = `provider-test-${++sessions}`;
        session = { id, test };
        // Nobody shall speak to a microphone that isn't there. What went wrong is told once all is free again.
        await test.begun.catch(() => test.result);
        return id;
      }),
    async finishTranscription(sessionId) {
      if (session?.id !== sessionId) throw new Error('Provider test session is no longer active.');
      const { test } = session;
      test.submit();
      try {
        const { text } = await test.result;
        return { kind: 'stt', detail: text };
      } finally {
        if (session?.id === sessionId) session = undefined;
      }
    },
    async awaitRecording(sessionId) {
      if (session?.id !== sessionId) return;
      const recording = await session?.test.begun.catch(() => undefined);
      await recording?.result.catch(() => {});
    },
    cancel: sessionId => cancel(sessionId),
  };
}

/** What to do comes first, and then what the vendor says. */
function explained(failure: unknown): unknown {
  const advice = adviceOn(failure);
  if (!advice) return failure;
  const hasRefused = providerCodeOf(failure) === 'provider.request.failed';
  const [answer] = (hasRefused && /(?<=failed(?: with|:) ).+(?=\.$)/s.exec(messageOf(failure))) || [];
  return new Error(answer ? `${advice} (${answer})` : advice, { cause: failure });
}
