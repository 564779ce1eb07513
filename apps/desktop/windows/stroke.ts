/**
 * The way of the pointer while its left button is held, by the display's clock. On a busy machine pages and host hear of
 * it late, and a flick would look like a pet that is put down.
 */
import Gdk from 'gi://Gdk?version=3.0';
import { pointerStroke } from '../protocol/window-process';
import type { Host } from './host';

const leftButton = 1;
/** A tenth of a second of a quick mouse. */
const mostSteps = 100;

export function createStroke(host: Host): (surface: Gdk.Window | null, event: Gdk.Event) => void {
  let steps: { x: number; y: number; time: number }[] | undefined;

  function add(event: Gdk.Event): void {
    const [, x, y] = event.get_root_coords();
    steps = [
      ...(steps ?? []).slice(1 - mostSteps),
      { x: Math.floor(x), y: Math.floor(y), time: event.get_time() },
    ];
  }

  return (surface, event) => {
    const type = event.get_event_type();
    if (type === Gdk.EventType.MOTION_NOTIFY) {
      if (steps) add(event);
      return;
    }
    const isPress = type === Gdk.EventType.BUTTON_PRESS;
    if (!isPress && type !== Gdk.EventType.BUTTON_RELEASE) return;
    if (event.get_button()[1] !== leftButton) return;
    const letGo = event.get_time();
    host.tell(
      pointerStroke,
      isPress ? [] : (steps ?? []).map(({ x, y, time }) => ({ x, y, agoMs: letGo - time })),
    );
    steps = undefined;
    if (isPress) add(event);
    // Otherwise GDK would keep only the last of the moves that have come in meanwhile.
    surface?.set_event_compression(!isPress);
  };
}
