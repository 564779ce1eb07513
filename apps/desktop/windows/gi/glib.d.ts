/** The part of GLib, GObject and Gio that the window process uses, as gjs offers it. */

declare module 'gi://GObject' {
  namespace GObject {
    interface Object {
      /**
       * The handler's parameters are typed never so that a function with parameters of its own
       * types fits, whatever the signal passes. Nothing compares them with the signal, so name and
       * parameters must be right at the call. The number is what disconnect takes.
       */
      connect(signal: string, handler: (...args: never[]) => unknown): number;
      disconnect(handler: number): void;
    }
    function type_from_name(name: string): unknown;
    /** 0: this version has none. */
    function signal_lookup(name: string, type: unknown): number;
  }
  export default GObject;
}

declare module 'gi://GLib' {
  namespace GLib {
    // These are bits, which callers join with | and pass as a plain number. Members of a declared
    // enum without a value count as computed: the numbers come from the library at run time, and
    // the order here means nothing.
    enum IOCondition {
      IN,
      HUP,
      ERR,
    }
    class IOChannel {
      static unix_new(fd: number): IOChannel;
    }
    class Bytes {
      constructor(data: Uint8Array);
    }
    enum ChecksumType {
      MD5,
    }
    function compute_checksum_for_data(type: ChecksumType, data: Uint8Array): string;
    // T is only the caller's word for what the signature yields; nothing compares the two.
    // deepUnpack opens containers but leaves variants inside them packed, so an a{sv} becomes an
    // object of variants. recursiveUnpack opens those too, and their exact D-Bus types are lost.
    class Variant<T = unknown> {
      constructor(signature: string, value: T);
      deepUnpack(): T;
      recursiveUnpack(): unknown;
      static parse(type: VariantType, text: string, limit: null, end: null): Variant;
      static new_tuple(children: Variant[]): Variant;
      static new_uint32(value: number): Variant;
    }
    class VariantType {
      constructor(signature: string);
    }
    // The callback stays as long as it returns true. Its second argument holds the conditions that
    // came true, perhaps several at once, so test it with & and not with ===.
    function io_add_watch(
      channel: IOChannel,
      priority: number,
      condition: number,
      callback: (channel: IOChannel, condition: number) => boolean,
    ): number;
    function unix_signal_add(priority: number, signal: number, handler: () => boolean): number;
    function get_home_dir(): string;
    enum FileTest {
      EXISTS,
    }
    function file_test(path: string, test: FileTest): boolean;
    // Runs the callback from the main loop, again and again until it returns false. That is why
    // the focus holder's close ends with false.
    function idle_add(priority: number, callback: () => boolean): number;
    // Ids are above 0, so reportDisplays can use 0 for no timer. Signals at 0, 20 and 40 ms each
    // replace the timer before them, and one report follows at about 90 ms. A callback that
    // returns false has ended its source, so its id must be forgotten then: removing it again
    // makes GLib complain.
    function timeout_add(priority: number, ms: number, callback: () => boolean): number;
    function timeout_add_seconds(priority: number, seconds: number, callback: () => boolean): number;
    function source_remove(id: number): boolean;
    function set_prgname(name: string): void;
    function set_application_name(name: string): void;
    function uuid_string_random(): string;
    class MainLoop {
      constructor(context: null, isRunning: boolean);
      run(): void;
      quit(): void;
    }
    // Microseconds from an arbitrary start, which setting the clock doesn't move. Use it for
    // durations, and get_real_time, in microseconds since 1970, for the time of day.
    function get_monotonic_time(): number;
    enum LogLevelFlags {
      LEVEL_CRITICAL,
    }
    type LogHandler = (domain: string | null, level: LogLevelFlags, message: string) => void;
    function log_set_handler(domain: string, levels: LogLevelFlags, handle: LogHandler): number;
    function log_default_handler(
      domain: string | null,
      level: LogLevelFlags,
      message: string,
      data: null,
    ): void;
    function get_real_time(): number;
    function getenv(name: string): string | null;
    // The length counts bytes, not characters; -1 takes the whole text.
    function markup_escape_text(text: string, length: number): string;
    /** Answers -1 where it fails. */
    function unlink(path: string): number;
    // In gjs a failure throws, so the boolean tells nothing more, and takeText skips it.
    function file_get_contents(path: string): [boolean, Uint8Array];
    // Writes a temporary file and renames it into place, so whoever opens the name finds the whole
    // text and never half of it.
    function file_set_contents(path: string, contents: Uint8Array): boolean;
    // Smaller numbers go first: sources of PRIORITY_LOW wait while any of PRIORITY_DEFAULT are
    // ready.
    const PRIORITY_DEFAULT: number;
    const PRIORITY_LOW: number;
  }
  export default GLib;
}

