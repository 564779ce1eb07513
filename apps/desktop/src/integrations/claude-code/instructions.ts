/** What the user is told of the instruction block. An action succeeds without it. */
import { installClaudeBurrowlyMemory, uninstallClaudeBurrowlyMemory } from './memory';

export interface MemoryOutcome {
  ok: boolean;
  sentence: string;
}

export const installMemory = (home: string): MemoryOutcome =>
  tell(() =>
    installClaudeBurrowlyMemory(home)
      ? 'Added Claude Burrowly instructions.'
      : 'Claude Burrowly instructions already present.',
  );

export const uninstallMemory = (home: string): MemoryOutcome =>
  tell(() =>
    uninstallClaudeBurrowlyMemory(home)
      ? 'Removed Claude Burrowly instructions.'
      : 'Claude Burrowly instructions were already absent.',
  );

/**
 * The callback runs inside the `try`, so a throw while the memory files are checked, read or
 * written comes back as `ok: false` with the reason in the sentence. `change` in mcp.ts uses the
 * sentence and ignores `ok`, so its action still counts as done.
 */
function tell(change: () => string): MemoryOutcome {
  try {
    return { ok: true, sentence: change() };
  } catch (error) {
    const reason = (error as Error).message || 'Unknown error.';
    return { ok: false, sentence: `Claude instructions were not updated: ${reason}` };
  }
}
