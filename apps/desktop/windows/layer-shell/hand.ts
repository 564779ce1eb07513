/** Tells what the pointer does on the pet, and lets it carry the pet along. */
import Gdk from 'gi://Gdk?version=3.0';
import type { PointerKind } from '../../protocol/layer-shell';
import type { Point } from './frame';
import type { HostLine } from './host-socket';
import type { Surface } from './surface';

/** As in the pet's page, for which a shorter way is still a click. */
const leastDragPx = 4;
const buttonCodes: Record<number, number> = { 1: 0x110, 2: 0x112, 3: 0x111 };

export function followPointer(surface: Surface, host: HostLine): void {
  const { window } = surface;
  /** While the left button is down: the pointer and the pet's corner at the press. */
  let hold: { pointer: Point; corner: Point; isCarrying: boolean } | undefined;

  function pointerOf(event: Gdk.Event): Point {
    // It has the pet where it took hold.
    if (hold?.isCarrying) return hold.pointer;
    const [, x, y] = event.get_coords();
    return { x, y };
  }

  function tell(kind: PointerKind, { x, y }: Point, button = 0): void {
    const frame = surface.frame();
    host.tellPointer(kind, { x: Math.round(x - frame.x), y: Math.round(y - frame.y) }, buttonCodes[button]);
  }

  function press(event: Gdk.Event): void {
    // The second press of two comes once more, as a double one.
    if (event.get_event_type() !== Gdk.EventType.BUTTON_PRESS) return;
    const [, button] = event.get_button();
    if (button === 1) hold = undefined;
    const pointer = pointerOf(event);
    if (button === 1) hold = { pointer, corner: surface.corner(), isCarrying: false };
    tell('press', pointer, button);
  }

  function carry(event: Gdk.Event): void {
    if (!hold) return;
    const { pointer, corner } = hold;
    const [, x, y] = event.get_coords();
    const way = { x: Math.round(x - pointer.x), y: Math.round(y - pointer.y) };
    hold.isCarrying ||= Math.hypot(way.x, way.y) > leastDragPx;
    if (!hold.isCarrying) return;
    surface.carryTo({ x: corner.x + way.x, y: corner.y + way.y });
    host.tellPosition(surface.corner());
  }

  function release(event: Gdk.Event): void {
    const [, button] = event.get_button();
    const pointer = pointerOf(event);
    if (button === 1 && hold?.isCarrying) {
      const { x, y } = surface.corner();
      surface.putDown({ x: x + pointer.x, y: y + pointer.y });
      host.tellPosition(surface.corner());
    }
    if (button === 1) hold = undefined;
    tell('release', pointer, button);
  }

  window.add_events(
    Gdk.EventMask.POINTER_MOTION_MASK |
      Gdk.EventMask.BUTTON_PRESS_MASK |
      Gdk.EventMask.BUTTON_RELEASE_MASK |
      Gdk.EventMask.ENTER_NOTIFY_MASK |
      Gdk.EventMask.LEAVE_NOTIFY_MASK,
  );
  const on = (signal: string, react: (event: Gdk.Event) => void) =>
    window.connect(signal, (_: unknown, event: Gdk.Event) => {
      react(event);
      return true;
    });
  on('button-press-event', press);
  on('button-release-event', release);
  on('motion-notify-event', event => {
    carry(event);
    tell('move', pointerOf(event));
  });
  on('enter-notify-event', event => tell('enter', pointerOf(event)));
  on('leave-notify-event', event => tell('leave', pointerOf(event)));
}
