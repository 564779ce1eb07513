/** Keys that work wherever the focus is. */
import type { MODIFIER_ORDER, SPECIAL_KEYS } from '../../../protocol/accelerator';
import type { ReportFailure } from '../emitter';
import type { Shortcuts } from '../platform';
import { answerTo, type XConnection, xConnection } from './x-connection';

type Keys = { keysym: number; modifiers: number };
type Grab = { code: number; modifiers: number; pressed(): void };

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

const keysyms: Record<(typeof SPECIAL_KEYS)[number], number> = {
  Space: 0x20,
  Tab: 0xff09,
  Enter: 0xff0d,
  Escape: 0xff1b,
  Backspace: 0xff08,
  Delete: 0xffff,
  Insert: 0xff63,
  Home: 0xff50,
  End: 0xff57,
  PageUp: 0xff55,
  PageDown: 0xff56,
  Up: 0xff52,
  Down: 0xff54,
  Left: 0xff51,
  Right: 0xff53,
  Plus: 0x2b,
  Minus: 0x2d,
  PrintScreen: 0xff61,
  Capslock: 0xffe5,
  Numlock: 0xff7f,
  Scrolllock: 0xff14,
  VolumeUp: 0x1008ff13,
  VolumeDown: 0x1008ff11,
  VolumeMute: 0x1008ff12,
  MediaNextTrack: 0x1008ff17,
  MediaPreviousTrack: 0x1008ff16,
  MediaStop: 0x1008ff15,
  MediaPlayPause: 0x1008ff14,
};
const keysymOfF1 = 0xffbe;

/** `Control+Shift+K` as the server knows it; nothing for what is no accelerator. */
export function readAccelerator(accelerator: string): Keys | undefined {
  const names = accelerator.split('+');
  const keysym = keysymOf(names.pop() ?? '');
  if (keysym === undefined || !names.every(name => Object.hasOwn(modifiers, name))) return undefined;
  return { keysym, modifiers: names.reduce((all, name) => all | modifiers[name as 'Alt'], 0) };
}

function keysymOf(key: string): number | undefined {
  if (Object.hasOwn(keysyms, key)) return keysyms[key as 'Space'];
  const functionKey = /^F([1-9]|1\d|2[0-4])$/.exec(key);
  if (functionKey) return keysymOfF1 + Number(functionKey[1]) - 1;
  // Latin signs are their own keysyms, and a key is found by its unshifted one.
  return /^[!-~\u00a1-\u00ff]$/.test(key) ? key.toLowerCase().charCodeAt(0) : undefined;
}

export function createShortcuts(report: ReportFailure): Shortcuts {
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
          if (grab.code === event.keycode && grab.modifiers === held) press(grab);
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
      const code = await keycodeOf(x, keys.keysym);
      if (code === undefined) return 'invalid';
      const grab = { code, modifiers: keys.modifiers, pressed };
      if (!(await take(x, grab))) return 'taken';
      grabs.set(accelerator, grab);
      return 'registered';
    },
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

async function take(x: XConnection, grab: Grab): Promise<boolean> {
  const { client, root } = x;
  const results = await Promise.allSettled(
    locks.map(lock =>
      answerTo<void>(reply => client.GrabKey(root, 0, grab.modifiers | lock, grab.code, 1, 1, reply)),
    ),
  );
  const granted = results.every(({ status }) => status === 'fulfilled');
  if (!granted) release(x, grab);
  return granted;
}

function release({ client, root }: XConnection, { code, modifiers }: Grab): void {
  for (const lock of locks) client.UngrabKey(root, code, modifiers | lock);
}

async function keycodeOf({ client, display }: XConnection, keysym: number): Promise<number | undefined> {
  const first = display.min_keycode;
  const map = await answerTo<number[][]>(reply =>
    client.GetKeyboardMapping(first, display.max_keycode - first + 1, reply),
  );
  // A person who writes in two alphabets has the Latin one behind the other.
  const inFirstLayout = map.findIndex(keysyms => keysyms.slice(0, 2).includes(keysym));
  const at = inFirstLayout < 0 ? map.findIndex(keysyms => keysyms.includes(keysym)) : inFirstLayout;
  return at < 0 ? undefined : first + at;
}
