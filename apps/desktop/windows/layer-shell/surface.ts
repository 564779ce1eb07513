/**
 * The pet on the desktop: what is seen of it, where it stands, and how it is carried from there to another place. One sheet hears
 * the pointer and stays empty. Another one shows the pet and is hardly larger than it, since each new picture costs a whole sheet.
 */
import type Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import type Gtk from 'gi://Gtk?version=3.0';
import Cairo from 'cairo';
import { edgesOf, hasMonitors, monitorAt, moveInside, whenMonitorsChange } from '../monitors';
import { type Box, createFrameReader, type Frame, type Point, type Size } from './frame';
import { openSheet, type Sheet } from './sheet';

export interface Surface {
  /** Hears of the pointer. It stays in place while the pet is carried away. */
  readonly window: Gtk.Window;
  /** On the desktop. */
  corner(): Point;
  /** What is seen, from the corner. */
  frame(): Box;
  /** Of the next frames. */
  setScale(scale: number): void;
  showFrame(message: DataView): void;
  moveTo(corner: Point): void;
  setVisible(visible: boolean): void;

  carryTo(corner: Point): void;
  /** At this point of the desktop. Beyond its monitor's edge, it goes over to the next one, whole. */
  putDown(pointer: Point): void;
}

/** A pet that walks makes shorter ones. */
const longestStep = 40;

