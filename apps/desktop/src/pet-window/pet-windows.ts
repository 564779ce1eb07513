/** What the owners of pets ask of the pets' windows. An owner shows, hides, refreshes and destroys its own windows. */
import type { TalkSnapshot } from '../../protocol/talk';
import type { WardrobeService } from '../pets';
import type { DesktopWindow, Point } from '../platform';
import type { PetInputShape } from './input-shape';
import type { PetsOnTop } from './on-top';
import type { PetBubbleContent } from './page';
import type { PetPagePushes } from './page-pushes';
import type { PetPlaces } from './pet-places';
import type { PetRefresh } from './refresh';
import type { PetShowing } from './showing';
import type { SpareWindows } from './spare-windows';
import type { PetSpeech } from './speech';

export interface PetWindows
  extends PetShowing,
    PetPagePushes,
    PetSpeech,
    Pick<SpareWindows, 'leavePetWindow' | 'closeSpareWindows'>,
    Pick<PetInputShape, 'updatePetInputShape' | 'whatPetsNeed' | 'outlineOf' | 'isPointerOnWords'>,
    Pick<PetsOnTop, 'keepAmongPets'>,
    Pick<PetPlaces, 'hasKeyboardAndRoom'>,
    PetRefresh {
  readonly wardrobe: WardrobeService;

  /** Both answer at once with a hidden window; its page loads meanwhile. */
  createDefaultPetWindow(options: DefaultPetWindowOptions): DesktopWindow;
  createAgentPetWindow(options: AgentPetWindowOptions): DesktopWindow;

  /** Both bring the page to the owner's complete current state. The latest call wins; failures are logged. */
  loadDefaultPetContent(window: DesktopWindow, content: DefaultPetContent): void;
  loadExplicitPetContent(window: DesktopWindow, petId: string, content: PetContent): void;
  /** So that it is there at once when somebody chooses it. */
  prepareInstalledPet(petId: string): void;
  /** The same for an outfit that somebody is about to choose. Settles when that is done. */
  prepareOutfit(petId: string, outfit: string): Promise<void>;
  /** Shows the pet larger or smaller in this window alone, as far as it fits. None: in the preferred size again. */
  setPetWindowScale(window: DesktopWindow, scale: number | undefined): void;

  /** Makes a window hear the pointer again: after sleep, a change of displays, or of the pet. */
  recoverPetMouseInterop(window: DesktopWindow, reason: string): void;
  refreshPetGazePreference(): void;
}

/** A bubble carries `dismissToken`; a click on it answers with it. */
export interface PetContent extends PetBubbleContent {
  /** The preferred size when left out. */
  scale?: number | undefined;
}

export interface DefaultPetContent extends PetBubbleContent {
  paused: boolean;
  /** What people and the pet say to each other aloud, while they do. */
  talk?: TalkSnapshot | undefined;
  /** How often the organization wants to know today how people are. */
  dueCheckIns?: number;
}

/** The page tells the first four, the window the drags. */
export type PetEventName =
  'pet:clicked' | 'pet:doubleClicked' | 'pet:hover' | 'pet:drop' | 'pet:dragStart' | 'pet:dragEnd';

/** What people do to a pet and its bubbles. Each bubble is known by its token. */
export interface PetWindowInteractionHooks {
  onBubbleDismissed?(dismissToken: string): void;
  onBubbleAction?(dismissToken: string, actionId: string): void;
  onBubbleSubmit?(dismissToken: string, values: Record<string, string | number>): void;
  onPetEvent?(name: PetEventName, payload: Record<string, unknown>): void;
  /** The place to which the pet belongs, once it has come to rest. */
  onPositionChanged?(position: Point): void;
}

export interface DefaultPetWindowOptions extends PetWindowInteractionHooks {
  position: Point;
  content: DefaultPetContent;
  /** "Hide pet" in the context menu. */
  onHideRequested(): void;
  /** "Pause All Pets", or "Resume All Pets", which some desktops offer nowhere else. */
  onPauseRequested?(): void;
  /** The window stays open: its owner decides. */
  onWindowCloseRequested(): void;
}

export interface AgentPetWindowOptions extends PetWindowInteractionHooks {
  petId: string;
  displayName: string;
  /** Above the context menu, where people may take the pet for their own. */
  menuTitle?: string;
  position: Point;
  content: PetContent;
  /** "Close pet" in the context menu. */
  onCloseRequested(): void;
  /** With it, the context menu offers to focus the agent's window. */
  onFocusSessionWindow?(): void;
}
