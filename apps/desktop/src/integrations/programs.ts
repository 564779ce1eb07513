/** Our own programs that agents start: where they lie on this computer, and what they are called on the npm registry. */
import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, extname, join } from 'node:path';
import { hookArguments } from '@burrowly/agent-events/settings';
import type { CommandSpec } from '../../protocol/integrations';
import type { SetupRequest } from './integration';

const { resolve } = createRequire(import.meta.url);

export interface Program {
  package: `@burrowly/${string}`;
  /** The entry file beside the package's main one, which is called "index". */
  entry?: string;
}

/** How an agent is to start it. Throws what the user is told when the program isn't there. */
export function startProgram(program: Program, args: readonly string[], request: SetupRequest): CommandSpec {
  const { commandMode, commands, steadyPath } = request;
  if (commandMode !== 'published') {
    const entry = steadyPath(getEntryPath(program));
    return { command: commands.getPreferredNodeCommand(), args: [entry, ...args] };
  }
  const pinned = `${program.package}@${getWorkspacePackageVersion(program.package)}`;
  return { command: 'npx', args: ['-y', pinned, ...args] };
}

/** The pet's MCP server. */
export const startMcpServer = (request: SetupRequest, petId: string | undefined): CommandSpec =>
  startProgram({ package: '@burrowly/mcp' }, petId ? ['--pet', petId] : [], request);

/** Where an agent that loads a package of ours into its own process finds it on this computer. */
export const findPackageFolder = (name: Program['package'], { steadyPath }: SetupRequest): string =>
  steadyPath(join(dirname(getEntryPath({ package: name })), '..'));

/**
 * As a line for the shell, with which agents start their hooks. They go on in peace when our programs are removed, or the
 * Node.js that runs them is: agents show their users each hook that fails.
 */
export function buildHookCommand(program: Program, request: SetupRequest): string {
  const { command, args } = startProgram(program, hookArguments, request);
  const words = [command, ...args].map(quoteForShell);
  const line = words.join(' ');
  if (request.commandMode === 'published') return line;
  const [node, entry] = words;
  return `[ ! -e ${entry} ] || ! command -v ${node} >/dev/null || ${line}`;
}

const quoteForShell = (word: string): string =>
  /^[\w@%+=:,./-]+$/.test(word) ? word : `'${word.replaceAll("'", "'\\''")}'`;

/** Why agents couldn't start our programs. Those of the npm registry bring their own Node.js, or fail by themselves. */
export async function checkNode({ commandMode, commands }: SetupRequest): Promise<string | undefined> {
  if (commandMode === 'published') return undefined;
  const result = await commands.run({ command: commands.getPreferredNodeCommand(), args: ['--version'] });
  return result.ok ? undefined : commands.summarize(result);
}

export async function explainMissingNode(agent: string, request: SetupRequest): Promise<string | undefined> {
  const reason = await checkNode(request);
  return (
    reason &&
    `Node.js is required for local Burrowly commands. Open ${agent} configuration, set the Node.js command path, then try again. ${reason}`
  );
}

export function getEntryPath({ package: name, entry = 'index' }: Program): string {
  const main = findMain(name);
  const path = main && join(dirname(main), entry + extname(main));
  if (path && existsSync(path)) return path;
  throw new Error('Packaged Burrowly command resources are unavailable.');
}

export function getWorkspacePackageVersion(name: Program['package']): string {
  try {
    const manifest = join(dirname(findMain(name) ?? ''), '..', 'package.json');
    return String(JSON.parse(readFileSync(manifest, 'utf8')).version || '0.0.0');
  } catch {
    return '0.0.0';
  }
}

function findMain(name: string): string | undefined {
  try {
    return resolve(name);
  } catch {
    return undefined;
  }
}
