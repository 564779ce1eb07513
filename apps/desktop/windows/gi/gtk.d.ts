/** The part of GTK 3 and GDK that the window process uses, as gjs offers it. */

declare module 'gi://GdkPixbuf' {
  import type GLib from 'gi://GLib';

  namespace GdkPixbuf {
    enum Colorspace {
      RGB,
    }
    enum InterpType {
      BILINEAR,
    }
    class Pixbuf {
      static new_from_file(path: string): Pixbuf;
      /**
       * `rowBytes` is the distance between the starts of two rows. With 8 bits per sample and
       * alpha, a picture 10 pixels wide needs at least 40.
       */
      static new_from_bytes(
        bytes: GLib.Bytes,
        colours: Colorspace,
        hasAlpha: boolean,
        bitsPerSample: number,
        width: number,
        height: number,
        rowBytes: number,
      ): Pixbuf;
      /**
       * Leaves this picture as it is and returns a new one with an alpha channel. With
       * `substitute`, pixels of exactly the given colour become transparent; without it, the three
       * colour numbers have no effect.
       */
      add_alpha(substitute: boolean, red: number, green: number, blue: number): Pixbuf;
      scale_simple(width: number, height: number, interpolation: InterpType): Pixbuf;
      get_pixels(): Uint8Array;
      get_width(): number;
      get_height(): number;
      /**
       * Rows can be padded, so a pixel starts at `y * rowstride + x * channels`, not at a multiple
       * of the width. Three RGB pixels fill 9 bytes, but with a rowstride of 12 the third row
       * starts at 24, not 18.
       */
      get_rowstride(): number;
    }
  }
  export default GdkPixbuf;
}

declare module 'gi://Gdk?version=3.0' {
  import type GObject from 'gi://GObject';
  import type Cairo from 'cairo';

