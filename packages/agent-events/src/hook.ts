/** Tells the pet of what a coding agent has piped to its hook. */
import type { Readable } from 'node:stream';
import { findRemoteDesktop, IpcProtocolError, type Reaction, validateSayMessage } from '@burrowly/client';
import { knowAgent } from './agent-process';
import { endsWait, type HookEvent, isUnderWay, reactionTo } from './events';
import { findLease, forgetLease } from './lease-note';
import { showOnPet } from './local-pet';
import { makeRoomForCalls } from './neighbours';
import { patienceMs } from './patience';
import { tellRemotePet } from './remote-pet';
import { isStandInBusy, noteStandIn } from './shared-lease';
import { noteWork, readWork } from './work';

/** Never fails, and prints nothing: agents read what their hooks print. */
export async function tellOfHook(input: Readable): Promise<void> {
  try {
    await tellOfEvent(JSON.parse(await readAll(input)) as HookEvent);
  } catch {
    // No event.
  }
}

/** Never fails. What runs inside the agent itself tells so by `agentPid`. */
export async function tellOfEvent(event: HookEvent, { agentPid }: { agentPid?: number } = {}): Promise<void> {
  try {
    if (agentPid) knowAgent(agentPid);
    const reaction = reactionTo(event);
    if (!reaction) return;
    const message = reaction === 'waiting' ? speakable(event.message) : undefined;
    if (findRemoteDesktop()) return void (await tellRemotePet(reaction, message));
    if (endsWait(event) && readWork()?.reaction !== 'waiting') return;
    // First, since the session's pet may come meanwhile.
    noteWork(isUnderWay(event) ? reaction : 'idle');
    const lease = findLease();
    if (!lease?.hasOwnPet && !makeRoomForCalls(reaction)) return;
    if (lease && (await isShownBySession(lease.leaseId, reaction, message))) return;
    // By now the default pet may stand for another agent.
    if (reaction === 'idle' && !isStandInBusy()) return;
    await showOnPet(reaction, { message });
    await noteStandIn(reaction);
  } catch {
    // No pet: the agent has work to do.
  }
}

/** False: the session has lost its pet, or never gave it back before it died. */
async function isShownBySession(leaseId: string, reaction: Reaction, message?: string): Promise<boolean> {
  try {
    await showOnPet(reaction, { message, leaseId });
    return true;
  } catch (error) {
    if (!(error instanceof IpcProtocolError) || error.code !== 'unknown_lease') throw error;
    forgetLease(leaseId);
    return false;
  }
}

function speakable(message: unknown): string | undefined {
  try {
    return validateSayMessage(message);
  } catch {
    return undefined;
  }
}

function readAll(input: Readable): Promise<string> {
  return new Promise(resolve => {
    let text = '';
    const done = () => {
      clearTimeout(timer);
      input.destroy();
      resolve(text);
    };
    const timer = setTimeout(done, patienceMs);
    input.setEncoding('utf8');
    input.on('data', piece => {
      text += piece;
    });
    input.on('end', done).on('error', done);
  });
}
