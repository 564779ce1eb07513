/** Keys that work wherever the focus is. */
import type { MODIFIER_ORDER } from '../../../protocol/accelerator';
import type { ReportFailure } from '../emitter';
import type { Shortcuts } from '../platform';
import { physicalKeys } from './physical-keys';
import { answerTo, type XConnection, xConnection } from './x-connection';

/** By their place on the keyboard, or by what they type where no place is known. */
type Keys = { modifiers: number } & ({ codes: number[]; keysym?: never } | { keysym: number; codes?: never });
type Grab = { codes: number[]; modifiers: number; pressed(): void };

const shift = 1;
const control = 4;
const alt = 8;
const superKey = 64;
// Caps Lock and Num Lock count as modifiers, so every combination with them is another key to the server.
const locks = [0, 2, 16, 18];

const modifiers: Record<(typeof MODIFIER_ORDER)[number], number> = {
  CommandOrControl: control,
  Command: superKey,
  Control: control,
  Alt: alt,
  Option: alt,
  Shift: shift,
  Super: superKey,
  Meta: superKey,
};

/** `Control+Shift+K` as the server knows it; nothing for what is no accelerator. */
export function readAccelerator(accelerator: string): Keys | undefined {
  const names = accelerator.split('+');
  const key = names.pop() ?? '';
  const codes = physicalKeys(key);
  // Latin signs are their own keysyms, and a key is found by its unshifted one.
  const keysym = /^[!-~\u00a1-\u00ff]$/.test(key) ? key.toLowerCase().charCodeAt(0) : undefined;
  const found = codes ? { codes } : keysym && { keysym };
  if (!found || !names.every(name => Object.hasOwn(modifiers, name))) return undefined;
  return { ...found, modifiers: names.reduce((all, name) => all | modifiers[name as 'Alt'], 0) };
}

export function createShortcuts(report: ReportFailure): Omit<Shortcuts, 'getKeySigns'> {
  const grabs = new Map<string, Grab>();
  let listening: Promise<XConnection> | undefined;

  function listen(): Promise<XConnection> {
    const connecting = xConnection();
    if (connecting === listening) return connecting;
    listening = connecting;
    return connecting.then(x => {
      let lastRelease = 0;
      x.client.on('event', event => {
        if (event.name === 'KeyRelease') lastRelease = event.time;
        // A key that is held down repeats: each press comes in the same moment as the release before it.
        if (event.name !== 'KeyPress' || event.time === lastRelease) return;
        const held = event.buttons & (shift | control | alt | superKey);
        for (const grab of [...grabs.values()])
          if (grab.codes.includes(event.keycode) && grab.modifiers === held) press(grab);
      });
      return x;
    });
  }

  function press({ pressed }: Grab): void {
    try {
      pressed();
    } catch (error) {
      report('a shortcut failed', error);
    }
  }

  return {
    async register(accelerator, pressed) {
      const keys = readAccelerator(accelerator);
      if (!keys) return 'invalid';
      if (grabs.has(accelerator)) return 'taken';
      let x: XConnection;
      try {
        x = await listen();
      } catch {
        return 'unavailable';
      }
      const codes = keys.codes ?? (await keycodesOf(x, keys.keysym));
      if (codes.length === 0) return 'invalid';
      const { modifiers } = keys;
      const free = await Promise.all(codes.map(code => take(x, code, modifiers)));
      const grab = { codes: codes.filter((_, at) => free[at]), modifiers, pressed };
      // Desktops have uses of their own for the keypad, while the same digit above the letters is free.
      if (grab.codes.length === 0) return 'taken';
      grabs.set(accelerator, grab);
      return 'registered';
    },
    // Under Wayland the X server hears of keys only while an X11 program has the focus.
    reachEverywhere: !process.env.WAYLAND_DISPLAY,
    unregister(accelerator) {
      const grab = grabs.get(accelerator);
      if (!grab || !grabs.delete(accelerator)) return;
      xConnection().then(
        x => release(x, grab),
        () => {},
      );
    },
  };
}

async function take(x: XConnection, code: number, modifiers: number): Promise<boolean> {
  const { client, root } = x;
  const results = await Promise.allSettled(
    locks.map(lock => answerTo<void>(reply => client.GrabKey(root, 0, modifiers | lock, code, 1, 1, reply))),
  );
  const granted = results.every(({ status }) => status === 'fulfilled');
  if (!granted) release(x, { codes: [code], modifiers });
  return granted;
}

function release(
  { client, root }: XConnection,
  { codes, modifiers }: Pick<Grab, 'codes' | 'modifiers'>,
): void {
  for (const code of codes) for (const lock of locks) client.UngrabKey(root, code, modifiers | lock);
}

async function keycodesOf(x: XConnection, keysym: number): Promise<number[]> {
  const { min_keycode: first, max_keycode: last } = x.display;
  const codes = Array.from({ length: last - first + 1 }, (_, at) => first + at);
  const typedBy = await keyboardMap(x);
  // A person who writes in two alphabets has the Latin one behind the other.
  const inFirstLayout = codes.find(code => typedBy(code).slice(0, 2).includes(keysym));
  const found = inFirstLayout ?? codes.find(code => typedBy(code).includes(keysym));
  return found === undefined ? [] : [found];
}

/** What each key types: alone and with Shift, then the same in the second alphabet. */
async function keyboardMap({ client, display }: XConnection): Promise<(code: number) => number[]> {
  const first = display.min_keycode;
  const map = await answerTo<number[][]>(reply =>
    client.GetKeyboardMapping(first, display.max_keycode - first + 1, reply),
  );
  return code => map[code - first] ?? [];
}
