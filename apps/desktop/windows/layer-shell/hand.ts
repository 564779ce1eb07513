/** Tells what the pointer does on the pet, and lets it carry the pet along. */
import Gdk from 'gi://Gdk?version=3.0';
import type Gtk from 'gi://Gtk?version=3.0';
import type { PointerKind } from '../../protocol/layer-shell';
import type { HostLine } from './host-socket';
import type { Point } from './sheet';
import type { Surface } from './surface';

/** As in the pet's page, for which a shorter way is still a click. */
const leastDragPx = 4;
const buttonCodes: Record<number, number> = { 1: 0x110, 2: 0x112, 3: 0x111 };

/** Answers what has to hear of each window that shows the pet. */
export function createHand(surface: () => Surface, host: HostLine): (window: Gtk.Window) => void {
  /** While the left button is down: the pointer and the pet's corner at the press. */
  let hold: { pointer: Point; corner: Point } | undefined;
  let isCarrying = false;

  function pointerOf(event: Gdk.Event): Point {
    // It has the pet where it took hold.
    if (hold && isCarrying) return hold.pointer;
    const [, x, y] = event.get_coords();
    return { x, y };
  }

  function tell(kind: PointerKind, { x, y }: Point, button = 0): void {
    const frame = surface().frame();
    host.tellPointer(kind, { x: Math.round(x - frame.x), y: Math.round(y - frame.y) }, buttonCodes[button]);
  }

  function press(event: Gdk.Event): void {
    // The second press of two comes once more, as a double one.
    if (event.get_event_type() !== Gdk.EventType.BUTTON_PRESS) return;
    const [, button] = event.get_button();
    const pointer = pointerOf(event);
    if (button === 1) hold = { pointer, corner: surface().corner() };
    tell('press', pointer, button);
  }

  function move(event: Gdk.Event): void {
    if (hold) {
      const [, x, y] = event.get_coords();
      const way = { x: x - hold.pointer.x, y: y - hold.pointer.y };
      isCarrying ||= Math.hypot(way.x, way.y) > leastDragPx;
      if (isCarrying) {
        surface().carryTo({
          x: Math.round(hold.corner.x + way.x),
          y: Math.round(hold.corner.y + way.y),
        });
        host.tellPosition(surface().corner());
      }
    }
    tell('move', pointerOf(event));
  }

  function release(event: Gdk.Event): void {
    const [, button] = event.get_button();
    const pointer = pointerOf(event);
    if (button === 1) {
      if (isCarrying) {
        const { x, y } = surface().corner();
        surface().putDown({ x: x + pointer.x, y: y + pointer.y });
        host.tellPosition(surface().corner());
      }
      hold = undefined;
      isCarrying = false;
    }
    tell('release', pointer, button);
  }

  return window => {
    const on = (signal: string, react: (event: Gdk.Event) => void) =>
      window.connect(signal, (_: unknown, event: Gdk.Event) => {
        if (surface().isOn(window)) react(event);
        return true;
      });
    window.add_events(
      Gdk.EventMask.POINTER_MOTION_MASK |
        Gdk.EventMask.BUTTON_PRESS_MASK |
        Gdk.EventMask.BUTTON_RELEASE_MASK |
        Gdk.EventMask.ENTER_NOTIFY_MASK |
        Gdk.EventMask.LEAVE_NOTIFY_MASK,
    );
    on('enter-notify-event', event => {
      surface().expectCarrying();
      tell('enter', pointerOf(event));
    });
    on('leave-notify-event', event => tell('leave', pointerOf(event)));
    on('motion-notify-event', move);
    on('button-press-event', press);
    on('button-release-event', release);
  };
}
