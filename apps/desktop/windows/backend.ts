import Gdk from 'gi://Gdk?version=3.0';

/** GTK itself talks to Wayland, and not to an X server that runs there. */
export const isWayland = (): boolean => Gdk.Display.get_default().get_name().startsWith('wayland');
