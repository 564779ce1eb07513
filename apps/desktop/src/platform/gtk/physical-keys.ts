/**
 * The keys of a keyboard by their place, whatever its layout makes of them. A shortcut is recorded that way, so it must
 * be taken that way too: German and American keyboards type Y and Z with each other's key.
 */
import type { SPECIAL_KEYS } from '../../../protocol/accelerator';

type SpecialKey = (typeof SPECIAL_KEYS)[number];

// The X server's numbers are those of the kernel and eight more.

const special: Record<SpecialKey, number[]> = {
  Space: [65],
  Tab: [23],
  Enter: [36, 104],
  Escape: [9],
  Backspace: [22],
  Delete: [119],
  Insert: [118],
  Home: [110],
  End: [115],
  PageUp: [112],
  PageDown: [117],
  Up: [111],
  Down: [116],
  Left: [113],
  Right: [114],
  Plus: [86],
  Minus: [20, 82],
  PrintScreen: [107],
  Capslock: [66],
  Numlock: [77],
  Scrolllock: [78],
  VolumeUp: [123],
  VolumeDown: [122],
  VolumeMute: [121],
  MediaNextTrack: [171],
  MediaPreviousTrack: [173],
  MediaStop: [174],
  MediaPlayPause: [172],
};

/** Signs in the order of an American keyboard, each row from its first key on. */
const rows = { 10: '1234567890-=', 24: 'QWERTYUIOP[]', 38: "ASDFGHJKL;'`", 51: '\\ZXCVBNM,./' };
const keypad = { 79: '789-456', 86: ' 1230.', 63: '*', 106: '/' };

const signs = new Map<string, number[]>();
for (const part of [rows, keypad])
  for (const [first, keys] of Object.entries(part))
    for (const [at, sign] of [...keys].entries())
      signs.set(sign, [...(signs.get(sign) ?? []), Number(first) + at]);
signs.delete(' ');

function functionKey(key: string): number[] | undefined {
  const number = Number(/^F([1-9]|1\d|2[0-4])$/.exec(key)?.[1]);
  if (!number) return undefined;
  if (number <= 10) return [66 + number];
  return [number <= 12 ? 84 + number : 178 + number];
}

const firstDeadKey = 0xfe50;
const accents = '`´^~¯˘˙¨˚˝ˇ¸˛';

function signOf(keysym: number): string {
  const accent = accents[keysym - firstDeadKey];
  if (accent) return accent;
  const code = keysym >= 0x0100_0000 ? keysym - 0x0100_0000 : keysym;
  if (code <= 0x20 || (code > 0xff && code === keysym)) return '';
  const sign = String.fromCodePoint(code);
  const upper = sign.toUpperCase();
  return upper.length === 1 ? upper : sign;
}

/**
 * What people read on the keys whose name is something else. `typedBy` gives a key's signs: French digits need Shift, and
 * Latin letters may stand behind those of another alphabet. A name that the keypad has as well stands for both keys.
 */
export function keySigns(typedBy: (code: number) => number[]): Record<string, string> {
  const others: Record<string, string> = {};
  for (const [name, [code = 0, onKeypad]] of signs) {
    const typed = typedBy(code).map(signOf).filter(Boolean);
    if (typed[0] && !typed.includes(name)) others[name] = onKeypad ? `${typed[0]} ${name}` : typed[0];
  }
  return others;
}

/** Every key that is recorded under this name. None for what only some layout types. */
export const physicalKeys = (key: string): number[] | undefined =>
  Object.hasOwn(special, key) ? special[key as SpecialKey] : (functionKey(key) ?? signs.get(key));
