/**
 * Lets an agent's hooks move the pet that its MCP server holds. The agent has started both, so a small file beside the
 * desktop program's own, named after the agent's process, tells the hooks of the lease.
 *
 * The first hooks may run before the pet is there. The default pet stands in for it then, which a second file tells: whoever
 * removes that file sends it back to rest, and the session's own pet goes on.
 */
import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { isBusyReaction, type Reaction } from '@burrowly/client';
import { fileOfAgent } from './agent-file';
import { findLease, forgetLease, noteLease, type SessionLease } from './lease-note';
import { isDefaultPetVisible, showOnPet } from './local-pet';
import { makeRoomForCalls } from './neighbours';
import { readNote, writeNote } from './notes';
import { hasGoneOn, isForgotten, noteTelling, noteWork, readWork } from './work';

export interface SharedLease {
  /** Whenever the session gets a lease, be it the same one. */
  tell(lease: SessionLease): void;
  end(): void;
}

export function shareLease(): SharedLease {
  let told: string | undefined;

  function remindOfWork(lease: SessionLease): void {
    const work = readWork();
    if (!work) return;
    if (hasGoneOn(work)) noteWork('running');
    else if (isForgotten(work)) noteTelling();
    else return;
    void goOnWithWork(lease);
  }

  return {
    tell(lease) {
      // The folder with the note may have been emptied.
      if (told === lease.leaseId && findLease()) return remindOfWork(lease);
      try {
        if (!noteLease(lease)) return;
        told = lease.leaseId;
        void relieveStandIn(lease);
      } catch {
        // The hooks move the default pet then.
      }
    },
    end() {
      if (told) forgetLease(told);
      told = undefined;
    },
  };
}

/** Whether the default pet may still show this agent at work. */
export function isStandInBusy(): boolean {
  const path = fileOfAgent('stand-in');
  return !path || readNote(path) !== undefined;
}

/** After the default pet has shown something for an agent whose own pet isn't there. */
export async function noteStandIn(reaction: Reaction): Promise<void> {
  const path = fileOfAgent('stand-in');
  if (!path) return;
  if (!isBusyReaction(reaction)) return rmSync(path, { force: true });
  writeNote(path, reaction);
  // The session's pet may have come meanwhile.
  const lease = findLease();
  if (lease) await relieveStandIn(lease);
}

/** In this order, since the session may have got the default pet itself. */
async function relieveStandIn(lease: SessionLease): Promise<void> {
  const path = fileOfAgent('stand-in');
  if (!path) return;
  try {
    // Fails without one, and for the second of two.
    rmSync(path);
    if (makeRoomForCalls('idle')) await showOnPet('idle');
  } catch {}
  await goOnWithWork(lease);
}

async function goOnWithWork({ leaseId, hasOwnPet }: SessionLease): Promise<void> {
  try {
    const work = readWork();
    if (!work || (!hasOwnPet && !makeRoomForCalls(work.reaction))) return;
    // Old news doesn't bring back a pet that its user has hidden.
    if (hasOwnPet || (await isDefaultPetVisible())) await showOnPet(work.reaction, { leaseId });
  } catch {
    // No pet.
  }
}

/**
 * For the desktop program, which looks now and then for agents that were killed. True: the default pet stood in for one, and
 * may still show it at work. `folder` holds the discovery file.
 */
export function forgetDeadAgents(folder: string): boolean {
  let wasStandIn = false;
  try {
    for (const name of readdirSync(folder)) {
      const [, pid, kind] = /^agent-(\d+)\.(\S+)$/.exec(name) ?? [];
      if (!pid || isAlive(Number(pid))) continue;
      rmSync(join(folder, name), { force: true });
      wasStandIn ||= kind === 'stand-in';
    }
  } catch {
    // No folder, no agents.
  }
  return wasStandIn;
}

function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH';
  }
}
