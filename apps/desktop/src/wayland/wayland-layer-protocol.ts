/** What passes between the host and the helper that shows a pet on the layer shell, as bytes and as records. */
import {
  helperTags,
  hostTags,
  MAX_MESSAGE_BODY,
  type PointerKind,
  pointerKinds,
} from '../../protocol/layer-shell';
import type { Point, PointerTouch, Size } from '../platform';

/** The part of a page's picture in which something is seen. */
export interface WaylandFrame extends Size {
  /**
   * Where the part begins in the whole picture. Pointer positions need it added to get back to the
   * page.
   */
  offsetX: number;
  offsetY: number;
  /** Bytes a row. */
  stride: number;
  /** Pixels for each one of the desktop's, of which there is one where it is left out. */
  scale?: number;
  /** Red, green, blue and alpha of each pixel, colours not premultiplied. */
  bitmap: Uint8Array;
}

export type WaylandHelperMessage =
  | { type: 'ready' }
  | { type: 'pointer'; kind: PointerKind; x: number; y: number; button: number }
  | { type: 'position'; x: number; y: number };

/**
 * What one push has yielded, messages in the order of their arrival. Once fatal is true, it stays
 * so in later results until a reset.
 */
export interface WaylandDecodeResult {
  messages: WaylandHelperMessage[];
  diagnostics: { severity: 'diagnostic' | 'fatal'; message: string }[];
  fatal: boolean;
}

/**
 * Keeps unfinished bytes between pushes, so one decoder serves one stream and needs a reset before
 * it reads another.
 */
export interface WaylandMessageDecoder {
  push(chunk: Uint8Array): WaylandDecodeResult;
  reset(): void;
}

// To the helper

export function encodeFrame({ offsetX, offsetY, width, height, stride, bitmap }: WaylandFrame): Buffer {
  checkSigned({ offsetX, offsetY });
  checkUnsigned({ width, height, stride });
  if (stride * height !== bitmap.length)
    throw new RangeError('frame bitmap length must equal stride * height');
  // This memory is not cleared, so the five writes must fill all 20 bytes.
  const header = Buffer.allocUnsafe(20);
  header.writeInt32LE(offsetX, 0);
  header.writeInt32LE(offsetY, 4);
  header.writeUInt32LE(width, 8);
  header.writeUInt32LE(height, 12);
  header.writeUInt32LE(stride, 16);
  // The 1 stands for the tag. Together with the header it takes 21 bytes of the limit away from
  // the bitmap.
  if (1 + header.length + bitmap.length > MAX_MESSAGE_BODY)
    throw new RangeError('Wayland frame exceeds the 64 MiB helper limit');
  return encodeLengthPrefixed(hostTags.frame, header, bitmap);
}

export function encodeMove(x: number, y: number): Buffer {
  checkSigned({ x, y });
  const corner = Buffer.allocUnsafe(8);
  corner.writeInt32LE(x, 0);
  corner.writeInt32LE(y, 4);
  return encodeLengthPrefixed(hostTags.move, corner);
}

export function encodeScale(scale: number): Buffer {
  const pixels = Buffer.allocUnsafe(4);
  pixels.writeUInt32LE(scale, 0);
  return encodeLengthPrefixed(hostTags.scale, pixels);
}

export const encodeShow = () => encodeLengthPrefixed(hostTags.show);
export const encodeHide = () => encodeLengthPrefixed(hostTags.hide);
export const encodeQuit = () => encodeLengthPrefixed(hostTags.quit);

/**
 * The length counts the tag and the payload but not its own four bytes: a move has 1 + 8 = 9, and
 * a message without payload has 1.
 */
function encodeLengthPrefixed(tag: number, ...payload: Uint8Array[]): Buffer {
  const start = Buffer.allocUnsafe(5);
  start.writeUInt32LE(
    payload.reduce((length, part) => length + part.length, 1),
    0,
  );
  start.writeUInt8(tag, 4);
  return Buffer.concat([start, ...payload]);
}

/**
 * `| 0` turns a number into a signed 32-bit integer, so whatever does not fit comes out changed:
 * 2147483648 becomes -2147483648, 1.5 becomes 1 and NaN becomes 0. The keys of the record supply
 * the name in the error.
 */
function checkSigned(fields: Record<string, number>): void {
  for (const [name, value] of Object.entries(fields))
    if (value !== (value | 0)) throw new RangeError(`${name} must be a signed 32-bit integer`);
}

/**
 * The same trick without a sign: -2 becomes 4294967294 and is refused.
 */
function checkUnsigned(fields: Record<string, number>): void {
  for (const [name, value] of Object.entries(fields))
    if (value !== value >>> 0) throw new RangeError(`${name} must be an unsigned 32-bit integer`);
}

const margin = 4;

