/** Reports what the pointer is over, and the drags that start on the pet. */
import type { PageHost } from '../../protocol/bridge';
import { petDragEnd, petDragMove, petDragStart, petHitTest, petProbeHitTest } from '../../protocol/pet-page';
import type { Surface } from './surface';

export interface Pointer {
  readonly surface: Surface;
  /** Tells the host only what is new, unless forced. */
  report(interactive: boolean, source: string, force?: boolean): void;
  /** The same for whatever is at a point now. */
  reportPoint(clientX: number, clientY: number, source: string): void;
  /** The click that ends a drag is none. */
  isClickAfterDrag(): boolean;
}

const leastDragPx = 4;
const clickSuppressionMs = 300;
const longestReason = 80;
/** In a mouse event's `buttons`. */
const leftButton = 1;

export function createPointer(host: PageHost, surface: Surface): Pointer {
  const isDraggedByDesktop = () => document.documentElement.dataset.nativePetDrag === 'wayland';
  let lastReported: boolean | undefined;
  let dragStart: { screenX: number; screenY: number } | undefined;
  /** A pet that was carried away and back wasn't clicked. */
  let hasDragged = false;
  let suppressClickUntil = 0;

  function report(interactive: boolean, source: string, force = false): void {
    if (!force && interactive === lastReported) return;
    lastReported = interactive;
    host.notify(petHitTest, interactive, source);
  }

  const isHit = (clientX: number, clientY: number) =>
    surface.isOpaquePetSurfaceHit(document.elementFromPoint(clientX, clientY), clientX, clientY);

  function reportPoint(clientX: number, clientY: number, source: string): void {
    report(isHit(clientX, clientY) || dragStart !== undefined, source, true);
  }

  host.on(petProbeHitTest, ({ clientX, clientY, reason = 'probe' }) =>
    reportPoint(clientX, clientY, reason.slice(0, longestReason)),
  );

  document.addEventListener(
    'pointermove',
    event => {
      const { clientX, clientY, screenX, screenY, buttons } = event;
      // A release over a menu or another program's window is never told.
      if (!(buttons & leftButton)) endDrag(event);
      hasDragged ||= isFarFromStart(event);
      if (dragStart && !isDraggedByDesktop()) host.notify(petDragMove, { screenX, screenY });
      report(dragStart !== undefined || isHit(clientX, clientY), 'mouse');
    },
    { passive: true },
  );

  // Not `pointerdown`: where a release was missed, that one never comes again.
  document.addEventListener('mousedown', event => {
    const { target, button, clientX, clientY, screenX, screenY } = event;
    endDrag(event);
    const hit = surface.isOpaquePetSurfaceHit(target, clientX, clientY);
    report(hit, 'mouse');
    if (!hit || !surface.isOnPet(target)) return;
    // Whoever is writing goes on behind it. But where the desktop moves the window, it needs the press itself.
    if (button !== 0 || !isDraggedByDesktop()) event.preventDefault();
    if (button !== 0) return;
    dragStart = { screenX, screenY };
    hasDragged = false;
    host.notify(petDragStart, dragStart);
  });

  const isFarFromStart = ({ screenX, screenY }: MouseEvent) =>
    dragStart !== undefined &&
    Math.hypot(screenX - dragStart.screenX, screenY - dragStart.screenY) > leastDragPx;

  function endDrag(event?: MouseEvent): void {
    if (!dragStart) return;
    if (hasDragged || (event && isFarFromStart(event))) suppressClickUntil = Date.now() + clickSuppressionMs;
    dragStart = undefined;
    host.notify(petDragEnd);
  }
  document.addEventListener('mouseup', endDrag);
  document.addEventListener('pointercancel', () => endDrag());

  document.documentElement.addEventListener('pointerleave', () => {
    surface.markAlphaTransparency(false);
    if (!dragStart) report(false, 'mouse');
  });

  return { surface, report, reportPoint, isClickAfterDrag: () => Date.now() < suppressClickUntil };
}
