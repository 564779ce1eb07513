/** The short sounds that begin a breath. */
import type { SessionAudioPayload, SessionPhase } from '../../../protocol/practice';
import { decodeSound } from '../sounds';

export interface Cues {
  set(audio: SessionAudioPayload | null): void;
  /** Whether there is a sound for it. */
  play(kind: SessionPhase['kind'], patternId: string): boolean;
  stop(): void;
  /** None where there is nothing to mute. */
  isEnabled(): boolean | undefined;
  setEnabled(enabled: boolean): void;
}

const volume = 0.9;

/** Sound elements that wait to be played keep their process awake, so the sounds are read ahead into memory. */
export function createCues(): Cues {
  const sounds = new Map<string, Promise<AudioBuffer>>();
  let audio: SessionAudioPayload | null = null;
  let context: AudioContext | undefined;
  let playing: AudioBufferSourceNode | undefined;

  function stop(): void {
    const stopped = playing;
    playing = undefined;
    stopped?.stop();
    // A context that runs computes silence all day.
    context?.suspend().catch(() => {});
  }

  async function playSound(sound: Promise<AudioBuffer>): Promise<void> {
    stop();
    if (!context) return;
    const node = new AudioBufferSourceNode(context);
    playing = node;
    node.buffer = await sound;
    if (playing !== node) return;
    node.connect(new GainNode(context, { gain: volume })).connect(context.destination);
    node.onended = () => playing === node && stop();
    await context.resume();
    node.start();
  }

  return {
    set(next) {
      audio = next;
      const pairs = audio ? [audio, ...Object.values(audio.patterns ?? {})] : [];
      const urls = pairs.flatMap(({ inhaleDataUrl, exhaleDataUrl }) => [inhaleDataUrl, exhaleDataUrl]);
      for (const url of sounds.keys()) if (!urls.includes(url)) sounds.delete(url);
      for (const url of urls) {
        if (!url?.startsWith('data:audio/') || sounds.has(url)) continue;
        context ??= new AudioContext();
        const sound = decodeSound(context, url);
        // A practice goes on without it.
        sound.catch(() => {});
        sounds.set(url, sound);
      }
      if (sounds.size > 0) return;
      stop();
      void context?.close();
      context = undefined;
    },
    play(kind, patternId) {
      if (!audio?.enabled || !audio.allowed || kind === 'hold') return false;
      // A pattern's own pair counts whole, also where one of its sounds is missing.
      const { inhaleDataUrl, exhaleDataUrl } = audio.patterns?.[patternId] ?? audio;
      const sound = sounds.get((kind === 'in' ? inhaleDataUrl : exhaleDataUrl) ?? '');
      if (sound) playSound(sound).catch(() => {});
      return sound !== undefined;
    },
    stop,
    isEnabled: () => (audio?.allowed && sounds.size > 0 ? audio.enabled : undefined),
    setEnabled(enabled) {
      if (!audio) return;
      audio = { ...audio, enabled };
      if (!enabled) stop();
    },
  };
}
