/** Tells what the pointer does on the surface, and lets it drag the pet. */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import type { PointerKind } from '../../protocol/layer-shell';
import type { HostLine } from './host-socket';
import type { Point, Surface } from './surface';

/** As in the pet's page, for which a shorter way is still a click. */
const leastDragPx = 4;
const buttonCodes: Record<number, number> = { 1: 0x110, 2: 0x112, 3: 0x111 };
/** While a button is down, sway counts the pointer from where the surface was at the press; others from where it is now. */
const countsFromPress = GLib.getenv('SWAYSOCK') !== null;

export function followPointer(surface: Surface, host: HostLine): void {
  const { window } = surface;
  let hold: { button: number; pointer: Point; corner: Point } | undefined;
  let isDragged = false;

  /** From the surface's corner. */
  function pointerOf(event: Gdk.Event): Point {
    // A dragged pet has it where it took hold.
    if (hold && isDragged) return hold.pointer;
    const [, x, y] = event.get_coords();
    return { x, y };
  }

  function tell(kind: PointerKind, { x, y }: Point, button = 0): void {
    const frame = surface.frame();
    host.tellPointer(kind, { x: Math.round(x - frame.x), y: Math.round(y - frame.y) }, buttonCodes[button]);
  }

  function drag(event: Gdk.Event): void {
    if (hold?.button !== 1) return;
    const [, x, y] = event.get_coords();
    const way = { x: x - hold.pointer.x, y: y - hold.pointer.y };
    isDragged ||= Math.hypot(way.x, way.y) > leastDragPx;
    if (!isDragged) return;
    const from = countsFromPress ? hold.corner : surface.corner();
    surface.slideTo({ x: Math.round(from.x + way.x), y: Math.round(from.y + way.y) });
    host.tellPosition(surface.corner());
  }

  /** Beyond its monitor's edge, the pet goes over to the next one. */
  function letGo(pointer: Point): void {
    const corner = surface.corner();
    surface.settleAt({ x: corner.x + pointer.x, y: corner.y + pointer.y });
    host.tellPosition(surface.corner());
  }

  const on = (signal: string, react: (event: Gdk.Event) => void) =>
    window.connect(signal, (_: unknown, event: Gdk.Event) => {
      react(event);
      return true;
    });

  window.add_events(
    Gdk.EventMask.POINTER_MOTION_MASK |
      Gdk.EventMask.BUTTON_PRESS_MASK |
      Gdk.EventMask.BUTTON_RELEASE_MASK |
      Gdk.EventMask.ENTER_NOTIFY_MASK |
      Gdk.EventMask.LEAVE_NOTIFY_MASK,
  );
  on('enter-notify-event', event => tell('enter', pointerOf(event)));
  on('leave-notify-event', event => tell('leave', pointerOf(event)));
  on('motion-notify-event', event => {
    drag(event);
    tell('move', pointerOf(event));
  });
  on('button-press-event', event => {
    // The second press of two comes once more, as a double one.
    if (event.get_event_type() !== Gdk.EventType.BUTTON_PRESS) return;
    const [, button] = event.get_button();
    const pointer = pointerOf(event);
    hold ??= { button, pointer, corner: surface.corner() };
    tell('press', pointer, button);
  });
  on('button-release-event', event => {
    const [, button] = event.get_button();
    const pointer = pointerOf(event);
    if (button === hold?.button) {
      if (isDragged) letGo(pointer);
      hold = undefined;
      isDragged = false;
    }
    tell('release', pointer, button);
  });
}
