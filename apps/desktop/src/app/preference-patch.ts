/** Judges what the settings page asks to change. What the state would quietly repair is refused here. */
import { validateVoiceAssistantShortcut } from '../../protocol/accelerator';
import { isRecord } from '../../protocol/check';
import type { PreferencePatch } from '../../protocol/preferences';
import { isSupportedLocale } from '../i18n';
import { normalizeWaitingAnimationDurationMs, validateReactionAnimationOverrides } from '../pets';
import { validatePetAssistantPersonalityPatch } from './state/personality';
import {
  normalizeAppearanceTheme,
  normalizeHudScale,
  normalizePetButtonsPosition,
  normalizePetButtonsSize,
  normalizePetScale,
} from './state/preferences';

/** Answers the value to store, or throws what the user is told. */
type Rule = (value: unknown) => unknown;

/** What the settings page may change, in the order in which it is judged. Other keys are passed over. */
const rules: Record<keyof PreferencePatch, Rule> = {
  openDefaultPetOnLaunch: flag('open-on-launch'),
  petPoolEnabled: flag('pet-pool-enabled'),
  petConfinementEnabled: flag('pet-confinement-enabled'),
  petBounciness: fraction('petBounciness'),
  petFloorFriction: fraction('petFloorFriction'),
  petGravityEnabled: flag('pet-gravity-enabled'),
  idleCursorGazeEnabled: flag('idle-cursor-gaze-enabled'),
  petCrossDisplayEnabled: flag('pet-cross-display-enabled'),
  locale: accept('locale', value => value === 'system' || isSupportedLocale(value)),
  appearanceTheme: unchangedBy(normalizeAppearanceTheme, 'appearance theme'),
  petScale: unchangedBy(normalizePetScale, 'pet scale'),
  hudScale: unchangedBy(normalizeHudScale, 'HUD scale'),
  waitingAnimationDurationMs: unchangedBy(normalizeWaitingAnimationDurationMs, 'waiting animation duration'),
  reactionAnimationOverrides: validateReactionAnimationOverrides,
  personality: validatePetAssistantPersonalityPatch,
  voiceAssistantShortcut: shortcut,
  chatShortcut: shortcut,
  petToggleShortcut: shortcut,
  showChatButton: flag('chat button visibility'),
  showTalkButton: flag('talk button visibility'),
  petButtonsPosition: unchangedBy(normalizePetButtonsPosition, 'pet buttons position'),
  petButtonsSize: unchangedBy(normalizePetButtonsSize, 'pet buttons size'),
};

export function validatePreferencePatch(patch: unknown): PreferencePatch {
  if (!isRecord(patch)) throw new Error('Invalid preferences patch.');
  return Object.fromEntries(
    Object.entries(rules)
      .filter(([key]) => key in patch)
      .map(([key, rule]) => [key, rule(patch[key])]),
  );
}

function accept(name: string, fits: (value: unknown) => boolean): Rule {
  return value => {
    if (!fits(value)) throw new Error(`Invalid ${name} value.`);
    return value;
  };
}

function flag(name: string): Rule {
  return accept(name, value => typeof value === 'boolean');
}

function fraction(name: string): Rule {
  return accept(name, value => typeof value === 'number' && value >= 0 && value <= 1);
}

function unchangedBy(normalize: (value: unknown) => unknown, name: string): Rule {
  return accept(name, value => normalize(value) === value);
}

function shortcut(value: unknown): unknown {
  return value === '' ? value : validateVoiceAssistantShortcut(value);
}
