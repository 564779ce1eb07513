/*
 * Checks how a pet's package is judged: which atlas its pet.json selects, which files may lie
 * beside it, how many pixels a picture claims, and which SVG drawings are accepted or light
 * enough. Tables drive much of it, one test per row, so a failure names its case. Hand-made
 * headers stand in for real pictures and feed the pixel counter directly, then as data addresses
 * inside SVG text that `picture` wraps and the atlas validator reads. `repetitions` builds small
 * texts that stand for huge drawings. The last test works in a child process, because its memory
 * limit must not touch the others.
 */
import assert from 'node:assert/strict';
import { execFile } from 'node:child_process';
import { test } from 'node:test';
import { promisify } from 'node:util';
import {
  assertFewPixels,
  assertPetPackageFiles,
  countPixels,
  getPetSpritesheetSpec,
  isLightDrawing,
  PictureTooHeavy,
  validateSvgSpritesheet,
} from './index';

const webp = { spritesheetPath: 'spritesheet.webp' };

test('a pet.json selects its atlas and, by the mere key, its version', () => {
  assert.deepEqual(getPetSpritesheetSpec(webp), { ...webp, version: 1, width: 1536, height: 1872 });
  // Two more rows of 208 pixels: 1872 + 416 = 2288.
  assert.equal(getPetSpritesheetSpec({ ...webp, spriteVersionNumber: 2 }).height, 2288);
  // A key that holds null or 1 is refused too, since only its absence means version 1. `{}` and
  // `null` end at the same message as a wrong path, for both leave no path to look up.
  for (const refused of [
    { ...webp, spriteVersionNumber: null },
    { ...webp, spriteVersionNumber: 1 },
    { spritesheetPath: '../spritesheet.webp' },
    {},
    null,
  ])
    assert.throws(() => getPetSpritesheetSpec(refused), /must be/, JSON.stringify(refused));
});

for (const [names, fits] of [
  [['spritesheet.webp', 'pet.json'], true],
  [['spritesheet.webp'], false],
  [['pet.json'], false],
  [['pet.json', 'spritesheet.svg'], false],
  [['pet.json', 'spritesheet.webp', 'spritesheet.svg'], false],
  [['pet.json', 'spritesheet.webp', 'notes.txt'], false],
] as const)
  test(`package of ${names.join(', ')}: ${fits ? 'accepted' : 'refused'}`, () => {
    // One call serves both outcomes: a throw fails an accepted row by itself. An SVG atlas alone
    // is refused here because the WebP was selected, although its name is a known one.
    const check = () => assertPetPackageFiles(names, 'spritesheet.webp');
    if (fits) check();
    else assert.throws(check);
  });

