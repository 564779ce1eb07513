/** One GTK window round one page. It obeys the host and reports what people and the window manager do to it. */

import Gdk from 'gi://Gdk?version=3.0';
import GdkX11 from 'gi://GdkX11?version=3.0';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import type WebKit from 'gi://WebKit2?version=4.1';
import Cairo from 'cairo';
import {
  keyboardMoves,
  type WindowChangeRecord,
  type WindowRecord,
  type WireRect,
  windowCloseAsked,
  windowFocused,
  windowMinimized,
  windowMoved,
  windowPainted,
} from '../protocol/window-process';
import { isWayland } from './backend';
import { coverUp, pageDrawn, pause, redrawn } from './cover';
import { isUnderWayland, returnFocusToWayland } from './focus-holder';
import type { Host } from './host';
import { standOnLayer } from './layer';
import type { MovingPictures } from './moving-pictures';
import { createPage, type PageView } from './page';
import { setIcon } from './picture';
import { watchPlace } from './place';
import { type GrowingWindow, growUnseen, type UnseenGrowth } from './stand-in';
import type { WebSession } from './web-session';

export interface DesktopWindow {
  /** Nothing for one that isn't on the desktop: what GTK opens there would end this process. */
  readonly gtk: Gtk.Window | undefined;
  readonly page: PageView;
  readonly processGroup: string | undefined;
  place(count: number, x: number, y: number, width: number, height: number): void;
  change(change: WindowChangeRecord): void;
  focus(): void;
  drag(): void;
  nativeId(): number | null;
  lockChanged?(): void;
  /** `isLast`: no other page shares its page's process. */
  destroy(isLast: boolean): void;
}

const isSway = GLib.getenv('SWAYSOCK') !== null;
const untilTiledMs = 500;

const farAside = 20_000;
const untilFrameFollowsMs = 40;
/** On a busy machine. */
const longestFollowingMs = 1000;
/** Xfce shapes its frames when it next finds the time. */
const untilFrameShapedMs = 150;

const untilRefusedMs = 150;
const mostTries = 12;

export type WindowDeps = {
  host: Host;
  session: WebSession;
  pictures: MovingPictures;
  scripts: string;
  isLocked(): boolean;
  neighbour: WebKit.WebView | undefined;
  parent: Gtk.Window | undefined;
};

