import assert from 'node:assert/strict';
import { afterEach, test } from 'node:test';
import type { PageHost, Push } from '../../protocol/bridge';
import { type PetTtsRequest, ttsSpeak, ttsStop } from '../../protocol/pet-page';
import { answerSpeechRequests } from './speech';

class Utterance {
  onend?: () => void;
  onerror?: () => void;
  constructor(readonly text: string) {}
}

/** A page whose synthesizer says what it is told, and ends when the test says so. */
function setUp(canSpeak = true) {
  const spoken: Utterance[] = [];
  const synthesizer = {
    speak: (utterance: Utterance) => spoken.push(utterance),
    // Cancelling ends the latest utterance synchronously, which shows that such an end causes
    // neither a second report nor another chunk.
    cancel: () => spoken.at(-1)?.onend?.(),
  };
  // Must precede answerSpeechRequests, which picks up the synthesizer when it is called.
  Object.assign(globalThis, {
    speechSynthesis: canSpeak ? synthesizer : undefined,
    SpeechSynthesisUtterance: Utterance,
    addEventListener() {},
  });
  const listeners = new Map<string, (request: object) => void>();
  const reports: string[] = [];
  answerSpeechRequests({
    on: (message: Push<never>, listener: () => void) => listeners.set(message.channel, listener),
    notify: (_: unknown, { requestId, outcome }: Record<string, string>) =>
      reports.push(`${requestId} ${outcome}`),
  } as unknown as PageHost);
  return {
    reports,
    spoken,
    speak: (request: PetTtsRequest) => listeners.get(ttsSpeak.channel)?.(request),
    stop: (requestId?: string) => listeners.get(ttsStop.channel)?.({ requestId }),
  };
}
afterEach(() => {
  for (const name of ['speechSynthesis', 'SpeechSynthesisUtterance', 'addEventListener'])
    Reflect.deleteProperty(globalThis, name);
});

test('each request to speak is reported once, however it ends', () => {
  const { reports, spoken, speak, stop } = setUp();
  // 501 letters without white space make two chunks, of 500 and 1. The end of the first only
  // starts the second, so nothing is reported yet.
  speak({ text: 'x'.repeat(501), requestId: 'long' });
  spoken[0]?.onend?.();
  assert.deepEqual([spoken.length, reports], [2, []]);
  speak({ text: 'next' });
  spoken.at(-1)?.onend?.();
  speak({ text: 'broken' });
  spoken.at(-1)?.onerror?.();
  speak({ text: 'last' });
  // An id that isn't active stops nothing, and the second plain stop finds nothing left to report.
  stop('another');
  stop();
  stop();
  assert.deepEqual(reports, [
    'long stopped',
    'renderer-tts-1 ended',
    'renderer-tts-2 error',
    'renderer-tts-3 stopped',
  ]);
});

test('where nothing can speak, a request fails at once', () => {
  const { reports, speak } = setUp(false);
  speak({ text: 'hello', requestId: 'a' });
  assert.deepEqual(reports, ['a error']);
});
