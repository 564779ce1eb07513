/** The part of GStreamer that the sound processes use, as gjs offers it. */

declare module 'gi://Gst?version=1.0' {
  import type GObject from 'gi://GObject';

  namespace Gst {
    enum State {
      /**
       * GStreamer's own enum also has a READY state between NULL and PAUSED. No numbers are given
       * here, so the values come from the library at run time: PAUSED is 3 there, not the 1 that
       * counting this list from zero would suggest.
       */
      NULL,
      PAUSED,
      PLAYING,
    }
    enum StateChangeReturn {
      FAILURE,
    }
    enum MessageType {
      DEVICE_REMOVED,
    }
    interface Message {
      get_structure(): { to_string(): string } | null;
      type: MessageType;
      src: unknown;
      parse_error(): [{ message: string }, string];
      /**
       * In the order old state, new state, and the state still pending.
       */
      parse_state_changed(): [State, State, State];
      parse_device_removed(): Device;
    }
    interface Bus extends GObject.Object {
      /**
       * Makes the bus emit its messages as signals, which needs a running GLib main loop to
       * deliver them.
       */
      add_signal_watch(): void;
    }
    interface Element extends GObject.Object {
      device: string | null;
      set_state(state: State): StateChangeReturn;
      send_event(event: Event): boolean;
      get_bus(): Bus;
    }
    interface Pipeline extends Element {
      get_by_name(name: string): Element;
    }
    class Event {
      static new_eos(): Event;
    }
    interface Structure {
      get_string(name: string): string | null;
      /**
       * The first value tells whether the field exists as a boolean, the second is its content, so
       * `[true, false]` and `[false, false]` mean different things.
       */
      get_boolean(name: string): [boolean, boolean];
    }
    interface Device {
      get_device_class(): string;
      get_display_name(): string;
      get_properties(): Structure | null;
      create_element(name: string | null): Element | null;
    }
    interface DeviceProvider {
      start(): boolean;
      get_devices(): Device[];
      get_bus(): Bus;
    }
    class DeviceProviderFactory {
      static get_by_name(name: string): DeviceProvider | null;
    }
    function init(args: null): void;
    function parse_launch(description: string): Pipeline;
  }
  export default Gst;
}
