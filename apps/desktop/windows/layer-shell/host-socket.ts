/** The socket at which the host calls, once. Reads and writes are synchronous, as on the window process's line. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import System from 'system';
import { helperTags, type PointerKind, pointerKinds } from '../../protocol/layer-shell';
import type { Point } from './frame';

export interface HostLine {
  tellReady(): void;
  /** `at` counts from the corner of what is shown. */
  tellPointer(kind: PointerKind, at: Point, button?: number): void;
  tellPosition(corner: Point): void;
}

// As in the window process, a collection that gjs starts by itself could end the reading. And it knows nothing of the garbage
// that pictures leave outside of this script's own memory.
const garbagePerCollection = 2 * 1024 * 1024;
const garbagePerMessage = 1024;

export function listenToHost(path: string, obey: (tag: number, body: DataView) => void): HostLine {
  // Its streams close once nobody holds it.
  let connection: Gio.SocketConnection | undefined;
  const unsent: Uint8Array[] = [];
  const service = new Gio.SocketService();
  service.add_address(
    Gio.UnixSocketAddress.new(path),
    Gio.SocketType.STREAM,
    Gio.SocketProtocol.DEFAULT,
    null,
  );
  service.connect('incoming', (_, caller) => {
    service.stop();
    service.close();
    GLib.unlink(path);
    connection = caller;
    hear(caller);
    for (const message of unsent) write(message);
    return true;
  });

  function hear(caller: Gio.SocketConnection): void {
    const input = new Gio.DataInputStream({ base_stream: caller.get_input_stream() });
    input.set_byte_order(Gio.DataStreamByteOrder.LITTLE_ENDIAN);
    GLib.io_add_watch(
      GLib.IOChannel.unix_new(caller.get_socket().get_fd()),
      GLib.PRIORITY_DEFAULT,
      GLib.IOCondition.IN | GLib.IOCondition.HUP,
      () => {
        do {
          const { buffer, byteOffset, byteLength } = readMessage(input);
          worked(byteLength);
          try {
            const tag = new DataView(buffer, byteOffset).getUint8(0);
            obey(tag, new DataView(buffer, byteOffset + 1, byteLength - 1));
          } catch (error) {
            console.error(error);
          }
        } while (input.get_available() > 0);
        return true;
      },
    );
  }

  function readMessage(input: Gio.DataInputStream): Uint8Array {
    try {
      const length = input.read_uint32(null);
      if (input.get_buffer_size() < length) input.set_buffer_size(length);
      while (input.get_available() < length)
        if (input.fill(length - input.get_available(), null) <= 0) throw new Error('cut short');
      const message = input.peek_buffer().subarray(0, length);
      input.skip(length, null);
      return message;
    } catch {
      // The host has ended, or doesn't want this pet any more.
      System.exit(0);
    }
  }

  let garbage = 0;

  function worked(bytes: number): void {
    garbage += garbagePerMessage + bytes;
    if (garbage < garbagePerCollection) return;
    garbage = 0;
    System.gc();
  }

  function write(message: Uint8Array): void {
    if (connection) connection.get_output_stream().write_all(message, null);
    else unsent.push(message);
  }

  function tell(tag: number, fill: (payload: DataView) => void = () => {}, payloadLength = 0): void {
    const message = new Uint8Array(5 + payloadLength);
    const view = new DataView(message.buffer);
    view.setUint32(0, 1 + payloadLength, true);
    view.setUint8(4, tag);
    fill(new DataView(message.buffer, 5));
    write(message);
    worked(message.length);
  }

  service.start();
  return {
    tellReady: () => tell(helperTags.ready),
    tellPointer: (kind, { x, y }, button = 0) =>
      tell(
        helperTags.pointer,
        payload => {
          payload.setUint8(0, pointerKinds.indexOf(kind));
          payload.setInt32(1, x, true);
          payload.setInt32(5, y, true);
          payload.setUint32(9, button, true);
        },
        13,
      ),
    tellPosition: ({ x, y }) =>
      tell(
        helperTags.position,
        payload => {
          payload.setInt32(0, x, true);
          payload.setInt32(4, y, true);
        },
        8,
      ),
  };
}
