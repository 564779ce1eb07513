/** What people chose. Whatever is stored or handed in becomes a usable choice; nothing is refused here. */
import {
  DEFAULT_VOICE_ASSISTANT_SHORTCUT,
  isCanonicalVoiceAssistantShortcut,
} from '../../../protocol/accelerator';
import {
  appearanceThemeOptions,
  defaultAppearanceTheme,
  defaultHudScale,
  defaultIdleCursorGazeEnabled,
  defaultPetBounciness,
  defaultPetButtonsPosition,
  defaultPetButtonsSize,
  defaultPetFloorFriction,
  defaultPetScale,
  hudScaleOptions,
  petButtonsPositionOptions,
  petButtonsSizeOptions,
  petScaleOptions,
  type ValueOption,
} from '../../../protocol/preferences';
import type {
  AppearanceTheme,
  PetButtonsPosition,
  PetButtonsSize,
  Preferences,
} from '../../../protocol/state';
import { isSupportedLocale } from '../../i18n';
import {
  normalizePetWardrobePreferences,
  normalizeReactionAnimationOverrides,
  normalizeWaitingAnimationDurationMs,
} from '../../pets';
import { normalizeLastSeenWhatsNewVersion } from '../whats-new';
import { normalizeCommandPath, normalizeNodeCommandPath } from './command-path';
import { normalizePetAssistantPersonality } from './personality';
import {
  normalizePetHorizontalFlip,
  normalizePetPoolOrder,
  normalizePinnedPetIds,
  normalizePinnedPetPositions,
  prunePinnedPetPositions,
} from './pet-lists';

/** In the order in which they are written. `defaultPetId` is checked against the installed pets by the caller. */
export function normalizePreferences(stored: Record<string, unknown>, defaultPetId: string): Preferences {
  const pinnedPets = normalizePinnedPetIds(stored.pinnedPets);
  return {
    defaultPetId,
    openDefaultPetOnLaunch: booleanOr(stored.openDefaultPetOnLaunch, true),
    locale: isSupportedLocale(stored.locale) ? stored.locale : 'system',
    appearanceTheme: normalizeAppearanceTheme(stored.appearanceTheme),
    // Kept for older versions that read the file; bubbles can no longer be switched off.
    speechBubblesEnabled: true,
    petScale: normalizePetScale(stored.petScale),
    hudScale: normalizeHudScale(stored.hudScale),
    waitingAnimationDurationMs: normalizeWaitingAnimationDurationMs(stored.waitingAnimationDurationMs),
    idleCursorGazeEnabled: normalizeIdleCursorGazeEnabled(stored.idleCursorGazeEnabled),
    reactionAnimationOverrides: normalizeReactionAnimationOverrides(stored.reactionAnimationOverrides),
    onboardingCompleted: normalizeOnboardingCompleted(stored),
    claudeCommandPath: normalizeCommandPath(stored.claudeCommandPath),
    nodeCommandPath: normalizeNodeCommandPath(stored.nodeCommandPath),
    opencodeCommandPath: normalizeCommandPath(stored.opencodeCommandPath),
    openclawCommandPath: normalizeCommandPath(stored.openclawCommandPath),
    petPoolOrder: normalizePetPoolOrder(stored.petPoolOrder),
    petPoolEnabled: booleanOr(stored.petPoolEnabled, true),
    petConfinementEnabled: normalizePetConfinementEnabled(stored.petConfinementEnabled),
    petCrossDisplayEnabled: normalizePetCrossDisplayEnabled(stored.petCrossDisplayEnabled),
    petGravityEnabled: normalizePetGravityEnabled(stored.petGravityEnabled),
    petBounciness: normalizePetPhysicsFraction(stored.petBounciness, defaultPetBounciness),
    petFloorFriction: normalizePetPhysicsFraction(stored.petFloorFriction, defaultPetFloorFriction),
    personality: normalizePetAssistantPersonality(stored.personality),
    voiceAssistantShortcut: shortcutOr(stored.voiceAssistantShortcut, DEFAULT_VOICE_ASSISTANT_SHORTCUT),
    preferredVoiceInputDeviceId: normalizeVoiceDeviceId(stored.preferredVoiceInputDeviceId),
    preferredVoiceOutputDeviceId: normalizeVoiceDeviceId(stored.preferredVoiceOutputDeviceId),
    chatShortcut: shortcutOr(stored.chatShortcut, ''),
    petToggleShortcut: shortcutOr(stored.petToggleShortcut, ''),
    showChatButton: booleanOr(stored.showChatButton, false),
    showTalkButton: booleanOr(stored.showTalkButton, false),
    petButtonsPosition: normalizePetButtonsPosition(stored.petButtonsPosition),
    petButtonsSize: normalizePetButtonsSize(stored.petButtonsSize),
    petHorizontalFlip: normalizePetHorizontalFlip(stored.petHorizontalFlip),
    pinnedPets,
    pinnedPetPositions: prunePinnedPetPositions(
      normalizePinnedPetPositions(stored.pinnedPetPositions),
      pinnedPets,
    ),
    petWardrobePreferences: normalizePetWardrobePreferences(stored.petWardrobePreferences),
    lastSeenWhatsNewVersion: normalizeLastSeenWhatsNewVersion(stored.lastSeenWhatsNewVersion),
  };
}

