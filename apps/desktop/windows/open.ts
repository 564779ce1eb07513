/**
 * Opens an address with the program that the desktop has for it. This is a process of its own, so that the other program
 * gets none of the window process's settings, and doesn't end with it.
 */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import System from 'system';

const loop = new GLib.MainLoop(null, false);
let exitCode = 0;
Gio.AppInfo.launch_default_for_uri_async(System.programArgs[0] ?? '', null, null, (_, result) => {
  try {
    Gio.AppInfo.launch_default_for_uri_finish(result);
  } catch {
    exitCode = 1;
  }
  loop.quit();
});
loop.run();
System.exit(exitCode);
