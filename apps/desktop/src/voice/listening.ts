/** Hears one request: a recording first, then its text. */
import { withDeadline } from '../network';
import {
  NothingHeardError,
  VoiceCaptureCancelledError,
  type VoiceCaptureClip,
  type VoiceCaptureHandle,
  type VoiceCaptureOptions,
  type VoiceCaptureService,
} from './capture';
import type { VoicePhase } from './operation';

export type VoiceTranscriber = (clip: VoiceCaptureClip, signal: AbortSignal) => Promise<string>;

export interface VoiceListening {
  /** Settles once the microphone is live. */
  readonly begun: Promise<VoiceCaptureHandle>;
  /** The text is trimmed and never empty. */
  readonly result: Promise<{ text: string }>;
  /** Ends the recording now, or as soon as it has begun. */
  submit(): void;
  /** Settles once nothing of it is left. */
  cancel(reason?: string): Promise<void>;
}

/**
 * The signal is left out because listenOnce makes its own. Callers end it through cancel.
 */
type Listen = Omit<VoiceCaptureOptions, 'signal'> & {
  capture: VoiceCaptureService;
  transcribe: VoiceTranscriber;
  timeoutMs: number;
  phaseChanged(phase: VoicePhase): void;
  transcriptionTimeoutMs?: number;
};

const usualTranscriptionMs = 30_000;

/**
 * Starts at once and reports acquiring, recording and transcribing in turn. A failure at any step,
 * a refused microphone included, comes out through result.
 */
export function listenOnce({
  capture,
  transcribe,
  timeoutMs,
  phaseChanged,
  transcriptionTimeoutMs = usualTranscriptionMs,
  ...options
}: Listen): VoiceListening {
  const control = new AbortController();
  const { signal } = control;
  let isTranscribing = false;
  let isSubmitted = false;
  let recording: VoiceCaptureHandle | undefined;

  phaseChanged('acquiring');
  const begun = capture.start(timeoutMs, { ...options, signal });

  async function listen(): Promise<{ text: string }> {
    recording = await begun;
    phaseChanged('recording');
    // A submit that came before the microphone was live left only its flag, so the recording is
    // stopped here as soon as it exists.
    const clip = await (isSubmitted ? recording.stop() : recording.result);
    // The clip may have arrived just before a cancel. Then it isn't sent for transcription.
    signal.throwIfAborted();
    isTranscribing = true;
    phaseChanged('transcribing');
    // Running out of time gets its own message, while a cancel keeps the reason it was given.
    const failure = (endedBy: 'time' | 'caller') =>
      endedBy === 'time' ? new Error('Voice transcription timed out. Try again.') : signal.reason;
    const transcript = await withDeadline({ timeoutMs: transcriptionTimeoutMs, signal, failure }, signal =>
      transcribe(clip, signal),
    );
    const text = transcript.trim();
    if (text === '') throw new NothingHeardError('Voice transcription returned no text.');
    return { text };
  }

  const result = listen();
  result.catch(() => {});
  return {
    begun,
    result,
    submit() {
      isSubmitted = true;
      // The failure is dropped here because the same one arrives through result.
      recording?.stop().catch(() => {});
    },
    async cancel(reason) {
      // Once transcription has begun, the caller's reason gives way to a fixed text. Before that,
      // a missing reason falls back to the default of the error class.
      control.abort(
        new VoiceCaptureCancelledError(isTranscribing ? 'Voice transcription was cancelled.' : reason),
      );
      // While recording, result settles only after the capture has cleaned up, so the microphone
      // is free when this returns. It doesn't reject, whatever became of the result.
      await result.catch(() => {});
    },
  };
}
