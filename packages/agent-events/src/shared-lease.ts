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
import { showOnPet } from './local-pet';
import { readNote, writeNote } from './notes';
import { hasGoneOn, isForgotten, noteWork, readWork } from './work';

export interface SharedLease {
  /** Whenever the session gets a lease, be it the same one. */
  tell(leaseId: string): void;
  end(): void;
}

export function shareLease(): SharedLease {
  let told: string | undefined;
  let workToldAt = 0;

  function remindOfWork(leaseId: string): void {
    const work = readWork();
    const goesOn = work !== undefined && hasGoneOn(work);
    if (goesOn) noteWork('running');
    else if (!work || !isForgotten(work, workToldAt)) return;
    workToldAt = Date.now();
    void goOnWithWork(leaseId);
  }

  return {
    tell(leaseId) {
      if (told === leaseId) return remindOfWork(leaseId);
      const path = fileOfAgent('lease');
      if (!path) return;
      try {
        writeNote(path, leaseId);
        told = leaseId;
        void relieveStandIn(leaseId);
      } catch {
        // The hooks move the default pet then.
      }
    },
    end() {
      if (told) forgetSharedLease(told);
      told = undefined;
    },
  };
}

export function findSharedLease(): string | undefined {
  const path = fileOfAgent('lease');
  return path && readNote(path);
}

/** Unless another session of the same agent has written since. */
export function forgetSharedLease(leaseId: string): void {
  const path = fileOfAgent('lease');
  if (path && readNote(path) === leaseId) rmSync(path, { force: true });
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
  const leaseId = findSharedLease();
  if (leaseId) await relieveStandIn(leaseId);
}

/** In this order, since the session may have got the default pet itself. */
async function relieveStandIn(leaseId: string): Promise<void> {
  const path = fileOfAgent('stand-in');
  if (!path) return;
  try {
    // Fails without one, and for the second of two.
    rmSync(path);
    await showOnPet('idle');
  } catch {}
  await goOnWithWork(leaseId);
}

async function goOnWithWork(leaseId: string): Promise<void> {
  const work = readWork();
  if (work) await showOnPet(work.reaction, { leaseId }).catch(() => {});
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
