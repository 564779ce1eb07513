/** What the owners of pets ask of the pets' windows. An owner shows, hides, refreshes and destroys its own windows. */
import type { PetSpriteState, Reaction } from '../../protocol/reactions';
import type { DesktopWindow, Point } from '../platform';
import type { PetTransientDisplay } from './transient-display';

export interface PetWindows {
  /** Answers at once with a hidden window; its page loads meanwhile. `dismissToken` goes into its first bubble. */
  createDefaultPetWindow(options: DefaultPetWindowOptions, dismissToken?: string): DesktopWindow;
  createAgentPetWindow(options: AgentPetWindowOptions, dismissToken?: string): DesktopWindow;

  /** Never takes the focus. A later hide wins over a show that still waits. */
  showPetWindowInactive(window: DesktopWindow): void;
  hidePetWindow(window: DesktopWindow): void;

  /** Both bring the page to the owner's complete current state. The latest call wins; failures are logged. */
  loadDefaultPetContent(window: DesktopWindow, content: DefaultPetContent): void;
  loadExplicitPetContent(window: DesktopWindow, petId: string, content: PetContent): void;

  /** Changes the animation alone, without a new render. */
  setPetReactionState(window: DesktopWindow, state: PetSpriteState): void;
}

export interface PetContent {
  display?: PetTransientDisplay | undefined;
  /** The reaction of the status badge. */
  badge?: Reaction | undefined;
  dismissToken?: string | undefined;
  /** The preferred size when left out. */
  scale?: number | undefined;
}

export interface DefaultPetContent extends Omit<PetContent, 'scale'> {
  paused: boolean;
}

export const petEventNames = ['pet:clicked', 'pet:doubleClicked', 'pet:hover', 'pet:drop'] as const;
/** The page tells the first four, the window the drags. */
export type PetEventName = (typeof petEventNames)[number] | 'pet:dragStart' | 'pet:dragEnd';

/** What people do to a pet and its bubbles. Each bubble is known by its token. */
export interface PetWindowInteractionHooks {
  onBubbleDismissed?(dismissToken: string): void;
  onBubbleAction?(dismissToken: string, actionId: string): void;
  onBubbleSubmit?(dismissToken: string, values: Record<string, string | number>): void;
  onPetEvent?(name: PetEventName, payload: Record<string, unknown>): void;
}

export interface DefaultPetWindowOptions extends PetWindowInteractionHooks, DefaultPetContent {
  position: Point;
  /** The resting position, once the pet has come to rest. */
  onPositionChanged(position: Point): void;
  /** "Hide pet" in the context menu. */
  onHideRequested(): void;
  /** The window stays open: its owner decides. */
  onWindowCloseRequested(): void;
}

export interface AgentPetWindowOptions extends PetWindowInteractionHooks, PetContent {
  petId: string;
  displayName: string;
  position: Point;
  /** "Close pet" in the context menu. */
  onCloseRequested(): void;
  /** With it, the context menu offers to focus the agent's window. */
  onFocusSessionWindow?(): void;
}