export function createWindow(record: WindowRecord, deps: WindowDeps): DesktopWindow {
  const { host } = deps;
  const { id } = record;
  const isCompanion = record.kind === 'companion';
  const isTiled = tilesWindows(Gdk.Screen.get_default());
  // No window manager has a say in where a popup stands, or below what. It gives it no keyboard, either.
  const isPopup = isCompanion && !isWayland() && (record.isAboveAll || isTiled);
  const window = new Gtk.Window({
    type: isPopup ? Gtk.WindowType.POPUP : Gtk.WindowType.TOPLEVEL,
    title: record.title,
  });
  const state = { ...record };

  if (isCompanion) dressAsCompanion(window);
  else if (record.backgroundColor) fillBackground(window, record.backgroundColor);
  if (record.isQuestion) window.set_type_hint(Gdk.WindowTypeHint.DIALOG);
  if (record.icon) setIcon(window, record.icon);
  if (deps.parent) window.set_transient_for(deps.parent);

  const page = createPage(id, record, {
    host,
    session: deps.session,
    neighbour: deps.neighbour,
    scripts: deps.scripts,
    painted: () => host.tell(windowPainted, id),
    complete: picture => painter.addTo(picture),
    keyboard: wanted => isCompanion && (wanted ? takeKeyboard() : keepsKeyboard || returnKeyboard()),
  });
  // Where a tile is smaller, GTK would go on asking for more, and draw nothing until it has it.
  if (record.minimumSize && !isTiled)
    page.widget.set_size_request(record.minimumSize.width, record.minimumSize.height);
  window.set_default_size(record.bounds.width, record.bounds.height);
  if (isCompanion && isWayland()) page.widget.set_size_request(record.bounds.width, record.bounds.height);
  const slideTo = record.isUndraggable ? standOnLayer(window, record.bounds) : undefined;
  if (isCompanion && isWayland() && !slideTo) standFreely(window);
  window.add(page.widget);
  page.widget.show();
  window.move(record.bounds.x, record.bounds.y);
  window.realize();
  const surface = window.get_window() as Gdk.Window;
  if (record.isQuestion)
    surface.set_functions(Gdk.WMFunction.MOVE | Gdk.WMFunction.RESIZE | Gdk.WMFunction.CLOSE);
  /** What nobody has drawn yet would be white, for half a second when a busy page lets a window grow. */
  function clearGround(): void {
    if (isCompanion) surface.set_background_rgba(new Gdk.RGBA({ red: 0, green: 0, blue: 0, alpha: 0 }));
  }
  clearGround();

  const painter = deps.pictures.paintOn(page.widget, surface);

  let places = 0;
  const watch = watchPlace(
    window,
    record.bounds,
    isCompanion,
    ({ x, y, width, height }) => isAside || host.tell(windowMoved, id, places, x, y, width, height),
  );

  // Place

  let taken: WireRect = record.bounds;
  /** Beside all screens, where nobody sees what isn't drawn yet. */
  let isAside = false;

  function moveTo(place: WireRect): void {
    const { y, width, height } = place;
    const x = isAside ? place.x - farAside : place.x;
    // GTK has made it white again if the window had the focus since.
    if (width !== taken.width || height !== taken.height) clearGround();
    taken = place;
    watch.asked({ x, y, width, height });
    if (isWayland()) {
      slideTo?.(place);
      if (isCompanion) page.widget.set_size_request(width, height);
      else window.resize(width, height);
      return;
    }
    if (!window.get_mapped()) {
      // GTK places a window by these when it maps it.
      window.move(x, y);
      window.resize(width, height);
    }
    surface.move_resize(x, y, width, height);
  }

  let growth: UnseenGrowth | undefined;
  const growing: GrowingWindow = {
    gtk: window,
    surface,
    page: page.widget,
    stands: () => (isAside ? [taken.x, taken.y] : window.get_position()),
    missedClicks() {
      if (!hasFrameBehind(surface) || state.clickThrough) return [];
      return state.inputShape?.map(wholePixels) ?? [{ ...taken, x: 0, y: 0 }];
    },
    place: () => state.bounds,
    moveTo,
    drawn: size => pageDrawn(page, size),
    holdStill: painter.hold,
    hideFrame,
    grown() {
      growth = undefined;
      takePlace();
    },
  };
  window.connect('unmap', () => growth?.stop());

  function takePlace(): void {
    const isResized = taken.width !== state.bounds.width || taken.height !== state.bounds.height;
    if (growth) growth.follow();
    else if (isResized && isCompanion && window.get_mapped() && !isWayland()) growth = growUnseen(growing);
    else moveTo(state.bounds);
  }

  let wasShown = false;
  let isDestroyed = false;
  let uncover = () => {};

  /** A view that comes back shows its last picture until its page has drawn another one. */
  async function coverUntilDrawn(): Promise<void> {
    uncover();
    const uncoverThis = coverUp(window);
    uncover = uncoverThis;
    await pageDrawn(page, state.bounds);
    uncoverThis();
  }

  // Input

  function shapeInput(): void {
    const shape = state.clickThrough ? [] : state.inputShape;
    window.input_shape_combine_region(shape && regionOf(shape));
  }

  // Set any earlier, some window managers swallow the clicks beside the shape.
  window.connect('map-event', () => {
    shapeInput();
    void showFrameSoon();
    return false;
  });

  /** Xfce draws a shadow behind every window that is a whole rectangle, so the last row of pixels is left out. */
  function shapeOutline(): void {
    const { width, height } = state.bounds;
    if (!isCompanion) return;
    if (hasFrameBehind(surface)) window.shape_combine_region(null);
    else window.shape_combine_region(regionOf([{ x: 0, y: 0, width, height: height - 1 }]));
  }
  shapeOutline();

  let timesHidden = 0;

  /**
   * What nobody has drawn yet of a window or its frame holds old pictures of the screen. Openbox has a frame behind each window,
   * so there a window is drawn beside all screens. Xfce draws a shadow round the frame, unless the window can't be seen.
   */
  async function hideFrame(isHidden: boolean): Promise<void> {
    if (!isCompanion) return;
    const time = ++timesHidden;
    if (isXfwm(surface)) surface.set_opacity(isHidden ? 0 : 1);
    else if (!hasFrameBehind(surface)) return;
    else {
      if (!isHidden) await redrawn(window);
      if (isDestroyed || time !== timesHidden) return;
      isAside = isHidden;
      moveTo(taken);
    }
    await frameFollows();
  }

  /** A window manager answers each wish for a place, after all that it was told before. */
  async function frameFollows(): Promise<void> {
    const answered = window.get_mapped() ? nextConfigure() : undefined;
    await Promise.all([pause(untilFrameFollowsMs), answered]);
  }

  function nextConfigure(): Promise<void> {
    moveTo(taken);
    return new Promise(resolve => {
      const listener = window.connect('configure-event', () => {
        window.disconnect(listener);
        resolve();
        return false;
      });
      void pause(longestFollowingMs).then(resolve);
    });
  }

  async function showFrameSoon(): Promise<void> {
    if (isXfwm(surface)) await pause(untilFrameShapedMs);
    if (!isDestroyed && !growth) void hideFrame(false);
  }

  async function hideWithFrame(): Promise<void> {
    await hideFrame(true);
    if (isDestroyed) return;
    if (state.visible) void hideFrame(false);
    else window.hide();
  }

  // The server counts in the display's own pixels.
  window.connect('notify::scale-factor', () => {
    shapeOutline();
    shapeInput();
  });

  // Focus

  let lastActive: Gdk.Window | null = null;
  /** The host has given it, and not only a field in which somebody types. */
  let keepsKeyboard = false;

  function takeKeyboard(): void {
    if (!state.focusable || !state.visible) return;
    if (isCompanion && !window.is_active) lastActive = findOwner() ?? lastActive;
    askForKeyboard();
  }

  /** By the desktop's own word, which comes before the keyboard. */
  const activeWindow = () => window.get_screen().get_active_window();

  /**
   * Who has the keyboard, other than this window. Where the desktop names it already, it was asked twice; and openbox names
   * others only after they have it, which the program's own know themselves.
   */
  function findOwner(): Gdk.Window | null {
    const named = activeWindow();
    if (named && named !== surface) return named;
    const own = Gtk.Window.list_toplevels().find(one => (one as Gtk.Window).is_active);
    return own?.get_window() ?? null;
  }

  function askForKeyboard(): void {
    window.set_accept_focus(true);
    if (isPopup) {
      // The host has another connection, where the window must have been seen first. Nobody refuses it there.
      Gdk.Display.get_default().sync();
      return void host.tell(keyboardMoves, (surface as GdkX11.X11Window).get_xid());
    }
    if (isCompanion && isKWin(surface)) window.set_type_hint(Gdk.WindowTypeHint.NOTIFICATION);
    window.present_with_time(timeNow(surface));
  }

  /** While somebody types elsewhere, GNOME refuses it to who asked before the last key. */
  async function insistOnKeyboard(): Promise<void> {
    takeKeyboard();
    if (isPopup) return;
    for (let tries = 0; tries < mostTries; tries++) {
      await pause(untilRefusedMs);
      if (!keepsKeyboard || !state.visible || window.is_active || activeWindow() === surface) return;
      askForKeyboard();
    }
  }

  /** Without the old owner named, the focus would stay here. */
  function returnKeyboard(): void {
    keepsKeyboard = false;
    page.earlyKeys.forget();
    window.set_accept_focus(false);
    const time = timeNow(surface);
    if (isPopup) host.tell(keyboardMoves, null);
    else if (window.is_active && lastActive) ignoringErrors(() => lastActive?.focus(time));
    else if (window.is_active && isCompanion && isUnderWayland()) returnFocusToWayland(time);
    lastActive = null;
    if (isCompanion && isKWin(surface)) window.set_type_hint(Gdk.WindowTypeHint.DOCK);
  }

  /** All that sway goes by is whether a new window can take it. */
  async function openWithoutKeyboard(): Promise<void> {
    window.set_accept_focus(false);
    await pause(untilTiledMs);
    window.set_accept_focus(state.focusable);
  }

  window.connect('notify::is-active', () => host.tell(windowFocused, id, window.is_active));
  window.connect('delete-event', () => {
    host.tell(windowCloseAsked, id);
    return true;
  });
  let isMinimized = record.minimized;
  window.connect('window-state-event', () => {
    const now = Boolean(surface.get_state() & Gdk.WindowState.ICONIFIED);
    if (now !== isMinimized) host.tell(windowMinimized, id, now);
    isMinimized = now;
    return false;
  });

  // Orders

  const apply: { [K in keyof WindowChangeRecord]-?: (value: NonNullable<WindowChangeRecord[K]>) => void } = {
    title: title => window.set_title(title),
    visible(visible) {
      // Nothing keeps a new popup from standing above the window that locks the screen.
      if (!visible || (isPopup && deps.isLocked()))
        return isCompanion && hasFrameBehind(surface) ? void hideWithFrame() : window.hide();
      // Whoever wants the focus says so behind this.
      window.set_focus_on_map(false);
      if (isSway && !isCompanion && !window.get_mapped()) void openWithoutKeyboard();
      if (isCompanion && wasShown && !window.get_mapped()) void coverUntilDrawn();
      wasShown = true;
      if (!window.get_mapped()) void hideFrame(true);
      window.show();
      // It was given before there was a window to take it.
      if (keepsKeyboard) void insistOnKeyboard();
    },
    minimized: minimized => (minimized ? window.iconify() : window.deiconify()),
    focusable(focusable) {
      if (!isCompanion) window.set_accept_focus(focusable);
      else if (!focusable) returnKeyboard();
    },
    onTop(onTop) {
      window.set_keep_above(onTop !== 'no');
      if (onTop === 'screen-saver' && window.get_mapped()) surface.raise();
    },
    onAllWorkspaces: everywhere => (everywhere ? window.stick() : window.unstick()),
    inputShape: shapeInput,
    clickThrough: shapeInput,
    movingPictures: painter.show,
    glow: () => painter.shine(state.glow),
    opacity: opacity => page.widget.set_opacity(opacity),
  };

  function change(changes: WindowChangeRecord): void {
    Object.assign(state, changes);
    for (const [name, value] of Object.entries(changes))
      (apply[name as keyof WindowChangeRecord] as (value: unknown) => void)(value);
  }

  apply.onTop(record.onTop);
  apply.onAllWorkspaces(record.onAllWorkspaces);
  apply.focusable(record.focusable);
  apply.movingPictures(record.movingPictures);
  painter.shine(record.glow);
  apply.opacity(record.opacity);
  if (record.minimized) window.iconify();
  if (record.page.url) page.load(record.page.url, record.page.load);
  if (record.visible) apply.visible(true);

  return {
    gtk: window,
    page,
    processGroup: record.page.processGroup,
    place(count, x, y, width, height) {
      places = count;
      const isResized = width !== state.bounds.width || height !== state.bounds.height;
      state.bounds = { x, y, width, height };
      if (isResized) shapeOutline();
      takePlace();
    },
    change,
    lockChanged: () => isPopup && apply.visible(state.visible),
    focus() {
      keepsKeyboard = true;
      if (!isCompanion) return takeKeyboard();
      page.earlyKeys.hold();
      void insistOnKeyboard();
    },
    // What counts on Wayland is the press, which GTK knows.
    drag: () => window.begin_move_drag(1, 0, 0, 0),
    nativeId() {
      // Whoever wants it has another connection, and shall find there all that GTK has said.
      Gdk.Display.get_default().sync();
      return surface instanceof GdkX11.X11Window ? surface.get_xid() : null;
    },
    destroy(isLast) {
      isDestroyed = true;
      keepsKeyboard = false;
      window.hide();
      uncover();
      watch.stop();
      painter.stop();
      page.end(isLast);
      window.destroy();
    },
  };
}

