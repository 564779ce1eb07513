/** Tells the pet of what a coding agent has piped to its hook. */
import type { Readable } from 'node:stream';
import { findRemoteDesktop, validateSayMessage } from '@burrowly/client';
import { getAgentPid, knowAgent } from './agent-process';
import type { HookEvent } from './events';
import { showOnPet } from './local-pet';
import { patienceMs } from './patience';
import { noteProgress } from './progress';
import { tellRemotePet } from './remote-pet';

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
    const reaction = noteProgress(event);
    if (!reaction) return;
    const message = reaction === 'waiting' ? speakable(event.message) : undefined;
    if (findRemoteDesktop()) await tellRemotePet(reaction, message);
    else await showOnPet(reaction, { message, agentPid: getAgentPid() });
  } catch {
    // No pet: the agent has work to do.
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
