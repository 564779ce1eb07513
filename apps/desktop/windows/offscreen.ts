/** A window that only the host sees: it gets a picture after each change, and says what the pointer does there. */
import type Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import type { WindowChangeRecord, WindowRecord, WireBitmap, WireTouch } from '../protocol/window-process';
import { windowPainted } from '../protocol/window-process';
import { pageDrawn } from './cover';
import { createHand } from './hand';
import { createPage } from './page';
import { sendPicture } from './picture';
import type { DesktopWindow, WindowDeps } from './window';

export interface OffscreenWindow extends DesktopWindow {
  /** At once for a new `watch`, then as soon as there is another one. Null for whoever is not the last to ask. */
  picture(watch: number): Promise<WireBitmap | null>;
  touch(touch: WireTouch): void;
}

export function createOffscreenWindow(record: WindowRecord, deps: WindowDeps): OffscreenWindow {
  const { host } = deps;
  const { id } = record;
  const { width, height } = record.bounds;
  const window = new Gtk.OffscreenWindow();
  window.set_visual(window.get_screen().get_rgba_visual());
  window.set_app_paintable(true);

  const takePicture = () => sendPicture(host, window.get_pixbuf(), 1);

  const page = createPage(id, record, {
    host,
    session: deps.session,
    neighbour: deps.neighbour,
    scripts: deps.scripts,
    painted: () => host.tell(windowPainted, id),
    photograph: takePicture,
    keyboard: () => {},
  });
  const view = page.widget;
  view.set_size_request(width, height);
  window.add(view);
  view.show();
  window.realize();
  const painter = deps.pictures.paintOn(view, window.get_window() as Gdk.Window);

  // Pictures

  let lastWatch = 0;
  let answer: ((picture: WireBitmap | null) => void) | undefined;
  let isNew = true;
  let wasShown = false;
  /** Whether its view has a picture of now: not that of before it was hidden. */
  let isSeen = false;
  let shows = 0;

  function send(): void {
    if (!answer || !isNew || !isSeen) return;
    const answerNow = answer;
    answer = undefined;
    isNew = false;
    answerNow(takePicture());
  }

  // One drawing comes in several pieces.
  window.connect('damage-event', () => {
    host.worked();
    isNew = true;
    GLib.idle_add(GLib.PRIORITY_DEFAULT, () => {
      send();
      return false;
    });
    return false;
  });

  async function show(): Promise<void> {
    const show = ++shows;
    window.show();
    if (wasShown) await pageDrawn(page, height);
    if (show !== shows) return;
    wasShown = isSeen = isNew = true;
    send();
  }

  function hide(): void {
    shows++;
    isSeen = false;
    window.hide();
  }

  // Orders

  const apply: { [K in keyof WindowChangeRecord]?: (value: NonNullable<WindowChangeRecord[K]>) => void } = {
    visible: visible => (visible ? void show() : hide()),
    movingPictures: painter.show,
    opacity: opacity => view.set_opacity(opacity),
  };

  function change({ glow, ...changes }: WindowChangeRecord): void {
    if (glow !== undefined) painter.shine(glow);
    for (const [name, value] of Object.entries(changes))
      (apply[name as keyof WindowChangeRecord] as ((value: unknown) => void) | undefined)?.(value);
  }

  const { movingPictures, glow, opacity, visible } = record;
  change({ movingPictures, glow, opacity, visible });
  if (record.page.url) page.load(record.page.url, record.page.load);

  return {
    gtk: undefined,
    page,
    processGroup: record.page.processGroup,
    place() {},
    change,
    focus() {},
    drag() {},
    nativeId: () => null,
    picture(watch) {
      answer?.(null);
      if (watch !== lastWatch) isNew = true;
      lastWatch = watch;
      return new Promise(resolve => {
        answer = resolve;
        send();
      });
    },
    touch: createHand(view),
    destroy(isLast) {
      answer?.(null);
      window.hide();
      painter.stop();
      page.end(isLast);
      window.destroy();
    },
  };
}
