/*
 * Pins down the byte format in both directions, along with the cropping of pictures and the
 * mapping of pointer input. Messages to the helper are compared byte by byte with hex written out
 * by hand, and values that do not fit must throw a RangeError. The decoder is fed pieces,
 * malformed messages and excessive lengths, to show what it keeps between pushes and when it gives
 * up. Numbers in the hex are little-endian.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import {
  createWaylandMessageDecoder,
  cropTransparentFrame,
  encodeFrame,
  encodeHide,
  encodeMove,
  encodeQuit,
  encodeShow,
  mapPointerButton,
  mapPointerCoordinates,
} from './wayland-layer-protocol';

/**
 * The spaces merely set the fields apart for the reader.
 */
const bytes = (hex: string) => Buffer.from(hex.replaceAll(' ', ''), 'hex');

describe('to the helper', () => {
  const frame = {
    offsetX: -1,
    offsetY: 2,
    width: 1,
    height: 2,
    stride: 4,
    bitmap: bytes('11223344 55667788'),
  };
  // The first four bytes count what follows them. For FRAME that is 0x1D = 29: one for the tag, 20
  // for five numbers and 8 for the bitmap.
  for (const [name, message, expected] of [
    ['MOVE', encodeMove(-10, 20), '09000000 02 F6FFFFFF 14000000'],
    ['SHOW', encodeShow(), '01000000 03'],
    ['HIDE', encodeHide(), '01000000 04'],
    ['QUIT', encodeQuit(), '01000000 05'],
    [
      'FRAME',
      encodeFrame(frame),
      '1D000000 01 FFFFFFFF 02000000 01000000 02000000 04000000 11223344 55667788',
    ],
  ] as const)
    test(name, () => assert.deepEqual(message, bytes(expected)));

  // 16 Mi rows of 4 bytes are exactly 64 MiB. Stride and height agree with the bitmap, so it is
  // the tag and the header that push the message over the limit.
  const tall = 16 * 1024 * 1024;
  for (const [message, encode] of [
    ['x must be a signed 32-bit integer', () => encodeMove(2_147_483_648, 0)],
    ['x must be a signed 32-bit integer', () => encodeMove(1.5, 0.5)],
    ['offsetY must be a signed 32-bit integer', () => encodeFrame({ ...frame, offsetY: Number.NaN })],
    ['height must be an unsigned 32-bit integer', () => encodeFrame({ ...frame, height: -2 })],
    [
      'frame bitmap length must equal stride * height',
      () => encodeFrame({ ...frame, bitmap: frame.bitmap.subarray(1) }),
    ],
    [
      'Wayland frame exceeds the 64 MiB helper limit',
      () => encodeFrame({ ...frame, height: tall, bitmap: new Uint8Array(4 * tall) }),
    ],
  ] as const)
    test(`refused: ${message}`, () => assert.throws(encode, { name: 'RangeError', message }));
});

describe('a picture is cut down to what is seen', () => {
  const size = { width: 340, height: 420 };
  // With four pixels of margin on both sides, one pixel gives a side of 4 + 1 + 4 = 9. In a corner
  // the margin is cut off on one side, which leaves 5.
  for (const [x, y, offsetX, offsetY, side] of [
    [0, 0, 0, 0, 5],
    [100, 200, 96, 196, 9],
    [339, 419, 335, 415, 5],
  ] as const)
    for (const padding of [0, 8])
      test(`a pixel at (${x}, ${y}), rows with ${padding} bytes more`, () => {
        // The padding is not passed on; the function has to work it out from the picture's length.
        const stride = size.width * 4 + padding;
        const picture = new Uint8Array(stride * size.height);
        picture.set([1, 2, 3, 4], y * stride + x * 4);
        const { bitmap, ...frame } = cropTransparentFrame(picture, size)!;
        assert.deepEqual(frame, { offsetX, offsetY, width: side, height: side, stride: side * 4 });
        const expected = new Uint8Array(side * side * 4);
        expected.set([1, 2, 3, 4], ((y - offsetY) * side + x - offsetX) * 4);
        assert.deepEqual(bitmap, expected);
      });

  // The second case has 65 / 4 = 16.25 bytes a row, the third 48 / 4 = 12 where four pixels need
  // 16.
  for (const [name, length, width, height] of [
    ['nothing is seen', 4 * 4 * 4, 4, 4],
    ['rows of unequal length', 4 * 4 * 4 + 1, 4, 4],
    ['rows that are too short', 4 * 3 * 4, 4, 4],
    ['no width', 4, 0, 1],
  ] as const)
    test(`none: ${name}`, () =>
      assert.equal(cropTransparentFrame(new Uint8Array(length), { width, height }), undefined));
});

