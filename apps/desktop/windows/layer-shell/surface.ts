/** The pet on the desktop: what is seen of it, where it stands, and how it is carried from there to another place. */
import type Gdk from 'gi://Gdk?version=3.0';
import GdkPixbuf from 'gi://GdkPixbuf';
import GLib from 'gi://GLib';
import type Gtk from 'gi://Gtk?version=3.0';
import { hasMonitors, monitorAt, moveInside, whenMonitorsChange } from './monitors';
import { type Box, type Frame, openSheet, type Point, type Sheet, type Size } from './sheet';

export interface Surface {
  /** Hears of the pointer. It stays in place while the pet is carried away. */
  readonly window: Gtk.Window;
  /** On the desktop. */
  corner(): Point;
  /** What is seen, from the corner. */
  frame(): Box;
  showFrame(message: DataView): void;
  moveTo(corner: Point): void;
  setVisible(visible: boolean): void;

  /** Somebody may be about to carry it, or no longer. */
  expectCarrying(isLikely: boolean): void;
  carryTo(corner: Point): void;
  /** At this point of the desktop. Beyond its monitor's edge, it goes over to the next one, whole. */
  putDown(pointer: Point): void;
}

/** A pet that walks makes shorter ones. */
const longestStep = 40;

/** `ready` is called once the desktop has taken it up. */
export function openSurface(size: Size, start: Point, ready: () => void): Surface {
  let corner = start;
  let monitor = monitorAt(bodyAt(start));
  let frame: Frame | undefined;
  let visible = true;
  let isReady = false;
  const stand = openSheet(size, corner, monitor, { closed: findPlace });
  /**
   * Desktops count a held pointer from the surface on which it was pressed, and don't agree where that is once it has moved. So
   * it stays, empty, and the pet is carried on another one.
   */
  let tray: Sheet | undefined;
  /** The timer that takes it away: a pointer at the edge of a pet that moves comes and goes all the time. */
  let farewell = 0;
  let pet: 'stands' | 'is carried' | 'lands' = 'stands';
  /** So far. The latest one counts. */
  let landings = 0;

  void stand.show(undefined).then(() => {
    isReady = true;
    ready();
    stand.window.set_visible(visible);
  });

  // The host can know of a change sooner, and tell a place for which the present monitors are still wrong.
  whenMonitorsChange(findPlace);

  const box = (): Box => frame ?? { x: 0, y: 0, ...size };

  /** A window has its pet at the bottom, in the middle. */
  function bodyAt({ x, y }: Point): Point {
    return { x: x + size.width / 2, y: y + size.height * 0.8 };
  }

  function findPlace(): void {
    // While a cable is being pulled there can be none for a moment.
    if (!hasMonitors()) return;
    goToCorner('in one leap');
    if (isReady) stand.window.set_visible(visible);
  }

  function goToCorner(how: 'step by step' | 'in one leap'): void {
    // Whoever has it in their hand tells where it is.
    if (pet === 'is carried') return;
    const next = monitorAt(bodyAt(corner));
    const leavesPicture = how === 'in one leap' && reachOn(monitor) > 0;
    if (next === monitor && !leavesPicture) stand.place(corner, monitor);
    else void land(next);
  }

  /** It goes there empty, since some desktops would leave the picture in the old place, too. */
  async function land(next: Gdk.Monitor): Promise<void> {
    const isElsewhere = next !== monitor;
    const landing = ++landings;
    const isOver = () => pet !== 'lands' || landing !== landings;
    monitor = next;
    pet = 'lands';
    await stand.show(undefined);
    stand.place(corner, monitor);
    await stand.show(undefined);
    if (isOver()) return;
    await stand.show(frame);
    if (isOver()) return;
    pet = 'stands';
    if (isElsewhere) await removeTray();
    else await tray?.show(undefined);
  }

  /** Empty, since some desktops let fade what goes. */
  async function removeTray(): Promise<void> {
    const removed = tray;
    tray = undefined;
    await removed?.show(undefined);
    removed?.window.destroy();
  }

  return {
    window: stand.window,
    corner: () => corner,
    frame: box,
    showFrame(message) {
      const { pixels, stride, ...next } = readFrame(message);
      frame = next;
      void (pet === 'stands' ? stand : tray)?.show(frame);
      stand.takeClicks(seenStrips(pixels, stride, next));
    },
    moveTo(to) {
      const isStep = Math.hypot(to.x - corner.x, to.y - corner.y) < longestStep;
      if (pet !== 'is carried') corner = to;
      goToCorner(isStep ? 'step by step' : 'in one leap');
    },
    setVisible(now) {
      visible = now;
      if (pet === 'is carried') void land(monitor);
      if (!visible) void removeTray();
      if (isReady) stand.window.set_visible(visible);
    },
    expectCarrying(isLikely) {
      if (farewell) GLib.source_remove(farewell);
      farewell = 0;
      if (isLikely) tray ??= openSheet(size, corner, monitor, { reach: reachOn(monitor) });
      else
        farewell = GLib.timeout_add(GLib.PRIORITY_DEFAULT, 2_000, () => {
          farewell = 0;
          if (pet === 'stands') void removeTray();
          return false;
        });
    },
    carryTo(to) {
      corner = to;
      tray?.place(corner, monitor);
      if (pet === 'is carried') return;
      pet = 'is carried';
      void tray?.show(frame).then(() => {
        if (pet === 'is carried') void stand.show(undefined);
      });
    },
    putDown(pointer) {
      const next = monitorAt(pointer);
      if (next !== monitor) {
        const seen = box();
        const place = { ...seen, x: corner.x + seen.x, y: corner.y + seen.y };
        const inside = moveInside(next.get_geometry(), place);
        corner = { x: inside.x - seen.x, y: inside.y - seen.y };
      }
      void land(next);
    },
  };
}

/** Except on the monitor at the desktop's corner, sway 1.7 only clears away where a surface was if the new place covers that. */
function reachOn(monitor: Gdk.Monitor): number {
  const { x, y } = monitor.get_geometry();
  return GLib.getenv('SWAYSOCK') && (x !== 0 || y !== 0) ? 100 : 0;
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
