/**
 * Windows as the host knows them. A call changes the host's own record first, so that it can be read back at once, and
 * tells the driver; what people and the window manager do comes back through `reports`.
 */
import { createEmitter, type ReportFailure } from './emitter';
import { createPageModel, type PageDriver, type PageModel, type PageState } from './page-model';
import type {
  DesktopWindow,
  Glow,
  MovingPicture,
  OffscreenWindow,
  Picture,
  PictureListener,
  Point,
  PointerTouch,
  Rect,
  Size,
  WindowEvents,
  WindowOptions,
  WindowSurface,
} from './platform';

/** All that a driver needs to build the window, now or again. */
export interface WindowState {
  readonly id: number;
  readonly kind: WindowOptions['kind'];
  readonly minimumSize: Size | undefined;
  /** None until the window first grows. */
  room: Size | undefined;
  readonly backgroundColor: string | undefined;
  readonly icon: Picture | undefined;
  /**
   * The parent's id rather than its object, taken when the window is made.
   */
  readonly parent: number | undefined;
  readonly isUndraggable: boolean;
  readonly isQuestion: boolean;
  readonly isAboveAll: boolean;
  readonly page: PageState;
  /**
   * Turns false once, in `comeToDesktop`; from then on `place` speaks to the driver instead of a
   * surface, and sizes may change.
   */
  offscreen: boolean;
  title: string;
  /**
   * Replaced as a whole and not written into, because `atFirst` in `open` goes on holding an
   * earlier rectangle.
   */
  bounds: Rect;
  visible: boolean;
  minimized: boolean;
  focusable: boolean;
  onTop: 'no' | 'floating' | 'screen-saver';
  onAllWorkspaces: boolean;
  inputShape: readonly Rect[] | null;
  clickThrough: boolean;
  movingPictures: readonly MovingPicture[];
  glow: Glow | null;
  opacity: number;
}

/**
 * Bounds and room are not among these: they go through `place`, which takes nothing but an id and
 * the bounds.
 */
export type WindowChange = Partial<
  Pick<
    WindowState,
    | 'title'
    | 'visible'
    | 'minimized'
    | 'focusable'
    | 'onTop'
    | 'onAllWorkspaces'
    | 'inputShape'
    | 'clickThrough'
    | 'movingPictures'
    | 'glow'
    | 'opacity'
  >
>;

export interface WindowDriver extends PageDriver {
  create(state: WindowState): void;
  /** The hot path: moves of a dozen windows, sixty times a second. */
  place(id: number, bounds: Rect): void;
  change(id: number, change: WindowChange): void;
  focus(id: number): void;
  drag(id: number): void;
  /** Whether windows of the desktop stand where it wants them. */
  canPlace(): boolean;
  letsClicksThrough(): boolean;
  destroy(id: number): void;
  nativeId(id: number): Promise<number | undefined>;
  /** Where a window goes that names no place. */
  middleFor(size: Size): Point;
  /** Of an off-screen window. Nobody wants them any more without a listener. */
  watchPictures(id: number, listener: PictureListener | undefined, isSharp?: boolean): void;
  touch(id: number, touch: PointerTouch): void;
}

/**
 * Both sides of one window. Callers hold `window`; the methods here take in what happened outside,
 * and apart from `closeRequested`, which may destroy the window, they update the record without
 * telling the driver.
 */
export interface WindowModel {
  readonly window: DesktopWindow;
  readonly state: WindowState;
  readonly page: PageModel;
  moved(bounds: Rect): void;
  focusChanged(focused: boolean): void;
  minimizedChanged(minimized: boolean): void;
  closeRequested(): void;
  painted(): void;
}

export interface WindowModels {
  create(options: WindowOptions): WindowModel;
  createOffscreen(options: WindowOptions): OffscreenWindow;
  get(id: number): WindowModel | undefined;
  all(): WindowModel[];
}

type Deps = {
  driver: WindowDriver;
  report: ReportFailure;
  allClosed(): void;
  /** Lets a driver put something round the objects that callers get, before anybody has them. */
  dress?(model: WindowModel): void;
};