  namespace Gdk {
    class Rectangle {
      constructor(fields?: { x: number; y: number; width: number; height: number });
      x: number;
      y: number;
      width: number;
      height: number;
    }
    class RGBA {
      constructor(fields: { red: number; green: number; blue: number; alpha: number });
      /**
       * Writes the parsed colour into this object and returns false for text that it cannot read,
       * so the result has to be checked before the object is used.
       */
      parse(text: string): boolean;
    }
    enum Gravity {
      NORTH_WEST,
    }
    enum WindowTypeHint {
      DIALOG,
      DOCK,
      NOTIFICATION,
    }
    enum WindowState {
      ICONIFIED,
    }
    // Each member is one bit. They are joined with `|` before they go to `add_events`, which takes
    // a plain number.
    enum EventMask {
      POINTER_MOTION_MASK,
      BUTTON_PRESS_MASK,
      BUTTON_RELEASE_MASK,
      ENTER_NOTIFY_MASK,
      LEAVE_NOTIFY_MASK,
    }
    enum EventType {
      MOTION_NOTIFY,
      BUTTON_PRESS,
      BUTTON_RELEASE,
      KEY_PRESS,
      KEY_RELEASE,
      TOUCHPAD_PINCH,
    }
    interface Event {
      get_event_type(): EventType;
      /**
       * The getters that start with `known` exist because not every kind of event carries a button
       * or coordinates. When `known` is false, the numbers after it mean nothing.
       */
      get_button(): [known: boolean, button: number];
      get_coords(): [known: boolean, x: number, y: number];
      get_root_coords(): [known: boolean, x: number, y: number];
      get_time(): number;
      copy(): Event;
    }
    // Bits that are tested with `&`, since several can be held at once: Shift is 1 and the first
    // button is 256, so both together arrive as 257.
    enum ModifierType {
      SHIFT_MASK,
      BUTTON1_MASK,
      BUTTON2_MASK,
      BUTTON3_MASK,
    }
    /** Made by hand, for a widget's own handler. */
    class EventMotion {
      type: EventType;
      window: Window | null;
      time: number;
      x: number;
      y: number;
      x_root: number;
      y_root: number;
      state: number;
    }
    class EventButton extends EventMotion {
      button: number;
    }
    // Has no members, so TypeScript accepts nearly any value in its place. Treat it as a handle to
    // pass on to `set_visual`.
    interface Visual {}
    class Keymap {
      static get_for_display(display: Display): Keymap;
      get_entries_for_keycode(code: number): [known: boolean, places: { group: number }[] | null];
      /**
       * `group` is the keyboard layout, as found in the `places` of `get_entries_for_keycode`. The
       * library returns further values after the key, which this tuple leaves out.
       */
      translate_keyboard_state(code: number, state: number, group: number): [known: boolean, key: number];
    }
    interface Device {
      get_position(): [screen: Screen, x: number, y: number];
    }
    interface Seat {
      get_pointer(): Device;
    }
    interface Monitor {
      get_geometry(): Rectangle;
      /**
       * The geometry without the room that panels and docks reserve, where the desktop reports it.
       * Both rectangles are in application pixels: at a scale factor of 2, a width of 1280 covers
       * 2560 device pixels.
       */
      get_workarea(): Rectangle;
      get_scale_factor(): number;
      is_primary(): boolean;
    }
    class Display implements GObject.Object {
      static get_default(): Display;
      static open(name: string): Display | null;
      close(): void;
      get_name(): string;
      /**
       * Sends the waiting requests and, on X11, waits until the server has handled them.
       */
      sync(): void;
      get_default_seat(): Seat;
      get_n_monitors(): number;
      /**
       * Takes an index from 0 to `get_n_monitors() - 1` and gives null outside that range, which
       * can also happen when a monitor is unplugged between the two calls.
       */
      get_monitor(at: number): Monitor | null;
      /**
       * `never[]` lets a handler declare whatever parameters it likes, so the compiler does not
       * check them against the signal. The number returned is what `disconnect` takes.
       */
      connect(signal: string, handler: (...args: never[]) => unknown): number;
      disconnect(handler: number): void;
    }
    class Screen implements GObject.Object {
      static get_default(): Screen;
      get_rgba_visual(): Visual | null;
      get_active_window(): Window | null;
      /**
       * Ordered from the bottom window to the top one. It is null where the window manager does
       * not publish the stack.
       */
      get_window_stack(): Window[] | null;
      get_monitor_plug_name(at: number): string | null;
      get_resolution(): number;
      connect(signal: string, handler: (...args: never[]) => unknown): number;
      disconnect(handler: number): void;
    }
    class Window {
      set_background_rgba(color: RGBA): void;
      set_opacity(opacity: number): void;
      get_position(): [x: number, y: number];
      /**
       * Relative to the root window, while `get_position` is relative to the parent window. The
       * first number carries no information.
       */
      get_origin(): [unused: number, x: number, y: number];
      move_resize(x: number, y: number, width: number, height: number): void;
      get_width(): number;
      get_height(): number;
      get_state(): WindowState;
      get_scale_factor(): number;
      connect(signal: string, handler: (...args: never[]) => unknown): number;
      create_similar_surface(content: Cairo.Content, width: number, height: number): Cairo.Surface;
      raise(): void;
      focus(time: number): void;
      /**
       * With compression on, GDK merges pointer motion into about one event per frame; turning it
       * off delivers the moves in between as well.
       */
      set_event_compression(compressed: boolean): void;
      /** `below` the pointer, where GDK knows it. */
      get_device_position(device: Device): [below: Window | null, x: number, y: number, held: ModifierType];
      get_window_type(): WindowType;
      set_functions(functions: WMFunction): void;
    }
    enum WMFunction {
      MOVE,
      RESIZE,
      CLOSE,
    }
    enum WindowType {
      FOREIGN,
    }
    class Geometry {
      constructor(limits: { max_width: number; max_height: number });
    }
    enum WindowHints {
      /**
       * Tells GTK which fields of the `Geometry` count. A maximum size that is passed without this
       * flag is ignored.
       */
      MAX_SIZE,
    }
    function get_default_root_window(): Window;
    class Atom {
      static intern(name: string, onlyIfExists: boolean): Atom;
    }
    function pixbuf_get_from_surface(
      surface: Cairo.Surface,
      x: number,
      y: number,
      width: number,
      height: number,
    ): GdkPixbuf.Pixbuf;
    // `scale` is the number of picture pixels per drawn pixel: a picture of 64 by 64 with scale 2
    // is drawn 32 by 32, sharp on a monitor of scale 2. With 0, the scale of `like` is used.
    function cairo_surface_create_from_pixbuf(
      picture: GdkPixbuf.Pixbuf,
      scale: number,
      like: Window | null,
    ): Cairo.Surface;
    function cairo_set_source_window(context: Cairo.Context, window: Window, x: number, y: number): void;
    /** Before the first window. */
    function set_allowed_backends(names: string): void;
    // `offset` counts units of four bytes, `length` counts bytes. `format` is the size of one item
    // in bits, but X11 hands over items of format 32 as C longs: on 64-bit Linux, two of them take
    // 16 bytes, not 8.
    function property_get(
      window: Window,
      property: Atom,
      type: Atom,
      offset: number,
      length: number,
      remove: 0 | 1,
    ): [isSet: boolean, type: Atom, format: number, bytes: Iterable<number>];
    // By default an X error ends the process, for example when another program's window has gone
    // in the meantime. Each push needs its own pop, which waits for the outstanding requests and
    // returns the error code, or 0 if there was none.
    function error_trap_push(): void;
    function error_trap_pop(): number;
  }
  export default Gdk;
}

