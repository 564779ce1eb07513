/**
 * Runs the agents' own programs: without a shell, for a limited time, with a search path on which version managers'
 * programs are found although the desktop session doesn't know them.
 */
import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import type { AgentSetupCommandPaths, CommandSpec } from '../../../protocol/integrations';
import { messageOf } from '../../log';
import { collectOutput } from './output';
import { createSanitizer } from './sanitize';
import { buildSearchPath } from './search-path';
import { commandLineFor } from './windows-command';

export const commandTimeoutMs = 6000;
/** For commands that fetch and install something. */
export const managementCommandTimeoutMs = 60_000;
const maxOutputBytes = 16_384;

/** A run never fails by itself: whoever asked decides what it means. */
export interface CommandResult {
  /** It ended by itself, with code 0. */
  ok: boolean;
  timedOut: boolean;
  exitCode: number | null;
  /** As the program wrote them. Nobody may see them before `sanitize` or `summarize` has. */
  stdout: string;
  stderr: string;
  error?: string;
  /** There was more than a structured answer may have. */
  overflow: boolean;
}

export interface RunOptions {
  /** The home folder when left out. */
  cwd?: string;
  timeoutMs?: number;
  /** For JSON, which is of no use without its beginning: keeps the first bytes of each stream, not the last. */
  structuredBytes?: number;
}

export type AgentTool = Exclude<keyof AgentSetupCommandPaths, 'node'>;

export interface CommandRunner {
  run(spec: CommandSpec, options?: RunOptions): Promise<CommandResult>;
  /** The first of these commands that exists. `name` is for the message when none does. */
  runFirst(
    name: string,
    commands: readonly string[],
    args: readonly string[],
    options?: RunOptions,
  ): Promise<CommandResult>;
  /** Where the user has put the agent's program, or else its names. */
  candidatesOf(tool: AgentTool): string[];
  /** The user has put it somewhere. */
  isChosen(tool: AgentTool): boolean;
  /** The Node.js that agents shall start our programs with. */
  getPreferredNodeCommand(): string;
  /** Why a run failed, in words that can be shown. */
  summarize(result: CommandResult): string;
  sanitize(text: string): string;
}

export interface CommandRunnerDeps {
  home: string;
  environment: NodeJS.ProcessEnv;
  getCommandPaths(): AgentSetupCommandPaths;
  /** The Node.js that comes with the program, if one does. */
  getCarriedNode?(): string | undefined;
}

export function createCommandRunner(deps: CommandRunnerDeps): CommandRunner {
  const { home, environment, getCommandPaths, getCarriedNode } = deps;
  const sanitize = createSanitizer(home);

  function run({ command, args }: CommandSpec, options: RunOptions = {}): Promise<CommandResult> {
    const { cwd = home, timeoutMs = commandTimeoutMs, structuredBytes } = options;
    const output = collectOutput(maxOutputBytes, structuredBytes);
    return new Promise(resolve => {
      const settle = (outcome: Partial<CommandResult>) => {
        clearTimeout(timer);
        resolve({ ok: false, timedOut: false, exitCode: null, ...output.read(), ...outcome });
      };
      const line = commandLineFor(command, args);
      const child = start(line.command, line.args, {
        ...line.options,
        cwd,
        env: { ...environment, PATH: buildSearchPath(command, home, environment) },
        stdio: ['ignore', 'pipe', 'pipe'],
        windowsHide: true,
      });
      const timer = setTimeout(() => {
        settle({ timedOut: true, error: 'Command timed out.' });
        if (!(child instanceof Error)) child.kill();
      }, timeoutMs);
      if (child instanceof Error) return settle({ error: child.message || 'Command failed to start.' });
      output.listen(child);
      child.on('error', error => settle({ error: error.message }));
      child.on('close', exitCode => settle({ ok: exitCode === 0, exitCode }));
    });
  }

  return {
    run,
    async runFirst(name, commands, args, options) {
      for (const command of commands) {
        const result = await run({ command, args: [...args] }, options);
        if (result.ok || !isCommandNotFound(result)) return result;
      }
      return {
        ...{ ok: false, timedOut: false, exitCode: null, stdout: '', stderr: '', overflow: false },
        error: `${name} command was not found.`,
      };
    },
    candidatesOf(tool) {
      const chosen = getCommandPaths()[tool];
      if (chosen) return [chosen];
      return process.platform === 'win32' ? [tool, `${tool}.cmd`] : [tool];
    },
    isChosen: tool => getCommandPaths()[tool] !== '',
    // Agents that the desktop starts don't know one of a version manager, and some systems have a very old one.
    getPreferredNodeCommand: () => getCommandPaths().node || getCarriedNode?.() || 'node',
    summarize(result) {
      if (result.timedOut) return 'command timed out.';
      const told = [result.stderr, result.stdout, result.error ?? ''].find(text => text.trim());
      return sanitize(told ?? `exit code ${result.exitCode ?? 'unknown'}`).trim() || 'command failed.';
    },
    sanitize,
  };
}

/** Some failures are thrown at once, others are told later. */
function start(command: string, args: string[], options: SpawnOptions): ChildProcess | Error {
  try {
    return spawn(command, args, options);
  } catch (error) {
    return error instanceof Error ? error : new Error(messageOf(error));
  }
}

const isCommandNotFound = ({ error = '' }: CommandResult): boolean => /ENOENT|not found/i.test(error);
