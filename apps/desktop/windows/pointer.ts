import Gdk from 'gi://Gdk?version=3.0';

/** Where the pointer is now, in logical pixels of the whole desktop. */
export function pointerPlace(): { x: number; y: number } {
  const [, x, y] = Gdk.Display.get_default().get_default_seat().get_pointer().get_position();
  return { x, y };
}
