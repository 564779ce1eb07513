/** The pet on the desktop: what is seen of it, where it stands, and how it is carried from there to another place. */
import GdkPixbuf from 'gi://GdkPixbuf';
import GLib from 'gi://GLib';
import type Gtk from 'gi://Gtk?version=3.0';
import { monitorAt, moveInside } from './monitors';
import { type Box, type Frame, openSheet, type Point, type Sheet, type Size } from './sheet';

export interface Surface {
  /** On the desktop. */
  corner(): Point;
  /** What is seen, from the corner. */
  frame(): Box;
  showFrame(message: DataView): void;
  moveTo(corner: Point): void;
  setVisible(visible: boolean): void;

  /** Whether the pointer is over the pet there, and not over what stays behind when it is carried away. */
  isOn(window: Gtk.Window): boolean;
  /** Somebody may be about to carry it. */
  expectCarrying(): void;
  carryTo(corner: Point): void;
  /** At this point of the desktop. Beyond its monitor's edge, it goes over to the next one, whole. */
  putDown(pointer: Point): void;
}

type Deps = {
  /** The desktop has taken it up. */
  ready(): void;
  /** A window has opened over which the pointer can be. */
  opened(window: Gtk.Window): void;
};

export function openSurface(size: Size, start: Point, { ready, opened }: Deps): Surface {
  let corner = start;
  let monitor = monitorAt(bodyAt(start));
  let frame: Frame | undefined;
  let clicks: Box[] = [];
  let visible = true;
  let isReady = false;
  let sheet = openAnother();
  /**
   * Desktops count a held pointer from the surface on which it was pressed, and don't agree where that is once it has moved. So
   * it stays, empty, and the pet is carried on another one.
   */
  let spare: Sheet | undefined;
  let isCarried = false;

  sheet.show(undefined, () => {
    isReady = true;
    ready();
    setVisible(visible);
  });

  function openAnother(): Sheet {
    const another = openSheet(size, monitor, placeOn(corner));
    opened(another.window);
    return another;
  }

  const box = (): Box => frame ?? { x: 0, y: 0, ...size };

  function placeOn({ x, y }: Point): Point {
    const edges = monitor.get_geometry();
    return { x: x - edges.x, y: y - edges.y };
  }

  function slideTo(to: Point): void {
    corner = to;
    sheet.place(placeOn(corner));
  }

  function setVisible(now: boolean): void {
    visible = now;
    if (isReady) for (const { window } of [sheet, ...(spare ? [spare] : [])]) window.set_visible(visible);
  }

  /** A window has its pet at the bottom, in the middle. */
  function bodyAt({ x, y }: Point): Point {
    return { x: x + size.width / 2, y: y + size.height * 0.8 };
  }

  return {
    corner: () => corner,
    frame: box,
    showFrame(message) {
      const { pixels, stride, ...next } = readFrame(message);
      frame = next;
      clicks = seenStrips(pixels, stride, next);
      sheet.show(frame);
      sheet.takeClicks(clicks);
    },
    moveTo(to) {
      monitor = monitorAt(bodyAt(to));
      sheet.changeMonitor(monitor);
      slideTo(to);
    },
    setVisible,
    isOn: window => isCarried || window === sheet.window,
    expectCarrying() {
      spare ??= openAnother();
      spare.changeMonitor(monitor);
      spare.place(placeOn(corner));
    },
    carryTo(to) {
      if (!isCarried && spare) {
        const held = sheet;
        [sheet, spare] = [spare, held];
        isCarried = true;
        sheet.show(frame, () => held.show(undefined));
        sheet.takeClicks(clicks);
      }
      slideTo(to);
    },
    putDown(pointer) {
      isCarried = false;
      spare?.takeClicks([]);
      const next = monitorAt(pointer);
      if (next === monitor) return;
      monitor = next;
      sheet.changeMonitor(monitor);
      const seen = box();
      const place = { ...seen, x: corner.x + seen.x, y: corner.y + seen.y };
      const inside = moveInside(monitor.get_geometry(), place);
      slideTo({ x: inside.x - seen.x, y: inside.y - seen.y });
    },
  };
}

function readFrame(message: DataView) {
  const [x, y, width, height, stride] = [0, 4, 8, 12, 16].map(at => message.getInt32(at, true)) as [
    number,
    number,
    number,
    number,
    number,
  ];
  const pixels = new Uint8Array(message.buffer, message.byteOffset + 20, stride * height);
  const { RGB } = GdkPixbuf.Colorspace;
  const bytes = new GLib.Bytes(pixels);
  const picture = GdkPixbuf.Pixbuf.new_from_bytes(bytes, RGB, true, 8, width, height, stride);
  return { x, y, width, height, picture, pixels, stride };
}

const stripPx = 4;
/** Shadows are fainter, and belong to whatever lies below. */
const leastAlpha = 80;

/** Where something is seen, in strips of a few pixels. */
function seenStrips(pixels: Uint8Array, stride: number, frame: Box): Box[] {
  const strips: Box[] = [];
  for (let y = 0; y < frame.height; y += stripPx) {
    let start = -1;
    for (let x = 0; x < frame.width + stripPx; x += stripPx) {
      const isSeen = x < frame.width && (pixels[y * stride + x * 4 + 3] as number) >= leastAlpha;
      if (isSeen && start < 0) start = x;
      if (isSeen || start < 0) continue;
      strips.push({ x: frame.x + start, y: frame.y + y, width: x - start, height: stripPx });
      start = -1;
    }
  }
  return strips;
}