declare module 'gi://Atk?version=1.0' {
  namespace Atk {
    function get_root(): { emit(signal: 'announcement', text: string): void };
  }
  export default Atk;
}

declare module 'gi://Pango' {
  namespace Pango {
    class Language {
      static from_string(tag: string): Language;
    }
    class Context {
      set_language(language: Language): void;
    }
    enum WrapMode {
      WORD_CHAR,
    }
    class AttrList {
      insert(attribute: object): void;
    }
    // With false, Pango draws no hyphen where it breaks a line inside a word, which matters for
    // text such as paths that must read exactly as it is.
    function attr_insert_hyphens_new(inserts: boolean): object;
  }
  export default Pango;
}

declare module 'gi://GdkX11?version=3.0' {
  import type Gdk from 'gi://Gdk?version=3.0';

  namespace GdkX11 {
    // Under Wayland the default display is of another class, so calls in this namespace need a
    // check that the display is an X11 one.
    class X11Display extends Gdk.Display {}
    class X11Screen extends Gdk.Screen {
      /** Whether the window manager does. */
      supports_net_wm_hint(property: Gdk.Atom): boolean;
    }
    class X11Window extends Gdk.Window {
      get_xid(): number;
      get_screen(): Gdk.Screen & { get_window_manager_name(): string };
    }
    // Waits for a property event on the given window. The window must therefore have property
    // changes in its event mask, or the call hangs.
    function x11_get_server_time(window: Gdk.Window): number;
  }
  export default GdkX11;
}

declare module 'gi://Gtk?version=3.0' {
  import type Gdk from 'gi://Gdk?version=3.0';
  import type GObject from 'gi://GObject';
  import type Pango from 'gi://Pango';
  import type Cairo from 'cairo';

  namespace Gtk {
    // The first value is false when no display can be opened, where plain `init` would end the
    // process.
    function init_check(args: null): [boolean, ...unknown[]];
    // Blocks until the main loop is told to quit, so setup has to come before it or run from a
    // callback.
    function main(): void;
    function grab_get_current(): Widget | null;

