/** What a pet shows for a while before it returns to rest. */
import type { Reaction } from '../../protocol/reactions';

export interface PetTransientDisplay {
  /** Shown as it stands. */
  message?: string;
  reaction?: Reaction;
  /** A line for the reaction, picked once, so that it stays while the page is rendered anew. */
  reactionMessage?: string;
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
