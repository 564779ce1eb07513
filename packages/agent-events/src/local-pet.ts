/** Tells a pet on this machine what an agent is doing. */
import { BurrowlyUnavailableError, type Reaction, request } from '@burrowly/client';
import { localPatienceMs } from './patience';

/** Which pet that is, the desktop program knows. Rejects when it isn't running, or refuses. */
export async function showOnPet(
  reaction: Reaction,
  { message, agentPid }: { message: string | undefined; agentPid: number | undefined },
): Promise<void> {
  const shown = { reaction, ...(agentPid && { agentPid }) };
  const patience = { timeoutMs: localPatienceMs };
  try {
    if (message) await request('pet.say', { message, ...shown }, patience);
    else await request('pet.react', shown, patience);
  } catch (error) {
    // Without an answer it was told all the same.
    if (!(error instanceof BurrowlyUnavailableError && error.reason === 'no_answer')) throw error;
  }
}