function regionOf(rectangles: readonly WireRect[]): Cairo.Region {
  const region = new Cairo.Region();
  for (const rectangle of rectangles) region.unionRectangle(new Gdk.Rectangle(wholePixels(rectangle)));
  return region;
}

const wholePixels = ({ x, y, width, height }: WireRect): WireRect => ({
  x: Math.round(x),
  y: Math.round(y),
  width: Math.round(width),
  height: Math.round(height),
});

/** Frameless, transparent, above the others, on every workspace, in no list of windows, and never in the way of typing. */
function dressAsCompanion(window: Gtk.Window): void {
  window.set_visual(window.get_screen().get_rgba_visual());
  window.set_app_paintable(true);
  // Only docks may stand partly or wholly beside the screen.
  window.set_type_hint(Gdk.WindowTypeHint.DOCK);
  window.set_decorated(false);
  window.set_skip_taskbar_hint(true);
  window.set_skip_pager_hint(true);
  window.set_accept_focus(false);
}

/** On Wayland, where some desktops tile what can be resized, and frame what has no title bar. */
function standFreely(window: Gtk.Window): void {
  window.set_resizable(false);
  window.set_titlebar(new Gtk.Box());
}

/** Seen until the page paints for the first time. */
function fillBackground(window: Gtk.Window, color: string): void {
  const style = new Gtk.CssProvider();
  style.load_from_data(`window { background: ${color}; }`);
  window.get_style_context().add_provider(style, Gtk.STYLE_PROVIDER_PRIORITY_APPLICATION);
}

