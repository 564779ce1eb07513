/** Microphones, speakers and voices in memory. What is played or said goes on until the test ends it. */
import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import type { SoundDevice } from '../../protocol/sound-process';
import type { Sound, SpeakOptions, SystemVoice } from './platform';
import { SoundFailure } from './sound-failure';

export interface FakeSound {
  /** Plugs devices in and out. */
  setDevices(devices: SoundDevice[]): void;
  setVoices(voices: SystemVoice[]): void;
  /** What the next recordings hold. Without a clip, they hang when they shall end. */
  setClip(clip?: Uint8Array): void;
  /** Microphones that are open now. */
  microphones(): { id: string; isRecording: boolean }[];
  /** Calls that are under way, each with the end where the devices would be. */
  lines(): { microphone: string; speaker: string; hasBegun: boolean; devices: Socket }[];
  /** All clips that were played, and texts that were said. */
  played(): Played[];
  said(): Said[];
}

interface Ending {
  /** Nothing else of its kind could be heard when it began. */
  isAlone: boolean;
  isOver: boolean;
  /**
   * Settles the promise that `play` or `speak` waits on: with a failure it rejects, otherwise it
   * resolves. Ending twice is harmless, since a promise settles only once.
   */
  end(failure?: Error): void;
}
export type Played = Ending & { clip: Uint8Array; speaker: string };
export type Said = Ending & { text: string; options: SpeakOptions };

export const fakeMicrophone: SoundDevice = {
  id: 'mic',
  kind: 'microphone',
  label: 'Microphone',
  isDefault: true,
};
export const fakeSpeaker: SoundDevice = { id: 'speaker', kind: 'speaker', label: 'Speaker', isDefault: true };

