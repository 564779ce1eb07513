/*
 * Keeps the last icon and menu on this side and passes them as orders to the window process, whose
 * reports tell whether the tray is shown and which menu number was chosen. Orders are dropped
 * while no process runs, so `rebuild` sends everything again to a new one.
 */
import { setTrayIcon, setTrayMenu, trayIsShown, trayItemChosen } from '../../../protocol/window-process';
import type { Picture, Tray } from '../platform';
import type { Exchange } from './exchange';
import { numberedMenu } from './menu-numbers';
import type { WindowProcess } from './window-process';

export interface TrayMirror {
  readonly tray: Tray;
  /** Tells a new window process icon and menu. */
  rebuild(): void;
}

export function createTray(gtk: WindowProcess, exchange: Exchange): TrayMirror {
  let icon: { picture: Picture; tooltip: string } | undefined;
  let menu = numberedMenu([]);

  let isShown = true;

  gtk.on(trayIsShown, now => {
    isShown = now;
  });
  gtk.on(trayItemChosen, number => menu.choose(number));

  // Before the first `setIcon` there is no icon to send, and `rebuild` then sends the menu alone.
  const sendIcon = () => icon && gtk.order(setTrayIcon, exchange.keep(icon.picture), icon.tooltip);
  const sendMenu = () => gtk.order(setTrayMenu, menu.items);

  return {
    tray: {
      setIcon(picture, tooltip) {
        icon = { picture, tooltip };
        sendIcon();
      },
      setMenu(items) {
        const before = JSON.stringify(menu.items);
        menu = numberedMenu(items);
        // It is made anew whenever something in it may have changed, which mostly nothing has.
        if (JSON.stringify(menu.items) !== before) sendMenu();
      },
      isShown: () => isShown,
    },
    rebuild() {
      sendIcon();
      sendMenu();
    },
  };
}