/** The first bytes of pictures, which say how large the rest would be. */
const headers = {
  // Signature, then an IHDR chunk of 13 bytes with its length, name and checksum: 33 bytes. Width
  // stands at 16 and height at 20, and the next chunk can follow directly.
  PNG: (side: number) => {
    const bytes = Buffer.from('\x89PNG\r\n\x1a\n\0\0\0\rIHDR'.padEnd(33, '\0'), 'latin1');
    bytes.writeUInt32BE(side, 16);
    bytes.writeUInt32BE(side, 20);
    return bytes;
  },
  'PNG with frames': (side: number) => {
    // An acTL chunk that announces four frames. Half the side four times over gives the same
    // total: 1000 × 1000 × 4 = 2000 × 2000.
    const frames = Buffer.from('\0\0\0\x08acTL\0\0\0\x04\0\0\0\0\0\0\0\0', 'latin1');
    return Buffer.concat([headers.PNG(side / 2), frames]);
  },
  JPEG: (side: number) => {
    // A comment in which another size stands comes first.
    const bytes = Buffer.from([
      0xff, 0xd8, 0xff, 0xfe, 0, 8, 0xff, 0xc0, 0, 1, 0, 1, 0xff, 0xc2, 0, 11, 8, 0, 0, 0, 0,
    ]);
    // The comment's length of 8 leads from byte 4 to 12, past the false frame header at 6. The
    // real one starts there, with its height at 17 and its width at 19.
    bytes.writeUInt16BE(side, 17);
    bytes.writeUInt16BE(side, 19);
    return bytes;
  },
  'GIF with frames': (side: number) => {
    // An image descriptor without a colour table, one data block of a single byte, and the zero
    // that ends the blocks. Its own size is zero, so the screen decides.
    const frame = Buffer.from([0x2c, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 1, 0, 0]);
    const head = Buffer.from('GIF89a\0\0\0\0\0\0\0', 'latin1');
    head.writeUInt16LE(side / 2, 6);
    head.writeUInt16LE(side / 2, 8);
    // The extension between the frames has to be stepped over, or only two of the four would
    // count.
    return Buffer.concat([
      head,
      frame,
      frame,
      Buffer.from('!\xf9\x01\0\0', 'latin1'),
      frame,
      frame,
      Buffer.from(';'),
    ]);
  },
  'GIF with a frame beyond its screen': (side: number) => {
    const frame = Buffer.from([0x2c, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 1, 0, 0]);
    // The screen is 1 × 1, so the pixels are found only if the frame's own width and height are
    // read.
    for (const at of [5, 7]) frame.writeUInt16LE(side, at);
    return Buffer.concat([Buffer.from('GIF89a\x01\0\x01\0\0\0\0', 'latin1'), frame]);
  },
  WebP: (side: number) => {
    const bytes = Buffer.from('RIFF\0\0\0\0WEBPVP8X\n\0\0\0'.padEnd(30, '\0'), 'latin1');
    // This format stores each side less one, in three bytes.
    bytes.writeUIntLE(side - 1, 24, 3);
    bytes.writeUIntLE(side - 1, 27, 3);
    return bytes;
  },
  'WebP with frames': (side: number) => {
    // A size of 3 is odd, so a padding byte follows "abc". Without skipping it the walk would miss
    // the next ANMF.
    const frame = Buffer.from('ANMF\x03\0\0\0abc\0', 'latin1');
    return Buffer.concat([headers.WebP(side / 2), frame, frame, frame, frame]);
  },
  // Their sides have 14 bits.
  'lossy WebP': (side: number) => {
    const bytes = Buffer.from('RIFF\0\0\0\0WEBPVP8 '.padEnd(30, '\0'), 'latin1');
    for (const at of [26, 28]) bytes.writeUInt16LE(Math.min(side, 0x3fff), at);
    return bytes;
  },
  'lossless WebP': (side: number) => {
    const bytes = Buffer.from('RIFF\0\0\0\0WEBPVP8L\0\0\0\0/'.padEnd(25, '\0'), 'latin1');
    // Both sides share one number, 14 bits each and less one, so 16384 is the largest that fits.
    const last = Math.min(side, 0x4000) - 1;
    bytes.writeUInt32LE(last | (last << 14), 21);
    return bytes;
  },
};

for (const [format, header] of Object.entries(headers))
  test(`${format}: the header tells how many pixels there are, also within a drawing`, async () => {
    assert.equal(countPixels(header(2000)), 4_000_000);
    assertFewPixels(header(2000));
    assert.throws(() => assertFewPixels(header(20_000)), PictureTooHeavy);
    // Writes a sign as its percent code, "V" as "%56". Only capitals are replaced, which leaves
    // the lowercase "data:image/png;base64," readable while the picture's bytes are disguised.
    const hide = (sign: string) => `%${sign.charCodeAt(0).toString(16)}`;
    for (const show of [
      (address: string) => `<image href="${address}"/>`,
      (address: string) => `<image href="${address.replace(/[A-Z]/g, hide)}"/>`,
      (address: string) => `<style>.a { fill: u\\72l("${address.replace('data', 'd\\61ta')}") }</style>`,
    ]) {
      // Every format is labelled as PNG here, as the count goes by the first bytes and not by the
      // declared type.
      const atlas = (side: number) =>
        Buffer.from(picture(show(`data:image/png;base64,${header(side).toString('base64')}`)));
      await validateSvgSpritesheet(atlas(2000), 1536, 1872);
      await assert.rejects(validateSvgSpritesheet(atlas(20_000), 1536, 1872), PictureTooHeavy);
    }
  });

