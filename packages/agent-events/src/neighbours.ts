/**
 * Agents without a pet of their own share the default one. Who needs the user has to be seen there, whatever the others do:
 * they keep quiet for a while, and after their news the call comes again.
 */
import { readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isBusyReaction, type Reaction } from '@burrowly/client';
import { fileOfAgent } from './agent-file';
import { findLease } from './lease-note';
import { noteTelling, readWork } from './work';

/** Not every agent tells when nobody is needed any more. */
const keepQuietForMs = 10 * 60_000;

/** Whether the default pet may show it now. */
export function makeRoomForCalls(reaction: Reaction): boolean {
  if (reaction === 'waiting') return true;
  const calls = findCalls();
  const isNews = !isBusyReaction(reaction) && reaction !== 'idle';
  if (isNews) for (const call of calls) noteTelling(call, 0);
  return isNews || calls.length === 0;
}

function findCalls(): string[] {
  const own = fileOfAgent('work');
  if (!own) return [];
  const folder = dirname(own);
  return readdirSync(folder)
    .filter(name => name.endsWith('.work'))
    .map(name => join(folder, name))
    .filter(path => path !== own && isCall(path));
}

function isCall(path: string): boolean {
  const work = readWork(path);
  if (work?.reaction !== 'waiting' || Date.now() - work.since > keepQuietForMs) return false;
  return !findLease(path.replace(/work$/, 'lease'))?.hasOwnPet;
}
