/** Records a sample from the microphone for a model that isn't saved yet, and hands it to that model. */
import type { TranscriptionTest } from '../providers';
import type { VoiceCaptureService } from './capture';
import { listenOnce, type VoiceTranscriber } from './listening';
import type { VoiceMicrophoneArbiter } from './microphone';
import type { VoiceOperationState } from './operation';

type Deps = {
  capture: VoiceCaptureService;
  arbiter: VoiceMicrophoneArbiter;
  operation: VoiceOperationState;
  preferredMicrophone(): string | null;
};

const longestMs = 30_000;

/** Fails at once where somebody else listens. */
export function startProviderTranscriptionTest(
  { capture, arbiter, operation, preferredMicrophone }: Deps,
  transcribe: VoiceTranscriber,
): TranscriptionTest {
  // Stands outside the try: if this throws, the operation belongs to somebody else and isn't ours
  // to settle.
  const shared = operation.reserve();
  try {
    const reservation = arbiter.reserve('listen');
    shared.begin(() => listening.cancel('Provider transcription test was cancelled.'));
    const listening = listenOnce({
      capture,
      reservation,
      timeoutMs: longestMs,
      device: preferredMicrophone(),
      transcribe,
      phaseChanged: shared.setPhase,
    });
    // Whatever the outcome, the operation is settled first and the microphone given back after it.
    // The release throws while a track is open, so the recording must have let go of its track
    // before its result settles.
    const result = listening.result.finally(() => {
      shared.settle();
      reservation.release();
    });
    // Keeps a failure from counting as unhandled while nobody has looked at the result yet.
    // Callers still get the rejection from result itself.
    result.catch(() => {});
    return {
      begun: listening.begun,
      result,
      submit: listening.submit,
      async cancel(reason) {
        await listening.cancel(reason);
        // Waits for the cleanup above, so the next one to listen finds operation and microphone
        // free.
        await result.catch(() => {});
      },
    };
  } catch (error) {
    // Without this, a microphone in use would leave the operation reserved and block all later
    // attempts.
    shared.settle();
    throw error;
  }
}
