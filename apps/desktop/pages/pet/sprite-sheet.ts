/** Which pixels of an atlas are drawn, as one bit each: that is all a hit test asks, and a fortieth of the picture. */
export interface SpriteSheet {
  readonly width: number;
  readonly height: number;
  readonly byteLength: number;
  /** Looks at the pixel and the eight around it, so that a thin outline can be hit. */
  isOpaqueNear(x: number, y: number): boolean;
  /** Whether any pixel of a box is drawn. */
  isDrawnIn(x: number, y: number, width: number, height: number): boolean;
}

/** From this alpha on a pixel counts as drawn. */
const opaqueFrom = 64;
const mostPixels = 32 * 1024 * 1024;
/** Read back at once. */
const stripHeight = 256;
const imageTimeoutMs = 10_000;

export function createSpriteSheet(
  width: number,
  height: number,
): SpriteSheet & { draw(alpha: AlphaStrip): void } {
  const drawn = new Uint8Array(Math.ceil((width * height) / 8));
  const isDrawn = (x: number, y: number) => {
    const at = y * width + x;
    return (
      x >= 0 && y >= 0 && x < width && y < height && ((drawn[at >> 3] as number) & (1 << (at & 7))) !== 0
    );
  };
  return {
    width,
    height,
    byteLength: drawn.byteLength,
    isOpaqueNear: (x, y) => [-1, 0, 1].some(down => [-1, 0, 1].some(across => isDrawn(x + across, y + down))),
    isDrawnIn(left, top, width, height) {
      for (let y = Math.floor(top); y < top + height; y++)
        for (let x = Math.floor(left); x < left + width; x++) if (isDrawn(x, y)) return true;
      return false;
    },
    draw({ top, rgba }) {
      for (let at = top * width, from = 3; from < rgba.length; at++, from += 4)
        if ((rgba[from] as number) >= opaqueFrom)
          drawn[at >> 3] = (drawn[at >> 3] as number) | (1 << (at & 7));
    },
  };
}

/** Whole rows of a picture, four bytes a pixel. */
type AlphaStrip = { top: number; rgba: ArrayLike<number> };

export async function decodeSpriteSheet(bytes: Uint8Array): Promise<SpriteSheet> {
  const { picture, width, height, close } = await decodeSpriteImage(bytes);
  try {
    if (width <= 0 || height <= 0 || width * height > mostPixels)
      throw new Error(`Sprite sheet dimensions rejected: ${width}x${height}`);
    const canvas = document.createElement('canvas');
    canvas.width = width;
    canvas.height = Math.min(stripHeight, height);
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) throw new Error('2d canvas context unavailable');
    const sheet = createSpriteSheet(width, height);
    for (let top = 0; top < height; top += stripHeight) {
      const rows = Math.min(stripHeight, height - top);
      context.clearRect(0, 0, width, rows);
      context.drawImage(picture, 0, -top);
      sheet.draw({ top, rgba: context.getImageData(0, 0, width, rows).data });
    }
    return sheet;
  } finally {
    close();
  }
}

type DecodedImage = { picture: CanvasImageSource; width: number; height: number; close(): void };

async function decodeSpriteImage(bytes: Uint8Array): Promise<DecodedImage> {
  const start = new TextDecoder().decode(bytes.subarray(0, 1024)).trimStart();
  const type = start.startsWith('<') ? 'image/svg+xml' : '';
  const blob = new Blob([bytes as Uint8Array<ArrayBuffer>], { type });
  try {
    const bitmap = await createImageBitmap(blob);
    return { picture: bitmap, width: bitmap.width, height: bitmap.height, close: () => bitmap.close() };
  } catch {
    // Not every engine takes SVG there.
    return decodeThroughElement(blob);
  }
}

function decodeThroughElement(blob: Blob): Promise<DecodedImage> {
  const image = new Image();
  const address = URL.createObjectURL(blob);
  const close = () => {
    image.onload = null;
    image.onerror = null;
    image.src = '';
    URL.revokeObjectURL(address);
  };
  return new Promise((resolve, reject) => {
    const fail = (message: string) => {
      close();
      reject(new Error(message));
    };
    const timer = setTimeout(() => fail('Sprite image decoding timed out.'), imageTimeoutMs);
    image.onload = () => {
      clearTimeout(timer);
      resolve({ picture: image, width: image.naturalWidth, height: image.naturalHeight, close });
    };
    image.onerror = () => {
      clearTimeout(timer);
      fail('Sprite image decoding failed.');
    };
    image.src = address;
  });
}
