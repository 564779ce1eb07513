/** What people may choose in the settings. Each setting is declared here and nowhere else. */
import { DEFAULT_TALK_SHORTCUT, isCanonicalShortcut } from './accelerator';
import { boolean, type Check, either, oneOf, optional } from './check';
import { SUPPORTED_LOCALES } from './locales';
import { normalizePetAssistantPersonality, validatePetAssistantPersonalityPatch } from './personality';
import {
  normalizeReactionAnimationOverrides,
  validateReactionAnimationOverrides,
} from './reaction-animations';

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

/** Sizes of the pinned plugin bubble under the pet. */
export const hudScaleOptions: readonly ValueOption[] = [
  { label: 'XS', value: 0.85 },
  { label: 'Small', value: 1.1 },
  { label: 'Medium', value: 1.4 },
  { label: 'Large', value: 1.7 },
  { label: 'Huge', value: 2 },
];

/** How long one round of the waiting animation takes, in milliseconds. */
export const waitingAnimationDurationOptions: readonly ValueOption[] = [
  { label: 'Normal', value: 1010 },
  { label: 'Relaxed', value: 2200 },
];
export const defaultWaitingAnimationDurationMs = 1010;

export const maxPinnedPets = 8;
export const maxPooledPets = 64;

export interface Setting<T, Wanted = T> {
  /** Makes a usable choice of whatever is stored. */
  repair(stored: unknown): T;
  /** Answers what to store, or throws what the user is told. What would be repaired is refused here. */
  accept(wanted: unknown): Wanted;
}

const shortcut = either(oneOf(''), isCanonicalShortcut);

/** In the order in which changes are judged. */
export const settings = {
  openDefaultPetOnLaunch: setting(boolean, true, 'open-on-launch value'),
  petPoolEnabled: setting(boolean, true, 'pet-pool-enabled value'),
  petConfinementEnabled: setting(boolean, true, 'pet-confinement-enabled value'),
  petBounciness: fraction(0.5, 'petBounciness value'),
  petFloorFriction: fraction(0.3, 'petFloorFriction value'),
  petGravityEnabled: setting(boolean, false, 'pet-gravity-enabled value'),
  idleCursorGazeEnabled: setting(boolean, true, 'idle-cursor-gaze-enabled value'),
  petCrossDisplayEnabled: setting(boolean, false, 'pet-cross-display-enabled value'),
  locale: setting(oneOf('system', ...SUPPORTED_LOCALES), 'system', 'locale value'),
  appearanceTheme: setting(oneOf('system', 'light', 'dark'), 'system', 'appearance theme value'),
  petScale: petScale(),
  hudScale: setting(anyOf(hudScaleOptions), 1.1, 'HUD scale value'),
  waitingAnimationDurationMs: setting(
    anyOf(waitingAnimationDurationOptions),
    defaultWaitingAnimationDurationMs,
    'waiting animation duration value',
  ),
  reactionAnimationOverrides: {
    repair: normalizeReactionAnimationOverrides,
    accept: validateReactionAnimationOverrides,
  },
  personality: { repair: normalizePetAssistantPersonality, accept: validatePetAssistantPersonalityPatch },
  // An empty text switches a shortcut off.
  voiceAssistantShortcut: setting(shortcut, DEFAULT_TALK_SHORTCUT, 'voice assistant shortcut'),
  chatShortcut: setting(shortcut, '', 'voice assistant shortcut'),
  petToggleShortcut: setting(shortcut, '', 'voice assistant shortcut'),
  showChatButton: setting(boolean, false, 'chat button visibility value'),
  showTalkButton: setting(boolean, false, 'talk button visibility value'),
  petButtonsPosition: setting(oneOf('left', 'right'), 'right', 'pet buttons position value'),
  petButtonsSize: setting(oneOf('small', 'medium', 'large'), 'medium', 'pet buttons size value'),
  /** Nobody needs to read twice what a hidden pet still does. */
  hasReadOfHiding: setting(optional(oneOf(true)), undefined, 'hiding note value'),
} satisfies Record<string, Setting<unknown>>;

type Declared = typeof settings;

export type Settings = { [K in keyof Declared]: ReturnType<Declared[K]['repair']> };
export type AppearanceTheme = Settings['appearanceTheme'];
export type PetButtonsPosition = Settings['petButtonsPosition'];
export type PetButtonsSize = Settings['petButtonsSize'];

/** How pets look. Their pages get to know no other settings, and are drawn anew when one of these changes. */
export const petLooks = [
  'petScale',
  'hudScale',
  'waitingAnimationDurationMs',
  'reactionAnimationOverrides',
  'showChatButton',
  'showTalkButton',
  'petButtonsPosition',
  'petButtonsSize',
] as const satisfies readonly (keyof Settings)[];

export type PetLooks = Pick<Settings, (typeof petLooks)[number]>;

export const petLooksOf = (settings: Settings): PetLooks =>
  Object.fromEntries(petLooks.map(name => [name, settings[name]])) as unknown as PetLooks;

/** Some settings at once; the personality field by field. */
export type PreferencePatch = { [K in keyof Declared]?: ReturnType<Declared[K]['accept']> };

function setting<T>(fits: Check<T>, usual: NoInfer<T>, name: string): Setting<T> {
  return {
    repair: stored => (fits(stored) ? stored : usual),
    accept(wanted) {
      if (!fits(wanted)) throw new Error(`Invalid ${name}.`);
      return wanted;
    },
  };
}

function fraction(usual: number, name: string): Setting<number> {
  const isFraction = (value: unknown): value is number =>
    typeof value === 'number' && value >= 0 && value <= 1;
  return {
    ...setting(isFraction, usual, name),
    repair: stored => (Number.isFinite(stored) ? Math.min(1, Math.max(0, Number(stored))) : usual),
  };
}

function petScale(): Setting<number> {
  const plain = setting(anyOf(petScaleOptions), 0.75, 'pet scale value');
  // The largest size was withdrawn; who chose it gets the largest there is.
  return { ...plain, repair: stored => plain.repair(stored === 1.5 ? 1.25 : stored) };
}

function anyOf(options: readonly ValueOption[]): Check<number> {
  return oneOf(...options.map(({ value }) => value));
}
