/** The pet's MCP server in Claude Code's own settings, which its command line keeps. */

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
}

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
  expected: CommandSpec,
): ClaudeMcpEntry {
  if (!/^burrowly: /m.test(listed))
    return { present: false, source: 'none', verified: false, matchesExpected: false };
  const command = /^ *Command: (.*)$/m.exec(details ?? '')?.[1]?.trim();
  if (command === undefined)
    return { present: true, source: 'list', verified: false, matchesExpected: false };
  // Joined by blanks, without quotation marks.
  const args = /^ *Args: (.*)$/m.exec(details ?? '')?.[1]?.trim() ?? '';
  const matchesExpected = command === expected.command && args === expected.args.join(' ');
  return { present: true, source: 'get', verified: true, matchesExpected };
}
