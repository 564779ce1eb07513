/** Plays one clip at a time. A new one takes the place of the old one, and is heard only once that is silent. */
import type { VoicePlaybackOutcome } from '../../protocol/voice';
import { t } from '../i18n';
import { type Sound, SoundFailure } from '../platform';

export interface VoiceMediaPlayer {
  /** Settles when the clip has been heard to its end. One that is still being made already takes the place of the old one. */
  play(
    requestId: string,
    clip: Uint8Array | Promise<Uint8Array>,
    options?: PlaybackOptions,
  ): Promise<VoicePlaybackOutcome>;
  /** Whatever plays, without an id. Settles when it is silent. */
  stop(requestId?: string): Promise<void>;
  shutdown(): Promise<void>;
}

export interface PlaybackOptions {
  signal?: AbortSignal;
  started?(outcome: VoicePlaybackOutcome): void;
}

type Deps = { sound: Pick<Sound, 'play'>; preferredSpeaker(): string | null };
/**
 * isOver resolves however the playback ended and never rejects, so whoever waits for it needs no
 * catch.
 */
type Playback = { requestId: string; control: AbortController; isOver: Promise<void> };

/**
 * Two minutes, counted from the call of play. Waiting for the previous clip to fall silent and for
 * a promised clip to arrive uses up part of it.
 */
const longestMs = 120_000;
const cancelled = () => new Error('Voice playback was cancelled.');

export function createVoiceMediaPlayer({ sound, preferredSpeaker }: Deps): VoiceMediaPlayer {
  let current: Playback | undefined;
  let isShutDown = false;

  async function stop(requestId?: string): Promise<void> {
    // Held in a constant because current may already be a newer playback while this one is
    // awaited.
    const playing = current;
    if (!playing || (requestId !== undefined && playing.requestId !== requestId)) return;
    playing.control.abort(cancelled());
    await playing.isOver;
  }

  return {
    async play(requestId, clip, { signal: caller, started } = {}) {
      if (requestId === '') throw new Error('Voice playback request id is required.');
      if (isShutDown) throw new Error('Voice media player is shut down.');
      const control = new AbortController();
      const cancel = () => control.abort(cancelled());
      let over = () => {};
      const playback = { requestId, control, isOver: new Promise<void>(resolve => (over = resolve)) };
      const previous = current;
      // Set before anything is awaited, so calls in quick succession form a chain: a third waits
      // for the second, which still waits for the first, and no two reach the speaker together.
      current = playback;
      previous?.control.abort(cancelled());
      const limit = setTimeout(cancel, longestMs);
      caller?.addEventListener('abort', cancel);
      // A signal that was aborted earlier fires no event any more, so it has to be asked.
      if (caller?.aborted) cancel();
      try {
        await previous?.isOver;
        // Reached by a playback that was aborted while it waited its turn, also by its time limit
        // or its caller. Its clip never goes to the sound.
        if (control.signal.aborted) throw new Error('Voice playback was replaced.');
        const speaker = preferredSpeaker();
        // Stands where no speaker is preferred. The started callback changes it to selected, or to
        // rejected where the preferred speaker wasn't used.
        let outcome: VoicePlaybackOutcome = { output: 'system-default', reason: 'no-selection' };
        await sound.play(clip, {
          speaker,
          signal: control.signal,
          started({ isPreferred }) {
            if (isPreferred) outcome = { output: 'selected' };
            else if (speaker !== null) outcome = { output: 'system-default', reason: 'rejected' };
            started?.(outcome);
          },
        });
        return outcome;
      } catch (error) {
        throw error instanceof SoundFailure ? new Error(t('voice.notPlayed'), { cause: error }) : error;
      } finally {
        clearTimeout(limit);
        caller?.removeEventListener('abort', cancel);
        // A newer playback may have taken the place meanwhile, and must stay there.
        if (current === playback) current = undefined;
        // Runs after failures too, or the next playback and stop would wait for ever.
        over();
      }
    },
    stop,
    async shutdown() {
      // Set before the stop is awaited, so that no new clip can begin in between.
      isShutDown = true;
      await stop();
    },
  };
}