/** What is seen of a picture, with a narrow margin. None where nothing is. */
export function cropTransparentFrame(picture: Uint8Array, { width, height }: Size): WaylandFrame | undefined {
  // The row length is derived, because rows may be padded: 574,560 bytes in 420 rows are 1368
  // each, 8 more than 340 pixels need. A height of 0 gives no usable number here, but is turned
  // away below.
  const sourceStride = picture.length / height;
  const hasSize = [width, height].every(length => Number.isInteger(length) && length > 0);
  if (!hasSize || !Number.isInteger(sourceStride) || sourceStride < width * 4) return undefined;

  // The edges start out reversed, so the first visible pixel replaces them all. A bottom that is
  // still -1 afterwards means that nothing was seen.
  let [left, top, right, bottom] = [width, height, -1, -1];
  // Alpha alone decides; a pixel with colour but an alpha of 0 counts as unseen.
  const isSeen = (x: number, y: number) => picture[y * sourceStride + x * 4 + 3] !== 0;
  for (let y = 0; y < height; y++) {
    let first = 0;
    while (first < width && !isSeen(first, y)) first++;
    if (first === width) continue;
    let last = width - 1;
    // Needs no lower bound, since it stops at `first` at the latest.
    while (!isSeen(last, y)) last--;
    left = Math.min(left, first);
    right = Math.max(right, last);
    top = Math.min(top, y);
    // Rows are walked downwards, so the latest one with something in it is the lowest.
    bottom = y;
  }
  if (bottom < 0) return undefined;

  // The margin ends at the picture's edge. For a pixel at (339, 419) in 340 by 420, the part
  // begins at (335, 415), and its width is min(340, 344) - 335 = 5.
  const offsetX = Math.max(0, left - margin);
  const offsetY = Math.max(0, top - margin);
  const size = {
    width: Math.min(width, right + 1 + margin) - offsetX,
    height: Math.min(height, bottom + 1 + margin) - offsetY,
  };
  const stride = size.width * 4;
  const bitmap = new Uint8Array(stride * size.height);
  for (let row = 0; row < size.height; row++) {
    const from = (offsetY + row) * sourceStride + offsetX * 4;
    // Rows are copied close together, which drops any padding, and the result shares no memory
    // with the picture.
    bitmap.set(picture.subarray(from, from + stride), row * stride);
  }
  return { offsetX, offsetY, ...size, stride, bitmap };
}

// From the helper

/** A button that nobody knows is felt as the left one, but it drags nothing. */
export function mapPointerButton(code: number): { button: PointerTouch['button']; isPrimary: boolean } {
  if (code === 0x111) return { button: 'right', isPrimary: false };
  if (code === 0x112) return { button: 'middle', isPrimary: false };
  return { button: 'left', isPrimary: code === 0x110 };
}

/** The helper counts from the corner of what it shows. */
export function mapPointerCoordinates(x: number, y: number, frameOffset: Point, surfacePosition: Point) {
  const logicalX = x + frameOffset.x;
  const logicalY = y + frameOffset.y;
  return {
    logicalX,
    logicalY,
    globalX: surfacePosition.x + logicalX,
    globalY: surfacePosition.y + logicalY,
  };
}

/** A malformed message is passed over; only one that declares too great a length ends the stream. */
export function createWaylandMessageDecoder(): WaylandMessageDecoder {
  let remainder = Buffer.alloc(0);
  let failed = false;

  return {
    push(chunk) {
      const result: WaylandDecodeResult = { messages: [], diagnostics: [], fatal: failed };
      // After a fatal length nobody can tell where the next message begins, so further chunks are
      // dropped unread.
      if (failed) return result;
      remainder = Buffer.concat([remainder, chunk]);
      while (remainder.length >= 4) {
        const length = remainder.readUInt32LE(0);
        // Checked before waiting for the body; otherwise the remainder would go on growing towards
        // a length that is not accepted.
        if (length > MAX_MESSAGE_BODY) {
          const message = 'declared Wayland message exceeds the 64 MiB helper limit';
          result.diagnostics.push({ severity: 'fatal', message });
          result.fatal = failed = true;
          remainder = Buffer.alloc(0);
          break;
        }
        // The length stays in the remainder too, and is read again with the next chunk.
        if (remainder.length < 4 + length) break;
        const message = decodeBody(remainder.subarray(4, 4 + length));
        // Moves on whether or not the body made sense, so a malformed message costs nothing but
        // itself.
        remainder = remainder.subarray(4 + length);
        if (typeof message === 'string') result.diagnostics.push({ severity: 'diagnostic', message });
        else result.messages.push(message);
      }
      return result;
    },
    reset() {
      remainder = Buffer.alloc(0);
      failed = false;
    },
  };
}

/** The message, or what is wrong with it. */
function decodeBody(body: Buffer): WaylandHelperMessage | string {
  if (body.length === 0) return 'Wayland message has a zero-length body';
  const tag = body.readUInt8(0);
  switch (tag) {
    case helperTags.ready:
      return body.length === 1 ? { type: 'ready' } : 'READY message has an invalid body size';
    case helperTags.pointer: {
      if (body.length !== 14) return 'POINTER message has an invalid body size';
      // A number beyond the end of the list gives undefined, which the next line reports.
      const kind = pointerKinds[body.readUInt8(1)];
      if (!kind) return `POINTER message has an unknown pointer kind ${body.readUInt8(1)}`;
      return {
        type: 'pointer',
        kind,
        x: body.readInt32LE(2),
        y: body.readInt32LE(6),
        button: body.readUInt32LE(10),
      };
    }
    case helperTags.position:
      if (body.length !== 9) return 'POSITION message has an invalid body size';
      return { type: 'position', x: body.readInt32LE(1), y: body.readInt32LE(5) };
    default:
      return `unknown Wayland helper message tag 0x${tag.toString(16).padStart(2, '0')}`;
  }
}
