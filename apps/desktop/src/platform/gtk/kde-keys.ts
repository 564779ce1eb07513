/**
 * The numbers by which KDE knows keys. It goes by what a key types rather than by its place, so a sign has the number of
 * whatever the keyboard in use types there.
 */
import type { SPECIAL_KEYS } from '../../../protocol/accelerator';
import { readAccelerator } from './shortcuts';

type SpecialKey = (typeof SPECIAL_KEYS)[number];

const shift = 0x0200_0000;
/** From the X server's modifiers: Shift, Control, Alt and Super. */
const modifierNumbers = { 1: shift, 4: 0x0400_0000, 8: 0x0800_0000, 64: 0x1000_0000 };

const special: Record<SpecialKey, number[]> = {
  Space: [0x20],
  Tab: [0x0100_0001],
  Enter: [0x0100_0004, 0x0100_0005],
  Escape: [0x0100_0000],
  Backspace: [0x0100_0003],
  Delete: [0x0100_0007],
  Insert: [0x0100_0006],
  Home: [0x0100_0010],
  End: [0x0100_0011],
  PageUp: [0x0100_0016],
  PageDown: [0x0100_0017],
  Up: [0x0100_0013],
  Down: [0x0100_0015],
  Left: [0x0100_0012],
  Right: [0x0100_0014],
  Plus: [0x2b],
  Minus: [0x2d],
  PrintScreen: [0x0100_0009],
  Capslock: [0x0100_0024],
  Numlock: [0x0100_0025],
  Scrolllock: [0x0100_0026],
  VolumeUp: [0x0100_0072],
  VolumeDown: [0x0100_0070],
  VolumeMute: [0x0100_0071],
  MediaNextTrack: [0x0100_0083],
  MediaPreviousTrack: [0x0100_0082],
  MediaStop: [0x0100_0081],
  MediaPlayPause: [0x0100_0080],
};
const beforeF1 = 0x0100_002f;

/** `typedBy` gives a key's signs, each alone and then with Shift. None for what is no accelerator. */
export function kdeKeys(accelerator: string, typedBy: (code: number) => number[]): number[] {
  const keys = readAccelerator(accelerator);
  if (!keys) return [];
  const modifiers = Object.entries(modifierNumbers).reduce(
    (all, [bit, number]) => (keys.modifiers & Number(bit) ? all | number : all),
    0,
  );
  const name = accelerator.slice(accelerator.lastIndexOf('+') + 1);
  const named = Object.hasOwn(special, name) ? special[name as SpecialKey] : functionKey(name);
  if (named) return named.map(key => key | modifiers);
  if (!keys.codes) return [upperCase(keys.keysym) | modifiers];
  const typed = keys.codes.flatMap(code => sign(typedBy(code), modifiers));
  return [...new Set(typed)];
}

const functionKey = (name: string): number[] | undefined =>
  /^F\d+$/.test(name) ? [beforeF1 + Number(name.slice(1))] : undefined;

function sign(typed: number[], modifiers: number): number[] {
  // Behind an alphabet that isn't Latin stands the one that is.
  const at = typed.findIndex((keysym, place) => place % 2 === 0 && isLatin(keysym));
  const [alone, shifted] = typed.slice(at, at + 2);
  if (at < 0 || alone === undefined) return keypadSign(typed[0]).map(key => key | modifiers);
  // Shift is used up where it makes another sign, and stays with a letter.
  const isOther = shifted !== undefined && isLatin(shifted) && upperCase(shifted) !== upperCase(alone);
  return modifiers & shift && isOther ? [shifted | (modifiers & ~shift)] : [upperCase(alone) | modifiers];
}

const isLatin = (keysym: number): boolean => keysym > 0x20 && keysym <= 0xff;
const upperCase = (keysym: number): number => {
  const upper = String.fromCharCode(keysym).toUpperCase();
  return upper.length === 1 && upper.charCodeAt(0) <= 0xff ? upper.charCodeAt(0) : keysym;
};

/** Digits are found by the keys above the letters. */
const keypadSign = (keysym = 0): number[] => (keysym >= 0xffaa && keysym <= 0xffaf ? [keysym & 0x7f] : []);
