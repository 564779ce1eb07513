/** What the system tells about processes. Chains are followed twice a second, so a parent is known for some seconds. */
import { readFile } from 'node:fs/promises';
import type { Platform } from '../../platform';
import { type RunCommand, runCommand } from './run-command';

export type GetParentPid = (pid: number) => Promise<number | undefined>;

export interface Processes {
  getParentPid: GetParentPid;
  /** The window in which a terminal has started the process, where it says so. */
  getWindowId(pid: number): Promise<number | undefined>;
}

const holdsMs = { linux: 10_000, darwin: 10_000, win32: 5_000 };
/** Far more than all sessions' chains together. */
const mostKnown = 1000;

export function createProcesses(os: Platform['os'], run: RunCommand = runCommand): Processes {
  const known = new Map<number, { parent: number; expiresAt: number }>();
  const read = { linux: readProc, darwin: askPs, win32: askPowerShell }[os];

  async function getParentPid(pid: number): Promise<number | undefined> {
    const answer = known.get(pid);
    if (answer && answer.expiresAt > Date.now()) return answer.parent;
    const ancestors = await read(pid, run).catch(() => []);
    if (known.size > mostKnown) known.clear();
    const expiresAt = Date.now() + holdsMs[os];
    for (const [at, parent] of ancestors.entries())
      known.set(at === 0 ? pid : (ancestors[at - 1] as number), { parent, expiresAt });
    return ancestors[0];
  }
  return { getParentPid, getWindowId };
}

/** Only X11 has it, and other systems have no such file. */
async function getWindowId(pid: number): Promise<number | undefined> {
  const environment = await readFile(`/proc/${pid}/environ`, 'utf8').catch(() => '');
  const id = /(?:^|\0)WINDOWID=(\d+)/.exec(environment)?.[1];
  return id === undefined ? undefined : Number(id);
}

/** Each answers a process's ancestors, nearest first: as many as one look tells. */
type ReadAncestors = (pid: number, run: RunCommand) => Promise<number[]>;

const readProc: ReadAncestors = async pid =>
  pidsIn(/^PPid:\s*(\d+)/m.exec(await readFile(`/proc/${pid}/status`, 'utf8'))?.[1]);

const askPs: ReadAncestors = async (pid, run) => pidsIn(await run('ps', ['-p', String(pid), '-o', 'ppid=']));

/** Starting PowerShell takes long, so it tells the whole chain at once. */
const askPowerShell: ReadAncestors = async (pid, run) =>
  pidsIn(
    await run('powershell.exe', [
      '-NoProfile',
      '-NonInteractive',
      '-Command',
      `$p=${Math.trunc(pid)}; $chain=@(); for($i=0; $i -lt 10; $i++){ $found=Get-CimInstance Win32_Process -Filter ProcessId=$p -ErrorAction SilentlyContinue; if(!$found){break}; $p=[int]$found.ParentProcessId; if($p -le 0){break}; $chain+=$p }; $chain -join ','`,
    ]),
  );

const pidsIn = (text = ''): number[] =>
  text
    .trim()
    .split(',')
    .map(piece => Number.parseInt(piece, 10))
    .filter(pid => pid > 0);
