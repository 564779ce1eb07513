/** The timed state of one pet: its display, its status badge, and the token with which its bubble is clicked away. */
import { isBusyReaction, type Reaction } from '../../protocol/reactions';
import type { PetTransientDisplay, PetTransientPolicy } from './transient-display';

const busyStatusBadgeMs = 120_000;
const statusBadgeMs = 4000;

export interface PetTransientPresentation {
  getDisplay(): PetTransientDisplay | undefined;
  getBadge(): Reaction | undefined;
  /** The bubble of the current render carries it. */
  getDismissToken(): string | undefined;
  setDisplay(next: PetTransientDisplay): void;
  /** "idle" clears it. */
  setStatusBadge(reaction: Reaction): void;
  clearStatusBadge(): void;
  /** Only the current token matches; the caller then renders the pet anew. */
  dismiss(token: string): { matched: boolean; display?: PetTransientDisplay };
  reset(): void;
}

export interface PetTransientPresentationOptions {
  policy: PetTransientPolicy;
  onRenderNeeded(): void;
  /** The reaction's animation has ended while the rest of the display goes on. */
  onReactionIdle(): void;
}

/** One count for all pets, so that a token names one render of one pet. */
let lastToken = 0;

export function createPetTransientPresentation(
  options: PetTransientPresentationOptions,
): PetTransientPresentation {
  const { policy, onRenderNeeded, onReactionIdle } = options;
  let display: PetTransientDisplay | undefined;
  let badge: Reaction | undefined;
  let dismissToken: string | undefined;
  let displayTimer: NodeJS.Timeout | undefined;
  let animationTimer: NodeJS.Timeout | undefined;
  let badgeTimer: NodeJS.Timeout | undefined;

  function render(): void {
    dismissToken = String(++lastToken);
    if (display) display = { ...display, dismissToken };
    onRenderNeeded();
  }

  function holdBadge(reaction: Reaction | undefined): void {
    clearTimeout(badgeTimer);
    badge = reaction === 'idle' ? undefined : reaction;
    if (!badge) return;
    const lasts = isBusyReaction(badge) ? busyStatusBadgeMs : statusBadgeMs;
    badgeTimer = setTimeout(clearStatusBadge, lasts);
  }

  function clearStatusBadge(): void {
    const hadBadge = badge !== undefined;
    holdBadge(undefined);
    if (hadBadge) render();
  }

  function endAnimation(): void {
    if (display) display = withoutReaction(display);
    onReactionIdle();
  }

  function endDisplay(): void {
    clearTimeout(animationTimer);
    display = undefined;
    render();
  }

  function reset(): void {
    clearTimeout(displayTimer);
    clearTimeout(animationTimer);
    holdBadge(undefined);
    display = undefined;
    dismissToken = undefined;
  }

  return {
    getDisplay: () => display,
    getBadge: () => badge,
    getDismissToken: () => dismissToken,
    setDisplay(next) {
      display = policy.mergePetTransientDisplay(display, next);
      if (next.reaction) holdBadge(next.reaction);
      clearTimeout(displayTimer);
      clearTimeout(animationTimer);
      const animationMs = policy.getTransientReactionAnimationMs(display);
      const durationMs = policy.getTransientDisplayDurationMs(display);
      if (animationMs !== undefined && animationMs < durationMs)
        animationTimer = setTimeout(endAnimation, animationMs);
      displayTimer = setTimeout(endDisplay, durationMs);
      render();
    },
    setStatusBadge(reaction) {
      if (reaction === 'idle') return clearStatusBadge();
      holdBadge(reaction);
      render();
    },
    clearStatusBadge,
    dismiss(token) {
      if (dismissToken === undefined || token !== dismissToken) return { matched: false };
      const dismissed = display;
      reset();
      return { matched: true, ...(dismissed && { display: dismissed }) };
    },
    reset,
  };
}

function withoutReaction({ reaction: _ended, ...rest }: PetTransientDisplay): PetTransientDisplay {
  return rest;
}
