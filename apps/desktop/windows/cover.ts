/** Leaves nothing of a window to be seen for a while, though its page draws. */
import GLib from 'gi://GLib';
import type Gtk from 'gi://Gtk?version=3.0';
import Cairo from 'cairo';
import type { PageView } from './page';

/** A page may hang. */
export const longestWaitMs = 2000;
/** A callback that falls into a garbage collection is dropped, and its timer with it. */
const rescueMs = 200;

/** Answers what uncovers the window. */
export function coverUp(window: Gtk.Window): () => void {
  let cover: number | undefined = window.connect_after('draw', (_: unknown, context: Cairo.Context) => {
    context.setOperator(Cairo.Operator.CLEAR);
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

/**
 * Settles when the page fills the height of its window. The first frame after that is only asked for, and on a busy machine
 * the next one may still be on its way to the window.
 */
export const pageDrawn = (page: PageView, height: number): Promise<unknown> =>
  Promise.race([
    page.run(`
      const frame = () => new Promise(requestAnimationFrame);
      while (innerHeight !== ${height}) await frame();
      for (let frames = 0; frames < 3; frames++) await frame();`),
    pause(longestWaitMs),
  ]);
