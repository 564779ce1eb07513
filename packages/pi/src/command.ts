/** What people can ask of their pet from inside Pi: `/burrowly say Nearly there`. */
import { allowedReactions, BurrowlyUnavailableError, isReaction, type PetShown } from '@burrowly/client';
import type { SessionPet } from '@burrowly/mcp/session-pet';

export interface CommandContext {
  ui: { notify(message: string, type: 'info' | 'warning' | 'error'): void };
}

const help = 'Try /burrowly status, /burrowly test, /burrowly react success or /burrowly say Nearly there.';

/**
 * Answers one line with one notification. What `answer` throws, be it a wrong word or a failed
 * request, becomes a warning here instead of a rejection.
 */
export async function runCommand(line: string, pet: SessionPet, { ui }: CommandContext): Promise<void> {
  try {
    ui.notify(await answer(line.trim(), pet), 'info');
  } catch (error) {
    const isAway = error instanceof BurrowlyUnavailableError;
    const message = isAway
      ? "Burrowly isn't running. Start it, and your pet joins in."
      : String((error as Error).message);
    ui.notify(message, 'warning');
  }
}

async function answer(line: string, pet: SessionPet): Promise<string> {
  // `say Nearly there` gives `say` and `Nearly there`, and the `s` flag lets the rest run over
  // several lines. An empty line gives an empty command, which ends at the help.
  const [, command = '', rest = ''] = /^(\S*)\s*(.*)$/s.exec(line) ?? [];
  switch (command) {
    case 'status': {
      // Without a lease, or a name in it, the answer still stands and speaks of "Your pet".
      const lease = await pet.getLease();
      return `Burrowly is running. ${lease?.actualTargetPetName ?? 'Your pet'} shows what Pi is doing.`;
    }
    case 'test':
      return whatWasSeen(await pet.ask('pet.say', { message: 'Hello from Pi!', reaction: 'waving' }));
    case 'react':
      if (!isReaction(rest)) throw new Error(`Choose one of: ${allowedReactions.join(', ')}.`);
      return whatWasSeen(await pet.ask('pet.react', { reaction: rest }));
    case 'say':
      if (!rest) throw new Error('What shall your pet say? Like this: /burrowly say Nearly there');
      return whatWasSeen(await pet.ask('pet.say', { message: rest }));
    default:
      return help;
  }
}

/**
 * A request can succeed while nobody sees the pet, so the answer goes by `shown`.
 */
const whatWasSeen = ({ shown }: PetShown): string =>
  shown ? 'Look at your pet.' : "Your pet can't be seen now: it's hidden, paused or closed.";
