/** What people type before the page can take it waits, and then arrives in its order. */
import Gdk from 'gi://Gdk?version=3.0';
import type Gtk from 'gi://Gtk?version=3.0';

export interface EarlyKeys {
  /** From here on they wait. */
  hold(): void;
  /** Whether the event is a key's that waits now. */
  keep(event: Gdk.Event): boolean;
  handOver(): void;
  forget(): void;
}

export function createEarlyKeys(widget: Gtk.Widget): EarlyKeys {
  let waiting: Gdk.Event[] | undefined;

  function take(): Gdk.Event[] {
    const keys = waiting ?? [];
    waiting = undefined;
    return keys;
  }

  return {
    hold() {
      waiting ??= [];
    },
    keep(event) {
      if (!waiting || !keyEvents.includes(event.get_event_type())) return false;
      waiting.push(event.copy());
      return true;
    },
    handOver() {
      for (const key of take()) widget.event(key);
    },
    forget: () => void take(),
  };
}

const keyEvents = [Gdk.EventType.KEY_PRESS, Gdk.EventType.KEY_RELEASE];
