/**
 * How much there is to draw in a picture that comes from outside. A few kilobytes can stand for gigabytes, so this is told
 * by their first bytes, before anybody decodes them.
 */

/** Says what is wrong with a picture that is sound, but more than a computer should draw. */
export class PictureTooHeavy extends Error {
  readonly code = 'picture_too_heavy';
}

/** 100 MB once they are decoded. A photograph of today's cameras has as many. */
export const mostPicturePixels = 25_000_000;

/** Fails for pictures made of pixels that have too many. What is no picture costs nothing. */
export function assertFewPixels(picture: Uint8Array, most = mostPicturePixels): void {
  if (countPixels(picture) > most)
    throw new PictureTooHeavy(`The picture is too heavy to draw: it has more than ${most} pixels.`);
}

/** Of all its frames. Without end for formats that pages can show and this can't read. */
export function countPixels(picture: Uint8Array): number {
  const bytes = Buffer.from(picture.buffer, picture.byteOffset, picture.length);
  const start = bytes.toString('latin1', 0, 12);
  const format = formats.find(({ mark }) => mark.test(start));
  if (!format) return 0;
  try {
    return format.count(bytes);
  } catch (error) {
    // It ends before it has told its size, so there is nothing to decode.
    if (error instanceof RangeError) return 0;
    throw error;
  }
}

const formats: { mark: RegExp; count(bytes: Buffer): number }[] = [
  { mark: /^\x89PNG/, count: countPng },
  { mark: /^\xff\xd8\xff/, count: countJpeg },
  { mark: /^GIF8/, count: countGif },
  { mark: /^RIFF.{4}WEBP/s, count: countWebp },
  // BMP, icons, AVIF and its relatives, JPEG XL.
  { mark: /^(?:BM|\0\0[\x01\x02]\0|.{4}(?:ftyp|JXL )|\xff\x0a)/s, count: () => Number.POSITIVE_INFINITY },
];

function countPng(bytes: Buffer): number {
  const pixels = bytes.readUInt32BE(16) * bytes.readUInt32BE(20);
  for (let at = 8; at + 12 <= bytes.length; at += 12 + bytes.readUInt32BE(at)) {
    const chunk = bytes.toString('latin1', at + 4, at + 8);
    if (chunk === 'acTL') return pixels * bytes.readUInt32BE(at + 8);
    if (chunk === 'IDAT') break;
  }
  return pixels;
}

function countJpeg(bytes: Buffer): number {
  for (let at = 2; ; ) {
    while (bytes.readUInt8(at) !== 0xff) at++;
    while (bytes.readUInt8(at) === 0xff) at++;
    const marker = bytes.readUInt8(at++);
    // Of all frame headers, those in between tell tables.
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame)
      return countJpegScans(bytes, at) > mostJpegScans
        ? Number.POSITIVE_INFINITY
        : bytes.readUInt16BE(at + 3) * bytes.readUInt16BE(at + 5);
    const standsAlone = marker === 0x00 || marker === 0x01 || (marker >= 0xd0 && marker <= 0xd9);
    if (!standsAlone) at += bytes.readUInt16BE(at);
  }
}

/** Each draws the whole picture again, and needs no more than a few bytes for it. Others have a dozen. */
const mostJpegScans = 100;

function countJpegScans(bytes: Buffer, frame: number): number {
  let scans = 0;
  let at = frame;
  while (scans <= mostJpegScans && (at = bytes.indexOf(scanMark, at) + 1) > 0) scans++;
  return scans;
}

const scanMark = Buffer.from([0xff, 0xda]);

function countGif(bytes: Buffer): number {
  const screen = bytes.readUInt16LE(6) * bytes.readUInt16LE(8);
  const tableBytes = (flags: number) => (flags & 0x80 ? 3 << ((flags & 7) + 1) : 0);
  let at = 13 + tableBytes(bytes.readUInt8(10));
  let frames = 0;
  let largest = screen;
  const skipBlocks = () => {
    while (at < bytes.length && bytes[at] !== 0) at += 1 + bytes.readUInt8(at);
    at++;
  };
  while (at + 10 <= bytes.length) {
    const kind = bytes.readUInt8(at);
    if (kind === 0x21) {
      at += 2;
      skipBlocks();
    } else if (kind === 0x2c) {
      frames++;
      largest = Math.max(largest, bytes.readUInt16LE(at + 5) * bytes.readUInt16LE(at + 7));
      at += 11 + tableBytes(bytes.readUInt8(at + 9));
      skipBlocks();
    } else break;
  }
  return largest * Math.max(frames, 1);
}

function countWebp(bytes: Buffer): number {
  const kind = bytes.toString('latin1', 12, 16);
  if (kind === 'VP8 ') return (bytes.readUInt16LE(26) & 0x3fff) * (bytes.readUInt16LE(28) & 0x3fff);
  if (kind === 'VP8L') {
    const sides = bytes.readUInt32LE(21);
    return ((sides & 0x3fff) + 1) * (((sides >>> 14) & 0x3fff) + 1);
  }
  const canvas = (bytes.readUIntLE(24, 3) + 1) * (bytes.readUIntLE(27, 3) + 1);
  let frames = 0;
  for (let at = 12; at + 8 <= bytes.length; ) {
    if (bytes.toString('latin1', at, at + 4) === 'ANMF') frames++;
    const size = bytes.readUInt32LE(at + 4);
    at += 8 + size + (size & 1);
  }
  return canvas * Math.max(frames, 1);
}
