/** One agent on another machine: it sends a line, gets an answer and is shown out, however it behaves. */
import type { Socket } from 'node:net';
import { maxRemoteMessageBytes, type RemoteResponse } from '@burrowly/client/protocol';
import { errorRemoteResponse } from './requests';

export interface Patience {
  /** For a client that is silent. */
  socketTimeoutMs: number;
  /** For any client, from the first moment on. */
  connectionDeadlineMs: number;
}

/** Whoever has an answer needs no more than to fetch it. */
const lingerMs = 1000;

export function holdConnection(socket: Socket, { socketTimeoutMs, connectionDeadlineMs }: Patience): void {
  const deadline = setTimeout(() => socket.destroy(), connectionDeadlineMs).unref();
  socket.on('close', () => clearTimeout(deadline));
  // Its end follows by itself.
  socket.on('error', () => {});
  socket.setNoDelay();
  socket.setTimeout(socketTimeoutMs, () => socket.destroy());
}

export function answerRequest(socket: Socket, handleLine: (line: string) => RemoteResponse): void {
  let received = '';
  let isTaken = false;
  socket.setEncoding('utf8');
  // What follows the line is read and dropped: unread bytes would keep the client's end from showing.
  socket.on('data', (piece: string) => {
    if (isTaken) return;
    received += piece;
    const lineEnd = received.indexOf('\n');
    const fits = Buffer.byteLength(received) <= maxRemoteMessageBytes;
    if (fits && lineEnd === -1) return;
    isTaken = true;
    showOut(
      socket,
      fits ? handleLine(received.slice(0, lineEnd)) : errorRemoteResponse(null, 'invalid_request'),
    );
  });
}

export function refuse(socket: Socket): void {
  socket.resume();
  showOut(socket, errorRemoteResponse(null, 'rate_limited'));
}

function showOut(socket: Socket, response: RemoteResponse): void {
  if (!socket.writable) return;
  const line = `${JSON.stringify(response)}\n`;
  const fits = Buffer.byteLength(line) <= maxRemoteMessageBytes;
  socket.end(fits ? line : `${JSON.stringify(errorRemoteResponse(null, 'response_too_large'))}\n`, () => {
    const linger = setTimeout(() => socket.destroy(), lingerMs).unref();
    socket.on('close', () => clearTimeout(linger));
  });
}
