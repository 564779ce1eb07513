import Gtk from 'gi://Gtk?version=3.0';

const usualDpi = 96 * 1024;

/**
 * Tells how large the desktop wants its texts, and each new size until it is stopped. 1 is the usual one. The engine enlarges
 * whole pages by it.
 */
export function followTextSize(follow: (size: number) => void): () => void {
  const settings = Gtk.Settings.get_default();
  const tell = () => follow(settings.gtk_xft_dpi > 0 ? settings.gtk_xft_dpi / usualDpi : 1);
  const listener = settings.connect('notify::gtk-xft-dpi', tell);
  tell();
  return () => settings.disconnect(listener);
}
