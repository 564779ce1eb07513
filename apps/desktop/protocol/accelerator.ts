/** The one spelling in which keyboard shortcuts are stored, shown and registered, such as `CommandOrControl+Shift+K`. */

export const DEFAULT_TALK_SHORTCUT = 'CommandOrControl+Shift+Space';

/** Modifiers in the order in which they are written. */
export const MODIFIER_ORDER = [
  'CommandOrControl',
  'Command',
  'Control',
  'Alt',
  'Option',
  'Shift',
  'Super',
  'Meta',
] as const;

/** Keys that may stand without a modifier, as F1 to F24 may. */
export const BARE_BINDABLE_KEYS = [
  'PrintScreen',
  'VolumeUp',
  'VolumeDown',
  'VolumeMute',
  'MediaNextTrack',
  'MediaPreviousTrack',
  'MediaStop',
  'MediaPlayPause',
] as const;

export const SPECIAL_KEYS = [
  'Space',
  'Tab',
  'Enter',
  'Escape',
  'Backspace',
  'Delete',
  'Insert',
  'Home',
  'End',
  'PageUp',
  'PageDown',
  'Up',
  'Down',
  'Left',
  'Right',
  'Plus',
  'Minus',
  'Capslock',
  'Numlock',
  'Scrolllock',
  ...BARE_BINDABLE_KEYS,
] as const;

const functionKey = /^F([1-9]|1\d|2[0-4])$/;

export function isCanonicalShortcut(value: unknown): value is string {
  if (typeof value !== 'string' || value.length < 2 || value.length > 80 || /\s/.test(value)) return false;
  const modifiers = value.split('+');
  const key = modifiers.pop() as string;
  const places = modifiers.map(name => (MODIFIER_ORDER as readonly string[]).indexOf(name));
  const inOrder = places.every((place, at) => place > (places[at - 1] ?? -1));
  return inOrder && isValidAcceleratorKey(key) && (modifiers.length > 0 || isBareBindable(key));
}

function isValidAcceleratorKey(key: string): boolean {
  if (key.length === 1) return !/[a-z+\s]/.test(key);
  return functionKey.test(key) || (SPECIAL_KEYS as readonly string[]).includes(key);
}

const isBareBindable = (key: string): boolean =>
  functionKey.test(key) || (BARE_BINDABLE_KEYS as readonly string[]).includes(key);
