/** A pet in the user's hand: it follows the pointer, and a flick on letting go throws it. */
import type { PetThrowPhysics } from '../app';
import type { DesktopWindow, Point, PointerStep } from '../platform';
import { placePetWindow, restingPositionOf } from './carrier';
import { samePoint } from './geometry';
import { createVelocityTracker } from './throw-physics';
import type { PetThrows } from './throws';

export interface PetDrags {
  /** `pointer` is where the press was, on the screen. */
  startDrag(window: DesktopWindow, pointer: Point): void;
  /** Does nothing without a drag. True once: when the pet has left its place. Until then it may be a click. */
  dragTo(window: DesktopWindow, pointer: Point): boolean;
  /** `stroke` is how the hand went. True when the pet had left its place. */
  endDrag(window: DesktopWindow, physics: PetThrowPhysics, stroke: readonly PointerStep[]): boolean;
  /** The pet is neither dropped nor thrown. */
  forgetDrag(window: DesktopWindow): void;
  isPetWindowDragging(window: DesktopWindow): boolean;
}

interface Drag {
  pointer: Point;
  pet: Point;
  hasMoved: boolean;
}

/** px. Hands tremble when they click. */
const leastDrag = 4;

export interface DragDeps {
  throws: PetThrows;
  /** However the hand let go of it. */
  released(window: DesktopWindow, hasMoved: boolean): void;
}

export function createPetDrags({ throws, released }: DragDeps): PetDrags {
  const drags = new Map<DesktopWindow, Drag>();
  return {
    startDrag(window, pointer) {
      if (window.isDestroyed()) return;
      throws.cancelPetThrow(window);
      drags.set(window, { pointer, pet: restingPositionOf(window.getBounds()), hasMoved: false });
    },
    dragTo(window, pointer) {
      const drag = drags.get(window);
      if (!drag) return false;
      const { pet, hasMoved } = drag;
      const [x, y] = [pointer.x - drag.pointer.x, pointer.y - drag.pointer.y];
      placePetWindow(window, { x: pet.x + x, y: pet.y + y });
      drag.hasMoved ||= Math.hypot(x, y) > leastDrag;
      return drag.hasMoved && !hasMoved;
    },
    endDrag(window, physics, stroke) {
      const drag = drags.get(window);
      if (!drag) return false;
      drags.delete(window);
      const velocity = launchSpeed(stroke);
      if (velocity && !window.isDestroyed()) throws.startPetThrow(window, velocity, physics);
      released(window, drag.hasMoved);
      return drag.hasMoved;
    },
    forgetDrag(window) {
      const drag = drags.get(window);
      if (!drag) return;
      drags.delete(window);
      // Where the desktop moves it, nobody tells on the way.
      released(window, drag.hasMoved || !samePoint(drag.pet, restingPositionOf(window.getBounds())));
    },
    isPetWindowDragging: window => drags.has(window),
  };
}

function launchSpeed(stroke: readonly PointerStep[]): Point | undefined {
  const velocity = createVelocityTracker();
  for (const { agoMs, x, y } of stroke) velocity.addSample(-agoMs, x, y);
  return velocity.release(0);
}
