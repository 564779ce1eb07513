/** The stored records of which pages get to see a part. The host's `app` domain owns, checks and writes them. */
import type { Settings } from './preferences';
import type { Reaction } from './reactions';
import type { PetWardrobePreference } from './wardrobe';

export interface AppState {
  version: 1;
  preferences: Preferences;
  /** The built-in pet is always first. */
  pets: { installed: InstalledPet[] };
  defaultPet: DefaultPetPositionState;
  activity: ActivityCounters;
}

/** The settings, and what the program remembers beside them. */
export interface Preferences extends Settings {
  defaultPetId: string;
  speechBubblesEnabled: boolean;
  onboardingCompleted: boolean;
  claudeCommandPath?: string;
  nodeCommandPath?: string;
  opencodeCommandPath?: string;
  openclawCommandPath?: string;
  petPoolOrder?: string[];
  preferredVoiceInputDeviceId: string | null;
  preferredVoiceOutputDeviceId: string | null;
  petHorizontalFlip?: Record<string, true>;
  pinnedPets?: string[];
  pinnedPetPositions?: Record<string, Position>;
  petWardrobePreferences?: Record<string, PetWardrobePreference>;
  lastSeenWhatsNewVersion?: string;
}

export type Position = { x: number; y: number };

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