/** `ready` is called once the desktop has taken it up. */
export function openSurface(size: Size, start: Point, ready: () => void): Surface {
  const readFrame = createFrameReader();
  let scale = 1;
  let corner = start;
  let monitor = monitorAt(bodyAt(start));
  let frame: Frame | undefined;
  let visible = true;
  let isReady = false;
  /**
   * Desktops count a held pointer from the surface on which it was pressed, and don't agree where that is once it has moved. So
   * this one stays while the pet is carried.
   */
  const ear = openSheet({ x: 0, y: 0, ...size }, corner, monitor, findPlace);
  /** None until something is seen, and two while the next one is on its way. */
  let shows: Sheet[] = [];
  let isCarried = false;
  /** So far. While one is under way nothing is seen, and the latest one counts. */
  let leaps = 0;
  let isLeaping = false;

  void ear.show(undefined).then(() => {
    isReady = true;
    ready();
    ear.window.set_visible(visible);
  });

  // The host can know of a change sooner, and tell a place for which the present monitors are still wrong.
  whenMonitorsChange(findPlace);

  /** A window has its pet at the bottom, in the middle. */
  function bodyAt({ x, y }: Point): Point {
    return { x: x + size.width / 2, y: y + size.height * 0.8 };
  }

  function findPlace(): void {
    // While a cable is being pulled there can be none for a moment.
    if (!hasMonitors()) return;
    goToCorner('in one leap');
    showSheets();
  }

  function showSheets(): void {
    if (isReady) ear.window.set_visible(visible);
    for (const sheet of shows) sheet.window.set_visible(visible);
  }

  function goToCorner(how: 'step by step' | 'in one leap'): void {
    // Whoever has it in their hand tells where it is.
    if (isCarried) return;
    const next = monitorAt(bodyAt(corner));
    const leavesPicture = how === 'in one leap' && reachOn(monitor) > 0;
    if (next !== monitor || leavesPicture) void leapTo(next);
    else for (const sheet of [ear, ...shows]) sheet.place(corner, monitor);
  }

  /** It goes there unseen, since some desktops would leave the picture in the old place, too. */
  async function leapTo(next: Gdk.Monitor): Promise<void> {
    const leap = ++leaps;
    isLeaping = true;
    monitor = next;
    await showEverywhere(undefined);
    for (const sheet of [ear, ...shows]) sheet.place(corner, monitor);
    await showEverywhere(undefined);
    if (leap !== leaps) return;
    isLeaping = false;
    showNow();
  }

  const showEverywhere = (seen: Frame | undefined) => Promise.all(shows.map(sheet => sheet.show(seen)));

  function showNow(): void {
    if (!frame || isLeaping) return;
    void showEverywhere(frame);
    // While the screen is locked, the next one may be on its way for hours.
    if (shows.length > 1) return;
    const reach = reachOn(monitor);
    const [show] = shows;
    if (show && isInside(show.part, around(frame, reach)) && !isTooLarge(show.part, frame)) return;
    void replaceShow(show, around(frame, reach + spare));
  }

  async function replaceShow(last: Sheet | undefined, part: Box): Promise<void> {
    const next = openSheet(part, corner, monitor, findPlace);
    next.window.set_visible(visible);
    shows.push(next);
    await next.show(frame);
    shows = [next];
    // Empty, since some desktops let fade what goes.
    await last?.show(undefined);
    last?.window.destroy();
    // What is seen by now may need more.
    showNow();
  }

  let roomySince: number | undefined;
  /** For a while: what is said is often followed by more. */
  function isTooLarge(part: Box, { width, height }: Size): boolean {
    const isRoomy = part.width * part.height > 2 * (width + 2 * spare) * (height + 2 * spare);
    const now = GLib.get_monotonic_time();
    roomySince = isRoomy && reachOn(monitor) === 0 ? (roomySince ?? now) : undefined;
    return roomySince !== undefined && now - roomySince > roomyForUs;
  }

  let movement: { box: Box; seen: Cairo.Region } | undefined;
  /** Each change costs a picture of the whole sheet. So clicks are taken wherever the pet is seen in the present movement. */
  function takeClicks(frame: Frame): void {
    const isOver =
      !movement ||
      !isInside(around(movement.box, spare), frame) ||
      !isInside(around(frame, spare), movement.box);
    if (!movement || isOver) movement = { box: frame, seen: new Cairo.Region() };
    const missing = new Cairo.Region();
    missing.union(frame.seen);
    missing.subtract(movement.seen);
    if (missing.numRectangles() === 0) return;
    movement.seen.union(frame.seen);
    ear.takeClicks(movement.seen);
  }

  return {
    window: ear.window,
    corner: () => corner,
    frame: () => frame ?? { x: 0, y: 0, ...size },
    setScale(next) {
      scale = next;
    },
    showFrame(message) {
      frame = readFrame(message, scale);
      showNow();
      takeClicks(frame);
    },
    moveTo(to) {
      const isStep = Math.hypot(to.x - corner.x, to.y - corner.y) < longestStep;
      if (!isCarried) corner = to;
      goToCorner(isStep ? 'step by step' : 'in one leap');
    },
    setVisible(now) {
      visible = now;
      isCarried = false;
      goToCorner('in one leap');
      showSheets();
    },
    carryTo(to) {
      corner = to;
      isCarried = true;
      for (const sheet of shows) sheet.place(corner, monitor);
    },
    putDown(pointer) {
      isCarried = false;
      const next = monitorAt(pointer);
      if (next !== monitor && frame) {
        const place = { ...frame, x: corner.x + frame.x, y: corner.y + frame.y };
        const inside = moveInside(edgesOf(next), place);
        corner = { x: inside.x - frame.x, y: inside.y - frame.y };
      }
      if (next === monitor) ear.place(corner, monitor);
      else void leapTo(next);
    },
  };
}

/** What a movement adds on each side. */
const spare = 8;
const roomyForUs = 3_000_000;

const around = ({ x, y, width, height }: Box, by: number): Box => ({
  x: x - by,
  y: y - by,
  width: width + 2 * by,
  height: height + 2 * by,
});

const isInside = (outer: Box, { x, y, width, height }: Box): boolean =>
  x >= outer.x && y >= outer.y && x + width <= outer.x + outer.width && y + height <= outer.y + outer.height;

/** Except on the monitor at the desktop's corner, sway 1.7 only clears away where a surface was if the new place covers that. */
function reachOn(monitor: Gdk.Monitor): number {
  const { x, y } = edgesOf(monitor);
  return GLib.getenv('SWAYSOCK') && (x !== 0 || y !== 0) ? 100 : 0;
}
