import Gdk from 'gi://Gdk?version=3.0';
import GdkX11 from 'gi://GdkX11?version=3.0';

/** GTK itself talks to Wayland, and not to an X server that runs there. */
export const isWayland = (): boolean => !(Gdk.Display.get_default() instanceof GdkX11.X11Display);
