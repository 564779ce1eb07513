/** The commands that connect Claude Code, as they would run now. */
import { buildClaudeMcpAddCommand, buildClaudeMcpRemoveCommand } from '@burrowly/claude';
import type { ClaudeMcpPreview, CommandSpec } from '../../../protocol/integrations';
import { messageOf } from '../../log';
import type { SetupRequest } from '../integration';
import { startMcpServer } from '../programs';

/** Removing works without our programs. With a `failure`, nothing else does. */
export function safeBuildClaudeMcpPreview(
  request: SetupRequest,
  currentPetId?: string,
): {
  preview: ClaudeMcpPreview;
  failure?: string;
} {
  const { commands, commandMode } = request;
  const command = commands.candidatesOf('claude')[0] as string;
  // `remove` needs nothing from `server`, which is why it is usable in both results below.
  const describe = (server: CommandSpec, add: CommandSpec, displayCommand: string): ClaudeMcpPreview => ({
    commandMode,
    add,
    remove: { ...buildClaudeMcpRemoveCommand(), command },
    mcpJson: { mcpServers: { burrowly: { type: 'stdio', ...server } } },
    displayCommand,
  });
  try {
    // The pet in the request goes before that of the existing entry.
    const server = startMcpServer(request, request.petId ?? currentPetId);
    const add = { ...buildClaudeMcpAddCommand(server), command };
    return { preview: describe(server, add, [command, ...add.args].map(quoteIfNeeded).join(' ')) };
  } catch (error) {
    const failure = messageOf(error);
    // Fills the shape with a bare `node` and an add command without arguments, and puts the reason
    // where the command would be displayed. Callers have to look at `failure` before they run
    // `add`.
    return { preview: describe({ command: 'node', args: [] }, { command, args: [] }, failure), failure };
  }
}

/**
 * For display only, as `add.args` stay unquoted: `/my apps/claude` is shown in double quotes,
 * `/apps/claude` as it is.
 */
const quoteIfNeeded = (word: string): string => (/\s/.test(word) ? JSON.stringify(word) : word);
