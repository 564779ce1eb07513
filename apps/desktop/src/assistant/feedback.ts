/** What the default pet shows while its assistant works, and when a turn has ended. */
import { writePlainly } from '../../protocol/plain-writing';
import type { TalkEvent } from '../../protocol/talk';
import type { AnswerOptions, DefaultPet } from '../default-pet';
import { t } from '../i18n';
import type { PetAssistantEvent, PetAssistantTurnResult } from './turns';

export type FeedbackPet = Pick<
  DefaultPet,
  | 'getDefaultPetPanelState'
  | 'applyExternalPetReaction'
  | 'applyExternalPetStatusReaction'
  | 'sayToUser'
  | 'setDefaultPetVoiceActivity'
  | 'setDefaultPetVoiceTerminalFeedback'
>;

interface Verdict {
  reaction?: 'error' | 'waiting';
  message?: string | undefined;
  isOfModel?: true | undefined;
  /** Whoever has looked away would wait for an answer that doesn't come. */
  stays?: true | undefined;
}

export interface Feedback {
  hearAssistant(event: PetAssistantEvent): void;
  hearTalk(event: TalkEvent): void;
  /** Nobody shall go and mend what works. */
  modelRecovered(): void;
}

/** Whoever has waited that long looks elsewhere by then. */
const longWaitMs = 10_000;

const reactionTo = {
  listening: 'waiting',
  thinking: 'thinking',
  acting: 'working',
  speaking: 'running',
} as const;

export function createFeedback(pet: FeedbackPet): Feedback {
  /** Talk itself tells what goes on in its turns, and the verdict on one waits until the answer is spoken. */
  let spoken: { turnId: string | null; verdict?: Verdict; isShown?: true; trouble?: string } | undefined;
  /** Why the latest answer couldn't be heard as it should. People are told once, not with every answer. */
  let trouble: string | undefined;
  let isTalking = false;
  let lastWords = new AbortController();
  /** What was said about a model that has failed. */
  let complaint = new AbortController();
  let typed: { turnId: string; askedAt: number } | undefined;

  /** The open panel tells it all itself. */
  const isRead = () => pet.getDefaultPetPanelState() === 'expanded-chat';

  function say(message: string, { isOfModel, ...how }: Omit<AnswerOptions, 'signal'>): void {
    const { signal } = lastWords;
    pet.sayToUser(message, {
      ...how,
      isOfModel,
      signal: isOfModel ? AbortSignal.any([signal, complaint.signal]) : signal,
    });
  }

  function show({ reaction, message, isOfModel, stays }: Verdict, durationMs?: number): void {
    lastWords.abort();
    lastWords = new AbortController();
    const says = message && !isRead();
    // Words need no heading that tells how it went.
    pet.applyExternalPetStatusReaction(says ? undefined : reaction);
    if (says) say(withoutMarks(message), { isOfModel, stays, ...(durationMs && { durationMs }) });
    else if (reaction) pet.applyExternalPetReaction(reaction, { showMessage: false });
    pet.setDefaultPetVoiceTerminalFeedback(reaction);
  }

  return {
    hearAssistant(event) {
      if (event.type === 'terminal') {
        const { result } = event;
        if (result.turnId === spoken?.turnId) {
          spoken.verdict = verdictOn(result);
          return;
        }
        pet.setDefaultPetVoiceActivity(undefined);
        const isLate = typed?.turnId === result.turnId && Date.now() - typed.askedAt >= longWaitMs;
        if (result.status !== 'cancelled') show({ ...verdictOn(result), stays: isLate ? true : undefined });
      } else if (event.type === 'activity' && event.turnId !== spoken?.turnId) {
        const { activity, turnId } = event;
        if (turnId !== typed?.turnId) typed = { turnId, askedAt: Date.now() };
        // They have gone on to the next question.
        if (activity === 'thinking') lastWords.abort();
        if (activity === 'cancelled') pet.setDefaultPetVoiceActivity(undefined);
        else if (activity !== 'failed')
          pet.setDefaultPetVoiceActivity(activity === 'acting' ? 'working' : 'thinking');
      }
    },
    hearTalk(event) {
      if (event.type === 'snapshot') {
        const { status, turnId, activity } = event.snapshot;
        if (status === 'active') isTalking = true;
        // It was refused, and something else is still under way.
        if (!isTalking) return;
        isTalking = status !== 'ended';
        if (turnId !== spoken?.turnId) {
          spoken = { turnId };
          // Whoever speaks next needs the button that stands behind them.
          lastWords.abort();
        }
        pet.setDefaultPetVoiceActivity(activity ? reactionTo[activity] : undefined);
      } else if (event.type === 'transcript') {
        if (event.speaker !== 'assistant' || event.kind !== 'final') return;
        show(spoken?.verdict ?? { message: event.text }, timeToSay(event.text));
        if (spoken) spoken.isShown = true;
      } else if (event.type === 'turn-settled') {
        if (event.outcome === 'failed' && !spoken?.isShown)
          show(spoken?.verdict ?? { reaction: 'error', message: t('assistant.failed'), stays: true });
        trouble = spoken?.trouble;
      } else if (event.type === 'error') {
        const { turnId, message, isOfModel, isPassing } = event;
        // It has heard nothing that it could answer.
        if (turnId === undefined)
          show({ reaction: 'error', message, isOfModel, stays: isPassing ? undefined : true });
        else if (spoken?.isShown) {
          spoken.trouble = message;
          if (message !== trouble && !isRead()) say(message, { isOfModel, stays: true });
        }
      }
    },
    modelRecovered() {
      complaint.abort();
      complaint = new AbortController();
    },
  };
}

function verdictOn(result: PetAssistantTurnResult): Verdict {
  const { status, response, explanation = t('assistant.failed'), isOfModel, missed = [] } = result;
  const said = response?.trim();
  if (status === 'completed' && missed.length === 0) return { message: said };
  if (status === 'completed' && missed.some(({ missingInformation }) => missingInformation))
    return { reaction: 'waiting', message: said || t('assistant.needsInformation') };
  return { reaction: 'error', message: said || explanation, isOfModel, stays: true };
}

/** Words stay until they have been heard, too. */
const timeToSay = ({ length }: string) => 3000 + 85 * length;

/** Bubbles set nothing, and voices read everything: the stars and ticks of a model would be there as they are. */
export const withoutMarks = (text: string): string =>
  writePlainly(text, { hasAddresses: false })
    .replace(/```\S*/g, '')
    .replace(/^\s*[-*]\s+/gm, '• ')
    .replace(/`([^`]+)`/g, '$1')
    .replace(/\*\*([^*]+)\*\*/g, '$1')
    .replace(/\*(?!\s)([^*]+)(?<!\s)\*/g, '$1')
    .replace(/\n\s*\n/g, '\n')
    .trim();
