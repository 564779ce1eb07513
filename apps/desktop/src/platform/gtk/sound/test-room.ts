/** A sound server for tests alone, with a microphone and a speaker that nobody hears. */
import { type ChildProcess, execFile, spawn, spawnSync } from 'node:child_process';
import { promisify } from 'node:util';
import { until } from '../test-rig';

const run = promisify(execFile);

export interface SoundRoom {
  plugMicrophone(isIn: boolean): Promise<void>;
  /** Whether any program plays something. */
  isSpeakerInUse(): Promise<boolean>;
  stop(): void;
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

export async function startSoundRoom(): Promise<SoundRoom> {
  // The machine's own server stays out of it.
  delete process.env.PULSE_SERVER;
  const running: ChildProcess[] = servers().map(([program = '', ...args]) =>
    spawn('setpriv', ['--pdeathsig', 'KILL', program, ...args], { stdio: 'ignore' }),
  );
  const control = (...args: string[]) => run('pactl', args).then(({ stdout }) => stdout.trim());
  await until(() =>
    control('info').then(
      () => true,
      () => false,
    ),
  );
  const load = (module: string, ...options: string[]) => control('load-module', module, ...options);
  await load('module-null-sink', 'sink_name=speaker');
  await load('module-null-sink', 'sink_name=voice');
  await control('set-default-sink', 'speaker');
  let microphone = '';

  async function plugMicrophone(isIn: boolean): Promise<void> {
    if (!isIn) return void (await control('unload-module', microphone));
    microphone = await load('module-remap-source', 'master=voice.monitor', 'source_name=mic');
    await control('set-default-source', 'mic');
  }
  await plugMicrophone(true);
  return {
    plugMicrophone,
    isSpeakerInUse: async () => (await control('list', 'short', 'sink-inputs')) !== '',
    stop() {
      for (const server of running) server.kill('SIGKILL');
    },
  };
}