describe('from the helper', () => {
  const pointer = bytes('0E000000 82 01 0A000000 F4FFFFFF 11010000');
  const pressed = { type: 'pointer', kind: 'press', x: 10, y: -12, button: 0x111 };

  test('a message in pieces comes once, and the beginning of the next one waits', () => {
    const decoder = createWaylandMessageDecoder();
    // Two bytes are not even a whole length, and after nine the body is still incomplete.
    assert.deepEqual(decoder.push(pointer.subarray(0, 2)).messages, []);
    assert.deepEqual(decoder.push(pointer.subarray(2, 9)).messages, []);
    // This completes the pointer message, adds a whole position and ends with the first byte of
    // the next length.
    const rest = Buffer.concat([pointer.subarray(9), bytes('09000000 83 FFFFFFFF 02000000 01')]);
    assert.deepEqual(decoder.push(rest).messages, [pressed, { type: 'position', x: -1, y: 2 }]);
    assert.deepEqual(decoder.push(bytes('000000 81')).messages, [{ type: 'ready' }]);
  });

  for (const [hex, message] of [
    ['00000000', 'Wayland message has a zero-length body'],
    ['02000000 81 00', 'READY message has an invalid body size'],
    ['02000000 82 00', 'POINTER message has an invalid body size'],
    ['0E000000 82 05 00000000 00000000 00000000', 'POINTER message has an unknown pointer kind 5'],
    ['01000000 83', 'POSITION message has an invalid body size'],
    ['01000000 7F', 'unknown Wayland helper message tag 0x7f'],
  ] as const)
    test(`passed over: ${message}`, () =>
      assert.deepEqual(createWaylandMessageDecoder().push(Buffer.concat([bytes(hex), pointer])), {
        messages: [pressed],
        diagnostics: [{ severity: 'diagnostic', message }],
        fatal: false,
      }));

  test('a length of 64 MiB waits for its body, one more ends the stream until it begins anew', () => {
    const decoder = createWaylandMessageDecoder();
    // Read as little-endian, 00000004 is 0x04000000 = 67,108,864 bytes, the greatest length still
    // accepted.
    assert.equal(decoder.push(bytes('00000004 81')).fatal, false);
    decoder.reset();
    // The pointer message ahead of the excessive length must still be delivered.
    const { fatal, messages, diagnostics } = decoder.push(Buffer.concat([pointer, bytes('01000004')]));
    assert.deepEqual([fatal, messages], [true, [pressed]]);
    assert.deepEqual(diagnostics, [
      { severity: 'fatal', message: 'declared Wayland message exceeds the 64 MiB helper limit' },
    ]);
    assert.deepEqual(decoder.push(pointer), { messages: [], diagnostics: [], fatal: true });
    decoder.reset();
    assert.deepEqual(decoder.push(pointer).messages, [pressed]);
  });

  test('an unknown button counts as the left one, but drags nothing', () => {
    assert.deepEqual([0x110, 0x111, 0x112, 0x113].map(mapPointerButton), [
      { button: 'left', isPrimary: true },
      { button: 'right', isPrimary: false },
      { button: 'middle', isPrimary: false },
      { button: 'left', isPrimary: false },
    ]);
  });

  test('the pointer is counted from the page and from the desktop', () =>
    assert.deepEqual(mapPointerCoordinates(10, 12, { x: 96, y: 196 }, { x: 500, y: 300 }), {
      logicalX: 106,
      logicalY: 208,
      globalX: 606,
      globalY: 508,
    }));
});
