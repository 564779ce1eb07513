/** What people may choose in the settings, in the order in which it is offered. */
import type {
  AppearanceTheme,
  PetAssistantPersonality,
  PetButtonsPosition,
  PetButtonsSize,
  Preferences,
} from './state';

export interface ValueOption {
  label: string;
  value: number;
}

/** Sizes of the pet itself. */
export const petScaleOptions: readonly ValueOption[] = [
  { label: 'XS', value: 0.35 },
  { label: 'Small', value: 0.5 },
  { label: 'Medium', value: 0.75 },
  { label: 'Large', value: 1 },
  { label: 'Huge', value: 1.25 },
];
export const defaultPetScale = 0.75;

/** Sizes of the pinned plugin bubble under the pet. */
export const hudScaleOptions: readonly ValueOption[] = [
  { label: 'XS', value: 0.85 },
  { label: 'Small', value: 1.1 },
  { label: 'Medium', value: 1.4 },
  { label: 'Large', value: 1.7 },
  { label: 'Huge', value: 2 },
];
export const defaultHudScale = 1.1;

/** How long one round of the waiting animation takes, in milliseconds. */
export const waitingAnimationDurationOptions: readonly ValueOption[] = [
  { label: 'Normal', value: 1010 },
  { label: 'Relaxed', value: 2200 },
];
export const defaultWaitingAnimationDurationMs = 1010;

export const appearanceThemeOptions: readonly AppearanceTheme[] = ['system', 'light', 'dark'];
export const defaultAppearanceTheme: AppearanceTheme = 'system';

export const petButtonsPositionOptions: readonly PetButtonsPosition[] = ['left', 'right'];
export const defaultPetButtonsPosition: PetButtonsPosition = 'right';

export const petButtonsSizeOptions: readonly PetButtonsSize[] = ['small', 'medium', 'large'];
export const defaultPetButtonsSize: PetButtonsSize = 'medium';

export const defaultIdleCursorGazeEnabled = true;
export const defaultPetBounciness = 0.5;
export const defaultPetFloorFriction = 0.3;

export const maxPinnedPets = 8;
export const maxPooledPets = 64;

/** What the settings may change at once; the personality field by field. An empty shortcut is none. */
export type PreferencePatch = Partial<
  Pick<
    Preferences,
    | 'openDefaultPetOnLaunch'
    | 'petPoolEnabled'
    | 'petConfinementEnabled'
    | 'petBounciness'
    | 'petFloorFriction'
    | 'petGravityEnabled'
    | 'idleCursorGazeEnabled'
    | 'petCrossDisplayEnabled'
    | 'locale'
    | 'appearanceTheme'
    | 'petScale'
    | 'hudScale'
    | 'waitingAnimationDurationMs'
    | 'reactionAnimationOverrides'
    | 'voiceAssistantShortcut'
    | 'chatShortcut'
    | 'petToggleShortcut'
    | 'showChatButton'
    | 'showTalkButton'
    | 'petButtonsPosition'
    | 'petButtonsSize'
  > & { personality: Partial<PetAssistantPersonality> }
>;
