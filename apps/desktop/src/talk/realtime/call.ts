/** One call to a vendor: the user's line, the process that joins the two, and how it finds its way there. */
import { type ChildProcess, spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { t } from '../../i18n';
import type { SoundLine } from '../../platform';
import { ProviderError } from '../../providers';
import type { OpenVoiceLine } from '../../voice';
import type { VoiceRealtimeCommand, VoiceRealtimeEvent } from './messages';

export interface Call {
  tell(command: VoiceRealtimeCommand): void;
  /** Rejects with why. By then the microphone is free, and nothing sounds any more. */
  readonly ended: Promise<never>;
}

export interface CallDeps {
  openLine: OpenVoiceLine;
  /** Hands the vendor what describes our end of the connection, and answers what describes theirs. */
  negotiate(sdp: string, signal: AbortSignal): Promise<string>;
  hear(event: VoiceRealtimeEvent): void;
  /** What joins the two. */
  program?: string | undefined;
}

/** Where the build puts `process/main.ts`. */
const ownProgram = () => fileURLToPath(new URL('call.js', import.meta.url));
const longestFarewellMs = 500;

/** Answers once the vendor listens. The signal hangs up at any time. */
export async function placeCall(deps: CallDeps, caller: AbortSignal): Promise<Call> {
  const control = new AbortController();
  const { signal } = control;
  const hangUp = (reason: unknown) => control.abort(reason);
  caller.addEventListener('abort', () => hangUp(caller.reason));
  if (caller.aborted) hangUp(caller.reason);

  const opening = deps.openLine(signal);
  const holder = startHolder(deps.program ?? ownProgram(), signal);
  const isFree = opening.then(line => line.ended);
  isFree.catch(hangUp);
  const lose = () => hangUp(new Error(t('talk.cutOff')));
  holder.isGone.then(lose);
  const ended = Promise.allSettled([isFree, holder.isGone]).then(() => {
    throw signal.reason;
  });
  ended.catch(() => {});

  const isConnected = new Promise<void>(resolve => {
    holder.listen(event => {
      if (event.type === 'connected') resolve();
      else if (event.type === 'error') hangUp(new ProviderError(event.error, 'provider.request.failed'));
      else if (event.type === 'lost') lose();
      else if (event.type === 'offer')
        deps
          .negotiate(event.sdp, signal)
          .then(sdp => holder.tell({ type: 'answer', sdp }))
          .catch(hangUp);
      else deps.hear(event);
    });
  });

  async function join(): Promise<void> {
    const line = await opening;
    holder.tell({ type: 'start' }, line.samples);
    await isConnected;
    // Not before, so that nobody speaks to a vendor who doesn't listen yet.
    await line.begin();
  }
  const joined = join().catch(error => {
    hangUp(error);
    return ended;
  });
  await Promise.race([joined, ended]);
  return { tell: holder.tell, ended };
}

interface Holder {
  tell(command: VoiceRealtimeCommand, line?: SoundLine['samples']): void;
  listen(listener: (event: VoiceRealtimeEvent) => void): void;
  readonly isGone: Promise<void>;
}

/** Ends with the signal, and never outlives the program. */
function startHolder(program: string, signal: AbortSignal): Holder {
  const child: ChildProcess = spawn('setpriv', ['--pdeathsig', 'KILL', process.execPath, program], {
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  });
  const tell: Holder['tell'] = (command, line) => {
    // Whoever has just ended needn't hear it.
    if (child.connected) child.send(command, line, () => {});
  };
  const isGone = new Promise<void>(resolve => {
    child.once('exit', () => resolve()).once('error', () => resolve());
  });
  const end = () => {
    tell({ type: 'close' });
    const limit = setTimeout(() => child.kill('SIGKILL'), longestFarewellMs);
    isGone.then(() => clearTimeout(limit));
  };
  signal.addEventListener('abort', end);
  if (signal.aborted) end();
  return { tell, listen: listener => void child.on('message', listener), isGone };
}
