import GdkPixbuf from 'gi://GdkPixbuf';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import type { WireBitmap, WirePicture } from '../protocol/window-process';
import { newFileName, pathOf } from './exchange';
import type { Host } from './host';

export function loadPicture({ path, size }: WirePicture): GdkPixbuf.Pixbuf {
  if (!size) return GdkPixbuf.Pixbuf.new_from_file(path);
  const pixels = new GLib.Bytes(GLib.file_get_contents(path)[1]);
  const { width, height } = size;
  return GdkPixbuf.Pixbuf.new_from_bytes(pixels, GdkPixbuf.Colorspace.RGB, true, 8, width, height, width * 4);
}

/** Lays it into a file for the host. */
export function sendPicture(host: Host, picture: GdkPixbuf.Pixbuf, scale: number): WireBitmap {
  const [width, height, rowBytes] = [picture.get_width(), picture.get_height(), picture.get_rowstride()];
  // To the garbage collector a picture is a few bytes, so it would let large ones pile up.
  host.worked(rowBytes * height * 2);
  const file = newFileName();
  GLib.file_set_contents(pathOf(file), picture.get_pixels());
  return { width, height, scale, rowBytes, file };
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
