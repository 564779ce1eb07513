/** What a pet shows for a while before it returns to rest: how requests combine, and how long they last. */
import type { Reaction } from '../../protocol/reactions';
import type { Preferences } from '../../protocol/state';
import { getActiveLocale } from '../i18n';
import { getConfiguredSpriteStates, pickReactionMessage, resolveReactionSpriteState } from '../pets';

const mediaMs = 8000;
const plainMs = 4000;
/** An outcome is worth a longer look. */
const outcomeMs = 5000;
const readingMsPerCharacter = 70;
const longestReadingMs = 12_000;

export interface PetTransientDisplay {
  /** Shown as it stands. */
  message?: string;
  reaction?: Reaction;
  /** A line for the reaction, picked once, so that it stays while the page is rendered anew. */
  reactionMessage?: string;
  /** Whose status it is, where several agents are about: the folder in which that one works. */
  project?: string | undefined;
  /** Whose hooks tell it. What others have asked their user goes before. */
  agentPid?: number | undefined;
  /** Whose tools ask for it. What other sessions have asked their user waits under it. */
  session?: string | undefined;
  /** Who that is, by whatever way it speaks. None: somebody. */
  speaker?: number | string | undefined;
  /** No line is picked and no status shown: the voice speaks for the pet. */
  suppressReactionMessage?: boolean;
  /** A picture file, by its absolute path. */
  mediaPath?: string;
  displayDurationMs?: number;
  /** Opened when the user clicks the bubble away. */
  clickUrl?: string;
  /** Names the render that shows it. */
  dismissToken?: string;
}

export interface PetTransientPolicy {
  /** How a new request combines with what is showing. */
  mergePetTransientDisplay(
    current: PetTransientDisplay | undefined,
    next: PetTransientDisplay,
  ): PetTransientDisplay;
  getTransientDisplayDurationMs(display: PetTransientDisplay): number;
  /** None for an animation that loops. */
  getTransientReactionAnimationMs(display: PetTransientDisplay): number | undefined;
}

export function createPetTransientPolicy(
  preferences: () => Pick<Preferences, 'reactionAnimationOverrides' | 'waitingAnimationDurationMs'>,
  random: () => number = Math.random,
): PetTransientPolicy {
  function withReactionMessage(display: PetTransientDisplay): PetTransientDisplay {
    const { reaction, message, reactionMessage, suppressReactionMessage } = display;
    if (!reaction || suppressReactionMessage || (message ?? reactionMessage) !== undefined) return display;
    return { ...display, reactionMessage: pickReactionMessage(reaction, random, getActiveLocale()) };
  }

  return {
    mergePetTransientDisplay(current, next) {
      const isReactionOnly = next.reaction && next.message === undefined && next.mediaPath === undefined;
      if (!isReactionOnly || current?.message === undefined) return withReactionMessage(next);
      // Work goes on while people still read.
      const { reaction, dismissToken = current.dismissToken } = next;
      return { ...current, reaction: reaction as Reaction, ...(dismissToken && { dismissToken }) };
    },

    getTransientDisplayDurationMs({ displayDurationMs, mediaPath, reaction, message, reactionMessage }) {
      if (displayDurationMs) return displayDurationMs;
      if (mediaPath !== undefined) return mediaMs;
      const shortest = reaction === 'success' || reaction === 'error' ? outcomeMs : plainMs;
      const { length } = message ?? reactionMessage ?? '';
      return Math.min(Math.max(length * readingMsPerCharacter, shortest), longestReadingMs);
    },

    getTransientReactionAnimationMs({ reaction }) {
      if (!reaction) return undefined;
      const { reactionAnimationOverrides, waitingAnimationDurationMs } = preferences();
      const state = resolveReactionSpriteState(reaction, reactionAnimationOverrides);
      const { durationMs, iterations } = getConfiguredSpriteStates(waitingAnimationDurationMs)[state];
      return typeof iterations === 'number' ? durationMs * iterations : undefined;
    },
  };
}
