/**
 * Small animations under and over the pages. A page that moves has its whole window drawn anew by several processes; here
 * one timer wakes for the pictures of all windows, and only what has changed is drawn.
 */
import type Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import type WebKit from 'gi://WebKit2?version=4.1';
import Cairo from 'cairo';
import { frameAt, frameLastsMs } from '../protocol/moving-picture';
import type { WireMovingPicture, WireRect } from '../protocol/window-process';
import { createFrameCutter } from './frame-cutter';
import type { Host } from './host';

export interface MovingPictures {
  /** Lets the page of a window have pictures. */
  paintOn(view: WebKit.WebView, window: Gdk.Window): PicturePainter;
}

export interface PicturePainter {
  show(pictures: readonly WireMovingPicture[]): void;
  /** Completes a picture of the page, which holds the screen's own pixels. */
  addTo(page: Cairo.Surface): Cairo.Surface;
  stop(): void;
}

interface Shown {
  picture: WireMovingPicture;
  frames: readonly Cairo.Surface[];
  frame: number;
}

/** Frames that would change so soon change now: each change wakes every process on the way to the screen. */
const soonMs = 20;
/** A callback that falls into a garbage collection is dropped, and its timer with it. A second one takes over then. */
const rescueMs = 200;

export function createMovingPictures(host: Host): MovingPictures {
  const cutter = createFrameCutter(host);
  /** Each shows what is due, and answers how long that lasts. */
  const painters = new Set<() => number>();
  let timers: number[] = [];

  function showAll(): void {
    for (const timer of timers) GLib.source_remove(timer);
    timers = [];
    const lastsMs = Math.min(...[...painters].map(showDue => showDue()));
    if (lastsMs === Number.POSITIVE_INFINITY) return;
    timers = [soonMs, soonMs + rescueMs].map(laterMs =>
      GLib.timeout_add(GLib.PRIORITY_DEFAULT, Math.ceil(lastsMs) + laterMs, () => {
        host.worked();
        showAll();
        return false;
      }),
    );
  }

  function paintOn(view: WebKit.WebView, window: Gdk.Window): PicturePainter {
    let shown: Shown[] = [];
    let isWatched = false;

    function showDue(): number {
      if (!view.get_mapped()) return Number.POSITIVE_INFINITY;
      const soon = GLib.get_real_time() / 1000 + soonMs;
      const lasts = shown.map(entry => {
        const { picture, frame } = entry;
        const pace = { ...picture, count: picture.frames.length };
        entry.frame = frameAt(pace, soon);
        if (entry.frame !== frame) redraw(picture);
        return frameLastsMs(pace, soon);
      });
      return Math.min(...lasts);
    }

    /** On whole pixels of the screen, or the edges would blur. */
    function placeOf({ middle, bottom, width, height, mirrored }: WireMovingPicture): WireRect {
      const left = view.get_allocated_width() / 2 + middle - width / 2;
      // What a frame lacks to whole pixels is on its right, and in the mirror on its left.
      const lacking = mirrored ? Math.ceil(width) - width : 0;
      const scale = view.get_scale_factor();
      const whole = (length: number) => Math.round(length * scale) / scale;
      return {
        x: whole(left - lacking),
        y: whole(view.get_allocated_height() - bottom - height),
        width,
        height,
      };
    }

    /**
     * WebKit takes the box round all that is drawn anew upside down. A single pixel at each end makes the box reach as far
     * above the view's middle as below it, so that it covers the picture either way.
     */
    function redraw(picture: WireMovingPicture): void {
      const { x, y, width, height } = placeOf(picture);
      const [left, top] = [Math.floor(x), Math.floor(y)];
      const [right, bottom] = [Math.ceil(x + width), Math.ceil(y + height)];
      const middle = view.get_allocated_height() / 2;
      const reach = Math.max(middle - top, bottom - middle);
      view.queue_draw_area(left, top, right - left, bottom - top);
      view.queue_draw_area(left, Math.floor(middle - reach), 1, 1);
      view.queue_draw_area(left, Math.ceil(middle + reach) - 1, 1, 1);
    }

    function paint(layer: WireMovingPicture['layer'], context: Cairo.Context): void {
      for (const { picture, frames, frame } of shown) {
        if (picture.layer !== layer) continue;
        const { x, y } = placeOf(picture);
        context.setSourceSurface(frames[frame] as Cairo.Surface, x, y);
        context.paintWithAlpha(picture.opacity);
      }
    }

    const paintWith = (layer: WireMovingPicture['layer']) => (_: unknown, context: Cairo.Context) => {
      host.worked();
      paint(layer, context);
      context.$dispose();
      return false;
    };

    function watch(): void {
      isWatched = true;
      view.connect('draw', paintWith('under'));
      view.connect_after('draw', paintWith('over'));
      view.connect('map', showAll);
      view.connect('notify::scale-factor', () => {
        for (const entry of shown) entry.frames = cutter.cut(entry.picture, window);
      });
    }

    painters.add(showDue);
    return {
      show(pictures) {
        if (!isWatched && pictures.length > 0) watch();
        const before = new Map(shown.map(entry => [JSON.stringify(entry.picture), entry]));
        shown = pictures.map(picture => {
          const name = JSON.stringify(picture);
          const same = before.get(name);
          before.delete(name);
          if (same) return same;
          const frames = cutter.cut(picture, window);
          redraw(picture);
          return { picture, frames, frame: 0 };
        });
        for (const { picture } of before.values()) redraw(picture);
        showAll();
      },
      addTo(page) {
        if (shown.length === 0) return page;
        const scale = view.get_scale_factor();
        const [width, height] = [view.get_allocated_width() * scale, view.get_allocated_height() * scale];
        const whole = new Cairo.ImageSurface(Cairo.Format.ARGB32, width, height);
        const context = new Cairo.Context(whole);
        context.scale(scale, scale);
        paint('under', context);
        context.scale(1 / scale, 1 / scale);
        context.setSourceSurface(page, 0, 0);
        context.paint();
        context.scale(scale, scale);
        paint('over', context);
        context.$dispose();
        return whole;
      },
      stop() {
        painters.delete(showDue);
        showAll();
      },
    };
  }

  return { paintOn };
}
