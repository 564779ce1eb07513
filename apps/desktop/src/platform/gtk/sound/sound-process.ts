/** A small process for each clip and each call. Its end frees microphone and speaker for certain, and it never outlives the program. */
import { type ChildProcess, spawn } from 'node:child_process';
import type { Socket } from 'node:net';
import { join } from 'node:path';
import type { Writable } from 'node:stream';
import { type SoundReport, soundReport } from '../../../../protocol/sound-process';
import { SoundFailure } from '../../sound-failure';
import { gjsScript } from '../gjs-script';

export interface SoundProcess {
  readonly input: Writable;
  /** Where a call's samples go both ways. */
  readonly samples: Socket;
  /** The next report that holds it. */
  next<K extends keyof SoundReport>(what: K): Promise<NonNullable<SoundReport[K]>>;
  /** Rejects with what went wrong. */
  readonly ended: Promise<void>;
  finish(): void;
  kill(): void;
}

export function startSoundProcess(
  dist: string,
  script: 'list' | 'play' | 'record' | 'line',
  { devices = [], file = 'ignore' }: { devices?: (string | null)[]; file?: number | 'ignore' | 'pipe' } = {},
): SoundProcess {
  const program = ['gjs', '-m', gjsScript(join(dist, 'windows', 'sound', `${script}.js`))];
  const preferred = devices.map(device => device ?? '');
  const child: ChildProcess = spawn('setpriv', ['--pdeathsig', 'KILL', ...program, ...preferred], {
    stdio: ['pipe', 'pipe', 'ignore', file],
  });
  const told: SoundReport = {};
  const waiting = new Map<keyof SoundReport, (value: never) => void>();
  let failure: SoundFailure | undefined;
  let rest = '';
  child.stdout?.setEncoding('utf8').on('data', (chunk: string) => {
    const lines = (rest + chunk).split('\n');
    rest = lines.pop() ?? '';
    for (const line of lines) hear(JSON.parse(line));
  });
  // Whoever kills it may still be writing.
  child.stdin?.on('error', () => {});
  // Nobody may have read them to their end, and the process counts as open until then.
  child.once('exit', () => (child.stdio[3] as Socket | null)?.destroy());

  function hear(report: unknown): void {
    if (!soundReport(report)) return;
    Object.assign(told, report);
    if (report.failure) failure = new SoundFailure(report.failure.reason, report.failure.detail);
    for (const [what, resolve] of waiting) if (report[what] !== undefined) resolve(report[what] as never);
  }

  const ended = new Promise<void>((resolve, reject) => {
    child.once('error', error => reject(new SoundFailure('broken', error.message)));
    child.once('close', (code, signal) => {
      if (failure) reject(failure);
      else if (code === 0) resolve();
      else reject(new SoundFailure('broken', `The sound process ended with ${signal ?? code}.`));
    });
  });
  ended.catch(() => {});

  return {
    input: child.stdin as Writable,
    samples: child.stdio[3] as Socket,
    next: what =>
      Promise.race([
        new Promise<never>((_, reject) =>
          ended.then(() => reject(new SoundFailure('broken', 'The sound process ended early.')), reject),
        ),
        new Promise<never>(resolve => {
          if (told[what] !== undefined) resolve(told[what] as never);
          else waiting.set(what, resolve);
        }),
      ]),
    ended,
    finish: () => void child.kill('SIGTERM'),
    kill: () => void child.kill('SIGKILL'),
  };
}