declare module 'gi://Gio' {
  import type GLib from 'gi://GLib';
  import type GObject from 'gi://GObject';

  namespace Gio {
    // Comes from the main loop on success and failure alike. Only the matching finish function
    // tells which, by throwing, so it belongs inside a try, as in saveStream. An error thrown
    // there would otherwise never reach the promise.
    type Ready<T> = (source: T, result: AsyncResult) => void;
    interface AsyncResult {}
    // Cancelling doesn't silence an operation: its callback still comes, and the finish function
    // throws.
    class Cancellable {
      cancel(): void;
    }

    class InputStream {}
    class OutputStream {
      write_all(bytes: Uint8Array, cancellable: Cancellable | null): [boolean, number];
      splice_async(
        source: InputStream,
        flags: number,
        priority: number,
        cancellable: Cancellable | null,
        ready: Ready<OutputStream>,
      ): void;
      splice_finish(result: AsyncResult): number;
    }
    enum OutputStreamSpliceFlags {
      CLOSE_SOURCE,
      CLOSE_TARGET,
    }
    // close_fd settles who owns the descriptor. With true, closing the stream closes it, and
    // nobody else may; with false that stays the caller's duty.
    class UnixInputStream extends InputStream {
      constructor(options: { fd: number; close_fd: boolean });
    }
    class UnixOutputStream extends OutputStream {
      constructor(options: { fd: number; close_fd: boolean });
    }
    class MemoryInputStream extends InputStream {
      static new(): MemoryInputStream;
    }
    enum DataStreamByteOrder {
      LITTLE_ENDIAN,
    }
    class DataInputStream {
      constructor(options: { base_stream: InputStream });
      /**
       * Without this call numbers are read as big endian: the bytes 1, 0, 0, 0 would give 16777216
       * instead of 1.
       */
      set_byte_order(order: DataStreamByteOrder): void;
      read_uint32(cancellable: Cancellable | null): number;
      get_buffer_size(): number;
      /**
       * One fill can bring no more than the buffer has room for, so the buffer must grow before a
       * longer piece can be peeked at whole.
       */
      set_buffer_size(size: number): void;
      /** Answers how many bytes came; 0 at the end. */
      fill(count: number, cancellable: Cancellable | null): number;
      /** A copy. */
      peek_buffer(): Uint8Array;
      skip(count: number, cancellable: Cancellable | null): number;
      /**
       * The line comes without its line break. null means the end of the stream, while an empty
       * line gives an empty string, so compare with null.
       */
      read_line_utf8(cancellable: Cancellable | null): [string | null, number];
      get_available(): number;
    }
    class DataOutputStream {
      constructor(options: { base_stream: OutputStream });
      put_string(text: string, cancellable: Cancellable | null): boolean;
    }
    enum SocketType {
      STREAM,
    }
    enum SocketProtocol {
      DEFAULT,
    }
    class UnixSocketAddress {
      static new(path: string): UnixSocketAddress;
    }
    class SocketConnection {
      get_socket(): { get_fd(): number };
      get_input_stream(): InputStream;
      get_output_stream(): OutputStream;
    }
    class SocketService {
      constructor();
      add_address(
        address: UnixSocketAddress,
        type: SocketType,
        protocol: SocketProtocol,
        source: null,
      ): [boolean, unknown];
      connect(
        signal: 'incoming',
        handler: (service: SocketService, connection: SocketConnection) => boolean,
      ): number;
      start(): void;
      stop(): void;
      close(): void;
    }
    enum FileQueryInfoFlags {
      NONE,
    }
    enum FileType {
      REGULAR,
    }
    class File {
      static new_for_uri(uri: string): File;
      /**
       * null for what has no local path, by which offerFile turns down files from elsewhere.
       */
      get_path(): string | null;
      query_file_type(flags: FileQueryInfoFlags, cancellable: Cancellable | null): FileType;
      query_info(
        attributes: string,
        flags: FileQueryInfoFlags,
        cancellable: Cancellable | null,
      ): { get_display_name(): string; get_size(): number };
      /**
       * Called on the link that is to be made, with the file it shall point to. When takeStream
       * later deletes the link, the file behind it stays.
       */
      make_symbolic_link(target: string, cancellable: Cancellable | null): boolean;
      static new_for_path(path: string): File;
      read(cancellable: Cancellable | null): InputStream;
      replace(etag: null, backup: boolean, flags: number, cancellable: Cancellable | null): OutputStream;
      /**
       * Throws where there is no such file, unlike GLib.unlink. So discard uses unlink: some of
       * its names may be gone already.
       */
      delete(cancellable: Cancellable | null): boolean;
    }
    class AppInfo {
      static launch_default_for_uri_async(
        uri: string,
        context: null,
        cancellable: Cancellable | null,
        ready: (source: null, result: AsyncResult) => void,
      ): void;
      static launch_default_for_uri_finish(result: AsyncResult): boolean;
    }

