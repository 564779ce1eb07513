/** The desktop's own voices, through the service with which screen readers speak. */
import { execFile } from 'node:child_process';
import { createConnection, type Socket } from 'node:net';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { messageOf } from '../../../log';
import type { SpeakOptions, SystemVoice } from '../../platform';
import { SoundFailure } from '../../sound-failure';

export interface SystemVoices {
  voices(): Promise<SystemVoice[]>;
  speak(text: string, options?: SpeakOptions): Promise<void>;
}

const run = promisify(execFile);
const voiceEnded = '702';
const voiceCancelled = '703';
const longestStopMs = 1000;
/** With many voices, the list of them takes a second or two. */
const longestAnswerMs = 10_000;

export function createSystemVoices(language: () => string): SystemVoices {
  return {
    voices: () =>
      withService(async ({ ask }) =>
        (await ask('LIST SYNTHESIS_VOICES')).flatMap(line => {
          const [name = '', language = ''] = line.split('\t');
          // Each voice comes in a hundred colours.
          return name && !name.includes('+') ? [{ name, language }] : [];
        }),
      ),

    async speak(text, { voice = '', rate = 1, signal } = {}) {
      signal?.throwIfAborted();
      await withService(async ({ ask, ended, stop }) => {
        await ask('SET SELF NOTIFICATION ALL ON');
        await ask(`SET SELF RATE ${rateOf(rate)}`);
        const isLanguage = /^[a-z]{2,3}(-\w+)*$/.test(voice);
        if (voice && !isLanguage) await ask(`SET SELF SYNTHESIS_VOICE ${inOneLine(voice)}`);
        else await ask(`SET SELF LANGUAGE ${languageOf(voice || language())}`);
        signal?.throwIfAborted();
        await ask('SPEAK');
        // In between, all that it is told is part of the text.
        await ask(`${text.replace(/\r?\n|\r/g, '\r\n').replace(/^\./gm, '..')}\r\n.`);
        signal?.addEventListener('abort', stop);
        if (signal?.aborted) stop();
        await ended.finally(() => signal?.removeEventListener('abort', stop));
        signal?.throwIfAborted();
      });
    },
  };
}

/** -100 to 100, which isn't straight: 2 is twice as fast, 0.5 half as fast. */
const rateOf = (rate: number) => Math.round(rate > 1 ? (rate - 1) * 55 : (rate - 1) * 188);
const inOneLine = (text: string) => text.replace(/[\r\n]+/g, ' ');
/** It knows Chinese, but not its two scripts. */
const languageOf = (tag: string) => (tag.startsWith('zh') ? 'zh' : tag);

interface Service {
  /** Answers the lines of the reply. */
  ask(command: string): Promise<string[]>;
  /** What was said has been heard, or was stopped. */
  ended: Promise<void>;
  stop(): void;
}

/** A connection for each text: the service ends by itself once nobody needs it. */
async function withService<T>(use: (service: Service) => Promise<T>): Promise<T> {
  const socket = await connect();
  let lines: string[] = [];
  let rest = '';
  let answer: ((lines: string[]) => void) | undefined;
  let heard = () => {};
  const gone = new Promise<never>((_, reject) =>
    socket.once('close', () => reject(new Error('The speech service has ended.'))),
  );
  const ended = Promise.race([
    gone,
    new Promise<void>(resolve => {
      heard = resolve;
    }),
  ]);
  // Not everybody waits for it.
  ended.catch(() => {});
  // `close` follows.
  socket.on('error', () => {});
  socket.setEncoding('utf8').on('data', (chunk: string) => {
    const [first = '', ...others] = chunk.split('\r\n');
    const complete = [rest + first, ...others];
    rest = complete.pop() ?? '';
    for (const line of complete) hear(line);
  });

  /** The last line of a reply has a blank behind its number. What begins with a 7 tells how a text is doing. */
  function hear(line: string): void {
    const [number, isLast, text] = [line.slice(0, 3), line[3] === ' ', line.slice(4)];
    if (number.startsWith('7')) {
      if (isLast && [voiceEnded, voiceCancelled].includes(number)) heard();
    } else if (isLast) {
      answer?.(number.startsWith('2') ? lines : []);
      lines = [];
    } else lines.push(text);
  }

  /** A service that is stuck still takes connections, but says nothing. */
  function ask(command: string): Promise<string[]> {
    const limit = setTimeout(() => socket.destroy(), longestAnswerMs);
    const answered = new Promise<string[]>(resolve => {
      answer = resolve;
      socket.write(`${command}\r\n`);
    });
    return Promise.race([gone, answered]).finally(() => clearTimeout(limit));
  }
  function stop(): void {
    socket.write('STOP SELF\r\n');
    // One that hangs keeps nobody else from speaking.
    setTimeout(heard, longestStopMs);
  }
  try {
    await ask('SET SELF CLIENT_NAME user:burrowly:pet');
    return await use({ ask, ended, stop });
  } finally {
    socket.end('QUIT\r\n');
  }
}

async function connect(): Promise<Socket> {
  const path =
    process.env.SPEECHD_ADDRESS?.replace(/^unix_socket:/, '') ??
    join(process.env.XDG_RUNTIME_DIR ?? '/tmp', 'speech-dispatcher', 'speechd.sock');
  const attempt = () =>
    new Promise<Socket>((resolve, reject) => {
      const socket = createConnection(path);
      socket.once('connect', () => resolve(socket)).once('error', reject);
    });
  return attempt()
    .catch(() => run('speech-dispatcher', ['--spawn']).then(attempt))
    .catch(error => {
      throw new SoundFailure('none', messageOf(error));
    });
}
