import Gdk from 'gi://Gdk?version=3.0';

const usualDpi = 96;

/** How large the desktop wants its texts, whatever way it or `GDK_DPI_SCALE` says so. 1 is the usual size. */
export function textSize(): number {
  const dpi = Gdk.Screen.get_default().get_resolution();
  return dpi > 0 ? dpi / usualDpi : 1;
}

/** Tells the size, and each new one until it is stopped. The engine enlarges whole pages by it. */
export function followTextSize(follow: (size: number) => void): () => void {
  const screen = Gdk.Screen.get_default();
  const tell = () => follow(textSize());
  const listener = screen.connect('notify::resolution', tell);
  tell();
  return () => screen.disconnect(listener);
}