test('what pages show and the program cannot judge is too heavy, and what is cut short is nothing', () => {
  assert.equal(countPixels(Buffer.from('BM\0\0')), Number.POSITIVE_INFINITY);
  for (const [format, header] of Object.entries(headers))
    for (let length = 0; length < 24; length++)
      assert.ok(countPixels(header(20).subarray(0, length)) <= 400, `${format} ${length}`);
});

test('a JPEG that draws itself again and again is too heavy, however small', () => {
  // Each repeat is a bare scan marker with an empty segment, four bytes long. Up to 100 scans are
  // tolerated.
  const jpeg = (scans: number) =>
    Buffer.concat([headers.JPEG(20), Buffer.from('\xff\xda\0\x02'.repeat(scans), 'latin1')]);
  assert.equal(countPixels(jpeg(12)), 400);
  assert.equal(countPixels(jpeg(1000)), Number.POSITIVE_INFINITY);
});

const picture = (inner: string, { before = '', attributes = '' } = {}) =>
  `${before}<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="1536" height="1872px" ${attributes}>${inner}</svg>`;

/** Two to the power of `doublings` shapes, in as many lines. */
const repetitions = (doublings: number) =>
  Array.from({ length: doublings }, (_, at) => {
    // Each group shows the one before it twice, so g12 draws g0 4096 times. `createSvgExtent` adds
    // up 32,726 elements for twelve doublings around one short path: below its limit of 100,000,
    // but above the 3,000 of a light drawing.
    const twice = `<use href="#g${at}"/>`.repeat(2);
    return `<g id="g${at + 1}">${twice}</g>`;
  }).join('');

for (const [what, text] of [
  ['plain shapes', picture('<g id="a"><path d="M0 0h9"/></g>')],
  ['references within', picture('<use xlink:href="#a"/><path fill="url(#g)" style="mask:url( \'#m\' )"/>')],
  ['an embedded picture', picture('<image href="data:image/png;base64,iVBORw0KGgo="/>')],
  ['a public document type', picture('', { before: '<?xml version="1.0"?><!DOCTYPE svg PUBLIC "a" "b">' })],
  ['a style element', picture('<style>.a{fill:url(#g)}</style>')],
  ['shapes that are shown again', picture(`<path id="g0"/>${repetitions(12)}`)],
] as const)
  test(`SVG atlas with ${what}: accepted`, () => validateSvgSpritesheet(Buffer.from(text), 1536, 1872));

// The pattern is matched against the error's text, which begins with "Error" for `PictureTooHeavy`
// too, as that class sets no name of its own. The long outline counts as 1 + 10,000 / 500 = 21
// elements, which makes 393,151 after thirteen doublings; a short one would stay at 65,491.
for (const [what, text] of [
  ['a script', picture('<script>alert(1)</script>')],
  ['a script under a prefix', picture('<s:script xmlns:s="http://www.w3.org/2000/svg"/>')],
  ['a foreign document', picture('<foreignObject/>')],
  ['an event attribute', picture('', { attributes: 'onload="x()"' })],
  ['an outside link', picture('<image xlink:href="https://example.org/a.png"/>')],
  ['a file link', picture('<image href="file:///etc/passwd"/>')],
  ['an outside paint', picture('<path fill="url(//example.org/a)"/>')],
  ['an escaped outside paint', picture('<path style="fill:u\\72l(//example.org/a)"/>')],
  ['a style import', picture('<style>@im<!-- -->port "//example.org/a.css";</style>')],
  [
    'a style import in a section of its own',
    picture('<style><![CDATA[@import "//example.org/a";]]></style>'),
  ],
  ['a rebased link', picture('<use href="#a"/>', { attributes: 'xml:base="//example.org/a"' })],
  ['an animated link', picture('<set attributeName="xlink:href" to="//example.org/a"/>')],
  ['a style sheet instruction', picture('', { before: '<?xml-stylesheet href="a.css"?>' })],
  ['entities', picture('&a;', { before: '<!DOCTYPE svg [<!ENTITY a "<script/>">]>' })],
  ['entities for nothing', picture('', { before: '<!DOCTYPE svg [<!ENTITY a "b">]>' })],
  ['an unknown entity', picture('&a;')],
  ['a hiding encoding', picture('', { before: '<?xml version="1.0" encoding="iso-2022-jp"?>' })],
  [
    'an encoding that only begins as usual',
    picture('', { before: '<?xml version="1.0" encoding="utf-7"?>' }),
  ],
  ['a missing end', picture('').slice(0, -6)],
  ['shapes that are shown again without end', picture(`<path id="g0"/>${repetitions(30)}`)],
  ['shapes that show themselves', picture('<g id="a"><use href="#b"/></g><g id="b"><use href="#a"/></g>')],
  ['more shapes than a page can hold', picture('<g/>'.repeat(100_000))],
  ['shapes nested without end', picture('<g>'.repeat(1_000_000))],
  [
    'attributes without end',
    picture(`<g ${Array.from({ length: 1001 }, (_, at) => `a${at}=""`).join(' ')}/>`),
  ],
  ['noise without end', picture('<feTurbulence numOctaves="1e9"/>')],
  ['another size', picture('').replace('1872', '1871')],
  ['another root', '<html width="1536" height="1872"/>'],
  ['another language', picture('').replace('2000/svg', '1999/xhtml')],
  ['more embedded pictures than a page can hold', picture('<image/>'.repeat(5000))],
  [
    'a long outline that is shown again',
    picture(`<path id="g0" d="${'M0 0'.repeat(2500)}"/>${repetitions(13)}`),
  ],
  ['nothing in it', ''],
] as const)
  test(`SVG atlas with ${what}: refused`, () =>
    assert.rejects(validateSvgSpritesheet(Buffer.from(text), 1536, 1872), /^Error: SVG spritesheet must/));

