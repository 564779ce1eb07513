/** The stored records of which pages get to see a part. The host's `app` domain owns, checks and writes them. */
import type { LocalePreference } from './locales';
import type { PetSpriteState, Reaction } from './reactions';
import type { PetWardrobePreference } from './wardrobe';

export interface AppState {
  version: 1;
  preferences: Preferences;
  /** The built-in pet is always first. */
  pets: { installed: InstalledPet[] };
  defaultPet: DefaultPetPositionState;
  activity: ActivityCounters;
}

export interface Preferences {
  defaultPetId: string;
  openDefaultPetOnLaunch: boolean;
  locale: LocalePreference;
  appearanceTheme: AppearanceTheme;
  speechBubblesEnabled: boolean;
  petScale: number;
  hudScale: number;
  waitingAnimationDurationMs: number;
  idleCursorGazeEnabled: boolean;
  reactionAnimationOverrides?: ReactionAnimationOverrides;
  onboardingCompleted: boolean;
  claudeCommandPath?: string;
  nodeCommandPath?: string;
  opencodeCommandPath?: string;
  openclawCommandPath?: string;
  petPoolOrder?: string[];
  petPoolEnabled: boolean;
  petConfinementEnabled: boolean;
  petCrossDisplayEnabled: boolean;
  petGravityEnabled: boolean;
  petBounciness: number;
  petFloorFriction: number;
  personality: PetAssistantPersonality;
  voiceAssistantShortcut: string;
  preferredVoiceInputDeviceId: string | null;
  preferredVoiceOutputDeviceId: string | null;
  chatShortcut: string;
  petToggleShortcut: string;
  showChatButton: boolean;
  showTalkButton: boolean;
  petButtonsPosition: PetButtonsPosition;
  petButtonsSize: PetButtonsSize;
  petHorizontalFlip?: Record<string, true>;
  pinnedPets?: string[];
  pinnedPetPositions?: Record<string, Position>;
  petWardrobePreferences?: Record<string, PetWardrobePreference>;
  lastSeenWhatsNewVersion?: string;
}

export type AppearanceTheme = 'system' | 'light' | 'dark';
export type PetButtonsPosition = 'left' | 'right';
export type PetButtonsSize = 'small' | 'medium' | 'large';
export type ReactionAnimationOverrides = Partial<Record<Reaction, PetSpriteState>>;
export type Position = { x: number; y: number };

export interface PetAssistantPersonality {
  petName: string;
  tone: string;
  style: string;
  ownerAddress: string;
  responseLength: 'concise' | 'balanced' | 'detailed';
}

export interface InstalledPet {
  id: string;
  displayName: string;
  description?: string;
  builtIn: boolean;
  protected: boolean;
  installed: true;
  source?: InstalledPetSource;
  broken?: boolean;
  brokenReason?: string;
}

export type InstalledPetSource =
  | { kind: 'catalog'; catalogVersion: 2; zip: string; preview: string }
  | ({ kind: 'team' } & TeamOwnership)
  | { kind: 'codex'; path: string };

export interface TeamOwnership {
  organizationId: string;
  itemId: string;
  artifactVersionId: string;
  releaseId: string;
}

export interface DefaultPetPositionState {
  position?: Position;
  /** Keyed by display, oldest first. */
  perMonitorPositions?: Record<string, Position>;
}

export interface ActivityCounters {
  messagesSent: number;
  reactionsSent: number;
  reactionCounts: Record<Reaction, number>;
  perPetActivityCounts: Record<string, number>;
  lastActivityAt?: number;
}
