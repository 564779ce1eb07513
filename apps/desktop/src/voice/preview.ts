/** Lets people hear a voice before they choose it. */
import type { VoicePlaybackOutcome } from '../../protocol/voice';
import { t } from '../i18n';
import { type Sound, SoundFailure, type SystemVoice } from '../platform';
import type { VoiceMediaPlayer } from './player';

export interface VoicePreview {
  voices(): Promise<SystemVoice[]>;
  /** Both settle when it has been heard to its end. */
  play(clip: unknown, mimeType: unknown): Promise<VoicePlaybackOutcome>;
  /** With the system's usual voice, where the name is empty. */
  speak(voice: string): Promise<void>;
  stop(): Promise<void>;
}

const sentence = 'This is your Burrowly voice preview.';
/**
 * 10 MiB, or 10,485,760 bytes. A clip of exactly this size is still accepted.
 */
const mostBytes = 10 * 1024 * 1024;

export function createVoicePreview(deps: {
  sound: Pick<Sound, 'speak' | 'voices'>;
  player: VoiceMediaPlayer;
}): VoicePreview {
  const { sound, player } = deps;
  let previews = 0;
  // The request id of the clip that plays for a preview. With it, stop leaves a plugin's clip in
  // the same player alone.
  let current: string | undefined;
  let speech = new AbortController();
  /** As they were asked for last: that takes a second or two. */
  let known: SystemVoice[] = [];

  async function voices(): Promise<SystemVoice[]> {
    known = await sound.voices();
    return known;
  }

  async function stop(): Promise<void> {
    speech.abort(new Error('Voice playback was cancelled.'));
    const playing = current;
    // Without a clip of its own, stop must not call the player at all: a call without an id would
    // silence whatever plays.
    current = undefined;
    if (playing !== undefined) await player.stop(playing);
  }

  return {
    voices,
    async play(clip, mimeType) {
      const isClip = clip instanceof Uint8Array && clip.length > 0 && clip.length <= mostBytes;
      if (!isClip || typeof mimeType !== 'string' || mimeType === '')
        throw new Error('Invalid provider preview audio.');
      const preview = `provider-preview-${++previews}`;
      current = preview;
      try {
        return await player.play(preview, clip);
      } finally {
        // A later preview has put its own id here by the time the replaced one ends.
        if (current === preview) current = undefined;
      }
    },
    async speak(voice) {
      await stop();
      // The stop above has aborted the old controller for good, so each sentence needs a new one.
      const { signal } = (speech = new AbortController());
      const name = voice.trim();
      try {
        const isName = (voice: SystemVoice) => voice.name === name;
        // The remembered list is asked first, and the slow query runs only for a name that isn't
        // in it. An empty name skips both: "  " becomes "" and goes straight to the sound.
        if (name && !known.some(isName) && !(await voices()).some(isName))
          throw new Error(t('settings.providers.modal.test.systemVoiceUnavailable'));
        await sound.speak(sentence, { voice: name, signal });
      } catch (error) {
        if (!(error instanceof SoundFailure)) throw error;
        throw new Error(t(error.reason === 'gone' ? 'voice.notPlayed' : 'voice.noVoice'), { cause: error });
      }
    },
    stop,
  };
}
