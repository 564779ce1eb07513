/*
 * Shows notices through the window process and keeps their click callbacks here, under a running
 * number that comes back with the click.
 */
import { notificationClicked, showNotification } from '../../../protocol/window-process';
import type { Notifications } from '../platform';
import type { WindowProcess } from './window-process';

// Notices stay in the desktop's list, where they may be clicked much later.
const rememberedClicks = 50;

export function createNotifications(gtk: WindowProcess): Notifications {
  const clicks = new Map<number, () => void>();
  let lastNumber = 0;

  gtk.on(notificationClicked, number => {
    clicks.get(number)?.();
    // A callback runs for one click at most.
    clicks.delete(number);
  });

  return {
    show({ title, body, audible = false, clicked }) {
      const number = ++lastNumber;
      if (clicked) clicks.set(number, clicked);
      // Notice 51 drops the callback of notice 1, so the map can't grow without end.
      clicks.delete(number - rememberedClicks);
      const notice = { title, body, clickable: clicked !== undefined, audible };
      return gtk.ask(showNotification, number, notice).catch(() => false);
    },
  };
}
