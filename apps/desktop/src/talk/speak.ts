/** Says an answer with the voice that the user has chosen: a vendor's, or else the system's own, which also stands in for it. */
import type { VoicePlaybackOutcome } from '../../protocol/voice';
import { explainFailure } from '../app';
import { withoutMarks } from '../assistant';
import type { DefaultPetBody } from '../default-pet';
import { t } from '../i18n';
import type { Log } from '../log';
import { withDeadline } from '../network';
import type { PetWindows } from '../pet-window';
import { SoundFailure } from '../platform';
import { adviceOn, ProviderError, type ProviderOperationSnapshot, type Providers } from '../providers';
import type { Voice } from '../voice';
import { takeStep, whileWanted } from './steps';

/** Settles when all of it has been heard. */
export type Speak = (
  text: string,
  options: {
    requestId: string;
    signal: AbortSignal;
    started(): void;
    /** The chosen voice has failed, and another one was heard. */
    replaced(failure: Error): void;
  },
) => Promise<void>;

type Playback = {
  requestId: string;
  signal: AbortSignal;
  /**
   * The player may tell an outcome here. The system's voice calls it without one.
   */
  started(outcome?: VoicePlaybackOutcome): void;
};

export interface SpeakDeps {
  log: Log;
  providers: Pick<Providers, 'operations' | 'settings'>;
  voice: Pick<Voice, 'shared'>;
  defaultPet: Pick<DefaultPetBody, 'getDefaultPetPage' | 'speakAsDefaultPet' | 'silenceDefaultPet'>;
  petWindows: Pick<PetWindows, 'subscribePetWindowSpeechCompletion'>;
}

const stopped = 'Voice playback was stopped.';

export function createSpeak({ log, providers, voice, defaultPet, petWindows }: SpeakDeps): Speak {
  const { operations, settings } = providers;

  /** The pet's window reports its end, and takes what it says along when it closes. */
  async function speakWithSystemVoice(
    text: string,
    voice: string | undefined,
    { requestId, signal, started }: Playback,
  ): Promise<void> {
    if (!defaultPet.getDefaultPetPage()) throw new Error('No pet window is available for speech.');
    const failure = (endedBy: 'time' | 'caller') =>
      new Error(endedBy === 'time' ? t('talk.voiceStuck') : stopped);
    // 181 characters allow 20,000 + 181,000 = 201,000 ms. The inner `signal` hides the outer one,
    // so the pet is silenced by the deadline's own signal.
    await withDeadline({ timeoutMs: getVoicePlaybackTimeoutMs(text), signal, failure }, async signal => {
      signal.addEventListener('abort', () => defaultPet.silenceDefaultPet(requestId));
      let forget = () => {};
      const ended = new Promise<void>((resolve, reject) => {
        // Subscribed before the pet is asked to speak, so that even an immediate completion is
        // noticed.
        forget = petWindows.subscribePetWindowSpeechCompletion(completion => {
          // Completions of other speech come the same way and must not settle this one.
          if (completion.requestId !== requestId) return;
          // Whatever isn't a proper end is blamed on the window first, if that is gone, and only
          // then told apart as an error or a stop.
          if (completion.outcome === 'ended') resolve();
          else if (!defaultPet.getDefaultPetPage()) reject(new Error('Voice playback window was lost.'));
          else reject(new Error(completion.outcome === 'error' ? t('voice.notPlayed') : stopped));
        });
      });
      started();
      defaultPet.speakAsDefaultPet(text, { requestId, ...(voice && { voice }) });
      // Unsubscribes on success and failure alike.
      await ended.finally(forget);
    });
  }

  async function synthesize(
    chosen: ProviderOperationSnapshot,
    words: string,
    signal: AbortSignal,
  ): Promise<Uint8Array> {
    log.info('voice', 'speech synthesis requested');
    return takeStep({ log, name: 'speech synthesis', signal }, async note => {
      const clip = await operations.synthesize(chosen, words, {}, signal);
      note('returned', { mimeType: clip?.mimeType, byteCount: clip?.bytes.length });
      return clip?.bytes as Uint8Array;
    });
  }

  async function speakWithChosenVoice(words: string, options: Playback): Promise<void> {
    const { requestId, signal } = options;
    const hasVoice = settings.current().selections.tts !== null;
    // Where no voice is chosen, the provider isn't asked at all, and undefined leads to the
    // system's voice.
    const chosen = hasVoice
      ? await whileWanted(signal, operations.snapshot('tts')).catch(blameVoice)
      : undefined;
    // A provider may itself stand for the system's voice. Its voice name is passed on then, and
    // nothing is synthesized.
    if (!chosen || chosen.profile.adapter === 'system-tts')
      await speakWithSystemVoice(words, chosen?.profile.voice, options);
    else
      await voice.shared.player
        .play(requestId, synthesize(chosen, words, signal).catch(blameVoice), options)
        .catch(error => {
          // Some vendors answer with a page.
          const isNoSound = error.cause instanceof SoundFailure && error.cause.reason === 'broken';
          // Only sound that can't be decoded counts against the voice here. Failed synthesis has
          // been blamed before, and other errors, such as those of the speaker, pass unchanged.
          if (!isNoSound) throw error;
          blameVoice(new ProviderError(error.cause.message, 'provider.response.unusable'));
        });
  }

  return async (text, { requestId, signal, started, replaced }) => {
    // Both voices get the same words without marks: 'Hello **you**' is spoken as 'Hello you'.
    const words = withoutMarks(text).replaceAll('• ', '');
    await takeStep({ log, name: 'playback', fields: { requestId }, signal }, async note => {
      const begin = (outcome?: VoicePlaybackOutcome) => {
        note('started', { ...outcome });
        started();
      };
      const playback = { requestId, signal, started: begin };
      try {
        await speakWithChosenVoice(words, playback);
      } catch (failure) {
        // Only a failure of the chosen voice brings in the other one. The signal is checked too,
        // because a stop during the provider lookup also arrives wrapped as a VoiceFailure, and
        // nobody wants to hear more then.
        if (!(failure instanceof VoiceFailure) || signal.aborted) throw failure;
        // If the system's voice fails as well, the first failure is the one reported. `replaced`
        // is reached only after the other voice was heard to its end.
        await speakWithSystemVoice(words, undefined, playback).catch(() => {
          throw failure;
        });
        replaced(failure);
      }
      note('completed');
    });
  };
}

/**
 * A class of its own, since its type alone decides whether another voice steps in.
 */
class VoiceFailure extends Error {}

/**
 * Always throws, so it can serve directly as a catch handler without changing the type of the
 * result. The cause stays attached for the log.
 */
function blameVoice(cause: unknown): never {
  const advice = adviceOn(cause) ?? explainFailure(cause);
  throw new VoiceFailure(t('talk.voiceFails', { advice }), { cause });
}

/** A missing speaker is noticed sooner. This is for a voice that hangs, and must never cut off one that is slow: some characters are whole words. */
const getVoicePlaybackTimeoutMs = (text: string): number => 20_000 + text.length * 1000;