    enum BusType {
      SYSTEM,
      SESSION,
    }
    // A connection to a message bus by its address needs both, joined with |. The first lets this
    // side authenticate as the client, the second makes it greet the bus, which then gives it its
    // unique name.
    enum DBusConnectionFlags {
      AUTHENTICATION_CLIENT,
      MESSAGE_BUS_CONNECTION,
    }
    function dbus_address_get_for_bus_sync(type: BusType, cancellable: Cancellable | null): string;
    enum DBusCallFlags {
      NONE,
      NO_AUTO_START,
    }
    enum DBusSignalFlags {
      NONE,
    }
    enum BusNameWatcherFlags {
      NONE,
    }
    class DBusConnection implements GObject.Object {
      static new_for_address(
        address: string,
        flags: DBusConnectionFlags,
        observer: null,
        cancellable: Cancellable | null,
        ready: (source: null, result: AsyncResult) => void,
      ): void;
      static new_for_address_finish(result: AsyncResult): DBusConnection;
      connect(signal: string, handler: (...args: never[]) => unknown): number;
      disconnect(handler: number): void;
      get_unique_name(): string;
      set_exit_on_close(exit: boolean): void;
      /**
       * The args must be a tuple, even for a single value. A timeout of -1 means the default one.
       * With null for ready no answer is awaited, and errors go unnoticed.
       */
      call(
        busName: string | null,
        path: string,
        iface: string,
        method: string,
        args: GLib.Variant | null,
        replyType: null,
        flags: DBusCallFlags,
        timeoutMs: number,
        cancellable: Cancellable | null,
        ready: Ready<DBusConnection> | null,
      ): void;
      /**
       * The answer is a tuple too, so deepUnpack gives an array even where the method returns one
       * value. An error from the other side is thrown here.
       */
      call_finish(result: AsyncResult): GLib.Variant;
      signal_subscribe(
        sender: string | null,
        iface: string,
        member: string,
        path: string | null,
        arg0: string | null,
        flags: DBusSignalFlags,
        handler: (
          connection: DBusConnection,
          sender: string,
          path: string,
          iface: string,
          signal: string,
          args: GLib.Variant,
        ) => void,
      ): number;
      signal_unsubscribe(subscription: number): void;
    }
    class NetworkMonitor {
      static get_default(): NetworkMonitor;
      get_network_available(): boolean;
      connect(signal: 'network-changed', handler: () => void): number;
      disconnect(handler: number): void;
    }
    function bus_get(
      type: BusType,
      cancellable: Cancellable | null,
      ready: (source: null, result: AsyncResult) => void,
    ): void;
    function bus_get_finish(result: AsyncResult): DBusConnection;
    // One of the two callbacks also comes soon after the call, with the state at that time, so
    // nobody needs to ask first whether the name has an owner.
    function bus_watch_name_on_connection(
      connection: DBusConnection,
      name: string,
      flags: BusNameWatcherFlags,
      appeared: ((connection: DBusConnection, name: string, owner: string) => void) | null,
      vanished: ((connection: DBusConnection, name: string) => void) | null,
    ): number;
    /** gjs builds it from the interface's XML and an object with its methods and properties. */
    class DBusExportedObject {
      static wrapJSObject(xml: string, implementation: object): DBusExportedObject;
      export(connection: DBusConnection, path: string): void;
      unexport(): void;
      get_connection(): DBusConnection | null;
      emit_signal(name: string, args: GLib.Variant | null): void;
    }
  }
  export default Gio;
}

