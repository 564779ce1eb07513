/** What the default pet shows while its assistant works, and when a turn has ended. */
import type { DefaultPet } from '../default-pet';
import { t } from '../i18n';
import type { PetAssistantEvent, PetAssistantTurnResult } from './turns';

export type FeedbackPet = Pick<
  DefaultPet,
  | 'getDefaultPetPanelState'
  | 'applyExternalPetReaction'
  | 'applyExternalPetSay'
  | 'applyExternalPetStatusReaction'
  | 'setDefaultPetVoiceActivity'
  | 'setDefaultPetVoiceTerminalFeedback'
>;

interface Verdict {
  reaction?: 'error' | 'waiting';
  message?: string | undefined;
}

export function showFeedback(pet: FeedbackPet, event: PetAssistantEvent): void {
  if (event.type === 'activity') {
    const { activity } = event;
    if (activity === 'cancelled') pet.setDefaultPetVoiceActivity(undefined);
    else if (activity !== 'failed')
      pet.setDefaultPetVoiceActivity(activity === 'acting' ? 'working' : 'thinking');
  } else if (event.type === 'terminal') {
    pet.setDefaultPetVoiceActivity(undefined);
    if (event.result.status !== 'cancelled') showVerdict(pet, verdictOn(event.result));
  }
}

function verdictOn({ status, response, needsModel, toolOutcomes = [] }: PetAssistantTurnResult): Verdict {
  const said = response?.trim();
  const missed = toolOutcomes.flatMap(({ result }) => (result.status === 'completed' ? [] : [result]));
  if (status === 'completed' && missed.length === 0) return { message: said };
  if (status === 'completed' && missed.some(({ missingInformation }) => missingInformation))
    return { reaction: 'waiting', message: said || t('assistant.needsInformation') };
  return { reaction: 'error', message: said || t(needsModel ? 'assistant.needsModel' : 'assistant.failed') };
}

function showVerdict(pet: FeedbackPet, { reaction, message }: Verdict): void {
  pet.applyExternalPetStatusReaction(reaction);
  // The open panel tells it all itself.
  const isRead = pet.getDefaultPetPanelState() === 'expanded-chat';
  if (message && !isRead) pet.applyExternalPetSay(withoutMarks(message), reaction);
  else if (reaction) pet.applyExternalPetReaction(reaction, { showMessage: false });
  pet.setDefaultPetVoiceTerminalFeedback(reaction);
}

/** Bubbles set nothing: the stars and ticks of a model would stand there as they are. */
const withoutMarks = (text: string): string =>
  text
    .replace(/```\S*/g, '')
    .replace(/^\s*[-*]\s+/gm, '• ')
    .replace(/`([^`]+)`/g, '$1')
    .replace(/\*\*([^*]+)\*\*/g, '$1')
    .replace(/\*(?!\s)([^*]+)(?<!\s)\*/g, '$1');
