/** The pet's MCP server in Claude Code's own settings, which its command line keeps. */
import { checkEntry } from '@burrowly/agent-events/settings';

export interface CommandSpec {
  command: string;
  args: string[];
}

export interface ClaudeMcpEntry {
  present: boolean;
  /** Which of the answers told most. */
  source: 'none' | 'list' | 'get';
  /** Its command is known. */
  verified: boolean;
  matchesExpected: boolean;
  /** It starts a program of ours, be it one of another version. */
  isOurs: boolean;
  /** That it names. Absent: the next free one of the pool. */
  petId?: string;
}

export const noClaudeMcpEntry: ClaudeMcpEntry = {
  present: false,
  source: 'none',
  verified: false,
  matchesExpected: false,
  isOurs: false,
};

const claude = (...args: string[]): CommandSpec => ({ command: 'claude', args: ['mcp', ...args] });

export const buildClaudeMcpAddCommand = (server: CommandSpec) =>
  claude('add', '--scope', 'user', 'burrowly', '--', server.command, ...server.args);
export const buildClaudeMcpRemoveCommand = () => claude('remove', '--scope', 'user', 'burrowly');
export const buildClaudeMcpListCommand = () => claude('list');
export const buildClaudeMcpGetCommand = () => claude('get', 'burrowly');

/** `listed` and `details` are what "list" and "get" printed, whole. */
export function classifyClaudeMcpStatus(
  listed: string,
  details: string | undefined,
  startServer: (petId: string | undefined) => CommandSpec,
): ClaudeMcpEntry {
  if (!/^burrowly: /m.test(listed)) return noClaudeMcpEntry;
  const told = (name: string) => new RegExp(`^ *${name}: (.*)$`, 'm').exec(details ?? '')?.[1]?.trim();
  const command = told('Command');
  if (command === undefined) return { ...noClaudeMcpEntry, present: true, source: 'list' };
  const { status, petId } = checkEntry({ command, args: told('Args') ?? '' }, pet => {
    const server = startServer(pet);
    // Joined by blanks, without quotation marks.
    return { command: server.command, args: server.args.join(' ') };
  });
  return {
    ...{ present: true, source: 'get', verified: true },
    ...{ matchesExpected: status === 'installed', isOurs: status !== 'conflict' },
    ...(petId && { petId }),
  };
}
