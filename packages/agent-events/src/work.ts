/**
 * What an agent is at, in a small file beside the desktop program's own. A pet forgets it after two minutes, but a build
 * takes longer, and so does a user's lunch: the MCP server of the session tells the pet again.
 */
import { rmSync, statSync } from 'node:fs';
import { isBusyReaction, isReaction, type Reaction } from '@burrowly/client';
import { fileOfAgent } from './agent-file';
import { hasStartedSomething } from './agent-process';
import { readNote, writeNote } from './notes';

export interface Work {
  reaction: Reaction;
  /** In milliseconds since the epoch. */
  since: number;
}

const forgottenAfterMs = 110_000;
/** Not every agent tells that its user has interrupted it, or refused what it asked for. */
const longestMs = { work: 10 * 60_000, waiting: 2 * 3_600_000 };

export function noteWork(reaction: Reaction): void {
  const path = fileOfAgent('work');
  if (!path) return;
  try {
    if (isBusyReaction(reaction)) writeNote(path, reaction);
    else rmSync(path, { force: true });
  } catch {
    // The pet forgets it then.
  }
}

export function readWork(): Work | undefined {
  const path = fileOfAgent('work');
  const reaction = path && readNote(path);
  if (!path || !isReaction(reaction)) return undefined;
  const since = statSync(path, { throwIfNoEntry: false })?.mtimeMs;
  return since === undefined ? undefined : { reaction, since };
}

export function isForgotten({ reaction, since }: Work, toldAt: number): boolean {
  const now = Date.now();
  const isCurrent = now - since < longestMs[reaction === 'waiting' ? 'waiting' : 'work'];
  return isCurrent && now - Math.max(since, toldAt) >= forgottenAfterMs;
}

/** Nobody tells that a user has let an agent go on. But who still asks starts nothing, apart from hooks. */
export const hasGoneOn = ({ reaction, since }: Work): boolean =>
  reaction === 'waiting' && hasStartedSomething(since);
