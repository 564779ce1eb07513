/** From a key press to a shortcut's text, and from there to the key caps that people read. */
import { isCanonicalShortcut } from '../../../protocol/accelerator';

export type KeyPress = Pick<KeyboardEvent, 'code' | 'key' | 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey'>;

/** The platform is macOS. Computed once: it doesn't change under a running page. */
export const isMacPlatform = /mac/i.test(globalThis.navigator?.platform ?? '');

const keysByCode: Record<string, string> = {
  ...Object.fromEntries(
    [
      ...['Space', 'Tab', 'Enter', 'Escape', 'Backspace', 'Delete', 'Insert', 'Home', 'End'],
      ...['PageUp', 'PageDown', 'PrintScreen', 'MediaStop', 'MediaPlayPause'],
    ].map(name => [name, name]),
  ),
  NumpadEnter: 'Enter',
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  NumpadAdd: 'Plus',
  NumpadSubtract: '-',
  NumpadDecimal: '.',
  NumpadDivide: '/',
  NumpadMultiply: '*',
  Backquote: '`',
  Minus: '-',
  Equal: '=',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Comma: ',',
  Period: '.',
  Slash: '/',
  CapsLock: 'Capslock',
  NumLock: 'Numlock',
  ScrollLock: 'Scrolllock',
  AudioVolumeUp: 'VolumeUp',
  AudioVolumeDown: 'VolumeDown',
  AudioVolumeMute: 'VolumeMute',
  MediaTrackNext: 'MediaNextTrack',
  MediaTrackPrevious: 'MediaPreviousTrack',
};

export const isModifierKeyCode = (code: string): boolean =>
  /^(Control|Shift|Alt|Meta)(Left|Right)?$/.test(code);

/** Letters and digits count by their place on the keyboard, whatever the layout makes of them. */
export function acceleratorFromKeyEvent(press: KeyPress): string | undefined {
  const key = keyOf(press);
  if (!key) return undefined;
  const accelerator = [
    (press.metaKey || press.ctrlKey) && 'CommandOrControl',
    press.altKey && 'Alt',
    press.shiftKey && 'Shift',
    key,
  ]
    .filter(Boolean)
    .join('+');
  return isCanonicalShortcut(accelerator) ? accelerator : undefined;
}

/**
 * As a shortcut, these would no longer copy, type or select anything anywhere. Programs go by the letter that a key types:
 * the French M stands where others have a semicolon. Only of another alphabet they go by its place.
 */
export function isNeededEverywhere(accelerator: string, signs: Record<string, string> = {}): boolean {
  const [, key] = /^CommandOrControl\+(.)$/u.exec(accelerator) ?? [];
  const sign = key && signs[key];
  const typed = sign && /[^\p{L}]|\p{Script=Latin}/u.test(sign) ? sign : key;
  return (
    /^\p{L}$/u.test(typed ?? '') ||
    (accelerator.startsWith('Shift+') && !isCanonicalShortcut(accelerator.slice('Shift+'.length)))
  );
}

function keyOf({ code, key }: KeyPress): string | undefined {
  const [, plain] = /^(?:Key([A-Z])|(?:Digit|Numpad)(\d)|(F\d+))$/.exec(code)?.filter(Boolean) ?? [];
  if (plain) return plain;
  if (Object.hasOwn(keysByCode, code)) return keysByCode[code];
  return [...key].length === 1 && !/[+\s]/.test(key) ? key.toUpperCase() : undefined;
}

const everywhere: Record<string, string> = {
  Up: '↑',
  Down: '↓',
  Left: '←',
  Right: '→',
  Plus: '+',
  Minus: '-',
  PageUp: 'Page ↑',
  PageDown: 'Page ↓',
  MediaPlayPause: '⏯',
  MediaNextTrack: '⏭',
  MediaPreviousTrack: '⏮',
  MediaStop: '⏹',
  VolumeUp: 'Vol +',
  VolumeDown: 'Vol −',
  VolumeMute: 'Mute',
};
const onMac: Record<string, string> = {
  CommandOrControl: '⌘',
  Command: '⌘',
  Super: '⌘',
  Meta: '⌘',
  Control: '⌃',
  Alt: '⌥',
  Option: '⌥',
  Shift: '⇧',
  Enter: '⏎',
  Backspace: '⌫',
  Delete: '⌦',
  Escape: '⎋',
  Tab: '⇥',
};
const elsewhere: Record<string, string> = {
  CommandOrControl: 'Ctrl',
  Control: 'Ctrl',
  Command: 'Cmd',
  Alt: 'Alt',
  Option: 'Alt',
  Shift: 'Shift',
  Super: 'Win',
  Meta: 'Win',
  Escape: 'Esc',
  Delete: 'Del',
  Insert: 'Ins',
};

/** `signs` are those on the keys of the keyboard in use, where they differ from the keys' names. */
export function acceleratorDisplayParts(
  accelerator: string,
  isMac: boolean,
  signs: Record<string, string> = {},
): string[] {
  if (!accelerator) return [];
  const names = { ...signs, ...(isMac ? onMac : elsewhere), ...everywhere };
  return accelerator.split('+').map(part => names[part] ?? part);
}
