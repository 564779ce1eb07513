/**
 * Shows one pet above everything else, where the desktop has a layer shell. The host tells its pictures and its place over
 * a socket, and hears of the pointer. The program ends with that connection.
 */
import Gdk from 'gi://Gdk?version=3.0';
import Gtk from 'gi://Gtk?version=3.0';
import GtkLayerShell from 'gi://GtkLayerShell?version=0.1';
import System from 'system';
import { hostTags, noPlaceHere } from '../../protocol/layer-shell';
import { followPointer } from './hand';
import { listenToHost } from './host-socket';
import { openSurface } from './surface';

/**
 * Flags and values are read in pairs, in whatever order they come: `--width 300` stores '300'
 * under '--width'. When a flag is given twice, the later value stays.
 */
const options: Record<string, string> = {};
for (let at = 0; at < System.programArgs.length; at += 2)
  options[System.programArgs[at] as string] = System.programArgs[at + 1] as string;
const { '--socket': socket, '--width': width, '--height': height, '--x': x, '--y': y } = options;
// The values are still strings here, so a place of '0' passes and only a missing or empty one ends
// the program.
if (!socket || !width || !height || !x || !y)
  end('usage: burrowly-wayland-helper --socket PATH --width N --height N --x N --y N');

// Has to come before GTK is initialised, which picks the backend and opens the display.
Gdk.set_allowed_backends('wayland');
if (!Gtk.init_check(null)[0]) end('no Wayland display answers');
if (!GtkLayerShell.is_supported()) end('this desktop has no layer shell');

/**
 * `surface` is set further down, so no message may be handled before `openSurface` has returned.
 */
const host = listenToHost(socket, (tag, body) => {
  // A function, so that the eight bytes are read only for a move: a shorter body would throw.
  const corner = () => ({ x: body.getInt32(0, true), y: body.getInt32(4, true) });
  if (tag === hostTags.frame) surface.showFrame(body);
  else if (tag === hostTags.scale) surface.setScale(body.getInt32(0, true));
  else if (tag === hostTags.move) surface.moveTo(corner());
  else if (tag === hostTags.show) surface.setVisible(true);
  else if (tag === hostTags.hide) surface.setVisible(false);
  else if (tag === hostTags.quit) System.exit(0);
});
const surface = openSurface(
  { width: Number(width), height: Number(height) },
  { x: Number(x), y: Number(y) },
  host.tellReady,
);
followPointer(surface, host);
Gtk.main();

/**
 * The declared `never` lets the compiler take the options as strings after the check above.
 */
function end(reason: string): never {
  console.error(reason);
  System.exit(noPlaceHere);
}
