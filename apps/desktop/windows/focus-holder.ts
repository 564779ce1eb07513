/**
 * A window that nobody sees, with the focus. When it closes, a Wayland desktop returns the focus to whichever of its windows had
 * it before, which no X11 program can name.
 */
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import { isWayland } from './backend';

/** Whether an X11 program's windows stand there among those of Wayland. Sway would tile the holder of the focus. */
export const isUnderWayland = (): boolean =>
  GLib.getenv('WAYLAND_DISPLAY') !== null && GLib.getenv('SWAYSOCK') === null && !isWayland();

export function openFocusHolder(time: number): Gtk.Window {
  const holder = new Gtk.Window({ type: Gtk.WindowType.TOPLEVEL, title: '' });
  holder.set_visual(holder.get_screen().get_rgba_visual());
  holder.set_app_paintable(true);
  holder.set_decorated(false);
  holder.set_skip_taskbar_hint(true);
  holder.set_skip_pager_hint(true);
  holder.set_default_size(1, 1);
  holder.present_with_time(time);
  return holder;
}

/** How long the focus may take to come, if it comes. */
const longestHoldMs = 1000;

/** For a window that took the focus from one of Wayland's. */
export function returnFocusToWayland(time: number): void {
  const holder = openFocusHolder(time);
  let isClosed = false;
  const close = () => {
    if (!isClosed) holder.destroy();
    isClosed = true;
    return false;
  };
  holder.connect('notify::is-active', () => GLib.idle_add(GLib.PRIORITY_DEFAULT, close));
  GLib.timeout_add(GLib.PRIORITY_DEFAULT, longestHoldMs, close);
}
