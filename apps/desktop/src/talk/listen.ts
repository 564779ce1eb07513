/** Lets the pet hear one request, with the model that the user has chosen for that. */
import { t } from '../i18n';
import type { Log } from '../log';
import { type Providers, providerCodeOf } from '../providers';
import {
  listenOnce,
  NothingHeardError,
  type Voice,
  type VoiceMicrophoneReservation,
  type VoicePhase,
} from '../voice';
import { TryAgain, takeStep, whileWanted } from './steps';

/** Answers what was said. Once it settles, the microphone is free. */
export type Listen = (request: {
  requestId: string;
  reservation: VoiceMicrophoneReservation;
  signal: AbortSignal;
  /** The user has said everything. */
  submitted: AbortSignal;
  phaseChanged(phase: VoicePhase): void;
}) => Promise<string>;

export interface ListenDeps {
  log: Log;
  providers: Pick<Providers, 'ai'>;
  voice: Pick<Voice, 'shared' | 'devices' | 'pluginVoiceStop'>;
}

const longestMs = 10_000;

export function createListen({ log, providers, voice }: ListenDeps): Listen {
  return ({ requestId, signal, ...options }) => {
    log.info('voice', 'stt requested', { requestId });
    return takeStep({ log, name: 'stt', fields: { requestId }, signal }, async note => {
      const text = await hear({ signal, ...options });
      note('succeeded', { transcriptChars: text.length });
      return text;
    });
  };

  async function hear({ signal, submitted, ...options }: Omit<Parameters<Listen>[0], 'requestId'>) {
    const transcribe = await whileWanted(signal, providers.ai.beginTranscriptionOperation()).catch(error => {
      const code = providerCodeOf(error);
      // Its key may only be locked away.
      const isThere = code === undefined || code === 'provider.credential.missing';
      throw isThere ? error : new TryAgain(t('talk.needsModel'), { cause: error });
    });
    // The pet would hear itself.
    voice.pluginVoiceStop();
    const listening = listenOnce({
      ...options,
      capture: voice.shared.capture,
      device: voice.devices.preferred('microphone'),
      timeoutMs: longestMs,
      transcribe: ({ bytes, mimeType }, signal) => transcribe(bytes, mimeType, signal),
    });
    const cancel = () => void listening.cancel('The voice session has ended.');
    signal.addEventListener('abort', cancel);
    submitted.addEventListener('abort', listening.submit);
    try {
      return (await listening.result).text;
    } catch (error) {
      throw error instanceof NothingHeardError
        ? new TryAgain(t('talk.heardNothing'), { cause: error })
        : error;
    } finally {
      signal.removeEventListener('abort', cancel);
      submitted.removeEventListener('abort', listening.submit);
    }
  }
}
