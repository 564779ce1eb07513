/** Which agent has started this process: its nearest ancestor that only others start, neither a shell nor npm. */
import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { uptime } from 'node:os';
import { basename } from 'node:path';
import type { Speaker } from '@burrowly/client';

interface Process {
  name: string;
  parent: number;
}

const goBetween = /^-?(?:sh|bash|dash|ash|zsh|fish|ksh|busybox|env|npm|npx)$/;

/** Looked up once: when the agent dies, this process gets another parent. */
let agent: { pid: number | undefined } | undefined;

/** For what runs inside the agent itself. */
export function knowAgent(pid: number): void {
  agent = { pid };
}

export function getAgentPid(): number | undefined {
  agent ??= { pid: findAgentPid() };
  return agent.pid;
}

/** For commands that agents and people type. One process may own all of somebody's terminals. */
export function getSpeaker(): Speaker | undefined {
  const pid = getAgentPid();
  return pid === undefined ? undefined : { pid, terminal: findTerminalOf(pid) };
}

/** None for an agent: it sits in the same one, or runs its commands without. Only Linux is asked. */
function findTerminalOf(pid: number): number {
  try {
    const [own, others] = ['self', `${pid}`].map(of => Number(statFieldsOf(of)[4]));
    return own && own !== others ? own : 0;
  } catch {
    return 0;
  }
}

/** Whether an agent runs this command since then. Only Linux is asked. */
export function hasStarted(agentPid: number, command: string, since: number): boolean {
  const words = wordsOf(command);
  if (words.trim() === '' || process.platform !== 'linux') return false;
  try {
    // Each thread has its own children.
    const threads = readdirSync(`/proc/${agentPid}/task`);
    const children = threads.flatMap(thread =>
      readFileSync(`/proc/${agentPid}/task/${thread}/children`, 'utf8').split(' ').filter(Boolean),
    );
    return children.some(pid => {
      const running = wordsOf(readFileSync(`/proc/${pid}/cmdline`, 'utf8'));
      // Our hooks come and go meanwhile.
      const isHook = running.includes(' hook burrowly ');
      return !isHook && running.includes(words) && ageMsOf(pid) < Date.now() - since;
    });
  } catch {
    return false;
  }
}

/** An agent hands its command to a shell, with other quotes. */
const wordsOf = (text: string): string => ` ${text.match(/[\p{L}\p{N}]+/gu)?.join(' ') ?? ''} `;

/** It tells when it began, in hundredths of a second since the system did. */
const ageMsOf = (pid: string): number => uptime() * 1000 - Number(statFieldsOf(pid)[19]) * 10;

/** From the third on, since the name before them may hold blanks. */
const statFieldsOf = (pid: string): string[] =>
  readFileSync(`/proc/${pid}/stat`, 'utf8')
    .replace(/^.*\) /s, '')
    .split(' ');

function findAgentPid(): number | undefined {
  const look = process.platform === 'linux' ? readProc : askPs;
  try {
    let pid = process.ppid;
    for (let found = look(pid); goBetween.test(found.name); found = look(pid)) pid = found.parent;
    return pid > 1 ? pid : undefined;
  } catch {
    return undefined;
  }
}

/** `123 (npm exec @burro) S 122 …`: the name may hold anything, brackets too. */
function readProc(pid: number): Process {
  const [, name = '', parent] =
    /^\d+ \((.*)\) \S (\d+)/s.exec(readFileSync(`/proc/${pid}/stat`, 'utf8')) ?? [];
  return { name: firstWord(name), parent: Number(parent) };
}

function askPs(pid: number): Process {
  const told = execFileSync('ps', ['-o', 'ppid=,command=', '-p', String(pid)], {
    encoding: 'utf8',
    timeout: 500,
  });
  const [, parent, command = ''] = /^\s*(\d+)\s+(.*)/.exec(told) ?? [];
  return { name: basename(firstWord(command)), parent: Number(parent) };
}

const firstWord = (text: string): string => text.split(' ', 1)[0] ?? '';
