/** The short sounds that begin a breath. */
import type { SessionAudioPayload, SessionPhase } from '../../../protocol/practice';

export interface Cues {
  set(audio: SessionAudioPayload | null): void;
  play(kind: SessionPhase['kind'], patternId: string): void;
  stop(): void;
  /** None where there is nothing to mute. */
  isEnabled(): boolean | undefined;
  setEnabled(enabled: boolean): void;
}

const volume = 0.9;

export function createCues(): Cues {
  /** By their addresses, loaded ahead of use. */
  const sounds = new Map<string, HTMLAudioElement>();
  let audio: SessionAudioPayload | null = null;

  const pairs = () => (audio ? [audio, ...Object.values(audio.patterns ?? {})] : []);

  function stop(): void {
    for (const sound of sounds.values()) {
      sound.pause();
      sound.currentTime = 0;
    }
  }

  return {
    set(next) {
      audio = next;
      const urls = pairs().flatMap(({ inhaleDataUrl, exhaleDataUrl }) => [inhaleDataUrl, exhaleDataUrl]);
      for (const [url, sound] of sounds)
        if (!urls.includes(url)) {
          sound.pause();
          sounds.delete(url);
        }
      for (const url of urls) {
        if (!url?.startsWith('data:audio/') || sounds.has(url)) continue;
        const sound = new Audio(url);
        sound.preload = 'auto';
        sound.volume = volume;
        sounds.set(url, sound);
      }
    },
    play(kind, patternId) {
      if (!audio?.enabled || !audio.allowed || kind === 'hold') return;
      // A pattern's own pair counts whole, also where one of its sounds is missing.
      const { inhaleDataUrl, exhaleDataUrl } = audio.patterns?.[patternId] ?? audio;
      const sound = sounds.get((kind === 'in' ? inhaleDataUrl : exhaleDataUrl) ?? '');
      if (!sound) return;
      stop();
      sound.play().catch(() => {});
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