    class Widget implements GObject.Object {
      connect(signal: string, handler: (...args: never[]) => unknown): number;
      /**
       * Runs the handler after the widget's own default handler, while `connect` usually runs it
       * before. For drawing, this decides which of the two paints on top.
       */
      connect_after(signal: string, handler: (...args: never[]) => unknown): number;
      disconnect(handler: number): void;
      show(): void;
      show_all(): void;
      hide(): void;
      destroy(): void;
      /**
       * Creates the GDK window without showing it. Until then `get_window` returns null.
       */
      realize(): void;
      /**
       * Passes an event through the widget's handlers as if it had arrived from the display, and
       * returns whether one of them dealt with it.
       */
      event(event: Gdk.Event): boolean;
      get_mapped(): boolean;
      get_has_tooltip(): boolean;
      set_has_tooltip(has: boolean): void;
      get_window(): Gdk.Window | null;
      vfunc_motion_notify_event(event: Gdk.EventMotion): boolean;
      vfunc_button_press_event(event: Gdk.EventButton): boolean;
      vfunc_button_release_event(event: Gdk.EventButton): boolean;
      get_allocated_width(): number;
      get_allocated_height(): number;
      /** The least, and the one that it would like. */
      get_preferred_height(): [number, number];
      get_scale_factor(): number;
      queue_draw_area(x: number, y: number, width: number, height: number): void;
      draw(context: Cairo.Context): void;
      set_sensitive(sensitive: boolean): void;
      set_opacity(opacity: number): void;
      set_size_request(width: number, height: number): void;
      set_visible(visible: boolean): void;
      get_visible(): boolean;
      add_events(events: number): void;
      /**
       * Has to be set before the widget is realized, because the GDK window is created with it. A
       * window needs the visual with alpha before its background can be see-through.
       */
      set_visual(visual: Gdk.Visual | null): void;
      set_app_paintable(paintable: boolean): void;
      get_screen(): Gdk.Screen;
      get_style_context(): StyleContext;
      get_pango_context(): Pango.Context;
      shape_combine_region(region: Cairo.Region | null): void;
      /**
       * Limits where the window takes the pointer without changing what is drawn. An empty region
       * lets clicks fall through everywhere, and null makes the whole window take them again.
       */
      input_shape_combine_region(region: Cairo.Region | null): void;
    }

    class OffscreenWindow extends Widget {
      add(child: Widget): void;
      get_pixbuf(): GdkPixbuf.Pixbuf;
      get_surface(): Cairo.Surface;
    }

    class Container extends Widget {
      /** Also what it holds for itself, such as a button's label. */
      forall(visit: (child: Widget) => void): void;
    }

    class CssProvider {
      load_from_data(rules: string): void;
    }
    class StyleContext {
      /**
       * Applies the rules to every widget on the screen, whereas `add_provider` on one context
       * styles that widget alone and not its children.
       */
      static add_provider_for_screen(screen: Gdk.Screen, provider: CssProvider, priority: number): void;
      add_provider(provider: CssProvider, priority: number): void;
    }
    // The value is 600: above the theme (200) and the settings (400), below the user's own style
    // sheet (800).
    const STYLE_PROVIDER_PRIORITY_APPLICATION: number;