test('SVG atlas that is no text, or far too long: refused', async () => {
  // Written as latin1, "é" becomes a single byte that is not valid UTF-8 before the "<" that
  // follows.
  const text = Buffer.from(picture('<text>é</text>'));
  await assert.rejects(validateSvgSpritesheet(Buffer.from(text.toString(), 'latin1'), 1536, 1872), /UTF-8/);
  // Spaces after the root are allowed in XML, so the length alone is wrong.
  const long = Buffer.concat([text, Buffer.alloc(25 * 1024 * 1024, ' ')]);
  await assert.rejects(validateSvgSpritesheet(long, 1536, 1872), /more than \d+ bytes/);
});

// The picture of 4000 × 4000 stays below the 25 million pixels that are refused outright, but at
// 500 pixels to an element it weighs as much as 32,000 of them. The hidden filter is caught by its
// backslash, and the missing end by the parser's error.
for (const [what, drawing, isLight] of [
  ['a thousand shapes', '<g/>'.repeat(1000), true],
  ['a thousand that move', `<animate/>${'<g/>'.repeat(1000)}`, false],
  ['a few that move', '<animate/><g/>', true],
  ['ten thousand shapes', '<g/>'.repeat(10_000), false],
  ['shapes that are shown again', `<path id="g0"/>${repetitions(12)}`, false],
  ['a filter', '<filter/>', false],
  ['a hidden filter', '<g style="f\\69lter:blur(9px)"/>', false],
  ['a large picture', `<image href="data:image/png;base64,${headers.PNG(4000).toString('base64')}"/>`, false],
  ['a missing end', '<g>', false],
] as const)
  test(`a page ${isLight ? 'draws' : 'never draws'} ${what} while it stands still`, () =>
    assert.equal(isLightDrawing(picture(drawing)), isLight));

test('a character cut by a slice of the file is read whole', () => {
  // Each "é" takes two bytes, 600,000 in all, so a slice can end in the middle of one.
  const text = picture(`<text>${'é'.repeat(300_000)}</text>`);
  return validateSvgSpritesheet(Buffer.from(text), 1536, 1872);
});

test('millions of paints are read without running out of memory', async () => {
  const read = `
    import { cssReachesOutside } from './svg-safety.ts';
    for (const paint of ['url(#a)', 'url(']) cssReachesOutside(paint.repeat(3_000_000));`;
  // The heap limit holds for the child alone. If it runs out of memory, the child fails and the
  // awaited promise rejects. Its working directory is this folder, from which the relative import
  // in the evaluated text is resolved.
  const node = ['--max-old-space-size=200', '--import', 'tsx', '--input-type=module', '--eval', read];
  await promisify(execFile)(process.execPath, node, { cwd: import.meta.dirname });
});