export function createFakeSound(): { sound: Sound; hand: FakeSound } {
  let devices = [fakeMicrophone, fakeSpeaker];
  let voices: SystemVoice[] = [{ name: 'English', language: 'en' }];
  // Thousand bytes to begin with, so a recording can finish before a test has called `setClip`.
  let recorded: Uint8Array | undefined = new Uint8Array(1000);
  const open = new Set<{ id: string; isRecording: boolean; lose(): void }>();
  const lines = new Set<ReturnType<FakeSound['lines']>[number] & { lose(): void }>();
  const played: Played[] = [];
  const said: Said[] = [];

  // The preferred id wins if a device of that kind has it, otherwise the default one is taken.
  // Asking for microphone 'usb' while only `fakeMicrophone` is in gives 'mic'. With neither, the
  // caller gets a `SoundFailure`, whose reason depends on the kind.
  function choose(kind: SoundDevice['kind'], preferred: string | null): SoundDevice {
    const fitting = devices.filter(device => device.kind === kind);
    const chosen = fitting.find(({ id }) => id === preferred) ?? fitting.find(({ isDefault }) => isDefault);
    if (!chosen) throw new SoundFailure(kind === 'microphone' ? 'none' : 'unheard');
    return chosen;
  }

  const sound: Sound = {
    devices: async () => devices,
    async openMicrophone(preferred, signal) {
      signal.throwIfAborted();
      const { id } = choose('microphone', preferred);
      // Only a placeholder: the promise below runs its function at once, so `finish` is already
      // the real one when it is returned.
      let finish = () => {};
      const entry = { id, isRecording: false, lose() {} };
      open.add(entry);
      const clip = new Promise<Uint8Array>((resolve, reject) => {
        // Each way to end goes through here, so the microphone has left `open` before anyone hears
        // of the end. If a second way follows, the first outcome stands.
        const end = (settle: () => void) => () => {
          open.delete(entry);
          settle();
        };
        finish = () => {
          // Read when the recording finishes, not when the microphone opens, so `setClip` still
          // counts in between. Without a clip nothing settles, and the microphone stays open until
          // it is aborted or unplugged.
          const whole = recorded;
          if (whole) end(() => resolve(whole))();
        };
        entry.lose = end(() => reject(new SoundFailure('gone')));
        signal.addEventListener(
          'abort',
          end(() => reject(signal.reason)),
        );
      });
      // Marks a rejection as handled, because Node would otherwise end the process when an abort
      // comes before anyone awaits `clip`. Whoever awaits it later still gets the failure.
      clip.catch(() => {});
      return {
        async record() {
          entry.isRecording = true;
        },
        finish,
        clip,
      };
    },
    async openLine(preferred, signal) {
      signal.throwIfAborted();
      const microphone = choose('microphone', preferred.microphone).id;
      const speaker = choose('speaker', preferred.speaker).id;
      // The caller gets one end as `samples`, the test gets the other as `devices`, and what is
      // written to one can be read from the other.
      const [samples, devices] = await connectedSockets();
      const line = { microphone, speaker, hasBegun: false, devices, lose() {} };
      lines.add(line);
      // Only rejects: a line ends by abort or by losing its microphone. The far end is destroyed
      // first, which closes the connection for `samples` too.
      const ended = new Promise<void>((_, reject) => {
        const end = (reason: Error) => {
          lines.delete(line);
          devices.destroy();
          reject(reason);
        };
        line.lose = () => end(new SoundFailure('gone'));
        signal.addEventListener('abort', () => end(signal.reason));
      });
      ended.catch(() => {});
      // With no preferred speaker, `isPreferredSpeaker` is false, as an id is not null.
      return {
        samples,
        isPreferredSpeaker: speaker === preferred.speaker,
        async begin() {
          line.hasBegun = true;
        },
        ended,
      };
    },
    async play(clip, { speaker, signal, started }) {
      signal.throwIfAborted();
      const { id } = choose('speaker', speaker);
      // A clip may still be on its way, so it is listed in `played` only once it has arrived. The
      // speaker was chosen before that, and a missing one fails without waiting for the clip.
      const entry = { clip: await clip, speaker: id };
      // Lists the entry before `started` is called, so a test that reacts to `started` already
      // finds it in `played()`.
      const end = untilOver(entry, signal, played);
      started({ isPreferred: id === speaker });
      await end;
    },
    voices: async () => voices,
    async speak(text, options = {}) {
      options.signal?.throwIfAborted();
      // Chooses no speaker, so texts can be said even when no device is plugged in.
      await untilOver({ text, options }, options.signal, said);
    },
  };

  return {
    sound,
    hand: {
      setDevices(now) {
        // The new list counts first, then whatever used a missing microphone is lost. A line hangs
        // on its microphone alone: taking only its speaker away leaves it open. Entries remove
        // themselves from the set during the loop, which a `Set` allows.
        devices = now;
        for (const entry of open) if (!now.some(({ id }) => id === entry.id)) entry.lose();
        for (const line of lines) if (!now.some(({ id }) => id === line.microphone)) line.lose();
      },
      setVoices: now => {
        voices = now;
      },
      setClip: clip => {
        recorded = clip;
      },
      // Copies, so they show the moment of asking. The entries of `lines` are the live ones, and
      // their `hasBegun` changes later.
      microphones: () => [...open].map(({ id, isRecording }) => ({ id, isRecording })),
      lines: () => [...lines],
      played: () => played,
      said: () => said,
    },
  };
}

/** Both ends of a connection, which another process can have, as that of a real line. */
async function connectedSockets(): Promise<[Socket, Socket]> {
  // Port 0 lets the system pick a free one, so tests running side by side do not collide.
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const far = connect((server.address() as AddressInfo).port, '127.0.0.1');
  const [near] = (await once(server, 'connection')) as [Socket];
  // Stops taking further connections; the one just made stays open.
  server.close();
  // A socket error without a listener would be thrown and end the process. `unref` lets the tests
  // exit while a line is still open.
  for (const end of [near, far]) end.on('error', () => {}).unref();
  return [near, far];
}

function untilOver<T extends object>(
  what: T,
  signal: AbortSignal | undefined,
  all: (T & Ending)[],
): Promise<void> {
  return new Promise((resolve, reject) => {
    // `isAlone` is worked out before the entry joins the list, so it does not count itself. Of two
    // clips played without an end between them, the first is alone and the second is not. Clips
    // and texts have separate lists and do not disturb each other. An aborted entry counts as
    // heard until its delayed end has run.
    const entry = {
      ...what,
      isAlone: all.every(({ isOver }) => isOver),
      isOver: false,
      end(failure?: Error) {
        entry.isOver = true;
        if (failure) reject(failure);
        else resolve();
      },
    };
    all.push(entry);
    // Real ones take a moment to fall silent.
    signal?.addEventListener('abort', () => setImmediate(() => entry.end(signal.reason)));
  });
}
