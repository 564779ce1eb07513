/** The displays as the window process last told them, and the pointer. */
import {
  askPointer,
  displaysAre,
  lookAtDisplays,
  pointerStroke,
  screenIsLocked,
} from '../../../protocol/window-process';
import { createEmitter, type ReportFailure } from '../emitter';
import { nearestDisplay } from '../nearest-display';
import type { Display, Displays, Point, PointerStep, Stop } from '../platform';
import type { WindowProcess } from './window-process';
import { createX11Watch } from './x11-watch';

export interface DisplaysMirror {
  readonly displays: Displays;
  onRestacked(listener: () => void): Stop;
  /** Somebody said where the pointer was at that time. */
  pointerWasAt(place: Point): void;
}

// Whoever follows the pointer asks in even steps. Asking a little ahead of the next one makes the answer fresh by then.
const aheadMs = 4;
const longestStepMs = 250;

export function createDisplays(gtk: WindowProcess, report: ReportFailure): DisplaysMirror {
  const { on, emit } = createEmitter<{ [E in 'added' | 'removed' | 'changed']: [Display] }>(report);
  const moves = createEmitter<{ told: [] }>(report);
  let displays: Display[] = [];
  let textSize = 1;
  let pointer: Point = { x: 0, y: 0 };
  let stroke: readonly PointerStep[] = [];
  let lastAsked = 0;
  let refreshing: Promise<void> | undefined;
  /** On Wayland the pointer is known only while it is over a pet, whose messages tell of it. */
  const isUntold = () => gtk.backend() === 'wayland';
  const watch = once(() =>
    isUntold()
      ? {
          whenPointerMoves: (listener: () => void) => moves.on('told', listener),
          onRestacked: () => () => {},
        }
      : createX11Watch({
          ownPid: gtk.processId,
          workAreaChanged: () => gtk.order(lookAtDisplays),
          coversMonitor: ({ width, height }) =>
            displays.some(
              ({ bounds, scale }) => width >= bounds.width * scale && height >= bounds.height * scale,
            ),
          screenLocked: isLocked => gtk.order(screenIsLocked, isLocked),
          report,
        }),
  );

  gtk.on(displaysAre, (now, size) => {
    const before = displays;
    const hasNewTexts = size !== textSize;
    displays = now;
    textSize = size;
    // The first report is no change.
    if (before.length === 0) return;
    for (const gone of before) if (!byId(now, gone)) emit('removed', gone);
    for (const display of now) {
      const old = byId(before, display);
      if (!old) emit('added', display);
      else if (JSON.stringify(old) !== JSON.stringify(display) || (hasNewTexts && display === now[0]))
        emit('changed', display);
    }
  });

  gtk.on(pointerStroke, steps => {
    stroke = steps;
  });

  /** One question serves all who ask meanwhile. */
  function refreshPointer(): Promise<void> {
    if (isUntold()) return Promise.resolve();
    refreshing ??= gtk
      .ask(askPointer)
      .then(pointerWasAt, () => {})
      .finally(() => {
        refreshing = undefined;
      });
    return refreshing;
  }

  function pointerWasAt(place: Point): void {
    const hasMoved = place.x !== pointer.x || place.y !== pointer.y;
    pointer = place;
    if (hasMoved) moves.emit('told');
  }

  function readPointer(): Point {
    const now = performance.now();
    const step = now - lastAsked;
    lastAsked = now;
    if (step > aheadMs * 4 && step < longestStepMs) setTimeout(refreshPointer, step - aheadMs).unref();
    else refreshPointer();
    return { ...pointer };
  }

  return {
    displays: {
      all: () => displays,
      primary: () => displays[0] as Display,
      nearestTo: place => nearestDisplay(displays, place),
      textSize: () => textSize,
      pointer: readPointer,
      get seesPointer() {
        return !isUntold();
      },
      lastStroke: () => stroke,
      whenPointerMoves(listener) {
        const { x, y } = pointer;
        let isOver = false;
        const stop = watch().whenPointerMoves(() => refreshPointer().then(tell));
        // It may have moved since it was last read, while the server was not told to say so.
        refreshPointer().then(() => (pointer.x !== x || pointer.y !== y) && tell());
        function tell(): void {
          if (isOver) return;
          end();
          listener();
        }
        function end(): void {
          isOver = true;
          stop();
        }
        return end;
      },
      on,
    },
    onRestacked: listener => watch().onRestacked(listener),
    pointerWasAt,
  };
}

const byId = (displays: readonly Display[], { id }: Display) => displays.find(display => display.id === id);

const once = <T>(make: () => T) => {
  let made: T | undefined;
  return () => (made ??= make());
};
