/**
 * Small animations under and over the pages. A page that moves has its whole window drawn anew by several processes; here
 * one timer wakes for the pictures of all windows, and only what has changed is drawn.
 */
import type Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import WebKit from 'gi://WebKit2?version=4.1';
import Cairo from 'cairo';
import { frameAt, frameLastsMs, soonMs } from '../protocol/moving-picture';
import type { WireGlow, WireMovingPicture, WireRect } from '../protocol/window-process';
import { createFrameCutter } from './frame-cutter';
import { createGlowPainter } from './glow';
import type { Host } from './host';
import { createWayUp } from './way-up';

export interface MovingPictures {
  /** Lets the page of a window have pictures. */
  paintOn(view: WebKit.WebView, window: Gdk.Window, onlooker?: Onlooker): PicturePainter;
}

/** Sees the window in somebody's place. */
export interface Onlooker {
  /** Here they will change with the next drawing. */
  redrawn(area: WireRect): void;
  /** Whether it has seen all of this, and shows it by itself until the next drawing. */
  repeats(round: Round): boolean;
}

/** What is seen again and again, each for the same time. */
export interface Round {
  /** Each names a frame of every picture. */
  frames: string[];
  frameMs: number;
  startsAt: number;
}

export interface PicturePainter {
  show(pictures: readonly WireMovingPicture[]): void;
  /** Has to be asked at each drawing by an onlooker: names the frames in it. None while anything else moves. */
  drawnFrames(): string | undefined;
  /** Under all of them. */
  shine(glow: WireGlow | null): void;
  /** They stand still until the answer is called, and go on from there. */
  hold(): () => void;
  /** Completes a picture of the page, which holds the screen's own pixels. */
  addTo(page: Cairo.Surface): Cairo.Surface;
  stop(): void;
}

interface Shown {
  picture: WireMovingPicture;
  frames: readonly Cairo.Surface[];
  frame: number;
  /** Of the time for which it was drawn last. */
  seenAt: number;
}

