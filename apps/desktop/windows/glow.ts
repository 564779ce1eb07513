/**
 * The light under a page. Its clouds and its colour change slowly, so they are put together only now and then; what is painted for
 * each frame is one picture in its present size, and sometimes a ring.
 */
import type Gdk from 'gi://Gdk?version=3.0';
import Cairo from 'cairo';
import type { WireGlow, WireRect } from '../protocol/window-process';
import type { Host } from './host';

export interface GlowPainter {
  show(glow: WireGlow | null, now: number): void;
  /** How long what is painted now holds. */
  lastsMs(now: number): number;
  /** All that it covers now, or has covered at its end. */
  reach(now: number): Pick<WireRect, 'width' | 'height'> & { bottom: number };
  /** The context's origin is where the window's middle meets its bottom edge. */
  paint(context: Cairo.Context, now: number): void;
}

/** What glides from one value to another. */
type Look = [width: number, bottom: number, opacity: number, red: number, green: number, blue: number];

/** A little less than two frames of a usual screen, so that no picture stays for three. */
const smoothMs = 30;
const cloudsMs = 125;
const vanishingMs = 400;
const ringMs = 1600;
/** By a second's time, beyond its size. */
const ringGrowth = 0.3;

export function createGlowPainter(host: Host, like: Gdk.Window): GlowPainter {
  let glow: WireGlow | undefined;
  let isLeaving = false;
  let from: Look | undefined;
  let to: Look = [0, 0, 0, 0, 0, 0];
  let startedAt = 0;
  let withinMs = 0;
  /** Cut to size, and only those that are seen now. */
  let pictures = new Map<string, Cairo.Surface>();
  let clouds: { surface: Cairo.Surface; madeAt: number } | undefined;
  let reached = { width: 0, height: 0, bottom: 0 };

  const share = (now: number) => (withinMs > 0 ? Math.min(1, Math.max(0, (now - startedAt) / withinMs)) : 1);

  /** Never, if it has ended by then. */
  function endsAfter(time: number): number {
    const end = startedAt + withinMs;
    return time < end ? end : Number.POSITIVE_INFINITY;
  }

  function lookAt(now: number): Look {
    const passed = share(now);
    return to.map((value, at) => {
      const before = from?.[at] ?? value;
      return before + (value - before) * passed;
    }) as Look;
  }

  function cut(path: string, side: number): Cairo.Surface {
    const known = pictures.get(path);
    if (known) return known;
    const whole = Cairo.ImageSurface.createFromPNG(path);
    const picture = like.create_similar_surface(Cairo.Content.COLOR_ALPHA, side, side);
    const context = new Cairo.Context(picture);
    context.scale(side / whole.getWidth(), side / whole.getHeight());
    context.setSourceSurface(whole, 0, 0);
    context.paint();
    context.$dispose();
    host.worked(side * side * 4 * 8);
    pictures.set(path, picture);
    return picture;
  }

  /** Two moments run into each other, and the light has the colour of now. */
  function gather(
    { bodies, lights, ring, roundMs, widest }: WireGlow,
    look: Look,
    now: number,
  ): Cairo.Surface {
    const side = Math.ceil(widest);
    const surface = clouds?.surface ?? like.create_similar_surface(Cairo.Content.COLOR_ALPHA, side, side);
    const place = roundMs > 0 ? ((now / roundMs) % 1) * bodies.length : 0;
    const [first, part] = [Math.floor(place), place % 1];
    const moments = [
      [first, 1 - part],
      [(first + 1) % bodies.length, part],
    ].filter(([, weight]) => weight !== 0) as [number, number][];
    const seen = [ring, ...moments.flatMap(([at]) => [bodies[at], lights[at]])];
    for (const path of pictures.keys()) if (!seen.includes(path)) pictures.delete(path);

    const context = new Cairo.Context(surface);
    context.setOperator(Cairo.Operator.CLEAR);
    context.paint();
    context.setOperator(Cairo.Operator.ADD);
    const [, , , red, green, blue] = look;
    for (const [at, weight] of moments) {
      context.setSourceSurface(cut(bodies[at] as string, side), 0, 0);
      context.paintWithAlpha(weight);
      context.setSourceRGBA(red, green, blue, weight);
      context.maskSurface(cut(lights[at] as string, side), 0, 0);
    }
    context.$dispose();
    clouds = { surface, madeAt: now };
    return surface;
  }

  return {
    show(next, now) {
      if (!next && !glow) return;
      from = glow && lookAt(now);
      startedAt = now;
      isLeaving = !next;
      if (!next) {
        to = [...(from as Look)];
        to[2] = 0;
        withinMs = vanishingMs;
        return;
      }
      if (next.widest !== glow?.widest || next.ring !== glow.ring) {
        pictures = new Map();
        clouds = undefined;
      }
      const [red = 0, green = 0, blue = 0] = next.tint;
      to = [next.width, next.bottom, next.opacity, red, green, blue];
      // It dawns.
      from ??= [next.width, next.bottom, 0, red, green, blue];
      glow = next;
      withinMs = next.withinMs;
    },
    lastsMs(now) {
      if (isLeaving && share(now) === 1) {
        glow = undefined;
        from = undefined;
        pictures.clear();
        clouds = undefined;
        isLeaving = false;
      }
      if (!glow) return Number.POSITIVE_INFINITY;
      const isStill = share(now) === 1 || from?.every((value, at) => value === to[at]);
      if (!isStill || now - glow.ringStartsAt < ringMs) return smoothMs;
      return glow.roundMs > 0 ? cloudsMs : Number.POSITIVE_INFINITY;
    },
    reach(now) {
      if (!glow) return reached;
      const { widest, ringStartsAt } = glow;
      const hasRing = now - ringStartsAt < ringMs + cloudsMs;
      const width = widest * (hasRing ? 1 + ringGrowth : 1);
      // It may be on its way to another place.
      const bottoms = [from?.[1] ?? to[1], to[1]];
      const bottom = Math.min(...bottoms) - width / 2;
      reached = { width, height: Math.max(...bottoms) + width / 2 - bottom, bottom };
      return reached;
    },
    paint(context, now) {
      if (!glow) return;
      const look = lookAt(now);
      const [width, bottom, opacity, red, green, blue] = look;
      // What stays has the colour of the end.
      const dueAt = Math.min((clouds?.madeAt ?? 0) + cloudsMs, endsAfter(clouds?.madeAt ?? 0));
      const surface = clouds && now < dueAt ? clouds.surface : gather(glow, look, now);
      const half = glow.widest / 2;
      const scale = width / glow.widest;
      context.translate(0, -bottom);
      context.scale(scale, scale);
      context.setSourceSurface(surface, -half, -half);
      context.getSource().setFilter(Cairo.Filter.BILINEAR);
      context.paintWithAlpha(opacity);

      const age = now - glow.ringStartsAt;
      if (age < 0 || age >= ringMs) return;
      const growth = 1 + (ringGrowth * age) / 1000;
      const fading = 0.7 * (1 - age / ringMs) ** 2;
      context.scale(growth, growth);
      context.setSourceRGBA(red, green, blue, fading * opacity);
      context.maskSurface(cut(glow.ring, Math.ceil(glow.widest)), -half, -half);
    },
  };
}
