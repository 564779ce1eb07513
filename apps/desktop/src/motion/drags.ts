/** A pet in the user's hand: it follows the pointer, and a flick on letting go throws it. */
import type { PetThrowPhysics } from '../app';
import type { DesktopWindow, Point, PointerStep, Rect } from '../platform';
import { wholePixel } from './geometry';
import { createVelocityTracker } from './throw-physics';
import type { PetThrows } from './throws';

export interface PetDrags {
  /** `pointer` is where the press was, on the screen. */
  startDrag(window: DesktopWindow, pointer: Point): void;
  /** Does nothing without a drag. */
  dragTo(window: DesktopWindow, pointer: Point): void;
  /** `stroke` is how the hand went. True when a drag was in progress. */
  endDrag(window: DesktopWindow, physics: PetThrowPhysics, stroke: readonly PointerStep[]): boolean;
  /** The pet is neither dropped nor thrown. */
  forgetDrag(window: DesktopWindow): void;
  isPetWindowDragging(window: DesktopWindow): boolean;
}

interface Drag {
  pointer: Point;
  window: Rect;
}

export interface DragDeps {
  throws: PetThrows;
  /** However the hand let go of it. */
  released(window: DesktopWindow): void;
}

export function createPetDrags({ throws, released }: DragDeps): PetDrags {
  const drags = new Map<DesktopWindow, Drag>();
  return {
    startDrag(window, pointer) {
      if (window.isDestroyed()) return;
      throws.cancelPetThrow(window);
      drags.set(window, { pointer, window: window.getBounds() });
    },
    dragTo(window, pointer) {
      const drag = drags.get(window);
      if (!drag || window.isDestroyed()) return;
      const x = drag.window.x + wholePixel(pointer.x - drag.pointer.x);
      const y = drag.window.y + wholePixel(pointer.y - drag.pointer.y);
      window.setBounds({ ...drag.window, x, y });
    },
    endDrag(window, physics, stroke) {
      const drag = drags.get(window);
      if (!drag) return false;
      drags.delete(window);
      const velocity = launchSpeed(stroke);
      if (velocity && !window.isDestroyed()) throws.startPetThrow(window, drag.window, velocity, physics);
      released(window);
      return true;
    },
    forgetDrag(window) {
      if (drags.delete(window)) released(window);
    },
    isPetWindowDragging: window => drags.has(window),
  };
}

function launchSpeed(stroke: readonly PointerStep[]): Point | undefined {
  const velocity = createVelocityTracker();
  for (const { agoMs, x, y } of stroke) velocity.addSample(-agoMs, x, y);
  return velocity.release(0);
}