    // A POPUP is not managed by the window manager on X11, so it gets no frame and should not be
    // used for ordinary windows or dialogs.
    enum WindowType {
      TOPLEVEL,
      POPUP,
    }
    class Window extends Widget {
      constructor(options: { type: WindowType; title: string });
      static list_toplevels(): Window[];
      set_geometry_hints(widget: null, geometry: Gdk.Geometry, mask: Gdk.WindowHints): void;
      static set_default_icon_from_file(path: string): boolean;
      /**
       * Stands before the general overload because TypeScript takes the first that fits, and this
       * one gives the handler typed parameters. A handler that returns true stops the drawing that
       * would follow.
       */
      connect(signal: 'draw', handler: (window: Window, context: Cairo.Context) => boolean): number;
      connect(signal: string, handler: (...args: never[]) => unknown): number;
      readonly is_active: boolean;
      add(child: Widget): void;
      get_child(): Widget | null;
      /**
       * A request to the window manager, which may place the window elsewhere. Wayland gives
       * ordinary windows no way to choose their position.
       */
      move(x: number, y: number): void;
      resize(width: number, height: number): void;
      get_position(): [x: number, y: number];
      get_size(): [width: number, height: number];
      /**
       * `time` should come from the user's action that led here. Window managers compare it with
       * the last activity and may refuse the focus to a window with an older stamp.
       */
      present_with_time(time: number): void;
      /**
       * Takes coordinates relative to the root window, as `get_root_coords` gives them. From then
       * on the window manager holds the pointer, so the release of the button may not reach the
       * widget.
       */
      begin_move_drag(button: number, x: number, y: number, time: number): void;
      iconify(): void;
      deiconify(): void;
      stick(): void;
      unstick(): void;
      set_title(title: string): void;
      set_default_size(width: number, height: number): void;
      set_decorated(decorated: boolean): void;
      set_resizable(resizable: boolean): void;
      set_titlebar(bar: Widget): void;
      set_type_hint(hint: Gdk.WindowTypeHint): void;
      set_keep_above(above: boolean): void;
      set_skip_taskbar_hint(skip: boolean): void;
      set_skip_pager_hint(skip: boolean): void;
      set_accept_focus(accept: boolean): void;
      set_focus_on_map(focus: boolean): void;
      set_icon(picture: GdkPixbuf.Pixbuf): void;
      set_transient_for(parent: Window | null): void;
    }

    enum MessageType {
      INFO,
      WARNING,
      QUESTION,
      ERROR,
    }
    enum WindowPosition {
      CENTER,
      CENTER_ON_PARENT,
    }
    class Label extends Widget {
      set_line_wrap_mode(mode: Pango.WrapMode): void;
      get_attributes(): Pango.AttrList | null;
      set_attributes(attributes: Pango.AttrList): void;
      get_text(): string;
      /**
       * Is -1 when no maximum has been set.
       */
      get_max_width_chars(): number;
      set_width_chars(characters: number): void;
    }
    class MessageDialog extends Window {
      constructor(options: {
        message_type: MessageType;
        title: string;
        text: string;
        secondary_text?: string;
        transient_for: Window | null;
        window_position: WindowPosition;
      });
      connect(signal: 'response', handler: (dialog: MessageDialog, response: number) => void): number;
      connect(signal: string, handler: () => unknown): number;
      /**
       * `response` comes back through the 'response' signal. GTK's own codes are negative, such as
       * -3 for ACCEPT and -4 for a closed dialog, so numbers from 0 upwards cannot clash with
       * them.
       */
      add_button(label: string, response: number): Widget;
      set_default_response(response: number): void;
      /** Holds the message, and the detail below it. */
      get_message_area(): Box;
      present(): void;
    }
    class Box extends Widget {
      add(child: Widget): void;
      remove(child: Widget): void;
      get_children(): Widget[];
    }
    enum PolicyType {
      NEVER,
    }
    class ScrolledWindow extends Widget {
      constructor(options: {
        hscrollbar_policy: PolicyType;
        propagate_natural_width: boolean;
        min_content_height: number;
        overlay_scrolling: boolean;
      });
      add(child: Widget): void;
      get_child(): Widget | null;
    }
    class TreeView extends Widget {
      get_column(index: number): TreeViewColumn;
    }
    class TreeViewColumn {
      /** Of the row that was measured last. */
      cell_get_size(area: null): [x: number, y: number, width: number, height: number];
      get_cells(): CellRenderer[];
      /**
       * Makes the tree view measure the column again; needed after a change to its cells' padding
       * or fixed size.
       */
      queue_resize(): void;
    }
    class CellRenderer {
      /**
       * Added both above and below the content: a value of 4 makes the cell 8 pixels taller.
       */
      ypad: number;
      set_fixed_size(width: number, height: number): void;
    }

