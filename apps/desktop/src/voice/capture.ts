/** Records one clip of bounded length at a time, and never without the badge. */
import { t } from '../i18n';
import type { Log } from '../log';
import { type Microphone, type Sound, SoundFailure } from '../platform';
import type { VoicePrivacyIndicator } from './badge';
import type { VoiceMicrophoneArbiter, VoiceMicrophoneReservation } from './microphone';

export interface VoiceCaptureClip {
  bytes: Uint8Array;
  mimeType: string;
}

export interface VoiceCaptureHandle {
  result: Promise<VoiceCaptureClip>;
  /** Ends the recording now. */
  stop(): Promise<VoiceCaptureClip>;
}

export interface VoiceCaptureOptions {
  /** A microphone that the caller holds already. */
  reservation?: VoiceMicrophoneReservation | undefined;
  device: string | null;
  /** Its reason is what the recording fails with. */
  signal: AbortSignal;
}

export interface VoiceCaptureService {
  /** Settles once the microphone is live and sound comes. */
  start(timeoutMs: number, options: VoiceCaptureOptions): Promise<VoiceCaptureHandle>;
  /** Settles once the microphone is free. Nobody gets it again. */
  shutdown(): Promise<void>;
}

/**
 * Without a reason, or with undefined for one, the default text stands. The journal sorts
 * cancellations by this text, so its wording matters.
 */
export class VoiceCaptureCancelledError extends Error {
  override name = 'VoiceCaptureCancelledError';
  constructor(reason = 'Voice capture was cancelled.') {
    super(reason);
  }
}

/** Too little was recorded, or it holds no words. */
export class NothingHeardError extends Error {}

/**
 * Covers opening the microphone, the wait for the badge and the start of recording together, not
 * each on its own.
 */
const longestAcquisitionMs = 15_000;
const shortestMs = 1000;
const longestMs = 30_000;
const graceMs = 1000;
const fewestBytes = 128;
const mostBytes = 8 * 1024 * 1024;

type Deps = {
  log: Log;
  sound: Pick<Sound, 'openMicrophone'>;
  indicator: VoicePrivacyIndicator;
  arbiter: VoiceMicrophoneArbiter;
};

