/** Asks a Wayland compositor what GTK has no words for: object, operation, arguments. */
import { connect, type Socket } from 'node:net';

export interface WaylandClient {
  readonly socket: Socket;
  send(object: number, operation: number, ...words: (number | string)[]): void;
}

export interface WaylandListener {
  /** What the compositor can do, by its name there. `bind` makes it an object. */
  offered(name: string, bind: (object: number) => void): void;
  /** An event of an object. */
  heard?(object: number, operation: number): void;
}

const [display, registry] = [1, 2];
/** Objects are numbered without a gap, in the order in which they are made. */
export const firstObject = registry + 1;

export function connectToWayland(path: string, { offered, heard }: WaylandListener): WaylandClient {
  const socket = connect(path).unref();
  const send: WaylandClient['send'] = (object, operation, ...words) => {
    const body = Buffer.concat(words.map(word => (typeof word === 'string' ? textOf(word) : wordOf(word))));
    const length = body.length + 8;
    socket.write(Buffer.concat([wordOf(object), wordOf((length << 16) | operation), body]));
  };

  let rest = Buffer.alloc(0);
  socket.on('data', chunk => {
    rest = Buffer.concat([rest, chunk]);
    while (rest.length >= 8 && rest.length >= rest.readUInt16LE(6)) {
      const message = rest.subarray(0, rest.readUInt16LE(6));
      rest = rest.subarray(message.length);
      const [object, operation] = [message.readUInt32LE(0), message.readUInt16LE(4)];
      if (object !== registry) heard?.(object, operation);
      else if (operation === 0) {
        // Its number, its name and its version.
        const name = message.toString('utf8', 16, 15 + message.readUInt32LE(12));
        offered(name, object => send(registry, 0, message.readUInt32LE(8), name, 1, object));
      }
    }
  });
  send(display, 1, registry);
  return { socket, send };
}

function wordOf(value: number): Buffer {
  const word = Buffer.alloc(4);
  word.writeUInt32LE(value >>> 0);
  return word;
}

/** With its length before it, and zeros to the next whole word. */
function textOf(text: string): Buffer {
  const length = Buffer.byteLength(text) + 1;
  const bytes = Buffer.alloc(Math.ceil(length / 4) * 4);
  bytes.write(text);
  return Buffer.concat([wordOf(length), bytes]);
}