    enum ResponseType {
      ACCEPT,
    }
    enum FileChooserAction {
      OPEN,
      SELECT_FOLDER,
      SAVE,
    }
    class FileFilter {
      set_name(name: string): void;
      add_pattern(pattern: string): void;
    }
    class FileChooserDialog extends Window {}
    // Not a widget, and GTK keeps no reference to it. The caller must hold on to it until the
    // response arrives, or garbage collection can take the dialog away.
    class FileChooserNative {
      constructor(options: {
        title: string;
        action: FileChooserAction;
        transient_for: Window | null;
        select_multiple: boolean;
        do_overwrite_confirmation: boolean;
        /** `null`: as the system calls it. */
        accept_label: string | null;
      });
      connect(signal: 'response', handler: (chooser: FileChooserNative, response: number) => void): number;
      /**
       * For the SAVE action: it fills in the name of a file that need not exist yet.
       */
      set_current_name(name: string): void;
      set_current_folder(path: string): boolean;
      add_filter(filter: FileFilter): void;
      get_filenames(): string[];
      show(): void;
      destroy(): void;
    }

    class Clipboard {
      static get(selection: Gdk.Atom): Clipboard;
      /**
       * Returns at once and calls back later, with null when the clipboard holds no text.
       */
      request_text(received: (clipboard: Clipboard, text: string | null) => void): void;
      /**
       * `length` counts UTF-8 bytes, not JavaScript characters: "é" has a length of 1 but takes 2
       * bytes. With -1, GTK finds the end itself.
       */
      set_text(text: string, length: number): void;
    }

    class Settings implements GObject.Object {
      static get_default(): Settings;
      /**
       * Property names use underscores here, but the signal for a change is spelled with hyphens:
       * `notify::gtk-theme-name`.
       */
      gtk_theme_name: string | null;
      gtk_application_prefer_dark_theme: boolean;
      connect(signal: string, handler: (...args: never[]) => unknown): number;
      disconnect(handler: number): void;
    }

    class MenuItem extends Widget {
      constructor(options?: { label: string });
      set_submenu(menu: Menu): void;
    }
    class CheckMenuItem extends MenuItem {
      constructor(options: { label: string; active: boolean });
    }
    class SeparatorMenuItem extends MenuItem {}
    class Menu extends Widget {
      append(item: MenuItem): void;
      attach_to_widget(widget: Widget, detacher: null): void;
      /**
       * `rectangle` is relative to `surface`. The point of the menu named by `menuAnchor` is laid
       * on the point of the rectangle named by `anchor`; with NORTH_WEST for both, the top left
       * corners meet.
       */
      popup_at_rect(
        surface: Gdk.Window,
        rectangle: Gdk.Rectangle,
        anchor: Gdk.Gravity,
        menuAnchor: Gdk.Gravity,
        event: Gdk.Event | null,
      ): void;
    }
  }
  export default Gtk;
}

declare module 'gi://GtkLayerShell?version=0.1' {
  import type Gdk from 'gi://Gdk?version=3.0';
  import type Gtk from 'gi://Gtk?version=3.0';

  namespace GtkLayerShell {
    enum Layer {
      BACKGROUND,
      OVERLAY,
    }
    enum Edge {
      LEFT,
      TOP,
      RIGHT,
      BOTTOM,
    }
    // False on X11 and on Wayland compositors without the layer shell protocol, so ask before
    // using the other functions.
    function is_supported(): boolean;
    // Must run before the window is mapped, because a Wayland surface cannot change its role
    // afterwards.
    function init_for_window(window: Gtk.Window): void;
    function set_namespace(window: Gtk.Window, name: string): void;
    function set_layer(window: Gtk.Window, layer: Layer): void;
    function set_monitor(window: Gtk.Window, monitor: Gdk.Monitor): void;
    // A positive zone keeps that many pixels free of other windows, 0 lets the surface be moved
    // out of the way of other zones, and -1 makes it ignore them.
    function set_exclusive_zone(window: Gtk.Window, zone: number): void;
    // Anchoring to two opposite edges stretches the surface between them; with no anchors it is
    // centred. A margin takes effect on an edge that is anchored.
    function set_anchor(window: Gtk.Window, edge: Edge, isAnchored: boolean): void;
    function set_margin(window: Gtk.Window, edge: Edge, margin: number): void;
  }
  export default GtkLayerShell;
}
