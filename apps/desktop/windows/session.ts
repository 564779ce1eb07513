/** Tells the host when the desktop turns dark or light, when the screen is locked, and when the machine sleeps. */
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import { askIdleSeconds, darkIs, screenIsLocked, sessionChanged } from '../protocol/window-process';
import { call, onName, onSessionBus, onSignal, sessionBus, systemBus } from './bus';
import type { Host } from './host';
import type { Windows } from './windows';

const idleMonitor = {
  name: 'org.gnome.Mutter.IdleMonitor',
  path: '/org/gnome/Mutter/IdleMonitor/Core',
  iface: 'org.gnome.Mutter.IdleMonitor',
};

export async function reportSession(host: Host, windows: Windows): Promise<void> {
  reportTheme(host);
  host.answer(askIdleSeconds, async () => {
    const bus = await sessionBus();
    if (!bus) throw new Error('There is no session bus');
    const [idleMs] = (await call(bus, idleMonitor, 'GetIdletime', null)).recursiveUnpack() as [number];
    // Mutter counts in milliseconds: 90000 becomes 90.
    return idleMs / 1000;
  });
  // The host, screen savers and login1 may all report the same lock, so only a change is told. It
  // starts as unlocked, so a first unlock tells nothing.
  let isLocked = false;
  const locked = (now: boolean) => {
    if (now !== isLocked) host.tell(sessionChanged, now ? 'lock' : 'unlock');
    isLocked = now;
  };
  host.on(screenIsLocked, now => {
    windows.screenLocked(now);
    locked(now);
  });

  onSessionBus(bus => {
    if (!bus) return;
    // A desktop that signals under two of these names does no harm, since the repeat is dropped.
    for (const saver of ['org.freedesktop.ScreenSaver', 'org.gnome.ScreenSaver', 'org.cinnamon.ScreenSaver'])
      onSignal(bus, saver, 'ActiveChanged', ([active]) => locked(active === true));
  });

  // Comes last, so that without a system bus the theme, the idle time and the screen savers are
  // still followed.
  const system = await systemBus();
  if (!system) return;
  // login1 sends true before the sleep and false after it.
  onSignal(system, 'org.freedesktop.login1.Manager', 'PrepareForSleep', ([starts]) =>
    host.tell(sessionChanged, starts ? 'suspend' : 'resume'),
  );
  onSignal(system, 'org.freedesktop.login1.Session', 'Lock', () => locked(true));
  onSignal(system, 'org.freedesktop.login1.Session', 'Unlock', () => locked(false));
}

const appearance = 'org.freedesktop.appearance';
const portal = {
  name: 'org.freedesktop.portal.Desktop',
  path: '/org/freedesktop/portal/desktop',
  iface: 'org.freedesktop.portal.Settings',
};
/**
 * In the portal's color-scheme 0 is no preference and 2 is light, so both count as not dark.
 */
const prefersDark = 1;

function reportTheme(host: Host): void {
  const settings = Gtk.Settings.get_default();
  // Either sign is enough: the preference, or a theme name that ends like Adwaita-dark.
  const report = () =>
    host.tell(
      darkIs,
      settings.gtk_application_prefer_dark_theme || /[-:]dark$/i.test(settings.gtk_theme_name ?? ''),
    );
  settings.connect('notify::gtk-theme-name', report);
  settings.connect('notify::gtk-application-prefer-dark-theme', report);
  report();

  // Newer desktops say it only here. Pages follow the setting of GTK.
  const follow = (scheme: unknown) => {
    // This sets off the notify handler above, which tells the host.
    settings.gtk_application_prefer_dark_theme = scheme === prefersDark;
  };
  onSessionBus(bus => {
    if (!bus) return;
    onSignal(bus, portal.iface, 'SettingChanged', ([group, key, value]) => {
      if (group === appearance && key === 'color-scheme') follow(value);
    });
    // At the session's start the portal often comes later than the program.
    onName(bus, portal.name, async isThere => {
      if (!isThere) return;
      const question = new GLib.Variant('(ss)', [appearance, 'color-scheme']);
      // A portal that fails to answer leaves the GTK setting as it was.
      const answer = await call(bus, portal, 'Read', question).catch(() => undefined);
      // Read wraps the value in two variants; the recursive unpacking opens both.
      if (answer) follow((answer.recursiveUnpack() as unknown[])[0]);
    });
  });
}
