/** Claude Code: its MCP entry, which its own command line keeps, its hooks, and the instructions that it reads. */
import type { ClaudeSetup } from '../../../protocol/integrations';
import type { Integration } from '../integration';
import { doctorHooks, getClaudeHookStatus, installHooks, uninstallHooks } from './hooks';
import { installMemory } from './instructions';
import { configure, detectClaudeCodeStatus, remove, replace } from './mcp';
import { doctorClaudeBurrowlyMemory } from './memory';
import { safeBuildClaudeMcpPreview } from './preview';

export const claudeCode: Integration = {
  async getSetup(request): Promise<ClaudeSetup> {
    const { home, formatUserPath } = request;
    const { preview, failure } = safeBuildClaudeMcpPreview(request);
    const status = await detectClaudeCodeStatus(request, preview, failure);
    const memoryStatus = doctorClaudeBurrowlyMemory(home);
    return {
      preview,
      status,
      hookStatus: getClaudeHookStatus(request, status.version),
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
      return { ok, message: sentence, changed: sentence.startsWith('Added') };
    },
    'doctor-hooks': doctorHooks,
    'install-hooks': installHooks,
    'uninstall-hooks': uninstallHooks,
  },
};