/**
 * Who tiles windows leaves them no part of the screen to stand in, and so doesn't tell which part is free. Docks get a strip of
 * the screen there, a tile or a frame.
 */
const tilesWindows = (screen: Gdk.Screen) =>
  screen instanceof GdkX11.X11Screen && !screen.supports_net_wm_hint(Gdk.Atom.intern('_NET_WORKAREA', false));

const hasFrameBehind = (surface: Gdk.Window) => windowManagerOf(surface) === 'Openbox';

const isXfwm = (surface: Gdk.Window) => windowManagerOf(surface) === 'Xfwm4';

/** It gives docks no keyboard. Notifications get it, and may stand beside the screen as well. */
const isKWin = (surface: Gdk.Window) => windowManagerOf(surface) === 'KWin';

const windowManagerOf = (surface: Gdk.Window) =>
  surface instanceof GdkX11.X11Window ? surface.get_screen().get_window_manager_name() : undefined;

/** Window managers refuse the focus to who can't say when it was asked for. Wayland knows no such time. */
const timeNow = (surface: Gdk.Window) =>
  surface instanceof GdkX11.X11Window ? GdkX11.x11_get_server_time(surface) : 0;

/** The other program's window may be gone, which would end this process. */
function ignoringErrors(act: () => void): void {
  Gdk.error_trap_push();
  act();
  Gdk.error_trap_pop();
}
