/** What people chose. Whatever is stored or handed in becomes a usable choice; nothing is refused here. */
import { type Settings, settings } from '../../../protocol/preferences';
import type { Preferences } from '../../../protocol/state';
import { normalizePetWardrobePreferences } from '../../pets';
import { normalizeLastSeenWhatsNewVersion } from '../whats-new';
import { normalizeCommandPath } from './command-path';
import {
  normalizePetHorizontalFlip,
  normalizePetPoolOrder,
  normalizePinnedPetIds,
  normalizePinnedPetPositions,
  prunePinnedPetPositions,
} from './pet-lists';

/** `defaultPetId` is checked against the installed pets by the caller. */
export function normalizePreferences(stored: Record<string, unknown>, defaultPetId: string): Preferences {
  const pinnedPets = normalizePinnedPetIds(stored.pinnedPets);
  return {
    ...inFileOrder,
    ...normalizeSettings(stored),
    defaultPetId,
    // Kept for older versions that read the file; bubbles can no longer be switched off.
    speechBubblesEnabled: true,
    onboardingCompleted: stored.onboardingCompleted === true,
    claudeCommandPath: normalizeCommandPath(stored.claudeCommandPath),
    nodeCommandPath: normalizeCommandPath(stored.nodeCommandPath),
    opencodeCommandPath: normalizeCommandPath(stored.opencodeCommandPath),
    openclawCommandPath: normalizeCommandPath(stored.openclawCommandPath),
    petPoolOrder: normalizePetPoolOrder(stored.petPoolOrder),
    preferredVoiceInputDeviceId: normalizeVoiceDeviceId(stored.preferredVoiceInputDeviceId),
    preferredVoiceOutputDeviceId: normalizeVoiceDeviceId(stored.preferredVoiceOutputDeviceId),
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

/** The order in which the file has always been written. What is new may follow at its end. */
const inFileOrder = Object.fromEntries(
  [
    'defaultPetId',
    'openDefaultPetOnLaunch',
    'locale',
    'appearanceTheme',
    'speechBubblesEnabled',
    'petScale',
    'hudScale',
    'waitingAnimationDurationMs',
    'idleCursorGazeEnabled',
    'reactionAnimationOverrides',
    'onboardingCompleted',
    'claudeCommandPath',
    'nodeCommandPath',
    'opencodeCommandPath',
    'openclawCommandPath',
    'petPoolOrder',
    'petPoolEnabled',
    'petConfinementEnabled',
    'petCrossDisplayEnabled',
    'petGravityEnabled',
    'petBounciness',
    'petFloorFriction',
    'personality',
    'voiceAssistantShortcut',
    'preferredVoiceInputDeviceId',
    'preferredVoiceOutputDeviceId',
    'chatShortcut',
  ].map(name => [name, undefined]),
);

const normalizeSettings = (stored: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(settings).map(([name, { repair }]) => [name, repair(stored[name])]),
  ) as Settings;

const hudScaleForPetScale: Record<number, number> = { 0.35: 0.85, 0.5: 0.85, 0.75: 1.1, 1: 1.4, 1.25: 1.7 };

/** The size of the bubble under the pet that goes with a size of the pet. */
export const getHudScaleForPetScale = (petScale: number): number =>
  hudScaleForPetScale[petScale] ?? settings.hudScale.repair(petScale);

/** `null` stands for the device that the system prefers. */
export const normalizeVoiceDeviceId = (value: unknown): string | null =>
  typeof value === 'string' && /^[^\0-\x1f\x7f]{1,512}$/.test(value) && value !== 'default' ? value : null;
