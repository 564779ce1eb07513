/** One client: it sends a line, gets an answer and is shown out, however it behaves. */
import type { Socket } from 'node:net';
import { IpcProtocolError, type IpcResponse, maxIpcMessageBytes } from '@burrowly/client';
import type { Log } from '../../log';
import { errorResponse } from './envelopes';

export interface ConnectionDeps {
  handleLine(line: string): Promise<IpcResponse>;
  log: Log;
  /** How long a client may stay silent before its request, and how long it may take to fetch the answer. */
  patienceMs: number;
}

export function serveConnection(socket: Socket, { handleLine, log, patienceMs }: ConnectionDeps): void {
  let received = '';
  let bytes = 0;
  let isTaken = false;
  socket.setEncoding('utf8');
  socket.setTimeout(patienceMs, () => socket.destroy());
  // What follows the line is read and dropped: unread bytes would keep the end of the connection from showing.
  socket.on('data', async (piece: string) => {
    if (isTaken) return;
    received += piece;
    bytes += Buffer.byteLength(piece);
    const lineEnd = received.indexOf('\n');
    const fits = bytes <= maxIpcMessageBytes;
    if (fits && lineEnd === -1) return;
    isTaken = true;
    // An install may take a while, during which both sides are silent.
    socket.setTimeout(0);
    if (fits) return showOut(socket, await handleLine(received.slice(0, lineEnd)), patienceMs);
    log.info('ipc', 'request rejected', { reason: 'too-large', bytes });
    const refusal = new IpcProtocolError('invalid_request', 'IPC request is too large.');
    showOut(socket, errorResponse(null, refusal), patienceMs);
  });
}

function showOut(socket: Socket, answer: IpcResponse, patienceMs: number): void {
  if (!socket.writable) return;
  socket.end(`${JSON.stringify(answer)}\n`);
  // A client that never hangs up, or never stops sending, would hold the connection for good.
  const linger = setTimeout(() => socket.destroy(), patienceMs);
  linger.unref();
  socket.on('close', () => clearTimeout(linger));
}
