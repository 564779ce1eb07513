/** Lets a page feel what a pointer does that GTK knows nothing of. */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import type WebKit from 'gi://WebKit2?version=4.1';
import type { WireTouch } from '../protocol/window-process';
import { pointerIsAt } from './pointer';

const buttons = { left: 1, middle: 2, right: 3 };
/**
 * One bit for each button, so that `held` can carry several at once.
 */
const masks = {
  left: Gdk.ModifierType.BUTTON1_MASK,
  middle: Gdk.ModifierType.BUTTON2_MASK,
  right: Gdk.ModifierType.BUTTON3_MASK,
};

/**
 * Hands each touch straight to the view's own handlers as a GDK event. What is held is remembered
 * between calls, so a move after a press carries that button's mask, and a page can tell a drag
 * from a hover.
 */
export function createHand(view: WebKit.WebView): (touch: WireTouch) => void {
  let held = 0;
  forgiveMissingDevice();

  function fill<E extends Gdk.EventMotion | Gdk.EventButton>(
    event: E,
    type: Gdk.EventType,
    touch: WireTouch,
  ): E {
    const { at, pointer } = touch;
    // GDK counts time in milliseconds, GLib's clock in microseconds.
    return Object.assign(event, {
      type,
      window: view.get_window(),
      time: GLib.get_monotonic_time() / 1000,
      x: at.x,
      y: at.y,
      x_root: pointer.x,
      y_root: pointer.y,
      // As before the event.
      state: held,
    });
  }

  return touch => {
    const { kind, button, pointer } = touch;
    pointerIsAt(pointer);
    if (kind === 'move') {
      view.vfunc_motion_notify_event(fill(new Gdk.EventMotion(), Gdk.EventType.MOTION_NOTIFY, touch));
      return;
    }
    const isPress = kind === 'press';
    const event = fill(
      new Gdk.EventButton(),
      isPress ? Gdk.EventType.BUTTON_PRESS : Gdk.EventType.BUTTON_RELEASE,
      touch,
    );
    event.button = buttons[button];
    if (isPress) {
      view.vfunc_button_press_event(event);
      // Changed only once the event is filled: a first left press says 0, its release
      // BUTTON1_MASK.
      held |= masks[button];
    } else {
      view.vfunc_button_release_event(event);
      held &= ~masks[button];
    }
  };
}

let isForgiven = false;

/** WebKit asks each event for its device, and GDK complains that these have none. */
function forgiveMissingDevice(): void {
  // The log handler counts for the whole process, so one serves every view.
  if (isForgiven) return;
  isForgiven = true;
  // Replaces the default for critical messages of this domain, so all others must be passed on to
  // it.
  GLib.log_set_handler('Gdk', GLib.LogLevelFlags.LEVEL_CRITICAL, (domain, level, message) => {
    if (!message.startsWith('gdk_device_get_source')) GLib.log_default_handler(domain, level, message, null);
  });
}
