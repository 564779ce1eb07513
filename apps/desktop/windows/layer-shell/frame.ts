/** Reads the pictures of a pet. It does the same few things all day, so the latest ones are kept as they are shown. */
import Gdk from 'gi://Gdk?version=3.0';
import GdkPixbuf from 'gi://GdkPixbuf';
import GLib from 'gi://GLib';
import Cairo from 'cairo';

export type Point = { x: number; y: number };
export type Size = { width: number; height: number };
export type Box = Point & Size;

/** Its place is that in the page. */
export interface Frame extends Box {
  readonly picture: Cairo.Surface;
  /** Its corner can lie between the desktop's pixels. */
  readonly pictureAt: Point;
  /** Where something is seen, in strips of a few pixels. */
  readonly seen: Cairo.Region;
}

/** No pet has more in a round. */
const mostKept = 8;

/** `scale`: how many pixels it has for one of the desktop's. */
export function createFrameReader(): (message: DataView, scale: number) => Frame {
  const kept = new Map<string, Frame>();

  return (message, scale) => {
    const [x, y, width, height, stride] = [0, 4, 8, 12, 16].map(at => message.getInt32(at, true)) as [
      number,
      number,
      number,
      number,
      number,
    ];
    const pixels = new Uint8Array(message.buffer, message.byteOffset + 20, stride * height);
    // The hash that `GLib.Bytes` has leaks all of them.
    const content = GLib.compute_checksum_for_data(GLib.ChecksumType.MD5, pixels);
    const name = [x, y, width, height, scale, content].join();
    const frame = kept.get(name) ?? {
      ...onDesktop({ x, y, width, height }, scale),
      picture: drawn(pixels, stride, { width, height }, scale),
      pictureAt: { x: x / scale, y: y / scale },
      seen: seenStrips(pixels, stride, { x, y, width, height }, scale),
    };
    // Behind all others, since the first one goes first.
    kept.delete(name);
    kept.set(name, frame);
    for (const oldest of kept.keys()) if (kept.size > mostKept) kept.delete(oldest);
    return frame;
  };
}

/** All pixels of the desktop that it touches. */
function onDesktop({ x, y, width, height }: Box, scale: number): Box {
  const [left, top] = [Math.floor(x / scale), Math.floor(y / scale)];
  const [right, bottom] = [Math.ceil((x + width) / scale), Math.ceil((y + height) / scale)];
  return { x: left, y: top, width: right - left, height: bottom - top };
}

function drawn(pixels: Uint8Array, stride: number, { width, height }: Size, scale: number): Cairo.Surface {
  const { RGB } = GdkPixbuf.Colorspace;
  const bytes = new GLib.Bytes(pixels);
  const picture = GdkPixbuf.Pixbuf.new_from_bytes(bytes, RGB, true, 8, width, height, stride);
  return Gdk.cairo_surface_create_from_pixbuf(picture, scale, null);
}

/** Of the desktop's. */
const stripPx = 4;
/** Shadows are fainter, and belong to whatever lies below. */
const leastAlpha = 80;

function seenStrips(pixels: Uint8Array, stride: number, frame: Box, scale: number): Cairo.Region {
  const region = new Cairo.Region();
  const step = stripPx * scale;
  for (let y = 0; y < frame.height; y += step) {
    let start = -1;
    for (let x = 0; x < frame.width + step; x += step) {
      const isSeen = x < frame.width && (pixels[y * stride + x * 4 + 3] as number) >= leastAlpha;
      if (isSeen && start < 0) start = x;
      if (isSeen || start < 0) continue;
      const strip = { x: frame.x + start, y: frame.y + y, width: x - start, height: step };
      region.unionRectangle(new Gdk.Rectangle(onDesktop(strip, scale)));
      start = -1;
    }
  }
  return region;
}
