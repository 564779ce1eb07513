/** Brings the frames of moving pictures to the size in which they are shown. Windows that show the same share them. */
import type Gdk from 'gi://Gdk?version=3.0';
import Cairo from 'cairo';
import type { WireMovingPicture } from '../protocol/window-process';
import type { Host } from './host';

export interface FrameCutter {
  /** `like` is a window of the screen for which they are cut. */
  cut(picture: WireMovingPicture, like: Gdk.Window): Cairo.Surface[];
}

/** Pets whose agents are at work do the same few things in turn. */
const mostKept = 8 * 1024 * 1024;

export function createFrameCutter(host: Host): FrameCutter {
  /** The display server holds the pixels, until nobody shows the frame any more and the collector has come by. */
  const known = new Map<string, WeakRef<Cairo.Surface>>();
  /** The latest, from the oldest on, which nobody may show now. */
  const kept = new Map<string, { frame: Cairo.Surface; bytes: number }>();
  let keptBytes = 0;

  function keep(name: string, frame: Cairo.Surface, bytes: number): void {
    if (!kept.delete(name)) keptBytes += bytes;
    kept.set(name, { frame, bytes });
    for (const [oldest, { bytes }] of kept) {
      if (keptBytes <= mostKept) return;
      kept.delete(oldest);
      keptBytes -= bytes;
    }
  }

  function cutFrame(path: string, picture: WireMovingPicture, like: Gdk.Window): Cairo.Surface {
    const whole = Cairo.ImageSurface.createFromPNG(path);
    const [columns, rows] = [whole.getWidth(), whole.getHeight()];
    const { width, height, mirrored } = picture;
    const frame = like.create_similar_surface(Cairo.Content.COLOR_ALPHA, Math.ceil(width), Math.ceil(height));
    const context = new Cairo.Context(frame);
    if (mirrored) context.translate(Math.ceil(width), 0);
    context.scale(((mirrored ? -1 : 1) * width) / columns, height / rows);
    context.setSourceSurface(whole, 0, 0);
    // As pages scale their pictures. One that shrinks to less than half would lose whole lines that way.
    const isTiny = width * like.get_scale_factor() < columns / 2;
    context.getSource().setFilter(isTiny ? Cairo.Filter.GOOD : Cairo.Filter.BILINEAR);
    context.paint();
    context.$dispose();
    // The collector knows nothing of the size of pictures, and shall come before many of them lie about.
    host.worked(columns * rows * 4 * 8);
    return frame;
  }

  return {
    cut(picture, like) {
      for (const [name, frame] of known) if (!frame.deref()) known.delete(name);
      const { width, height, mirrored } = picture;
      const scale = like.get_scale_factor();
      const size = [width, height, scale, mirrored].join();
      return picture.frames.map(path => {
        const name = `${size} ${path}`;
        const frame = known.get(name)?.deref() ?? cutFrame(path, picture, like);
        known.set(name, new WeakRef(frame));
        keep(name, frame, 4 * width * height * scale ** 2);
        return frame;
      });
    },
  };
}
