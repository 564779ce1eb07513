/**
 * What an agent says of itself. Claude Code keeps a file for each of its processes, and is quicker there than its hooks. It
 * also tells there what none of its events does: that its user has answered.
 */
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

export interface OwnWord {
  is: 'busy' | 'asking' | 'resting';
  /** Milliseconds since the epoch. */
  since: number;
}

export const ownWordsFolder = (): string =>
  join(process.env.CLAUDE_CONFIG_DIR || join(homedir(), '.claude'), 'sessions');

/** "shell" is a command that goes on beside an agent which rests. */
const meanings: Record<string, OwnWord['is']> = {
  busy: 'busy',
  waiting: 'asking',
  idle: 'resting',
  shell: 'resting',
};

/** None of most agents, nor while it is being written. */
export function readOwnWord(agentPid: number): OwnWord | undefined {
  try {
    const {
      status,
      waitingFor,
      statusUpdatedAt: since,
    } = JSON.parse(readFileSync(join(ownWordsFolder(), `${agentPid}.json`), 'utf8'));
    const is = meanings[status];
    // Its user has opened the settings, say, and the agent may be at work behind them.
    return is && waitingFor !== 'dialog open' ? { is, since: Number(since) } : undefined;
  } catch {
    return undefined;
  }
}
