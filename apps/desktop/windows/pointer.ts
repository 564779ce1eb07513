import Gdk from 'gi://Gdk?version=3.0';
import { isWayland } from './backend';

type Place = { x: number; y: number };

let told: Place = { x: 0, y: 0 };

/** Somebody else shows our pages, and knows where it is. */
export function pointerIsAt(place: Place): void {
  told = place;
}

export const toldPointer = (): Place => told;

/** In logical pixels of the whole desktop. On Wayland GDK only knows its place in whichever window it was over last. */
export function pointerPlace(): Place {
  if (isWayland()) return told;
  const [, x, y] = Gdk.Display.get_default().get_default_seat().get_pointer().get_position();
  return { x, y };
}

const anyButton =
  Gdk.ModifierType.BUTTON1_MASK | Gdk.ModifierType.BUTTON2_MASK | Gdk.ModifierType.BUTTON3_MASK;

/** Whether somebody holds a button down over another program's window. */
export function isPressedElsewhere(): boolean {
  const pointer = Gdk.Display.get_default().get_default_seat().get_pointer();
  const [below, , , held] = Gdk.get_default_root_window().get_device_position(pointer);
  // GDK also knows windows of others that somebody has asked it about.
  const isOwn = below !== null && below.get_window_type() !== Gdk.WindowType.FOREIGN;
  return !isOwn && (held & anyButton) !== 0;
}
