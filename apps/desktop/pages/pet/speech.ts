/** Speaks through the system's synthesizer. Somebody waits for each request's end, so each is reported exactly once. */
import type { PageHost } from '../../protocol/bridge';
import {
  type PetSpeechFinished,
  type PetTtsRequest,
  ttsSpeak,
  ttsSpeechFinished,
  ttsStop,
} from '../../protocol/pet-page';
import { splitSystemSpeech } from './speech-chunks';

interface Speech {
  requestId: string;
  /**
   * What is still to be said: speakNext takes from the front.
   */
  chunks: string[];
}

export function answerSpeechRequests(host: PageHost): void {
  // Not every build of the engine has one.
  const synthesizer: SpeechSynthesis | undefined = globalThis.speechSynthesis;
  let generated = 0;
  // At most one request is active. Callbacks of any other are ignored, by comparing the object and
  // not the id.
  let active: Speech | undefined;

  // The only way to a report. It does nothing for a request that is no longer active, so whichever
  // of end, error or stop comes first decides the outcome.
  function settle(speech: Speech | undefined, outcome: PetSpeechFinished['outcome']): void {
    if (!speech || speech !== active) return;
    // First, so that the end which the cancelled utterance reports counts for nothing.
    active = undefined;
    try {
      synthesizer?.cancel();
    } finally {
      // In finally, so that whoever waits hears of the end even if cancelling throws.
      host.notify(ttsSpeechFinished, { requestId: speech.requestId, kind: 'system', outcome });
    }
  }

  host.on(ttsSpeak, request => {
    // A new request displaces the old one, which is reported as stopped before the new one begins.
    settle(active, 'stopped');
    const speech = {
      requestId: request.requestId ?? `renderer-tts-${++generated}`,
      chunks: splitSystemSpeech(request.text),
    };
    // Before anything is spoken or settled, since both ignore a speech that isn't active.
    active = speech;
    try {
      if (synthesizer) speakNext(synthesizer, speech, request);
      else settle(speech, 'error');
    } catch {
      settle(speech, 'error');
    }
  });

  function speakNext(voice: SpeechSynthesis, speech: Speech, request: PetTtsRequest): void {
    if (speech !== active) return;
    const chunk = speech.chunks.shift();
    // Reached after the last chunk's end, or at once for an empty text, which has no chunks and so
    // counts as ended.
    if (chunk === undefined) {
      settle(speech, 'ended');
      return;
    }
    const utterance = createUtterance(voice, chunk, request);
    utterance.onend = () => speakNext(voice, speech, request);
    utterance.onerror = () => settle(speech, 'error');
    voice.speak(utterance);
  }

  host.on(ttsStop, ({ requestId }) => {
    // Without an id, whatever is active stops. A late stop for an earlier request leaves the
    // present one alone.
    if (requestId === undefined || requestId === active?.requestId) settle(active, 'stopped');
  });
  addEventListener('pagehide', () => settle(active, 'stopped'));
}

function createUtterance(synthesizer: SpeechSynthesis, text: string, { voice, rate }: PetTtsRequest) {
  const utterance = new SpeechSynthesisUtterance(text);
  // A rate outside 0.5 to 2 is ignored rather than clamped, and the utterance keeps its default.
  if (rate !== undefined && rate >= 0.5 && rate <= 2) utterance.rate = rate;
  // The wish may be a voice's name or a language tag. The first match wins; without one the
  // default voice speaks.
  const chosen = voice && synthesizer.getVoices().find(({ name, lang }) => name === voice || lang === voice);
  if (chosen) utterance.voice = chosen;
  return utterance;
}
