/** A sound server for tests alone, with a microphone and a speaker that nobody hears. */
import { type ChildProcess, execFile, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';
import { promisify } from 'node:util';
import type { Stop } from '../../platform';
import { until } from '../test-rig';

const run = promisify(execFile);

export interface SoundRoom {
  plugMicrophone(isIn: boolean): Promise<void>;
  /** Names the programs that have a speaker or a microphone open. */
  programs(): Promise<string[]>;
  /** Somebody hums into the microphone until they are stopped. */
  hum(): Stop;
  /** Settles once the speaker plays that humming, or anything. */
  hear(what: 'hum' | 'sound'): Promise<void>;
  stop(): Promise<void>;
}

/** Of the kind that the machine has: the two don't get along. */
const servers = () =>
  spawnSync('pulseaudio', ['--version']).error
    ? [['pipewire'], ['wireplumber'], ['pipewire-pulse']]
    : [
        ['pulseaudio', '-n', '--daemonize=no', '--exit-idle-time=-1', '--use-pid-file=no'].concat([
          '-L',
          'module-native-protocol-unix auth-anonymous=1',
        ]),
      ];

const rate = 8000;
const format = [`--rate=${rate}`, '--format=s16le', '--channels=1', '--latency-msec=50'];
const hertz = 440;
const pitch = (2 * Math.PI * hertz) / rate;
const longestHumS = 600;

/** From the first sample that isn't silence to the last one. */
function loudPartOf(heard: Buffer): Int16Array {
  const samples = new Int16Array(new Uint8Array(heard).buffer, 0, heard.length >> 1);
  const isLoud = (sample: number) => Math.abs(sample) > 1000;
  const loud = samples.findIndex(isLoud);
  return loud < 0 ? new Int16Array() : samples.slice(loud, samples.findLastIndex(isLoud));
}

/** As often up and down as the humming. */
function isHum(samples: Int16Array): boolean {
  const rises = samples.filter((sample, at) => sample > 0 && (samples[at - 1] ?? 1) <= 0).length;
  return samples.length > rate / 5 && Math.abs((rises * rate) / samples.length / hertz - 1) < 0.1;
}

export async function startSoundRoom(): Promise<SoundRoom> {
  // The machine's own server stays out of it.
  delete process.env.PULSE_SERVER;
  const running: ChildProcess[] = [];
  function start(program: string, ...args: string[]): ChildProcess {
    const child = spawn('setpriv', ['--pdeathsig', 'KILL', program, ...args], {
      stdio: ['pipe', 'pipe', 'ignore'],
    });
    running.push(child);
    return child;
  }
  const untilDone = (program: string, ...args: string[]) =>
    until(() =>
      run(program, args).then(
        () => true,
        () => false,
      ),
    );
  for (const [program = '', ...args] of servers()) {
    start(program, ...args).stdout?.resume();
    // The others end at once where it isn't there yet.
    if (program === 'pipewire') await untilDone('pw-cli', 'info', '0');
  }
  const control = (...args: string[]) => run('pactl', args).then(({ stdout }) => stdout.trim());
  await untilDone('pactl', 'info');
  const load = (module: string, ...options: string[]) => control('load-module', module, ...options);
  await load('module-null-sink', 'sink_name=speaker');
  await load('module-null-sink', 'sink_name=voice');
  // A server that answers may still wait for whoever keeps its choices.
  await untilDone('pactl', 'set-default-sink', 'speaker');
  let microphone = '';

  async function plugMicrophone(isIn: boolean): Promise<void> {
    if (!isIn) return void (await control('unload-module', microphone));
    microphone = await load('module-remap-source', 'master=voice.monitor', 'source_name=mic');
    await control('set-default-source', 'mic');
  }
  await plugMicrophone(true);
  return {
    plugMicrophone,
    async programs() {
      const streams = await Promise.all(['sink-inputs', 'source-outputs'].map(kind => control('list', kind)));
      return Array.from(streams.join().matchAll(/application\.name = "(.*)"/g), ([, name = '']) => name);
    },
    hum() {
      const samples = Int16Array.from({ length: rate * longestHumS }, (_, at) => 8000 * Math.sin(at * pitch));
      const person = start('pacat', '--device=voice', ...format);
      person.stdin?.on('error', () => {}).end(Buffer.from(samples.buffer));
      return () => void person.kill();
    },
    async hear(what) {
      const ear = start('parec', '--device=speaker.monitor', ...format);
      let lastSecond = Buffer.alloc(0);
      for await (const heard of ear.stdout as Readable) {
        lastSecond = Buffer.concat([lastSecond, heard]).subarray(-2 * rate);
        const sound = loudPartOf(lastSecond);
        if (what === 'hum' ? isHum(sound) : sound.length > 0) break;
      }
      ear.kill();
    },
    async stop() {
      // The next ones may come right after, and need the same sockets.
      await Promise.all(
        running.map(async server => {
          const ended = once(server, 'exit');
          if (server.kill('SIGKILL')) await ended;
        }),
      );
    },
  };
}
