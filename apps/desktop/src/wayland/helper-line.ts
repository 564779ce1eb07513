/** The line to one helper process. It ends for good, and the next process gets another one. */
import { createConnection, type Socket } from 'node:net';
import { type Log, messageOf } from '../log';
import type { Point } from '../platform';
import { encodeFrame, encodeQuit, encodeScale, type WaylandFrame } from './wayland-layer-protocol';

export interface HelperLine {
  /** Kept in order until the helper listens. */
  write(message: Buffer): void;
  /** Of the frames that have to wait, only the newest is kept. */
  writeFrame(frame: WaylandFrame): void;
  /** The corner of the last frame that was written, in the page. */
  frameOffset(): Point;
  /** Asks the helper to end where `isOver`. */
  close(isOver?: boolean): void;
}

type Deps = { socketPath: string; log: Log; heard(chunk: Buffer): void };

const MAX_QUEUED_MESSAGES = 512;
/** Of a refused connection. On a busy machine a helper needs some seconds until it listens, and has ten to become ready. */
const MAX_CONNECT_ATTEMPTS = 200;
const CONNECT_RETRY_MS = 50;

export function openHelperLine({ socketPath, log, heard }: Deps): HelperLine {
  const pending: Buffer[] = [];
  let newestFrame: WaylandFrame | undefined;
  let frameOffset: Point = { x: 0, y: 0 };
  let frameScale = 1;
  let isWritingFrame = false;
  let socket: Socket | undefined;
  let connected = false;
  let closed = false;
  let retry: NodeJS.Timeout | undefined;

  function connectWithRetry(attempt: number): void {
    const tried = createConnection(socketPath);
    socket = tried;
    tried.once('connect', () => {
      if (closed) return;
      connected = true;
      log.debug('pet.wayland', 'helper socket connected', { socketPath, attempt });
      flushPending();
    });
    tried.on('data', chunk => closed || heard(chunk));
    tried.on('error', (error: NodeJS.ErrnoException) => {
      if (closed) return;
      const isTooEarly = error.code === 'ECONNREFUSED' || error.code === 'ENOENT';
      if (isTooEarly && attempt < MAX_CONNECT_ATTEMPTS)
        retry = setTimeout(() => connectWithRetry(attempt + 1), CONNECT_RETRY_MS);
      else log.error('pet.wayland', 'helper socket error', { socketPath, error: messageOf(error), attempt });
    });
    tried.once('close', () => {
      if (closed || !connected) return;
      connected = false;
      log.debug('pet.wayland', 'helper socket closed');
    });
  }

  function flushPending(): void {
    for (const message of pending.splice(0)) socket?.write(message);
    writeNewestFrame();
  }

  /** A helper that doesn't read would otherwise fill this process with pictures that nobody will see. */
  function writeNewestFrame(): void {
    if (!newestFrame || !connected || closed || isWritingFrame) return;
    const { offsetX, offsetY, scale = 1 } = newestFrame;
    if (scale !== frameScale) socket?.write(encodeScale(scale));
    frameScale = scale;
    const message = encodeFrame(newestFrame);
    newestFrame = undefined;
    frameOffset = { x: Math.floor(offsetX / scale), y: Math.floor(offsetY / scale) };
    isWritingFrame = true;
    socket?.write(message, () => {
      isWritingFrame = false;
      writeNewestFrame();
    });
  }

  connectWithRetry(0);
  return {
    write(message) {
      if (connected) socket?.write(message);
      else if (pending.length < MAX_QUEUED_MESSAGES) pending.push(message);
    },
    writeFrame(frame) {
      newestFrame = frame;
      writeNewestFrame();
    },
    frameOffset: () => frameOffset,
    close(isOver = false) {
      if (closed) return;
      closed = true;
      clearTimeout(retry);
      if (isOver && connected) socket?.end(encodeQuit());
      else socket?.destroy();
    },
  };
}