/** A callback that falls into a garbage collection is dropped, and its timer with it. A second one takes over then. */
const rescueMs = 200;
/** Of a picture that rises. */
const smoothMs = 33;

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

  function paintOn(view: WebKit.WebView, window: Gdk.Window, onlooker?: Onlooker): PicturePainter {
    const glow = createGlowPainter(host, window);
    let shown: Shown[] = [];
    let isWatched = false;
    let glows = false;
    /** By the onlooker. */
    let isRepeated = false;
    const wayUp = createWayUp();

    function showDue(): number {
      if (isRepeated || wayUp.isHeld() || !view.get_mapped()) return Number.POSITIVE_INFINITY;
      const soon = timeNow() + soonMs;
      const due: WireRect[] = [];
      const lasts = shown.map(entry => {
        const { picture, frame } = entry;
        const pace = { ...picture, count: picture.frames.length };
        entry.frame = frameAt(pace, soon);
        const rises = wayUp.leftOf(picture, entry.seenAt) !== 0;
        if (entry.frame !== frame || rises) due.push(placeOf(picture, entry.seenAt), placeOf(picture, soon));
        entry.seenAt = soon;
        return rises ? smoothMs - soonMs : frameLastsMs(pace, soon);
      });
      const glowsMs = glow.lastsMs(timeNow());
      // Once more, so that it stands or is gone.
      if (glowsMs < Number.POSITIVE_INFINITY || glows) redrawGlow();
      glows = glowsMs < Number.POSITIVE_INFINITY;
      const round = onlooker && due.length > 0 && roundOf(soon);
      isRepeated = round ? onlooker.repeats(round) : false;
      if (isRepeated) return Number.POSITIVE_INFINITY;
      for (const area of due) redraw(area);
      return Math.min(...lasts, glowsMs - soonMs);
    }

    const isMoving = (time: number) =>
      glows || shown.some(({ picture }) => wayUp.leftOf(picture, time) !== 0);

    const framesAt = (time: number) =>
      shown.map(({ picture }) => frameAt({ ...picture, count: picture.frames.length }, time)).join();

    function roundOf(time: number): Round | undefined {
      const [first] = shown;
      if (!first || isMoving(time)) return undefined;
      const { frames, frameMs, startsAt } = first.picture;
      const isEndless = shown.every(
        ({ picture }) =>
          picture.rounds === undefined &&
          picture.frameMs === frameMs &&
          picture.frames.length === frames.length,
      );
      // In the middle of each, since the others may begin a little later.
      return isEndless
        ? { frames: frames.map((_, at) => framesAt(startsAt + (at + 0.5) * frameMs)), frameMs, startsAt }
        : undefined;
    }

    /** On whole pixels of the screen, or the edges would blur. */
    function placeOf(picture: WireMovingPicture, time: number): WireRect {
      const { middle, width, height, mirrored } = picture;
      const bottom = picture.bottom - wayUp.leftOf(picture, time);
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
    function redraw({ x, y, width, height }: WireRect): void {
      const [viewWidth, viewHeight] = [view.get_allocated_width(), view.get_allocated_height()];
      // A pixel beyond the view would be dropped.
      const [left, top] = [Math.max(0, Math.floor(x)), Math.max(0, Math.floor(y))];
      const [right, bottom] = [
        Math.min(viewWidth, Math.ceil(x + width)),
        Math.min(viewHeight, Math.ceil(y + height)),
      ];
      // It is beside the view, or the view has no size yet.
      if (right <= left || bottom <= top) return;
      const middle = viewHeight / 2;
      const reach = Math.max(middle - top, bottom - middle);
      onlooker?.redrawn({ x: left, y: top, width: right - left, height: bottom - top });
      view.queue_draw_area(left, top, right - left, bottom - top);
      view.queue_draw_area(left, Math.floor(middle - reach), 1, 1);
      view.queue_draw_area(left, Math.ceil(middle + reach) - 1, 1, 1);
    }

    function redrawGlow(): void {
      const { width, height, bottom } = glow.reach(timeNow());
      const [x, y] = [
        (view.get_allocated_width() - width) / 2,
        view.get_allocated_height() - bottom - height,
      ];
      redraw({ x, y, width, height });
    }

    function paint(layer: 'under' | 'over', context: Cairo.Context): void {
      if (layer === 'under') {
        context.save();
        context.translate(view.get_allocated_width() / 2, view.get_allocated_height());
        glow.paint(context, timeNow());
        context.restore();
      }
      for (const { picture, frames, frame, seenAt } of shown) {
        if ((picture.layer === 'under') !== (layer === 'under')) continue;
        const { x, y } = placeOf(picture, seenAt);
        context.setOperator(picture.layer === 'on' ? Cairo.Operator.ATOP : Cairo.Operator.OVER);
        context.setSourceSurface(frames[frame] as Cairo.Surface, x, y);
        context.paintWithAlpha(picture.opacity);
      }
    }

    const paintWith = (layer: 'under' | 'over') => (_: unknown, context: Cairo.Context) => {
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

    /**
     * The first drawing of a view whose process is just starting stops this one until it has started, for up to half a
     * second. So until there is a page, nothing but its pictures is drawn.
     */
    function drawWithoutPage(): void {
      const drawing = view.connect('draw', (_: unknown, context: Cairo.Context) => {
        host.worked();
        paint('under', context);
        paint('over', context);
        context.$dispose();
        return true;
      });
      const loading = view.connect('load-changed', (_, event) => {
        if (event !== WebKit.LoadEvent.COMMITTED) return;
        view.disconnect(drawing);
        view.disconnect(loading);
        view.queue_draw_area(0, 0, view.get_allocated_width(), view.get_allocated_height());
      });
    }

    drawWithoutPage();
    painters.add(showDue);
    return {
      drawnFrames() {
        if (isRepeated) {
          isRepeated = false;
          showAll();
        }
        return isMoving(timeNow()) ? undefined : shown.map(({ frame }) => frame).join();
      },
      show(pictures) {
        if (!isWatched && pictures.length > 0) watch();
        const names = pictures.map(picture => JSON.stringify(picture));
        const before = new Map(shown.map(entry => [JSON.stringify(entry.picture), entry]));
        for (const [name, { picture, seenAt }] of before)
          if (!names.includes(name)) redraw(placeOf(picture, seenAt));
        const seenAt = timeNow();
        wayUp.replace(
          shown.map(({ picture }) => picture),
          pictures,
          seenAt,
        );
        shown = pictures.map((picture, at) => {
          const same = before.get(names[at] as string);
          if (same) return same;
          const frames = cutter.cut(picture, window);
          redraw(placeOf(picture, seenAt));
          return { picture, frames, frame: 0, seenAt };
        });
        showAll();
      },
      shine(next) {
        if (!isWatched && next) watch();
        glow.show(next, timeNow());
        showAll();
      },
      hold() {
        wayUp.hold(timeNow());
        return () => {
          const now = timeNow();
          wayUp.letGo(now);
          for (const entry of shown) entry.seenAt = now;
          showAll();
        };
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

const timeNow = () => GLib.get_real_time() / 1000;
