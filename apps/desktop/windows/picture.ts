import GdkPixbuf from 'gi://GdkPixbuf';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import type { WirePicture } from '../protocol/window-process';

export function loadPicture({ path, size }: WirePicture): GdkPixbuf.Pixbuf {
  if (!size) return GdkPixbuf.Pixbuf.new_from_file(path);
  const pixels = new GLib.Bytes(GLib.file_get_contents(path)[1]);
  const { width, height } = size;
  return GdkPixbuf.Pixbuf.new_from_bytes(pixels, GdkPixbuf.Colorspace.RGB, true, 8, width, height, width * 4);
}

export const setDefaultIcon = (path: string): void =>
  orGoWithout(() => Gtk.Window.set_default_icon_from_file(path));

export const setIcon = (window: Gtk.Window, picture: WirePicture): void =>
  orGoWithout(() => window.set_icon(loadPicture(picture)));

/** A damaged picture costs the icon, not the window. */
function orGoWithout(set: () => void): void {
  try {
    set();
  } catch (error) {
    console.error(`window process: no icon: ${error}`);
  }
}
