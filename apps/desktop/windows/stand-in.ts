/**
 * A window that grows shows its old picture at its new corner until its page has drawn a new one, and whatever stood still in
 * it jumps. So it grows beside all screens, while a picture of it stands in its place.
 */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import type WebKit from 'gi://WebKit2?version=4.1';
import Cairo from 'cairo';
import type { WireRect, WireTouch } from '../protocol/window-process';
import { coverUp, longestWaitMs, pause } from './cover';
import { createHand } from './hand';

/** How long desktops take that don't tell when they have shown something. */
const untilSeenMs = 60;
const frameMs = 16;
/** px per frame that a stand-in gains in each frame while it catches up, and of what is left, the most that it goes. */
const gain = 3;
const mostOfWay = 0.16;

const buttons: Record<number, WireTouch['button']> = { 1: 'left', 2: 'middle', 3: 'right' };

export interface UnseenGrowth {
  /** The window belongs elsewhere now. */
  follow(): void;
  /** There is nothing to see of the window any more. */
  stop(): void;
}

export interface GrowingWindow {
  readonly gtk: Gtk.Window;
  readonly surface: Gdk.Window;
  readonly page: WebKit.WebView;
  /** Where its corner is, for people. */
  stands(): readonly [x: number, y: number];
  /** Of its old size, where clicks would miss it while its frame is hidden. */
  missedClicks(): readonly WireRect[];
  /** Where it belongs, in its new size. */
  place(): WireRect;
  moveTo(place: WireRect): void;
  /** Settles when its page fills this size, or hangs. */
  drawn(size: WireRect): Promise<unknown>;
  /** Keeps what moves in it as it is, until the answer is called. */
  holdStill(): () => void;
  /** Settles when nothing is seen any more of what the window manager has put behind it, or when that may be seen again. */
  hideFrame(isHidden: boolean): Promise<void>;
  grown(): void;
}

