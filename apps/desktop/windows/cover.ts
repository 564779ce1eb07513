/** Leaves nothing of a window to be seen for a while, or only a picture of it, though its page draws. */
import GLib from 'gi://GLib';
import type Gtk from 'gi://Gtk?version=3.0';
import Cairo from 'cairo';
import type { WireRect } from '../protocol/window-process';
import type { PageView } from './page';

/** A page may hang. */
export const longestWaitMs = 2000;
/** A callback that falls into a garbage collection is dropped, and its timer with it. */
const rescueMs = 200;

/** Answers what uncovers the window. */
export function coverUp(window: Gtk.Window, picture?: Cairo.Surface): () => void {
  let cover: number | undefined = window.connect_after('draw', (_: unknown, context: Cairo.Context) => {
    context.setOperator(picture ? Cairo.Operator.SOURCE : Cairo.Operator.CLEAR);
    if (picture) context.setSourceSurface(picture, 0, 0);
    context.paint();
    context.$dispose();
    return false;
  });
  return () => {
    if (cover === undefined) return;
    window.disconnect(cover);
    cover = undefined;
    window.queue_draw_area(0, 0, window.get_allocated_width(), window.get_allocated_height());
  };
}

export const pause = (ms: number): Promise<void> =>
  new Promise(done => {
    for (const wait of [ms, ms + rescueMs])
      GLib.timeout_add(GLib.PRIORITY_DEFAULT, wait, () => {
        done();
        return false;
      });
  });

/** Settles when GTK has drawn all of the window once more, and told the display. */
export const redrawn = (window: Gtk.Window): Promise<unknown> =>
  Promise.race([
    new Promise<void>(resolve => {
      const listener = window.connect_after('draw', (_: unknown, context: Cairo.Context) => {
        context.$dispose();
        window.disconnect(listener);
        void pause(0).then(resolve);
        return false;
      });
      window.queue_draw_area(0, 0, window.get_allocated_width(), window.get_allocated_height());
    }),
    pause(longestWaitMs),
  ]);

/**
 * Settles when the page fills its window. The first frame after that is only asked for, and on a busy machine
 * the next one may still be on its way to the window.
 */
export const pageDrawn = (page: PageView, { width, height }: Omit<WireRect, 'x' | 'y'>): Promise<unknown> =>
  Promise.race([
    page.run(`
      const frame = () => new Promise(requestAnimationFrame);
      while (innerWidth !== ${width} || innerHeight !== ${height}) await frame();
      for (let frames = 0; frames < 3; frames++) await frame();`),
    pause(longestWaitMs),
  ]);
