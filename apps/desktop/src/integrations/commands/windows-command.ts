/** Windows starts a `.cmd` file only through its command interpreter, which reads the arguments as code. */
import type { SpawnOptions } from 'node:child_process';

export interface CommandLine {
  command: string;
  args: string[];
  options?: SpawnOptions;
}

export function commandLineFor(
  command: string,
  args: readonly string[],
  platform = process.platform,
): CommandLine {
  if (platform !== 'win32' || !/\.cmd$/i.test(command)) return { command, args: [...args] };
  const line = [escapeMeta(command), ...args.map(arg => escapeMeta(escapeMeta(quote(arg))))].join(' ');
  return {
    command: 'cmd.exe',
    args: ['/d', '/s', '/c', `"${line}"`],
    options: { windowsVerbatimArguments: true },
  };
}

/** For the program that is started in the end: backslashes count only before a quotation mark. */
const quote = (arg: string): string => `"${arg.replace(/(\\*)"/g, '$1$1\\"').replace(/(\\*)$/, '$1$1')}"`;

/** Twice for arguments: the `.cmd` file hands them to a second interpreter. */
const escapeMeta = (text: string): string => text.replace(/[()\][%!^"`<>&|;, *?]/g, '^$&');