export function growUnseen({
  gtk,
  surface,
  page,
  stands,
  missedClicks,
  place,
  moveTo,
  drawn,
  holdStill,
  hideFrame,
  grown,
}: GrowingWindow): UnseenGrowth {
  const [widthBefore, heightBefore] = [surface.get_width(), surface.get_height()];
  // The window's next picture has room in it, too.
  const width = Math.max(widthBefore, place().width);
  const height = Math.max(heightBefore, place().height);
  const standIn = new Gtk.Window({ type: Gtk.WindowType.POPUP, title: '' });
  /** Which of the two is seen. */
  let seenAre: 'both' | 'stand-in' | 'both again' | 'window' = 'both';

  /** From where the stand-in is, to where the window would be by now. */
  let behind = { x: 0, y: 0 };

  async function grow(): Promise<void> {
    await seen(standIn);
    if (isOver()) return;
    uncover();
    uncover = coverUp(gtk);
    await seen(gtk);
    if (isOver()) return;
    seenAre = 'stand-in';
    standIn.input_shape_combine_region(missed);
    const caughtUp = catchUp();
    await hideFrame(true);
    let size: WireRect;
    do {
      size = place();
      follow();
      moveTo(size);
      // Openbox keeps what grows below the top edge of the screen, but lets it move beyond.
      moveTo(size);
      await drawn(size);
      if (isOver()) return;
    } while (size.width !== place().width || size.height !== place().height);
    // Words may have come or moved meanwhile. They don't wait for the pet, and nobody shall see them twice.
    showsPage = true;
    standIn.queue_draw_area(0, 0, width, height);
    await caughtUp;
    await hideFrame(false);
    await seen(standIn);
    if (isOver()) return;
    moveTo(place());
    seenAre = 'both again';
    uncover();
    await seen(gtk);
    stop();
  }

  const isOver = () => seenAre === 'window';

  /** On the window's feet. Nobody shall see the same at two places. */
  function follow(): void {
    if (seenAre === 'both again') stop();
    if (seenAre !== 'stand-in') return;
    const to = onItsFeet();
    standIn.move(Math.round(to.x + behind.x), Math.round(to.y + behind.y));
  }

  function onItsFeet() {
    const to = place();
    return { x: to.x + (to.width - width) / 2, y: to.y + to.height - height };
  }

  /** A pet that glides has gone on while both were seen, which had to stand still. */
  async function catchUp(): Promise<void> {
    const to = onItsFeet();
    behind = { x: x - to.x, y: y - to.y };
    let speed = 0;
    for (;;) {
      const left = Math.hypot(behind.x, behind.y);
      speed = Math.min(speed + gain, Math.max(1, left * mostOfWay));
      const share = left > speed ? 1 - speed / left : 0;
      behind = { x: behind.x * share, y: behind.y * share };
      follow();
      if (share === 0 || isOver()) return;
      await pause(frameMs);
    }
  }

  function stop(): void {
    if (isOver()) return;
    seenAre = 'window';
    uncover();
    standIn.destroy();
    void hideFrame(false);
    letGo();
    grown();
  }

  // While both are seen they lie one over the other.
  const letGo = holdStill();
  const [xBefore, yBefore] = stands();
  const [x, y] = [xBefore - Math.round((width - widthBefore) / 2), yBefore - (height - heightBefore)];
  const picture = pictureOf(surface);
  let showsPage = false;
  let uncover = coverUp(gtk, picture);
  standIn.set_visual(gtk.get_screen().get_rgba_visual());
  standIn.set_app_paintable(true);
  // Desktops fade other windows in.
  standIn.set_type_hint(Gdk.WindowTypeHint.DOCK);
  standIn.set_default_size(width, height);
  standIn.move(x, y);
  standIn.connect('draw', (_, context) => {
    if (showsPage) {
      const corner = pageCorner();
      context.translate(corner.x, corner.y);
      page.draw(context);
    } else {
      context.setSourceSurface(picture, xBefore - x, yBefore - y);
      context.paint();
    }
    context.$dispose();
    return false;
  });
  const missed = new Cairo.Region();
  for (const { x: left, y: top, ...size } of missedClicks())
    missed.unionRectangle(new Gdk.Rectangle({ x: left + xBefore - x, y: top + yBefore - y, ...size }));
  passClicksOn();
  standIn.realize();
  standIn.input_shape_combine_region(new Cairo.Region());
  standIn.show();
  void grow();

  function passClicksOn(): void {
    const touch = createHand(page);
    const passOn = (signal: string, kind: 'press' | 'release' | 'move') =>
      standIn.connect(signal, (_: unknown, event: Gdk.Event) => {
        const [, left, top] = event.get_coords();
        const [, rootX, rootY] = event.get_root_coords();
        const corner = pageCorner();
        touch({
          kind,
          button: buttons[event.get_button()[1]] ?? 'left',
          at: { x: left - corner.x, y: top - corner.y },
          pointer: { x: rootX, y: rootY },
        });
        return true;
      });
    standIn.add_events(
      Gdk.EventMask.POINTER_MOTION_MASK | Gdk.EventMask.BUTTON_PRESS_MASK | Gdk.EventMask.BUTTON_RELEASE_MASK,
    );
    passOn('button-press-event', 'press');
    passOn('button-release-event', 'release');
    passOn('motion-notify-event', 'move');
  }

  /** Its feet are the stand-in's. */
  function pageCorner() {
    return {
      x: Math.round((width - page.get_allocated_width()) / 2),
      y: height - page.get_allocated_height(),
    };
  }

  return { follow, stop };
}

/** As the display server has it. */
function pictureOf(surface: Gdk.Window): Cairo.Surface {
  const size = [surface.get_width(), surface.get_height()] as const;
  const picture = surface.create_similar_surface(Cairo.Content.COLOR_ALPHA, ...size);
  const context = new Cairo.Context(picture);
  Gdk.cairo_set_source_window(context, surface, 0, 0);
  context.paint();
  context.$dispose();
  return picture;
}

/** Where desktops tell what they have shown, GTK draws nothing new before. */
async function seen(window: Gtk.Window): Promise<void> {
  const drawn = new Promise<void>(resolve => {
    let times = 0;
    const listener = window.connect('draw', (_, context) => {
      context.$dispose();
      if (++times === 1) drawSoon();
      else {
        window.disconnect(listener);
        resolve();
      }
      return false;
    });
  });
  const drawSoon = () =>
    GLib.idle_add(GLib.PRIORITY_DEFAULT, () => {
      window.queue_draw_area(0, 0, window.get_allocated_width(), window.get_allocated_height());
      return false;
    });
  drawSoon();
  await Promise.race([drawn, pause(longestWaitMs)]);
  await pause(untilSeenMs);
}
