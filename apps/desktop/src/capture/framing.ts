/** Cuts a picture down to what can be seen, and sets it in an even, clear margin. */
export interface Pixels {
  width: number;
  height: number;
  /** Four bytes a pixel, alpha last. */
  data: Uint8Array;
}

export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** None when no pixel has more alpha than the threshold. */
export function findVisibleBounds(bitmap: Pixels, alphaThreshold: number): Bounds | undefined {
  // The length is checked first, so every index computed below falls inside the data.
  const { width, height, data } = checkShape(bitmap);
  // Starts with an inside-out box that any visible pixel corrects. A bottom still at -1 after the
  // loops means that none was found.
  let [left, top, right, bottom] = [width, height, -1, -1];
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      if (data[(y * width + x) * 4 + 3]! <= alphaThreshold) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      // Rows are walked downwards, so the latest visible row is also the lowest and needs no
      // comparison.
      bottom = y;
    }
  // Both edges belong to the box, hence the 1: columns 2 to 6 are 5 wide.
  return bottom < 0 ? undefined : { x: left, y: top, width: right - left + 1, height: bottom - top + 1 };
}

/**
 * Copies the visible box into a new, larger bitmap and leaves the given one unchanged. Undefined
 * means there was nothing to frame.
 */
export function frameVisibleContent(
  bitmap: Pixels,
  { padding, alphaThreshold }: { padding: number; alphaThreshold: number },
): Pixels | undefined {
  const bounds = findVisibleBounds(bitmap, alphaThreshold);
  if (!bounds) return undefined;
  // Padding is in pixels and may be a fraction, but a bitmap needs whole ones. Anything negative
  // becomes no margin.
  const margin = Math.max(0, Math.round(padding));
  const width = bounds.width + 2 * margin;
  const height = bounds.height + 2 * margin;
  // A new array is filled with zeros, so the margin is transparent without being painted.
  const data = new Uint8Array(width * height * 4);
  for (let row = 0; row < bounds.height; row++) {
    const start = ((bounds.y + row) * bitmap.width + bounds.x) * 4;
    // Both pictures have their own row length, so the content is copied a row at a time, each
    // shifted right and down by the margin.
    data.set(bitmap.data.subarray(start, start + bounds.width * 4), ((margin + row) * width + margin) * 4);
  }
  return { width, height, data };
}

function checkShape(bitmap: Pixels): Pixels {
  const { width, height, data } = bitmap;
  const expected = width * height * 4;
  if (data.length !== expected)
    throw new Error(`Capture bitmap is ${data.length} bytes; expected ${expected} for ${width}x${height}.`);
  return bitmap;
}
