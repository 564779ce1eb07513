/** Microphones, speakers and the system's voices. */
import { randomUUID } from 'node:crypto';
import { closeSync, fstatSync, openSync, readSync, unlinkSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { SoundDevice } from '../../../../protocol/sound-process';
import type { Sound } from '../../platform';
import { SoundFailure } from '../../sound-failure';
import { type Exchange, keptPrefix } from '../exchange';
import { type SoundProcess, startSoundProcess } from './sound-process';
import { createSystemVoices } from './system-voice';

type Deps = { dist: string; exchange: Pick<Exchange, 'folder'>; language(): string };

/** Most texts have been heard by then. */
const firstLookMs = 5000;

/**
 * Recordings, clips, calls and lists of devices get a process each, while all texts share one
 * speech service.
 */
export function createSound({ dist, exchange, language }: Deps): Sound {
  const { voices, speak } = createSystemVoices(join(exchange.folder, `${keptPrefix}speech`), language);

  function devices(signal: AbortSignal): Promise<SoundDevice[]> {
    const list = startSoundProcess(dist, 'list');
    // A failure also reaches the caller through `next`, so here it is only kept from being
    // unhandled.
    untilEnd(list, signal).catch(() => {});
    return list.next('devices');
  }

  return {
    devices,

    async openMicrophone(preferred, signal) {
      signal.throwIfAborted();
      const file = openUnnamedFile(exchange.folder);
      const recorder = startSoundProcess(dist, 'record', { devices: [preferred], file });
      // The file is read after the recorder has ended, when nothing more is written, and closed
      // whatever happens. A report that came before the end is still given by `next`.
      const clip = untilEnd(recorder, signal)
        .then(async () => ((await recorder.next('mayHoldWords')) ? readAll(file) : new Uint8Array()))
        .finally(() => closeSync(file));
      clip.catch(() => {});
      await Promise.race([recorder.next('opened'), clip]);
      return {
        async record() {
          recorder.input.write('\n');
          await Promise.race([recorder.next('begun'), clip]);
        },
        finish: recorder.finish,
        clip,
      };
    },

    async play(clip, { speaker, signal, started }) {
      signal.throwIfAborted();
      const player = startSoundProcess(dist, 'play', { devices: [speaker] });
      const end = untilEnd(player, signal);
      const given = Promise.resolve(clip).then(bytes => player.input.end(bytes));
      // If the clip can't be had, the player's input would never end, and the player would wait
      // for it.
      given.catch(player.kill);
      const isHeard = Promise.all([player.next('opened'), player.next('begun')]);
      // `started` is told once, when the speaker is open and the sound has begun, but not after an
      // abort. Failures come out through `end`.
      isHeard.then(
        ([opened]) => signal.aborted || started(opened),
        () => {},
      );
      await Promise.all([given, end]);
    },

    async openLine({ microphone, speaker }, signal) {
      signal.throwIfAborted();
      const line = startSoundProcess(dist, 'line', { devices: [microphone, speaker], file: 'pipe' });
      // Its end is told below.
      line.samples.on('error', () => {});
      const ended = untilEnd(line, signal);
      ended.catch(() => {});
      await Promise.race([line.next('opened'), ended]);
      // The race may yield nothing, so the report is asked for again. It is kept, and comes at
      // once.
      const { isPreferred } = await line.next('opened');
      return {
        samples: line.samples,
        isPreferredSpeaker: isPreferred,
        async begin() {
          line.input.write('\n');
          await Promise.race([line.next('begun'), ended]);
        },
        ended,
      };
    },

    voices,
    async speak(text, { signal: caller, ...options } = {}) {
      const over = new AbortController();
      const signal = AbortSignal.any(caller ? [caller, over.signal] : [over.signal]);
      // Without a speaker this aborts `speak` with the failure as its reason. If the caller was
      // first, the combined signal keeps the caller's reason.
      missSpeaker(signal).catch(failure => over.abort(failure));
      try {
        await speak(text, { ...options, signal });
      } finally {
        // Ends the search for a speaker, which would otherwise go on after the text.
        over.abort();
      }
    },
  };

  /** The speech service waits for a speaker without end. So somebody looks for one, but only when no end comes. */
  async function missSpeaker(signal: AbortSignal): Promise<never> {
    // Waits 5, then 10, then 20 seconds, so it looks about 5, 15 and 35 seconds after the start.
    for (let patienceMs = firstLookMs; ; patienceMs *= 2) {
      await delay(patienceMs, undefined, { signal });
      const found = await devices(signal).catch(() => undefined);
      // An empty list counts as no speaker, too. A list that failed says nothing, and the search
      // goes on.
      if (found?.every(({ kind }) => kind === 'microphone')) throw new SoundFailure('gone');
    }
  }
}

/** Whoever aborts it hears that only once the process is gone, and with it the sound. */
async function untilEnd(process: SoundProcess, signal: AbortSignal): Promise<void> {
  signal.addEventListener('abort', process.kill, { once: true });
  try {
    await process.ended;
  } catch (error) {
    // A killed process ends with a failure of its own. Whoever aborted gets their reason instead.
    signal.throwIfAborted();
    throw error;
  } finally {
    signal.removeEventListener('abort', process.kill);
  }
  signal.throwIfAborted();
}

/** What is recorded never lies on the disk under a name, whatever ends the program. */
function openUnnamedFile(folder: string): number {
  const path = join(folder, randomUUID());
  // Readable as well, since `readAll` uses the same descriptor once the name is gone.
  const file = openSync(path, 'wx+', 0o600);
  unlinkSync(path);
  return file;
}

function readAll(file: number): Uint8Array {
  const bytes = new Uint8Array(fstatSync(file).size);
  // From 0 explicitly: the recorder inherits this opened file, and its writes move the position
  // that both share.
  readSync(file, bytes, 0, bytes.length, 0);
  return bytes;
}