declare module 'system' {
  const System: { gc(): void; exit(code: number): never; programArgs: string[] };
  export default System;
}

declare module 'cairo' {
  namespace Cairo {
    // A new region is empty. As an input shape it lets every click through, which the rulers in
    // free-areas.ts rely on. union and subtract change the region itself.
    class Region {
      union(other: Region): void;
      subtract(other: Region): void;
      unionRectangle(rectangle: { x: number; y: number; width: number; height: number }): void;
      numRectangles(): number;
    }
    interface Surface {
      setDeviceScale(x: number, y: number): void;
    }
    enum Format {
      ARGB32,
    }
    class ImageSurface implements Surface {
      setDeviceScale(x: number, y: number): void;
      constructor(format: Format, width: number, height: number);
      static createFromPNG(path: string): ImageSurface;
      getWidth(): number;
      getHeight(): number;
    }
    enum Content {
      COLOR_ALPHA,
    }
    enum Filter {
      GOOD,
      BILINEAR,
    }
    enum Operator {
      CLEAR,
      SOURCE,
      OVER,
      ATOP,
      ADD,
    }
    class Context {
      constructor(target: Surface);
      setOperator(operator: Operator): void;
      translate(x: number, y: number): void;
      /**
       * Later steps apply to coordinates first. For a mirrored picture of 200 columns shown 100
       * wide, cutFrame translates by 100 and scales by -0.5: column 0 lands at 100 and column 200
       * at 0. The other way round, the picture would lie outside the frame.
       */
      scale(x: number, y: number): void;
      save(): void;
      restore(): void;
      setSourceSurface(surface: Surface, x: number, y: number): void;
      setSourceRGBA(red: number, green: number, blue: number, alpha: number): void;
      maskSurface(surface: Surface, x: number, y: number): void;
      /**
       * The filter belongs to the current source, and setSourceSurface makes a new one. Set it
       * after that call and before paint.
       */
      getSource(): { setFilter(filter: Filter): void };
      paint(): void;
      paintWithAlpha(alpha: number): void;
      clipExtents(): [left: number, top: number, right: number, bottom: number];
      /**
       * Lets go of the context at once rather than at the next collection. It can't be drawn with
       * afterwards.
       */
      $dispose(): void;
    }
  }
  export default Cairo;
}

declare function print(line: string): void;
declare const console: { log(...args: unknown[]): void; error(...args: unknown[]): void };
declare class TextEncoder {
  encode(text: string): Uint8Array;
}
declare class TextDecoder {
  decode(bytes: Uint8Array): string;
}
/** Throws on what the system hasn't got, where an import would end the program. */
declare const imports: {
  /**
   * The library is loaded when its property is read, so that read is what throws and what a try
   * must enclose.
   */
  gi: {
    readonly GioUnix: {
      InputStream: typeof import('gi://Gio').default.UnixInputStream;
      OutputStream: typeof import('gi://Gio').default.UnixOutputStream;
    };
    readonly GtkLayerShell: typeof import('gi://GtkLayerShell?version=0.1').default;
  };
};