export function createVoiceCapture({ log, sound, indicator, arbiter }: Deps): VoiceCaptureService {
  let active: { cancel(reason: string): void; isOver: Promise<void> } | undefined;
  let isShutDown = false;

  async function start(
    timeoutMs: number,
    { reservation, device, signal: caller }: VoiceCaptureOptions,
  ): Promise<VoiceCaptureHandle> {
    // Nothing is awaited between these checks and the setting of active, so two calls in the same
    // moment can't both get through.
    if (isShutDown) throw new Error('Shared voice resources are shut down.');
    if (active) throw new Error('A voice capture is already in progress.');
    // A wish for 400 ms becomes 1000, and one for 45,000 becomes 30,000.
    const durationMs = Math.min(Math.max(Math.round(timeoutMs), shortestMs), longestMs);
    const journal = beginJournal(log, durationMs);
    const control = new AbortController();
    const { signal } = control;
    const cancel = (reason: string) => control.abort(new VoiceCaptureCancelledError(reason));
    const follow = () => control.abort(caller.reason);
    // Taken before active is set: if this throws, nothing is left behind that would block the next
    // start.
    const lease = reservation ? reservation.acquireTrack() : arbiter.acquire('listen');
    let over = () => {};
    active = { cancel, isOver: new Promise(resolve => (over = resolve)) };
    caller.addEventListener('abort', follow);
    // A signal that is aborted already fires no event any more, so the listener alone would miss
    // it.
    if (caller.aborted) follow();
    let timer = setTimeout(cancel, longestAcquisitionMs, 'Microphone acquisition timed out.');
    let microphone: Microphone | undefined;
    let isLive = false;

    /** Once the microphone is free. */
    function cleanUp(): void {
      clearTimeout(timer);
      clearTimeout(end);
      caller.removeEventListener('abort', follow);
      // Takes back only what trackStarted has counted. If opening failed, the badge was never told
      // of a track.
      if (isLive) indicator.trackStopped();
      active = undefined;
      lease.release();
      over();
    }

    function failed(error: unknown): Error {
      // After an abort its reason counts, not whatever error the microphone gave because of it.
      if (signal.aborted) {
        journal.cancelled(signal.reason);
        return signal.reason;
      }
      // The journal gets the raw error, as its errorCode comes from the SoundFailure that
      // inPlainWords wraps.
      journal.failed(error as Error);
      return inPlainWords(error as Error);
    }

    // Declared ahead of the try because cleanUp clears it even when opening fails and no end was
    // ever set.
    let end: NodeJS.Timeout | undefined;
    try {
      indicator.prepare();
      microphone = await sound.openMicrophone(device, signal);
      // Set before the wait, as trackStarted counts at once and cleanUp must take that back even
      // if the start is cancelled meanwhile.
      isLive = true;
      await indicator.trackStarted();
      // trackStarted doesn't get the signal, so a cancel during its wait shows only here, before
      // anything is recorded.
      signal.throwIfAborted();
      await microphone.record();
      journal.acquired();
    } catch (error) {
      // Judged before the abort below, or each failure would pass for a cancellation. The lease
      // stays taken until the clip, if there is one, has settled.
      const failure = failed(error);
      control.abort(failure);
      await microphone?.clip.catch(() => {});
      cleanUp();
      throw failure;
    }

    clearTimeout(timer);
    // With 5000 ms, finish is called at 5000, and the recording is cancelled at 6000 if no clip
    // has come by then.
    timer = setTimeout(cancel, durationMs + graceMs, 'Voice recording timed out.');
    end = setTimeout(microphone.finish, durationMs);
    // cleanUp runs before the last step, so whoever sees the result, good or bad, finds the lease
    // released and may start again.
    const result = microphone.clip
      .then(bytes => {
        if (bytes.length < fewestBytes) throw new NothingHeardError('Voice capture produced no audio.');
        if (bytes.length > mostBytes) throw new Error('Voice capture is too large.');
        return { bytes, mimeType: 'audio/webm' };
      })
      .finally(cleanUp)
      .then(
        clip => {
          journal.finished(clip);
          return clip;
        },
        error => {
          throw failed(error);
        },
      );
    // Keeps a failure from counting as an unhandled rejection when nobody awaits it. The result
    // still rejects for those who do.
    result.catch(() => {});
    const { finish } = microphone;
    return {
      result,
      stop() {
        finish();
        // Whoever has said everything doesn't wait for one that hangs.
        clearTimeout(timer);
        timer = setTimeout(cancel, graceMs, 'Voice recording timed out.');
        return result;
      },
    };
  }

  return {
    start,
    async shutdown() {
      // Set first, so that no new start slips in while the running capture is cancelled and
      // awaited.
      isShutDown = true;
      active?.cancel('Burrowly is shutting down.');
      await active?.isOver;
    },
  };
}

/** What the log learns of a recording: how it went, but nothing of what was said. */
function beginJournal(log: Log, durationMs: number) {
  const begun = performance.now();
  const elapsedMs = () => Math.round(performance.now() - begun);
  log.info('voice', 'capture requested', { durationMs });
  return {
    acquired: () => log.info('voice', 'capture acquired', { elapsedMs: elapsedMs() }),
    finished: ({ mimeType, bytes }: VoiceCaptureClip) =>
      log.info('voice', 'capture finished', { elapsedMs: elapsedMs(), mimeType, byteCount: bytes.length }),
    cancelled: ({ message }: Error) =>
      log.info('voice', 'capture cancelled', { elapsedMs: elapsedMs(), reason: endedBy(message) }),
    failed(error: Error) {
      const errorCode = error instanceof SoundFailure ? error.reason : error.name;
      log.warn('voice', 'capture failed', { elapsedMs: elapsedMs(), errorCode });
    },
  };
}

function endedBy(message: string): 'session' | 'capture' | 'user' {
  // The wording decides, in this order: "Burrowly is shutting down." gives session, "Microphone
  // acquisition timed out." gives capture, "Voice capture was cancelled." gives user. New reasons
  // must fit these patterns.
  if (/shutdown|shutting down|session|ended/i.test(message)) return 'session';
  return /timed out|recording/i.test(message) ? 'capture' : 'user';
}

export function inPlainWords(error: Error): Error {
  if (!(error instanceof SoundFailure)) return error;
  const keys = {
    none: 'voice.noMicrophone',
    gone: 'voice.microphoneGone',
    broken: 'voice.microphoneBroken',
    unheard: 'voice.notPlayed',
  } as const;
  return new Error(t(keys[error.reason]), { cause: error });
}
