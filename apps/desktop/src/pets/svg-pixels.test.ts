/*
 * Draws real pictures through the limited drawing process and inspects what comes out. Whole
 * atlases must either become pixels or be rejected as too heavy, by time or by memory. The smaller
 * helpers are checked for size, orientation, frames and colour.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import sharp from 'sharp';
import { asOnePicture, asPixels, asSmallPicture } from './svg-pixels';

const svg = (inner: string) =>
  Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="1536" height="1872">${inner}</svg>`);

test('only an SVG atlas is drawn', async () => {
  const picture = await asPixels(svg('<rect width="1536" height="1872" fill="#f00"/>'));
  const { data, info } = await sharp(picture).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  assert.deepEqual([info.width, info.height, ...data.subarray(0, 3)], [1536, 1872, 255, 0, 0]);
  // Strict equality on objects: the very same bytes come back, not a fresh encoding of them.
  assert.equal(await asPixels(picture), picture);
});

test('an atlas that would take days to draw is given up', async () => {
  const dilations = '<feMorphology operator="dilate" radius="10"/>'.repeat(1000);
  const atlas = svg(`<filter id="f">${dilations}</filter><path d="M0 0h1500v1800z" filter="url(#f)"/>`);
  // With 1 second, the estimates may reach 3 at an eighth of the size and 1 at a quarter, and the
  // process gets 1.5 seconds. Whichever limit ends it, the message is the same.
  await assert.rejects(asPixels(atlas, 1), { message: 'SVG spritesheet is too heavy to draw.' });
});

test('an atlas that would take hundreds of megabytes is given up, one with a soft shadow in each frame is drawn', async () => {
  // At four bytes a pixel, a layer of 1536 by 1872 takes about 11.5 MB, so 24 named ones come to
  // some 276 MB.
  const floods = Array.from({ length: 24 }, (_, at) => `<feFlood result="l${at}"/>`).join('');
  const layers = svg(`<filter id="f">${floods}</filter><path d="M0 0h1500v1800z" filter="url(#f)"/>`);
  await assert.rejects(asPixels(layers), { message: 'SVG spritesheet is too heavy to draw.' });

  const shadow = '<filter id="f"><feDropShadow dx="2" dy="4" stdDeviation="4"/></filter>';
  // One circle in the middle of each cell of 192 by 208, eight to a row and nine rows; the last is
  // centred at 1440, 1768.
  const frames = Array.from(
    { length: 72 },
    (_, at) =>
      `<circle cx="${96 + (at % 8) * 192}" cy="${104 + Math.floor(at / 8) * 208}" r="70" filter="url(#f)"/>`,
  );
  assert.ok(await asPixels(svg(shadow + frames.join(''))));
});

test('a photograph gets as small as it is shown, upright and moving as it was', async () => {
  const red = { create: { width: 400, height: 200, channels: 3, background: '#f00' } } as const;
  // Orientation 6 means a quarter turn, so 400 by 200 is seen as 200 by 400 and shrinks to 50 by
  // 100. Without applying it, the result would lie on its side.
  const lying = await sharp(red).withMetadata({ orientation: 6 }).jpeg().toBuffer();
  const { width, height, format } = await sharp(await asSmallPicture(lying, 100)).metadata();
  assert.deepEqual([width, height, format], [50, 100, 'jpeg']);
  // Its 80,000 pixels are below 400 squared, so it is handed back untouched.
  assert.equal(await asSmallPicture(lying, 400), lying);

  const frames = await Promise.all(
    ['#f00', '#00f'].map(background =>
      sharp({ create: { ...red.create, background } })
        .png()
        .toBuffer(),
    ),
  );
  const moving = await sharp(frames, { join: { animated: true } })
    .gif()
    .toBuffer();
  // Without the animated option only the first frame would be read, and a lost second one would go
  // unnoticed.
  const small = await sharp(await asSmallPicture(moving, 100), { animated: true }).metadata();
  assert.deepEqual([small.width, small.pageHeight, small.pages], [100, 50, 2]);
});

test('a drawing becomes one picture, as wide and high as it was, and fine enough for its place', async () => {
  const red =
    '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="40" height="20" fill="#f00"/></svg>';
  // The longer side of 40 is drawn at 100, a density of 180 instead of 72, while the outer SVG
  // keeps 40 by 20.
  const picture = await asOnePicture(red, 100);
  assert.match(
    picture,
    /^<svg [^>]*width="40" height="20" viewBox="0 0 40 20"><image width="40" height="20" /,
  );
  const [, base64 = ''] = /base64,([^"]*)/.exec(picture) ?? [];
  const { data, info } = await sharp(Buffer.from(base64, 'base64'))
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  assert.deepEqual([info.width, info.height], [100, 50]);
  // The picture inside is lossy WebP, so red is only checked to be close.
  assert.ok((data[0] ?? 0) > 240 && (data[1] ?? 255) < 20);
});
