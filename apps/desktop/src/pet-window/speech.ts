/** What pets say with the system's own voice. Each text ends with a report, and with its pet's window. */
import { type Log, messageOf } from '../log';
import type { DesktopWindow, Sound, Stop } from '../platform';

export interface PetWindowSpeechCompletion {
  window: DesktopWindow;
  requestId: string;
  kind: 'system';
  outcome: 'ended' | 'error' | 'stopped';
}

export interface PetTtsOptions {
  voice?: string;
  rate?: number;
  requestId?: string;
}

export interface PetSpeech {
  /** A newer text takes the place of the older one, whichever pet says it. */
  speakPetWindowTts(window: DesktopWindow, text: string, options?: PetTtsOptions): void;
  /** Whatever the pet is saying, without an id. */
  stopPetWindowTts(window: DesktopWindow, requestId?: string): void;
  subscribePetWindowSpeechCompletion(listener: (completion: PetWindowSpeechCompletion) => void): Stop;
}

/**
 * `isOver` settles after the completion has been reported, so a newer text can wait for it before
 * it speaks. It never tells how the speech went.
 */
type Speech = { window: DesktopWindow; requestId: string; control: AbortController; isOver: Promise<void> };

export function createPetSpeech(sound: Pick<Sound, 'speak'>, log: Log): PetSpeech {
  const listeners = new Set<(completion: PetWindowSpeechCompletion) => void>();
  let current: Speech | undefined;
  let lastRequest = 0;

  function report(completion: PetWindowSpeechCompletion): void {
    // The copy fixes who hears this completion: a listener that unsubscribes itself or adds
    // another one while it runs doesn't change the round.
    for (const listener of [...listeners])
      try {
        listener(completion);
      } catch (error) {
        log.error('pet.window', 'speech completion listener failed', error);
      }
  }

  async function say(
    speech: Omit<Speech, 'isOver'>,
    text: string,
    options: PetTtsOptions,
    previous: Speech | undefined,
  ): Promise<void> {
    const { window, requestId, control } = speech;
    const { signal } = control;
    const stop = window.on('closed', () => control.abort());
    let outcome: PetWindowSpeechCompletion['outcome'] = 'ended';
    try {
      // The older speech is aborted and then awaited, so its completion is reported before the new
      // text starts, and two voices don't overlap.
      previous?.control.abort();
      await previous?.isOver;
      // The window can close during that wait. This error isn't the signal's reason, so such a
      // text ends as "error" and not as "stopped".
      if (window.isDestroyed()) throw new Error('The pet has left.');
      await sound.speak(text, { voice: options.voice, rate: options.rate, signal });
    } catch (error) {
      // An abort counts as "stopped" when `speak` rejects with the signal's own reason, compared
      // by identity.
      outcome = error === signal.reason ? 'stopped' : 'error';
      if (outcome === 'error') log.warn('pet.window', 'speech failed', { reason: messageOf(error) });
    }
    stop();
    // A newer speech may already be in `current` and must stay there. The controls are compared
    // because `current` holds a spread copy, not `speech` itself.
    if (current?.control === control) current = undefined;
    report({ window, requestId, kind: 'system', outcome });
  }

  return {
    speakPetWindowTts(window, text, options = {}) {
      const requestId = options.requestId ?? `pet-window-tts-${++lastRequest}`;
      const speech = { window, requestId, control: new AbortController() };
      // `say` runs at once up to its first await, with the older speech as its argument. That
      // await yields even without an older one, so `current` is set before `say` can clear it.
      current = { ...speech, isOver: say(speech, text, options, current) };
    },
    stopPetWindowTts(window, requestId) {
      // Without an id the current one is compared with itself and matches. The id of a replaced
      // speech stops nothing.
      if (current?.window === window && (requestId ?? current.requestId) === current.requestId)
        current.control.abort();
    },
    subscribePetWindowSpeechCompletion(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
