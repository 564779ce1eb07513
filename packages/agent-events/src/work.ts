/**
 * What an agent is at, in a small file beside the desktop program's own. A pet forgets it after two minutes, but a build
 * takes longer, and so does a user's lunch: the MCP server of the session tells the pet again.
 */
import { rmSync, statSync, utimesSync } from 'node:fs';
import { isBusyReaction, isReaction, type Reaction } from '@burrowly/client';
import { fileOfAgent } from './agent-file';
import { hasStartedSomething } from './agent-process';
import { readNote, writeNote } from './notes';

/** Times are in milliseconds since the epoch. */
export interface Work {
  reaction: Reaction;
  since: number;
  /** When the pet was told last: the time of the file. */
  toldAt: number;
}

const forgottenAfterMs = 110_000;
/** Not every agent tells that its user has interrupted it, or refused what it asked for. */
const longestMs = { work: 10 * 60_000, waiting: 2 * 3_600_000 };

export function noteWork(reaction: Reaction): void {
  const path = fileOfAgent('work');
  if (!path) return;
  try {
    if (isBusyReaction(reaction)) writeNote(path, `${reaction} ${Date.now()}`);
    else rmSync(path, { force: true });
  } catch {
    // The pet forgets it then.
  }
}

export function readWork(path = fileOfAgent('work')): Work | undefined {
  const [reaction, since] = (path && readNote(path))?.split(' ') ?? [];
  if (!path || !isReaction(reaction)) return undefined;
  const toldAt = statSync(path, { throwIfNoEntry: false })?.mtimeMs;
  return toldAt === undefined ? undefined : { reaction, since: Number(since), toldAt };
}

/** `toldAt` is now, unless the pet has forgotten it already. */
export function noteTelling(path = fileOfAgent('work'), toldAt = Date.now()): void {
  try {
    if (path) utimesSync(path, toldAt / 1000, toldAt / 1000);
  } catch {
    // It is over.
  }
}

export function isForgotten({ reaction, since, toldAt }: Work): boolean {
  const now = Date.now();
  const isCurrent = now - since < longestMs[reaction === 'waiting' ? 'waiting' : 'work'];
  return isCurrent && now - toldAt >= forgottenAfterMs;
}

/** Nobody tells that a user has let an agent go on. But who still asks starts nothing, apart from hooks. */
export const hasGoneOn = ({ reaction, since }: Work): boolean =>
  reaction === 'waiting' && hasStartedSomething(since);
