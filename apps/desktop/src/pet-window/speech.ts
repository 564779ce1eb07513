/** System speech in pets' pages. Every request ends with a report, also when its page can't give one any more. */
import { type PetTtsRequest, ttsSpeak, ttsSpeechFinished, ttsStop } from '../../protocol/pet-page';
import type { Log } from '../log';
import type { Bridge, DesktopWindow, Stop } from '../platform';

export interface PetWindowSpeechCompletion {
  window: DesktopWindow;
  requestId: string;
  kind: 'system';
  outcome: 'ended' | 'error' | 'stopped';
}

export interface PetSpeech {
  speakPetWindowTts(window: DesktopWindow, text: string, options?: Omit<PetTtsRequest, 'text'>): void;
  /** Whatever is being said, without an id. */
  stopPetWindowTts(window: DesktopWindow, requestId?: string): void;
  subscribePetWindowSpeechCompletion(listener: (completion: PetWindowSpeechCompletion) => void): Stop;
}

export function createPetSpeech(bridge: Pick<Bridge, 'on'>, log: Log): PetSpeech {
  const listeners = new Set<(completion: PetWindowSpeechCompletion) => void>();
  /** What hasn't been reported yet, with what ends its watch over the page. */
  const speaking = new Map<string, { window: DesktopWindow; stops: Stop[] }>();
  let lastRequest = 0;

  function finish(requestId: string, outcome: PetWindowSpeechCompletion['outcome']): void {
    const request = speaking.get(requestId);
    if (!request) return;
    speaking.delete(requestId);
    for (const stop of request.stops) stop();
    for (const listener of [...listeners])
      try {
        listener({ window: request.window, requestId, kind: 'system', outcome });
      } catch (error) {
        log.error('pet.window', 'speech completion listener failed', error);
      }
  }

  bridge.on(ttsSpeechFinished, (sender, { requestId, outcome }) => {
    if (speaking.get(requestId)?.window.page === sender) finish(requestId, outcome);
  });

  return {
    speakPetWindowTts(window, text, options = {}) {
      const requestId = options.requestId ?? `pet-window-tts-${++lastRequest}`;
      // The same name again replaces the request that had it.
      finish(requestId, 'stopped');
      const end = (outcome: 'error' | 'stopped') => () => finish(requestId, outcome);
      const stops = [
        window.page.on('load-started', end('stopped')),
        window.page.on('process-gone', end('error')),
        window.on('closed', end('stopped')),
      ];
      speaking.set(requestId, { window, stops });
      if (window.isDestroyed()) finish(requestId, 'error');
      else window.page.send(ttsSpeak, { ...options, text, requestId });
    },
    stopPetWindowTts(window, requestId) {
      window.page.send(ttsStop, requestId === undefined ? {} : { requestId });
    },
    subscribePetWindowSpeechCompletion(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
