/**
 * What panels leave free on each monitor under X11. GDK knows that of all monitors where the desktop tells it, as GNOME does,
 * else only of the first one.
 */
import Gdk from 'gi://Gdk?version=3.0';
import GdkX11 from 'gi://GdkX11?version=3.0';
import { type Panel, sides } from './beside-panels';

/** GDK gives each number as a long. */
const bytesEach = 8;
const numbersOfStrut = 12;

/** None where GDK knows better. */
export function findPanels(): Panel[] {
  const screen = Gdk.Screen.get_default();
  const atom = (name: string) => Gdk.Atom.intern(name, false);
  if (Gdk.Display.get_default().get_n_monitors() < 2) return [];
  if (!(screen instanceof GdkX11.X11Screen) || screen.supports_net_wm_hint(atom('_GTK_WORKAREAS'))) return [];
  const [strut, cardinal] = [atom('_NET_WM_STRUT_PARTIAL'), atom('CARDINAL')];
  // A window that closes meanwhile would end this process.
  Gdk.error_trap_push();
  const told = (screen.get_window_stack() ?? []).map(window =>
    Gdk.property_get(window, strut, cardinal, 0, 4 * numbersOfStrut, 0),
  );
  Gdk.error_trap_pop();
  return told.flatMap(([isSet, , , bytes]) => (isSet ? panelsOf(Uint8Array.from(bytes)) : []));
}

function panelsOf(bytes: Uint8Array): Panel[] {
  if (bytes.length < bytesEach * numbersOfStrut) return [];
  const root = Gdk.get_default_root_window();
  const view = new DataView(bytes.buffer);
  // The server counts in the display's own pixels.
  const read = (at: number) => view.getUint32(at * bytesEach, true) / root.get_scale_factor();
  return sides.flatMap((side, at) => {
    const depth = read(at);
    if (depth === 0) return [];
    const end =
      side === 'right' ? root.get_width() - depth : side === 'bottom' ? root.get_height() - depth : depth;
    return [{ side, end, from: read(4 + 2 * at), to: read(5 + 2 * at) }];
  });
}