export const normalizePetScale = (value: unknown): number =>
  // The largest size was withdrawn; who chose it gets the largest there is.
  value === 1.5 ? 1.25 : oneOf(values(petScaleOptions), value, defaultPetScale);

export const normalizeHudScale = (value: unknown): number =>
  oneOf(values(hudScaleOptions), value, defaultHudScale);

const hudScaleForPetScale: Record<number, number> = { 0.35: 0.85, 0.5: 0.85, 0.75: 1.1, 1: 1.4, 1.25: 1.7 };

/** The size of the bubble under the pet that goes with a size of the pet. */
export const getHudScaleForPetScale = (petScale: number): number =>
  hudScaleForPetScale[petScale] ?? normalizeHudScale(petScale);

export const normalizeAppearanceTheme = (value: unknown): AppearanceTheme =>
  oneOf(appearanceThemeOptions, value, defaultAppearanceTheme);

export const normalizePetButtonsPosition = (value: unknown): PetButtonsPosition =>
  oneOf(petButtonsPositionOptions, value, defaultPetButtonsPosition);

export const normalizePetButtonsSize = (value: unknown): PetButtonsSize =>
  oneOf(petButtonsSizeOptions, value, defaultPetButtonsSize);

export const normalizeIdleCursorGazeEnabled = (value: unknown, fallback = defaultIdleCursorGazeEnabled) =>
  booleanOr(value, fallback);
export const normalizePetConfinementEnabled = (value: unknown, fallback = true) => booleanOr(value, fallback);
export const normalizePetCrossDisplayEnabled = (value: unknown, fallback = false) =>
  booleanOr(value, fallback);
export const normalizePetGravityEnabled = (value: unknown, fallback = false) => booleanOr(value, fallback);

export const normalizeOnboardingCompleted = (preferences: Record<string, unknown>): boolean =>
  booleanOr(preferences.onboardingCompleted, false);

export const normalizePetPhysicsFraction = (value: unknown, fallback: number): number =>
  typeof value === 'number' && Number.isFinite(value) ? Math.min(1, Math.max(0, value)) : fallback;

/** `null` stands for the device that the system prefers. */
export const normalizeVoiceDeviceId = (value: unknown): string | null =>
  typeof value === 'string' && /^[^\0-\x1f\x7f]{1,512}$/.test(value) && value !== 'default' ? value : null;

/** An empty text switches a shortcut off. */
const shortcutOr = (value: unknown, fallback: string): string =>
  value === '' || isCanonicalVoiceAssistantShortcut(value) ? value : fallback;

const booleanOr = (value: unknown, fallback: boolean): boolean =>
  typeof value === 'boolean' ? value : fallback;

const oneOf = <T>(allowed: readonly T[], value: unknown, fallback: T): T =>
  allowed.includes(value as T) ? (value as T) : fallback;

const values = (options: readonly ValueOption[]): number[] => options.map(({ value }) => value);