export function createWindowModels({ driver, report, allClosed, dress }: Deps): WindowModels {
  // Open windows only. An id leads to whoever has the window now, so `passOn` puts a new model in
  // the old one's place.
  const models = new Map<number, WindowModel>();
  const surfaces = new Map<number, WindowSurface>();
  // Raised before use, so the first window is 1. An id isn't given out twice, even if `create`
  // throws after taking it.
  let lastId = 0;

  function create(options: WindowOptions, offscreen = false): WindowModel {
    const id = ++lastId;
    const page = createPageModel(id, options.page, driver, report);
    const { processGroup, storage, sandbox } = page.state;
    // Runs before the window is registered or the driver hears of it, so a refused one leaves no
    // entry behind. One page with a sandbox and another without differ too, as undefined is not
    // equal to a number.
    for (const { state } of models.values()) {
      if (processGroup && state.page.processGroup === processGroup && state.page.storage !== storage)
        throw new Error(`Pages of the group ${processGroup} share one storage`);
      if (state.page.storage === storage && state.page.sandbox?.megabytes !== sandbox?.megabytes)
        throw new Error(`Pages of the storage ${storage} share one sandbox`);
    }
    const { width, height } = options.bounds;
    const state: WindowState = {
      id,
      kind: options.kind,
      minimumSize: options.minimumSize,
      room: undefined,
      backgroundColor: options.backgroundColor,
      icon: options.icon,
      parent: options.parent?.id,
      isUndraggable: options.isUndraggable ?? false,
      isQuestion: options.isQuestion ?? false,
      isAboveAll: options.isAboveAll ?? false,
      page: page.state,
      offscreen,
      title: options.title,
      bounds: { ...driver.middleFor({ width, height }), ...definedFields(options.bounds), width, height },
      visible: false,
      minimized: false,
      focusable: options.focusable ?? true,
      onTop: options.kind === 'companion' ? 'floating' : 'no',
      onAllWorkspaces: options.kind === 'companion',
      inputShape: null,
      clickThrough: false,
      movingPictures: [],
      glow: null,
      opacity: 1,
    };
    // The model has to be in the map before the driver builds the window, so that `get` finds it
    // for anything reported during `driver.create`.
    const model = open(state, page, options.room);
    driver.create(state);
    return model;
  }

  // Makes a model round a state and registers it, without telling the driver. `create` does that
  // afterwards, while `passOn` needs nothing built, because the window already stands.
  function open(state: WindowState, page: PageModel, room: Size | undefined): WindowModel {
    const { id } = state;
    const { on, emit } = createEmitter<WindowEvents>(report);
    const atFirst = state.bounds;
    let focused = false;
    let painted = false;
    // Compares the model and not just the id: after `passOn` the id is still in the map, but the
    // former owner counts as closed and its calls do nothing.
    const isOpen = () => models.get(id) === model;

    // The way to the driver for all but bounds, room, focus and the window's end. Visibility goes
    // to the surface as well; a change that doesn't mention it, such as a new title, leaves the
    // surface alone.
    function change(changed: WindowChange): void {
      if (!isOpen()) return;
      Object.assign(state, changed);
      driver.change(id, changed);
      if (changed.visible !== undefined) showSurface(changed.visible);
    }

    function showSurface(visible: boolean): void {
      const surface = surfaces.get(id);
      if (visible) surface?.show();
      else surface?.hide();
    }

    function show(): void {
      if (!isOpen() || state.visible) return;
      change({ visible: true });
      emit('show');
    }

    // Rounds first, then compares, so a move from x 10 to 10.4 reaches neither the driver nor any
    // listener. An off-screen window keeps its size whatever is wanted.
    function place(wanted: Rect): void {
      if (!isOpen()) return;
      const { x, y, width, height } = state.bounds;
      const bounds = wholePixels(state.offscreen ? { ...wanted, width, height } : wanted);
      // NaN and Infinity survive the rounding, also in Math.max. Such a place is reported, and the
      // old bounds stay.
      if (!Object.values(bounds).every(Number.isFinite)) {
        report('a window stays', new RangeError(`no place: ${JSON.stringify(wanted)}`));
        return;
      }
      if (x === bounds.x && y === bounds.y && width === bounds.width && height === bounds.height) return;
      state.bounds = bounds;
      // Both can be true at once: from 100 × 50 to 80 × 60 the width shrinks and the height grows.
      // With a room given, growth then decides.
      const isLarger = isLargerThan(bounds, { width, height });
      const isSmaller = isLargerThan({ width, height }, bounds);
      // Room grows side by side and doesn't shrink here: a given room of 300 × 200 and new bounds
      // of 320 × 100 make 320 × 200. It is dropped when the window shrinks to no more than its
      // first size, unless the driver lets clicks through.
      if (room && isLarger) state.room = largest(largest(state.room ?? room, room), bounds);
      else if (isSmaller && !isLargerThan(bounds, atFirst) && !driver.letsClicksThrough())
        state.room = undefined;
      if (state.offscreen) surfaces.get(id)?.move({ x: bounds.x, y: bounds.y });
      else driver.place(id, bounds);
      // Listeners get a copy, since writing into the record's own rectangle would move the window
      // unnoticed.
      emit('move', { ...bounds });
    }

    function takeRoom(wanted: Size | null): void {
      const { room: before, bounds } = state;
      if (!isOpen() || state.offscreen) return;
      // Room from before is worth keeping while clicks pass through it or the window is larger
      // than at first. Otherwise the count starts from the bounds again.
      const kept = driver.letsClicksThrough() || isLargerThan(bounds, atFirst) ? before : undefined;
      // Never less than the window itself: with bounds of 200 × 100, no room yet and 150 × 300
      // wanted, it becomes 200 × 300. A null asks for nothing new and leaves what is kept, perhaps
      // none.
      const next = wanted ? largest(kept ?? bounds, wanted) : kept;
      if (next?.width === before?.width && next?.height === before?.height) return;
      state.room = next;
      // The bounds are the same as before; the call is made because the room round them has
      // changed.
      driver.place(id, bounds);
    }

    // Shared by `hide` and `focusChanged`. Whichever comes first clears the flag, so losing the
    // focus is told once.
    function blur(): void {
      if (!focused) return;
      focused = false;
      emit('blur');
    }

    function destroy(): void {
      if (!isOpen()) return;
      // Goes first, so that a listener of `closed` finds the window destroyed, and calling
      // `destroy` again from there does nothing.
      models.delete(id);
      leaveSurface(id);
      driver.destroy(id);
      end();
      // Asked after `closed` has been told: a listener that opens another window there keeps the
      // count above zero.
      if (models.size === 0) allClosed();
    }

    // Writes the record directly, because `change` ignores a model that is no longer open. Neither
    // `hide` nor `blur` is told, just `closed`.
    function end(): void {
      state.visible = false;
      focused = false;
      page.end();
      emit('closed');
    }

    // Hands the standing window to a new model with the same id and the page's successor. Without
    // a successor the window is destroyed.
    function passOn(): DesktopWindow | undefined {
      const nextPage = isOpen() ? page.passOn() : undefined;
      if (!nextPage) {
        destroy();
        return undefined;
      }
      // The state is copied, so that `end` can mark the old one invisible without touching the new
      // one. Opening comes before ending, so listeners of `closed` already find the successor
      // under the id.
      const next = open({ ...state, page: nextPage.state }, nextPage, room);
      end();
      return next.window;
    }

    function close(): void {
      let refused = false;
      // A refusal counts only if it is given before `emit` returns; a listener that first waits
      // for something is too late.
      if (isOpen()) emit('close-request', { refuse: () => (refused = true) });
      if (!refused) destroy();
    }

    const window: DesktopWindow = {
      id,
      page: page.page,
      nativeId: () => (isOpen() ? driver.nativeId(id) : Promise.resolve(undefined)),
      // A window that is visible already still gets the focus. The second check is needed because
      // a listener of `show` may have destroyed it.
      show: () => {
        show();
        if (isOpen()) driver.focus(id);
      },
      showInactive: show,
      hide: () => {
        if (!state.visible) return;
        change({ visible: false });
        blur();
        emit('hide');
      },
      focus,
      minimize: () => minimize(true),
      restore: () => minimize(false),
      close,
      destroy,
      passOn,
      isVisible: () => state.visible,
      isMinimized: () => state.minimized,
      isFocused: () => focused,
      isDestroyed: () => !isOpen(),
      isOffscreen: () => state.offscreen,
      canBePlaced: () => state.offscreen || driver.canPlace(),
      getBounds: () => ({ ...state.bounds }),
      setBounds: place,
      setPosition: ({ x, y }) => place({ ...state.bounds, x, y }),
      setContentSize: ({ width, height }) => place({ ...state.bounds, width, height }),
      setRoom: takeRoom,
      setTitle: title => change({ title }),
      setAlwaysOnTop: (onTop, level = 'floating') => change({ onTop: onTop ? level : 'no' }),
      setVisibleOnAllWorkspaces: onAllWorkspaces => change({ onAllWorkspaces }),
      setFocusable: focusable => change({ focusable }),
      // Null and an empty list are different shapes here, as their JSON differs.
      setInputShape: inputShape => {
        // Pets tell theirs with each of their words, and it is mostly the same.
        if (JSON.stringify(inputShape) !== JSON.stringify(state.inputShape)) change({ inputShape });
      },
      dragByDesktop: () => {
        if (isOpen() && !state.offscreen) driver.drag(id);
      },
      setClickThrough: clickThrough => change({ clickThrough }),
      setMovingPictures: movingPictures => change({ movingPictures }),
      setGlow: glow => change({ glow }),
      setOpacity: opacity => change({ opacity }),
      on,
    };

    function focus(): void {
      if (isOpen() && !state.offscreen) driver.focus(id);
    }

    // The record changes before the driver is told, so when the desktop reports the same state
    // back, `minimizedChanged` finds nothing new and the event isn't told twice.
    function minimize(minimized: boolean): void {
      if (!isOpen() || state.offscreen || state.minimized === minimized) return;
      change({ minimized });
      emit(minimized ? 'minimize' : 'restore');
    }

    const model: WindowModel = {
      window,
      state,
      page,
      // Takes the bounds as they were reported, without rounding, and leaves the room as it is. An
      // echo of what `place` has just recorded ends at the comparison.
      moved(bounds) {
        const { x, y, width, height } = state.bounds;
        if (x === bounds.x && y === bounds.y && width === bounds.width && height === bounds.height) return;
        state.bounds = bounds;
        emit('move', { ...bounds });
      },
      focusChanged(now) {
        if (!now) return blur();
        if (focused) return;
        focused = true;
        emit('focus');
      },
      minimizedChanged(minimized) {
        if (state.minimized === minimized) return;
        state.minimized = minimized;
        emit(minimized ? 'minimize' : 'restore');
      },
      closeRequested: close,
      // Once for each model. After `passOn` the new model has its own flag, so its listeners can
      // hear it again.
      painted() {
        if (painted) return;
        painted = true;
        emit('ready-to-show');
      },
    };
    models.set(id, model);
    dress?.(model);
    return model;
  }

  function leaveSurface(id: number): void {
    const surface = surfaces.get(id);
    surfaces.delete(id);
    surface?.destroy();
  }

  function createOffscreen(options: WindowOptions): OffscreenWindow {
    const { window } = create(options, true);
    const { id } = window;
    /** Whoever has it by now. */
    const model = () => {
      const present = models.get(id);
      return present?.state.offscreen ? present : undefined;
    };
    return {
      // The present owner's window, or the first one when none is left, so that callers can still
      // ask whether it is destroyed.
      get window() {
        return models.get(id)?.window ?? window;
      },
      showOn: surface => void surfaces.set(id, surface),
      onPicture(listener, isSharp) {
        if (model()) driver.watchPictures(id, listener, isSharp);
        return () => model() && driver.watchPictures(id, undefined);
      },
      touch(touch) {
        if (model()) driver.touch(id, touch);
      },
      moved(to) {
        const carried = model();
        carried?.moved({ ...carried.state.bounds, ...to });
      },
      comeToDesktop() {
        const carried = model();
        if (!carried) return;
        leaveSurface(id);
        driver.destroy(id);
        // Has to be false before `driver.create` reads the state. The id, the window object and
        // its listeners stay the same; only what the driver built is replaced, and the page starts
        // anew.
        carried.state.offscreen = false;
        carried.page.restart('shown by the desktop');
        driver.create(carried.state);
      },
    };
  }

  return {
    create: options => create(options),
    createOffscreen,
    get: id => models.get(id),
    all: () => [...models.values()],
  };
}

/**
 * A field that is there but undefined would overwrite in a spread. With a middle of x 100, y 80
 * and options of x 5, y undefined, the window lands at 5, 80.
 */
const definedFields = <T extends object>(fields: T): Partial<T> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<T>;

/**
 * True if either side is larger, so two sizes can each be larger than the other.
 */
const isLargerThan = (one: Size, other: Size) => one.width > other.width || one.height > other.height;

const largest = (one: Size, other: Size): Size => ({
  width: Math.max(one.width, other.width),
  height: Math.max(one.height, other.height),
});

/** Display servers know whole pixels only; a half goes up, as in Math.round. */
const wholePixels = ({ x, y, width, height }: Rect): Rect => ({
  x: Math.round(x),
  y: Math.round(y),
  width: Math.max(1, Math.round(width)),
  height: Math.max(1, Math.round(height)),
});
