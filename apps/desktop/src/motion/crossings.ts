/** Pets that leave over an edge of the desktop, and come in over one: the way to other machines, and back. */
import timers from 'node:timers/promises';
import { type VisitEdge, visitEdges } from '../../protocol/visits';
import type { DesktopWindow, Point, Rect, Stop } from '../platform';
import { placePetWindow, restingPositionOf } from './carrier';
import {
  areaOf,
  clampIntoWorkArea,
  defaultPetWindowSize,
  overlap,
  standingSize,
  wholePixel,
} from './geometry';
import type { Screens } from './screens';
import { type Ticker, tickMs } from './ticker';

const edgeThresholdPx = 18;
/** A pet that has come in can be taken back to the edge and leaves again. */
const marginToEdgesPx = 24;
const pxPerMs = 0.7;
const longestMs = 1800;
/** A page may hang. */
const longestUnseenMs = 10_000;
const wholeWindow: Rect = { x: 0, y: 0, ...defaultPetWindowSize };
const onGround: Rect = { x: 0, y: 0, ...standingSize };

export interface Crossings {
  /** The edge at which a pet has come to rest. None where another display begins, nor under a pet with weight. */
  detectEdge(window: DesktopWindow): VisitEdge | null;
  /**
   * The edge to which a hand has brought or thrown the pet since this was last asked. None while it still moves, nor for one
   * that went there by itself.
   */
  takeEdgeOfHand(window: DesktopWindow): VisitEdge | null;
  /** A hand has moved the pet, and lets go of it. */
  letGo(window: DesktopWindow): void;
  /** From now on there may be other machines beyond the edges. */
  openEdges(ways: WaysOut): void;
  /** A thrown pet has hit a side of its screen. True: it doesn't bounce off, but goes on from there. */
  endsThrow(window: DesktopWindow): boolean;
  /**
   * Puts a hidden pet beyond a side of the screen: opposite to where it left the one that it comes from, else the nearer
   * one. Once it is shown, it runs to where it stood, unless it is stopped. A hand may catch it on the way.
   */
  comeIn(window: DesktopWindow, leftAt?: Point, arrived?: () => void): void;
  /** The pet runs out of sight, where `gone` hides it. */
  leave(window: DesktopWindow, gone: () => void): void;
  isLeaving(window: DesktopWindow): boolean;
  /** Puts the pet where it was going to, or where it left from. */
  stop(window: DesktopWindow): void;
  isCrossing(window: DesktopWindow): boolean;
  /** Where a pet stands, or will. */
  placeOf(window: DesktopWindow): Point;
}

export interface WaysOut {
  /** Whether anybody takes this pet in, to the left or right. */
  areOpenTo(window: DesktopWindow): boolean;
  /** A hand has brought or thrown a pet to an edge. */
  reached(): void;
}

export interface CrossingDeps {
  screens: Screens;
  ticker: Ticker;
  isDragging(window: DesktopWindow): boolean;
  isThrown(window: DesktopWindow): boolean;
  haveWeight(): boolean;
  /** What is drawn of the pet, from the corner of its window at rest. */
  bodyOf(window: DesktopWindow): Rect;
}

interface Crossing {
  from: Point;
  to: Point;
  elapsedMs: number;
  durationMs: number;
  /** Where the pet stands afterwards, or when it comes back. */
  place: Point;
  /** Of a pet that comes in: on a busy machine its window may be there long before it. */
  isSeen?: boolean;
  arrived?: (() => void) | undefined;
  /** Of a pet that leaves. */
  gone?(): void;
}

