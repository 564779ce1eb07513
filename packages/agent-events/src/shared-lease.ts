/**
 * Lets an agent's hooks move the pet that its MCP server holds. The agent has started both, so a small file beside the
 * desktop program's own, named after the agent's process, tells the hooks of the lease.
 *
 * The first hooks may run before the pet is there. The default pet stands in for it then, and a second file tells what it
 * was made to show: whoever removes that file first sends it back to rest and lets the session's own pet go on.
 */
import { readdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { findDiscoveryFilePath, isBusyReaction, isReaction, type Reaction } from '@burrowly/client';
import { getAgentPid } from './agent-process';
import { showOnPet } from './local-pet';
import { readNote, writeNote } from './notes';

export interface SharedLease {
  /** Whenever the session gets a lease, be it the same one. */
  tell(leaseId: string): void;
  end(): void;
}

export function shareLease(): SharedLease {
  let told: string | undefined;
  return {
    tell(leaseId) {
      if (told === leaseId) return;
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

async function relieveStandIn(leaseId: string): Promise<void> {
  const path = fileOfAgent('stand-in');
  const reaction = path && readNote(path);
  if (!path || !isReaction(reaction)) return;
  try {
    // Fails for the second of two.
    rmSync(path);
    // In this order, since the session may have got the default pet itself.
    await showOnPet('idle');
    await showOnPet(reaction, { leaseId });
  } catch {}
}

function fileOfAgent(kind: 'lease' | 'stand-in'): string | undefined {
  const desktop = findDiscoveryFilePath();
  const agent = getAgentPid();
  return desktop && agent ? join(dirname(desktop), `agent-${agent}.${kind}`) : undefined;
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
