/** The courier of a display. It flies in with its first letter, and waits at the edge until somebody takes it. */
import { join } from 'node:path';
import { letterClicked, letterDragged, letterShown } from '../../../../protocol/letter';
import { deriveDisplayKey } from '../../../app';
import { getActiveLocale } from '../../../i18n';
import { messageOf } from '../../../log';
import { areaOf, clampIntoWorkArea, createTicker, overlap, samePoint } from '../../../motion';
import { type PetWindows, textSizeOnPets } from '../../../pet-window';
import type { DesktopWindow, Display, Platform, Point, Rect, Stop } from '../../../platform';
import type { CourierPictures } from './pictures';

export interface BroughtLetter {
  /** As they may be read now. */
  words(): { title: string; detail: string; from?: string | undefined };
  courier: CourierPictures;
}

export interface Courier {
  readonly window: DesktopWindow;
  /** Once it has been seen, it shows any other letter at once, where it waits. */
  bring(letter: BroughtLetter, display: Display): void;
  /** It hides as long as it would wait over this. */
  makeWay(where: Rect | undefined): void;
  leave(): void;
}

export interface CourierDeps {
  platform: Pick<Platform, 'app' | 'windows' | 'bridge' | 'displays'>;
  petWindows: Pick<PetWindows, 'keepAmongPets'>;
  now(): number;
  /** Where people have put a letter on this display, from its corner. */
  putAt: Point | undefined;
  putDown(place: Point): void;
  clicked(): void;
  /** Its window is gone, or can't show anything. */
  failed(reason: string): void;
}

/** It grows with the desktop's texts, and all in it. */
const usualSize = { width: 480, height: 155 };
const margin = 16;
/** From the top of the display, as a share of it. */
const altitude = 0.15;
const flightMs = 15_000;
/** So often it looks whether a hand comes to it. */
const lookForHandMs = 100;
/** Each has the whole window drawn anew. */
const fadeSteps = 6;
const fadeStepMs = 30;

/** Letter and courier stand side by side in the middle of the window. */
const load = { x: 10, y: 12, width: 460, height: 130 };
const paper = { x: 10, y: 22, height: 110 };
export const highestCourier = load.height;