export function createCrossings(deps: CrossingDeps): Crossings {
  const { screens, ticker, isDragging, isThrown, haveWeight, bodyOf } = deps;
  const crossings = new Map<DesktopWindow, Crossing>();
  /** Its body has to touch an edge. That of one that walks by itself never does: its walk ends with its window. */
  const broughtByHand = new WeakSet<DesktopWindow>();
  let waysOut: WaysOut | undefined;
  let stopTicking: Stop | undefined;

  /** Beside its display. */
  function nextTo({ x, y }: Point, edge: VisitEdge): Point {
    const { bounds } = screens.displayAt({ x, y });
    const { width, height } = defaultPetWindowSize;
    return {
      left: { x: bounds.x - width, y },
      right: { x: bounds.x + bounds.width, y },
      up: { x, y: bounds.y - height },
      down: { x, y: bounds.y + bounds.height },
    }[edge];
  }

  const isOutOfSight = (place: Point) =>
    areaOf(overlap({ ...place, ...defaultPetWindowSize }, screens.displayAt(place).bounds)) === 0;

  const leadsOut = (place: Point, edge: VisitEdge) => isOutOfSight(nextTo(place, edge));

  /** Past all displays that stand there. */
  function beyond(place: Point, edge: VisitEdge): Point {
    const next = nextTo(place, edge);
    return isOutOfSight(next) ? next : beyond(next, edge);
  }

  function distancesToEdges(place: Point, part = wholeWindow): Record<VisitEdge, number> {
    const { workArea } = screens.displayAt(place);
    const [x, y] = [place.x + part.x, place.y + part.y];
    return {
      left: x - workArea.x,
      right: workArea.x + workArea.width - part.width - x,
      up: y - workArea.y,
      down: workArea.y + workArea.height - part.height - y,
    };
  }

  function nearerSide(place: Point): 'left' | 'right' {
    const wayTo = (side: 'left' | 'right') => Math.abs(beyond(place, side).x - place.x);
    return wayTo('left') < wayTo('right') ? 'left' : 'right';
  }

  function edgeAt(place: Point, part?: Rect): VisitEdge | undefined {
    const distances = distancesToEdges(place, part);
    return visitEdges.find(
      edge =>
        distances[edge] <= edgeThresholdPx && !(edge === 'down' && haveWeight()) && leadsOut(place, edge),
    );
  }

  function awayFromEdges(place: Point): Point {
    const { workArea } = screens.displayAt(place);
    const { x, y } = clampIntoWorkArea(place, defaultPetWindowSize, {
      x: workArea.x + marginToEdgesPx,
      y: workArea.y + marginToEdgesPx,
      width: workArea.width - 2 * marginToEdgesPx,
      height: workArea.height - 2 * marginToEdgesPx,
    });
    // One with weight runs along the ground.
    return { x, y: haveWeight() ? place.y + distancesToEdges(place, onGround).down : y };
  }

  function begin(window: DesktopWindow, way: Omit<Crossing, 'elapsedMs' | 'durationMs'>): void {
    const distance = Math.hypot(way.to.x - way.from.x, way.to.y - way.from.y);
    crossings.set(window, { ...way, elapsedMs: 0, durationMs: Math.min(distance / pxPerMs, longestMs) });
    placePetWindow(window, way.from);
    stopTicking ??= ticker.add(tick);
  }

  function tick(): void {
    for (const [window, crossing] of [...crossings])
      if (window.isDestroyed()) crossings.delete(window);
      else if (isDragging(window) || isThrown(window)) caught(window, crossing);
      else if (crossing.gone || crossing.isSeen) step(window, crossing);
      else if (crossing.isSeen === undefined && window.isVisible() && !window.page.isLoading())
        void waitUntilSeen(window, crossing);
    if (crossings.size > 0) return;
    stopTicking?.();
    stopTicking = undefined;
  }

  async function waitUntilSeen({ page }: DesktopWindow, crossing: Crossing): Promise<void> {
    crossing.isSeen = false;
    // The first frame may have been under way before the window was there.
    const drawn = page.runScript('for (const _ of [1, 2]) await new Promise(requestAnimationFrame);');
    await Promise.race([
      drawn.catch(() => {}),
      timers.setTimeout(longestUnseenMs, undefined, { ref: false }),
    ]);
    crossing.isSeen = true;
  }

  /** In the hand of its user. A pet on its way out runs on from there once it is let go; any other stays. */
  function caught(window: DesktopWindow, crossing: Crossing): void {
    if (crossing.gone) {
      begin(window, { ...crossing, from: restingPositionOf(window.getBounds()) });
      return;
    }
    crossings.delete(window);
    crossing.arrived?.();
  }

  function step(window: DesktopWindow, crossing: Crossing): void {
    const { from, to, durationMs, place, gone } = crossing;
    crossing.elapsedMs += tickMs;
    const progress = Math.min(crossing.elapsedMs / durationMs, 1);
    // Slowest where it stands.
    const share = gone ? progress ** 2 : 1 - (1 - progress) ** 2;
    placePetWindow(window, {
      x: wholePixel(from.x + (to.x - from.x) * share),
      y: wholePixel(from.y + (to.y - from.y) * share),
    });
    if (progress < 1) return;
    crossings.delete(window);
    gone?.();
    // Its display may have gone meanwhile.
    placePetWindow(window, screens.findAgain(place));
    crossing.arrived?.();
  }

  const placeOf = (window: DesktopWindow) =>
    crossings.get(window)?.place ?? restingPositionOf(window.getBounds());
  const isLeaving = (window: DesktopWindow) => crossings.get(window)?.gone !== undefined;
  const isMoving = (window: DesktopWindow) => isDragging(window) || isThrown(window) || crossings.has(window);

  return {
    detectEdge: window => (isMoving(window) ? null : (edgeAt(screens.readWindowPosition(window)) ?? null)),
    takeEdgeOfHand(window) {
      if (isMoving(window) || !broughtByHand.delete(window)) return null;
      return edgeAt(restingPositionOf(window.getBounds()), bodyOf(window)) ?? null;
    },
    letGo(window) {
      broughtByHand.add(window);
      if (!isThrown(window) && edgeAt(restingPositionOf(window.getBounds()), bodyOf(window)))
        waysOut?.reached();
    },
    openEdges(ways) {
      waysOut = ways;
    },
    endsThrow(window) {
      const edge = edgeAt(restingPositionOf(window.getBounds()));
      const goesOn = (edge === 'left' || edge === 'right') && waysOut?.areOpenTo(window) === true;
      if (goesOn) waysOut?.reached();
      return goesOn;
    },
    comeIn(window, leftAt, arrived) {
      if (crossings.has(window) && !isLeaving(window)) return;
      const place = awayFromEdges(screens.keepOnScreen(placeOf(window)));
      // Nobody tells the edge, nor how large the other screen is, but at its left edge all are alike.
      const opposite = leftAt && (leftAt.x <= edgeThresholdPx ? 'right' : 'left');
      const outside = beyond(place, opposite ?? nearerSide(place));
      // One that was just leaving turns round.
      const start = window.isVisible()
        ? { from: restingPositionOf(window.getBounds()), isSeen: true }
        : { from: outside };
      begin(window, { ...start, to: place, place, arrived });
    },
    leave(window, gone) {
      // Whoever calls it back doesn't want it to leave again.
      const place = awayFromEdges(screens.keepOnScreen(placeOf(window)));
      crossings.delete(window);
      if (!window.isVisible()) {
        gone();
        placePetWindow(window, place);
        return;
      }
      const from = restingPositionOf(window.getBounds());
      const nearest = screens.keepOnScreen(from);
      begin(window, { from, to: beyond(nearest, edgeAt(nearest) ?? nearerSide(nearest)), place, gone });
    },
    isLeaving,
    stop(window) {
      const crossing = crossings.get(window);
      crossings.delete(window);
      if (crossing) placePetWindow(window, crossing.place);
    },
    isCrossing: window => crossings.has(window),
    placeOf,
  };
}
