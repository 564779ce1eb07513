/** The window process: it shows windows, menus and dialogs, and knows nothing of what they are for. */
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import WebKit from 'gi://WebKit2?version=4.1';
import System from 'system';
import { ping, startOptions, windowsReady } from '../protocol/window-process';
import { isWayland } from './backend';
import { serveClipboard } from './clipboard';
import { serveDialogs } from './dialogs';
import { reportDisplays } from './displays';
import { setExchangeFolder } from './exchange';
import { connectToHost } from './host';
import { serveKdeShortcuts } from './kde-shortcuts';
import { serveKeyboard } from './keyboard';
import { serveMachine } from './machine';
import { serveMenus } from './menus';
import { serveNotifications } from './notifications';
import { setDefaultIcon } from './picture';
import { serveSecretKey } from './secrets';
import { reportSession } from './session';
import { serveTray } from './tray';
import { createWebSession } from './web-session';
import { createWindows } from './windows';

/**
 * Without an argument this parses to null, so the check below ends the start with its own message.
 */
const options: unknown = JSON.parse(System.programArgs[0] ?? 'null');
if (!startOptions(options)) throw new Error('The host gave no start options');

// Set before GTK is initialised, since GDK takes the window class from the program name then.
GLib.set_prgname(options.name.toLowerCase());
GLib.set_application_name(options.name);
const [hasDisplay] = Gtk.init_check(null);
// No window can be built without a display, so the process ends before it connects to the host.
if (!hasDisplay) {
  console.error('window process: no display answers');
  System.exit(3);
}

if (options.icon) setDefaultIcon(options.icon);
setExchangeFolder(options.exchange);
const host = connectToHost(3, () => System.exit(0));
host.answer(ping, () => null);
/**
 * Made before the menus, dialogs and session report, which are all given these windows.
 */
const windows = createWindows(host, createWebSession(host), options.scripts);
serveMenus(host, windows);
serveDialogs(host, windows);
serveTray(host, options.name);
serveNotifications(host, options.name);
serveKdeShortcuts(host, options.name);
serveKeyboard(host);
serveClipboard(host);
serveSecretKey(host, options.name);
reportSession(host, windows);
serveMachine(host);
// Comes after the other services are registered: once told that the windows are ready, the host
// may ask for any of them.
reportDisplays(host, () => host.tell(windowsReady, isWayland() ? 'wayland' : 'x11'));
// The engine loads its graphics with the first view, which takes as long as the host needs now to order one.
GLib.idle_add(GLib.PRIORITY_DEFAULT, () => {
  // Ephemeral, so this throwaway view leaves no website data on disk. It is destroyed at once, and
  // returning false keeps the idle callback from running again.
  const website_data_manager = new WebKit.WebsiteDataManager({ is_ephemeral: true });
  new WebKit.WebView({ web_context: new WebKit.WebContext({ website_data_manager }) }).destroy();
  host.collectSoon();
  return false;
});
// Blocks here and delivers the events. The idle work above can't begin before this loop runs.
Gtk.main();