export function createCourier(deps: CourierDeps, first: Display): Courier {
  const { platform, petWindows, now, clicked, failed } = deps;
  const textSize = textSizeOnPets(platform.displays.textSize());
  const grown = (box: Rect): Rect => ({
    x: box.x * textSize,
    y: box.y * textSize,
    width: box.width * textSize,
    height: box.height * textSize,
  });
  const size = {
    width: Math.round(usualSize.width * textSize),
    height: Math.round(usualSize.height * textSize),
  };
  let { bounds } = first;
  let { putAt } = deps;
  const usualPlace = (): Point => ({
    x: bounds.width - size.width - margin,
    y: Math.round(bounds.height * altitude),
  });
  function goal(): Point {
    const { x, y } = putAt ?? usualPlace();
    return clampIntoWorkArea({ x: bounds.x + x, y: bounds.y + y }, size, bounds);
  }
  const start = (): Point => ({ x: bounds.x - size.width, y: goal().y });
  const window = platform.windows.create({
    title: 'Burrowly',
    kind: 'companion',
    focusable: false,
    isUndraggable: true,
    bounds: { ...start(), ...size },
    page: { script: 'letter', processGroup: 'pets', zoom: textSize },
  });
  const { page } = window;
  let letter: BroughtLetter | undefined;
  let number = 0;
  const ticker = createTicker(now);
  let flight: Stop | undefined;
  /** Where it was when somebody began to carry it aside. */
  let grabbedAt: Point | undefined;
  let fading: NodeJS.Timeout | undefined;
  let hasArrived = false;
  // Nobody's words jump for a letter that just passes behind them.
  petWindows.keepAmongPets(window, 'letter', () => {
    if (!letter || !hasArrived || flight) return undefined;
    const { x, y, ...box } = grown({ ...paper, width: load.width - letter.courier.width });
    const corner = window.getBounds();
    return { ...box, x: corner.x + x, y: corner.y + y };
  });
  /** While it flies over a pointer that rests, clicks are meant for what lies below. */
  let untilHandComes: NodeJS.Timeout | undefined;
  let isInTheWay = false;
  const stops: Stop[] = [
    // What is clicked may have been replaced meanwhile.
    platform.bridge.on(letterClicked, (sender, which) => sender === page && which === number && clicked()),
    platform.bridge.on(letterDragged, (sender, way) => sender === page && carry(way)),
    page.on('process-gone', ({ reason, loadsAgain }) => loadsAgain || fail(reason)),
    window.on('closed', () => fail('closed')),
  ];
  arrive().catch(error => fail(messageOf(error)));

  async function arrive(): Promise<void> {
    await page.loadFile(join(platform.app.paths.application, 'dist/renderer/desktop/letter.html'));
    const isCalm = await page.runScript("return matchMedia('(prefers-reduced-motion: reduce)').matches");
    if (stops.length === 0) return;
    window.setPosition(start());
    // Beyond the edge there may be another display.
    window.setOpacity(0);
    hasArrived = true;
    if (!isInTheWay) window.showInactive();
    fade('in');
    if (isCalm) wait();
    else fly();
    if (platform.displays.seesPointer) waitForHand();
  }

  /** People who want the letter move the pointer to it. */
  function waitForHand(): void {
    let before = platform.displays.pointer();
    let isWanted = false;
    const look = () => {
      const pointer = platform.displays.pointer();
      const isOver = areaOf(overlap({ ...pointer, width: 1, height: 1 }, window.getBounds())) > 0;
      const wasWanted = isWanted;
      isWanted = isOver ? isWanted || !samePoint(pointer, before) : !flight;
      before = pointer;
      if (isWanted !== wasWanted) window.setClickThrough(!isWanted);
      if (isWanted && !flight) clearInterval(untilHandComes);
    };
    window.setClickThrough(true);
    untilHandComes = setInterval(look, lookForHandMs);
  }

  function fly(): void {
    const begunAt = now();
    flight = ticker.add(() => {
      const share = Math.min((now() - begunAt) / flightMs, 1);
      const [from, to] = [start(), goal()];
      window.setPosition({ x: from.x + (to.x - from.x) * share, y: to.y });
      if (share === 1) wait();
    });
    look();
  }

  function wait(): void {
    window.setPosition(goal());
    endFlight();
  }

  function endFlight(): void {
    flight?.();
    flight = undefined;
    look();
  }

  /** It stays where people put it, and so do those that come after it. */
  function carry({ x, y, isOver }: { x: number; y: number; isOver: boolean }): void {
    grabbedAt ??= window.getBounds();
    const place = clampIntoWorkArea({ x: grabbedAt.x + x, y: grabbedAt.y + y }, size, bounds);
    if (isOver) {
      grabbedAt = undefined;
      putAt = { x: place.x - bounds.x, y: place.y - bounds.y };
      deps.putDown(putAt);
    }
    if (flight) endFlight();
    // Wayland tells only where the pointer is in the window, which would run away from itself.
    if (isOver || platform.app.displayBackend !== 'wayland') window.setPosition(place);
  }

  function fade(way: 'in' | 'out', done = () => {}): void {
    clearInterval(fading);
    let step = 0;
    fading = setInterval(() => {
      step++;
      window.setOpacity(way === 'in' ? step / fadeSteps : 1 - step / fadeSteps);
      if (step < fadeSteps) return;
      clearInterval(fading);
      done();
    }, fadeStepMs);
  }

  /** Its legs rest while it waits. */
  function look(): void {
    if (!letter) return;
    const { courier } = letter;
    const { frames, frameMs, width, height, outline } = courier;
    const x = load.x + load.width - width;
    const y = load.y + Math.round((load.height - height) / 2);
    page.keep(letterShown, { number, ...letter.words(), locale: getActiveLocale(), width: x - paper.x });
    window.setInputShape(
      [{ ...paper, width: x - paper.x }, ...outline.map(box => ({ ...box, x: x + box.x, y: y + box.y }))].map(
        grown,
      ),
    );
    window.setMovingPictures([
      {
        layer: 'over',
        frames: flight ? frames : frames.slice(-1),
        frameMs,
        startsAt: 0,
        middle: (x + width / 2 - usualSize.width / 2) * textSize,
        bottom: (usualSize.height - y - height) * textSize,
        width: width * textSize,
        height: height * textSize,
        mirrored: false,
        opacity: 1,
      },
    ]);
  }

  function letGo(): void {
    flight?.();
    clearInterval(fading);
    clearInterval(untilHandComes);
    for (const stop of stops.splice(0)) stop();
  }

  function fail(reason: string): void {
    if (stops.length === 0) return;
    letGo();
    window.destroy();
    failed(reason);
  }

  return {
    window,
    bring(next, display) {
      const isSame = next === letter;
      const isMoved = deriveDisplayKey(display.bounds) !== deriveDisplayKey(bounds);
      letter = next;
      if (!isSame) number++;
      bounds = display.bounds;
      // On its way it finds a new place by itself.
      if (!window.isVisible()) return;
      if (!isSame || (isMoved && !flight)) wait();
      else look();
    },
    makeWay(where) {
      const place = flight || !hasArrived ? goal() : window.getBounds();
      const wasInTheWay = isInTheWay;
      isInTheWay = where !== undefined && areaOf(overlap(where, { ...place, ...size })) > 0;
      if (!hasArrived || isInTheWay === wasInTheWay) return;
      if (isInTheWay) window.hide();
      else {
        window.showInactive();
        look();
      }
    },
    leave() {
      letGo();
      window.setClickThrough(true);
      fade('out', window.destroy);
    },
  };
}
