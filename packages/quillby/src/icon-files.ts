/** The containers in which Windows and macOS keep one icon in several sizes. */

/** A square picture with its PNG file. */
export type IconImage = { size: number; png: Buffer };

/** `.ico`: a directory of fixed entries, then the pictures. A size of 256 is written as 0. */
export function icoFile(images: readonly IconImage[]): Buffer {
  const header = Buffer.alloc(6 + images.length * 16);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(images.length, 4);
  let offset = header.length;
  for (const [index, { size, png }] of images.entries()) {
    const entry = 6 + index * 16;
    header.writeUInt8(size % 256, entry);
    header.writeUInt8(size % 256, entry + 1);
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(png.length, entry + 8);
    header.writeUInt32LE(offset, entry + 12);
    offset += png.length;
  }
  return Buffer.concat([header, ...images.map(({ png }) => png)]);
}

/** The four letters under which `.icns` keeps each size; some sizes serve twice, as themselves and for dense screens. */
const icnsTypes: readonly (readonly [type: string, size: number])[] = [
  ['icp4', 16],
  ['icp5', 32],
  ['ic11', 32],
  ['ic12', 64],
  ['ic07', 128],
  ['ic13', 256],
  ['ic08', 256],
  ['ic14', 512],
  ['ic09', 512],
  ['ic10', 1024],
];

export const icnsSizes = [...new Set(icnsTypes.map(([, size]) => size))];

/** `.icns`: blocks of a type, a length that counts its own eight bytes, and the picture. */
export function icnsFile(images: readonly IconImage[]): Buffer {
  const block = (type: string, content: Buffer): Buffer => {
    const head = Buffer.alloc(8);
    head.write(type, 0, 'latin1');
    head.writeUInt32BE(content.length + 8, 4);
    return Buffer.concat([head, content]);
  };
  const blocks = icnsTypes.flatMap(([type, size]) => {
    const found = images.find(image => image.size === size);
    return found ? [block(type, found.png)] : [];
  });
  return block('icns', Buffer.concat(blocks));
}
