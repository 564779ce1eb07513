/** Claude Code: its MCP entry, which its own command line keeps, its hooks, and the instructions that it reads. */
import type { ClaudeHookStatus, ClaudeSetup, ClaudeSetupStatus } from '../../../protocol/integrations';
import type { Integration } from '../integration';
import { doctorHooks, getClaudeHookStatus, installHooks, uninstallHooks } from './hooks';
import { installMemory } from './instructions';
import { configure, detectClaudeCodeStatus, remove, replace } from './mcp';
import { doctorClaudeBurrowlyMemory } from './memory';
import { safeBuildClaudeMcpPreview } from './preview';

/**
 * Gathers what the setup screen shows and maps each action to its function. The status is detected
 * first, because the hooks depend on the version it finds and the preview on its pet. Paths are
 * formatted for the user before they leave here.
 */
export const claudeCode: Integration = {
  async getSetup(request): Promise<ClaudeSetup> {
    const { home, formatUserPath } = request;
    const status = await detectClaudeCodeStatus(request);
    const hookStatus = getClaudeHookStatus(request, status.version);
    const memoryStatus = doctorClaudeBurrowlyMemory(home);
    return {
      preview: safeBuildClaudeMcpPreview(request, status.petId).preview,
      status: joinHookStatus(status, hookStatus),
      hookStatus,
      memoryStatus: {
        ...memoryStatus,
        claudeMdPath: formatUserPath(memoryStatus.claudeMdPath),
        burrowlyMemoryPath: formatUserPath(memoryStatus.burrowlyMemoryPath),
      },
    };
  },
  actions: {
    configure,
    replace,
    remove,
    'install-memory': async ({ home }) => {
      const { ok, sentence } = installMemory(home);
      // Whether anything changed is read from the sentence itself, so rewording one that begins
      // with 'Added' would change this result.
      return { ok, message: sentence, changed: sentence.startsWith('Added') };
    },
    'doctor-hooks': doctorHooks,
    'install-hooks': installHooks,
    'uninstall-hooks': uninstallHooks,
  },
};

/** With its entry alone, Claude Code has a pet that knows nothing of the work. */
function joinHookStatus(status: ClaudeSetupStatus, hooks: ClaudeHookStatus): ClaudeSetupStatus {
  // An entry that doesn't match keeps its own status, whatever the hooks say. With a matching
  // entry, missing and outdated hooks both give 'needs_update', an error gives 'error', and the
  // details come from the hooks.
  if (!status.burrowlyEntry.matchesExpected || hooks.status === 'installed') return status;
  return {
    ...status,
    ...(hooks.status === 'error'
      ? { state: 'error', label: 'Error / needs attention' }
      : { state: 'needs_update', label: 'Needs update' }),
    details: hooks.message,
  };
}
