/*
 * Reads the desktop app's two icon files, walks through their containers by byte offset and has
 * sharp decode the pictures inside. A directory that promises one size while its picture has
 * another therefore fails. Both tests get their "format widthxheight" text from `sizeOf`.
 */
import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import sharp from 'sharp';

const assets = join(import.meta.dirname, '../../../apps/desktop/assets');

const sizeOf = async (picture: Buffer): Promise<string> => {
  const { width, height, format } = await sharp(picture).metadata();
  return `${format} ${width}x${height}`;
};

test('Windows finds every size of the icon where the directory says', async () => {
  const file = await readFile(join(assets, 'app-icon.ico'));
  assert.deepEqual([file.readUInt16LE(0), file.readUInt16LE(2)], [0, 1]);
  const count = file.readUInt16LE(4);
  // Pictures must follow the directory without gap or overlap: with three entries the first
  // belongs at 6 + 3 * 16 = 54.
  let end = 6 + count * 16;
  for (let entry = 6; entry < 6 + count * 16; entry += 16) {
    // One byte cannot hold 256, so the directory writes 0 for it.
    const size = file[entry] || 256;
    const [length, offset] = [file.readUInt32LE(entry + 8), file.readUInt32LE(entry + 12)];
    assert.equal(offset, end);
    assert.equal(await sizeOf(file.subarray(offset, offset + length)), `png ${size}x${size}`);
    end = offset + length;
  }
  assert.equal(end, file.length);
});

test('macOS finds a picture of the right size under each type', async () => {
  const file = await readFile(join(assets, 'app-icon.icns'));
  assert.equal(file.toString('latin1', 0, 4), 'icns');
  assert.equal(file.readUInt32BE(4), file.length);
  const found: Record<string, string> = {};
  // The length counts the eight bytes of type and length too, so the step needs no addition.
  for (let at = 8; at < file.length; at += file.readUInt32BE(at + 4))
    found[file.toString('latin1', at, at + 4)] = await sizeOf(
      file.subarray(at + 8, at + file.readUInt32BE(at + 4)),
    );
  const { ic07, ic10, ic11, ic13 } = found;
  assert.deepEqual(
    { ic07, ic10, ic11, ic13 },
    { ic07: 'png 128x128', ic10: 'png 1024x1024', ic11: 'png 32x32', ic13: 'png 256x256' },
  );
});
