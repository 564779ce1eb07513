/** Tells a pet on this machine what an agent is doing. */
import { BurrowlyUnavailableError, type Reaction, request } from '@burrowly/client';
import { localPatienceMs } from './patience';

/** Whether people can see the one that agents share. */
export async function isDefaultPetVisible(): Promise<boolean> {
  const status = await request('status', {}, { timeoutMs: localPatienceMs });
  return 'defaultPetVisible' in status && status.defaultPetVisible;
}

/** Rejects when the program isn't running, or refuses. */
export async function showOnPet(
  reaction: Reaction,
  { leaseId, message }: { leaseId?: string; message?: string | undefined } = {},
): Promise<void> {
  const shown = { reaction, ...(leaseId && { leaseId }) };
  const patience = { timeoutMs: localPatienceMs };
  try {
    if (message) await request('pet.say', { message, ...shown }, patience);
    else await request('pet.react', shown, patience);
  } catch (error) {
    // Without an answer it was told all the same.
    if (!(error instanceof BurrowlyUnavailableError && error.reason === 'no_answer')) throw error;
  }
}
