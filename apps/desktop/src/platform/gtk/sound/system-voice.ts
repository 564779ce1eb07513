/** The desktop's own voices, through the service with which screen readers speak. */
import type { Socket } from 'node:net';
import type { SpeakOptions, SystemVoice } from '../../platform';
import { SoundFailure } from '../../sound-failure';
import { languageOfText } from './language-of-text';
import { createSpeechService } from './speech-service';

export interface SystemVoices {
  voices(): Promise<SystemVoice[]>;
  speak(text: string, options?: SpeakOptions): Promise<void>;
}

const voiceEnded = '702';
const voiceCancelled = '703';
/** It may still be telling somebody its voices. */
const longestStopMs = 2000;
/** With many voices, the list of them takes a second or two, and far more on a busy machine. */
const longestAnswerMs = 30_000;

export function createSystemVoices(folder: string, language: () => string): SystemVoices {
  const service = createSpeechService(folder);
  const talk = <T>(use: (conversation: Conversation) => Promise<T>, signal?: AbortSignal) =>
    service.use(socket => converse(socket, { use, signal, giveUp: service.end }));
  return {
    voices: () =>
      talk(async ({ ask }) =>
        (await ask('LIST SYNTHESIS_VOICES')).flatMap(line => {
          const [name = '', language = ''] = line.split('\t');
          // Each voice comes in a hundred colours.
          return name && !name.includes('+') ? [{ name, language }] : [];
        }),
      ),

    async speak(text, { voice = '', rate = 1, signal } = {}) {
      signal?.throwIfAborted();
      await talk(async ({ ask, say }) => {
        await ask('SET SELF NOTIFICATION ALL ON');
        await ask(`SET SELF RATE ${rateOf(rate)}`);
        const isLanguage = /^[a-z]{2,3}(-\w+)*$/.test(voice);
        if (voice && !isLanguage) await ask(`SET SELF SYNTHESIS_VOICE ${inOneLine(voice)}`);
        else await ask(`SET SELF LANGUAGE ${languageOf(voice || languageOfText(text, language()))}`);
        await say(text);
      }, signal);
    },
  };
}

/** -100 to 100, which isn't straight: 2 is twice as fast, 0.5 half as fast. */
const rateOf = (rate: number) => Math.round(rate > 1 ? (rate - 1) * 55 : (rate - 1) * 188);
const inOneLine = (text: string) => text.replace(/[\r\n]+/g, ' ');
/** It knows Chinese, but not its two scripts. */
const languageOf = (tag: string) => (tag.startsWith('zh') ? 'zh' : tag);

interface Conversation {
  /** Answers the lines of the reply. */
  ask(command: string): Promise<string[]>;
  /** Settles when it has been heard. */
  say(text: string): Promise<void>;
}

interface Talk<T> {
  use(conversation: Conversation): Promise<T>;
  signal: AbortSignal | undefined;
  /** A service that is stuck still takes connections, but says nothing. */
  giveUp(): void;
}

/** One for each text. */
async function converse<T>(socket: Socket, { use, signal, giveUp }: Talk<T>): Promise<T> {
  let lines: string[] = [];
  let rest = '';
  let answer: ((lines: string[]) => void) | undefined;
  let heard: (() => void) | undefined;
  let limit: NodeJS.Timeout | undefined;
  const gone = new Promise<never>((_, reject) =>
    socket.once('close', () => reject(new SoundFailure('gone', 'The speech service has ended.'))),
  );
  // Nobody may be waiting for it.
  gone.catch(() => {});
  // `close` follows.
  socket.on('error', () => {});
  socket.setEncoding('utf8').on('data', (chunk: string) => {
    const complete = (rest + chunk).split('\r\n');
    rest = complete.pop() ?? '';
    for (const line of complete) hear(line);
  });

  /** The last line of a reply has a blank behind its number. What begins with a 7 tells how a text is doing. */
  function hear(line: string): void {
    const [number, isLast, text] = [line.slice(0, 3), line[3] === ' ', line.slice(4)];
    if (number.startsWith('7')) {
      if (isLast && [voiceEnded, voiceCancelled].includes(number)) heard?.();
    } else if (isLast) {
      answer?.(number.startsWith('2') ? lines : []);
      lines = [];
    } else lines.push(text);
  }

  function ask(command: string): Promise<string[]> {
    signal?.throwIfAborted();
    const limit = setTimeout(giveUp, longestAnswerMs);
    const answered = new Promise<string[]>(resolve => {
      answer = resolve;
      socket.write(`${command}\r\n`);
    });
    return Promise.race([gone, answered]).finally(() => clearTimeout(limit));
  }

  async function say(text: string): Promise<void> {
    await ask('SPEAK');
    const end = new Promise<void>(resolve => {
      heard = resolve;
    });
    // All that it is told now is part of the text, up to the dot.
    await ask(`${text.replace(/\r?\n|\r/g, '\r\n').replace(/^\./gm, '..')}\r\n.`);
    await Promise.race([gone, end]);
  }

  function stop(): void {
    if (heard) socket.write('STOP SELF\r\n');
    limit = setTimeout(giveUp, longestStopMs);
  }

  signal?.addEventListener('abort', stop);
  try {
    await ask('SET SELF CLIENT_NAME user:burrowly:pet');
    return await use({ ask, say });
  } finally {
    clearTimeout(limit);
    signal?.removeEventListener('abort', stop);
    socket.end('QUIT\r\n');
    signal?.throwIfAborted();
  }
}
