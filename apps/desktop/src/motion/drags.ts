/** A pet in the user's hand: it follows the pointer, and a flick on letting go throws it. */
import type { PetThrowPhysics } from '../app';
import type { DesktopWindow, Point, Rect } from '../platform';
import { wholePixel } from './geometry';
import { createVelocityTracker, type VelocityTracker } from './throw-physics';
import type { PetThrows } from './throws';

export interface PetDrags {
  /** `pointer` is where the press was, on the screen. */
  startDrag(window: DesktopWindow, pointer: Point): void;
  /** Does nothing without a drag. */
  dragTo(window: DesktopWindow, pointer: Point): void;
  /** True when a drag was in progress. */
  endDrag(window: DesktopWindow, physics: PetThrowPhysics): boolean;
  /** The pet is neither dropped nor thrown. */
  forgetDrag(window: DesktopWindow): void;
  isPetWindowDragging(window: DesktopWindow): boolean;
}

interface Drag {
  pointer: Point;
  window: Rect;
  velocity: VelocityTracker;
}

export interface DragDeps {
  throws: PetThrows;
  /** However the hand let go of it. */
  released(window: DesktopWindow): void;
  now(): number;
}

export function createPetDrags({ throws, released, now }: DragDeps): PetDrags {
  const drags = new Map<DesktopWindow, Drag>();
  return {
    startDrag(window, pointer) {
      if (window.isDestroyed()) return;
      throws.cancelPetThrow(window);
      const bounds = window.getBounds();
      const velocity = createVelocityTracker();
      // The press counts as a sample, so that a single fast move after it already throws.
      velocity.addSample(now(), bounds.x, bounds.y);
      drags.set(window, { pointer, window: bounds, velocity });
    },
    dragTo(window, pointer) {
      const drag = drags.get(window);
      if (!drag || window.isDestroyed()) return;
      const x = drag.window.x + wholePixel(pointer.x - drag.pointer.x);
      const y = drag.window.y + wholePixel(pointer.y - drag.pointer.y);
      window.setBounds({ ...drag.window, x, y });
      drag.velocity.addSample(now(), x, y);
    },
    endDrag(window, physics) {
      const drag = drags.get(window);
      if (!drag) return false;
      drags.delete(window);
      const velocity = drag.velocity.release(now());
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
