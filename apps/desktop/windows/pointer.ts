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
