/**
 * Where no desktop tells that the screen is locked: a program covers it then with a window that no window manager knows, and
 * holds the keyboard.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { XEvent } from 'x11';
import type { Size } from '../platform';
import { answerTo, type XConnection } from './x-connection';

/** Some take the keyboard a moment after the screen. */
const looks = 20;
const lookEveryMs = 100;

/** Whoever calls it has the server tell of all windows that come and go. */
export function watchLock(
  { client, root }: XConnection,
  coversMonitor: (size: Size) => boolean,
  changed: (isLocked: boolean) => void,
): void {
  const covers = new Set<number>();

  async function isKeyboardHeld(): Promise<boolean> {
    const status = await answerTo<number>(reply => client.GrabKeyboard(root, 0, 0, 1, 1, reply));
    if (status === 0) client.UngrabKeyboard(0);
    return status !== 0;
  }

  async function lookAt(window: number): Promise<void> {
    if (!coversMonitor(await answerTo<Size>(reply => client.GetGeometry(window, reply)))) return;
    covers.add(window);
    for (let look = 0; look < looks && covers.has(window); look++, await sleep(lookEveryMs))
      if (await isKeyboardHeld()) return changed(true);
    covers.delete(window);
  }

  client.on('event', ({ name, wid = 0, overrideRedirect }: XEvent) => {
    // It may be gone again.
    if (name === 'MapNotify' && overrideRedirect) lookAt(wid).catch(() => covers.delete(wid));
    if ((name === 'UnmapNotify' || name === 'DestroyNotify') && covers.delete(wid) && covers.size === 0)
      changed(false);
  });
}
