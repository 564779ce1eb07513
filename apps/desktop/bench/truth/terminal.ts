/** A terminal with a shell in which an agent runs. Needs tmux. */
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import type { CodingAgent, Ending, State } from './agents';

export interface Look {
  state: State;
  /** How its work went, in the first look after. It is known with the next one. */
  ending?: Ending;
  /** Something goes on beside the agent. */
  isBusyBeside: boolean;
}

export interface Terminal {
  /** Which part of its hour is under way. */
  part: string;
  /** Its agent has no screen, so it is at work for as long as it runs. */
  isScript: boolean;
  /** Nobody looks at how the work of a killed agent went. */
  isKilled: boolean;
  readonly shellPid: number;
  readonly isRunning: boolean;
  readonly state: State;
  readonly screen: string;
  look(): Promise<Look>;
  press(key: string): void;
  type(text: string): Promise<void>;
  /** Closes it, with whatever runs there, and opens another one. */
  renew(): void;
  close(): void;
}

/** `socket` is a file to be made for tmux. */
export function openTerminal(
  agent: CodingAgent,
  { socket, project, env }: { socket: string; project: string; env: NodeJS.ProcessEnv },
): Terminal {
  const options = { env, cwd: project, encoding: 'utf8' } as const;
  const tmux = (...args: string[]) => execFileSync('tmux', ['-S', socket, ...args], options);
  const findShell = () => Number(tmux('display', '-p', '#{pane_pid}'));
  tmux('-f', '/dev/null', 'new-session', '-d', '-x', '150', '-y', '50', 'sh');
  const ask = converse(socket, options);
  let shellPid = findShell();
  let screen = '';
  let state: State = 'none';
  let isRunning = false;
  let ended: Look | undefined;

  const terminal: Terminal = {
    part: '',
    isScript: false,
    isKilled: false,
    get shellPid() {
      return shellPid;
    },
    get isRunning() {
      return isRunning;
    },
    get state() {
      return state;
    },
    get screen() {
      return screen;
    },
    async look() {
      const [[program = ''], lines] = await Promise.all([
        ask("display -p '#{pane_current_command}'"),
        ask('capture-pane -p'),
      ]);
      const before = state;
      isRunning = !/^(?:sh|dash|bash)?$/.test(program.trim());
      screen = lines
        .filter(line => line.trim())
        .slice(-25)
        .join('\n');
      state = !isRunning ? 'none' : terminal.isScript ? 'working' : agent.readState(screen);
      const isBusyBeside = isRunning && /\b\d+ (?:shell|agent|background task)s?\b/.test(screen.slice(-400));
      // The words that tell how it went may come a moment later.
      if (ended) ended.ending = agent.readEnding(screen);
      ended = undefined;
      const look: Look = { state, isBusyBeside };
      if (before !== 'working' || state !== 'none') return look;
      look.ending = terminal.isScript && !terminal.isKilled ? 'done' : 'stopped';
      if (!terminal.isKilled && !terminal.isScript) ended = look;
      return look;
    },
    press: key => void ask(`send-keys ${key}`),
    async type(text) {
      await ask(`send-keys -l '${text}'`);
      await sleep(250);
      await ask('send-keys Enter');
    },
    renew() {
      tmux('respawn-pane', '-k', 'sh');
      shellPid = findShell();
    },
    close: () => void spawnSync('tmux', ['-S', socket, 'kill-server'], options),
  };
  return terminal;
}

/** Many looks a second, each by a process of its own, would keep the machine busy and come late. */
function converse(socket: string, options: { env: NodeJS.ProcessEnv }) {
  const client = spawn('tmux', ['-S', socket, '-C', 'attach', '-f', 'no-output,ignore-size'], {
    ...options,
    stdio: ['pipe', 'pipe', 'ignore'],
  });
  const asked: ((lines: string[]) => void)[] = [];
  let lines: string[] = [];
  createInterface({ input: client.stdout }).on('line', line => {
    // The last figure tells answers from what tmux says by itself.
    if (/^%begin \d+ \d+ 1$/.test(line)) lines = [];
    else if (/^%(?:end|error) \d+ \d+ 1$/.test(line)) asked.shift()?.(lines);
    else lines.push(line);
  });
  return (command: string) =>
    new Promise<string[]>(resolve => {
      asked.push(resolve);
      client.stdin.write(`${command}\n`);
    });
}
