/** Tells what a point of the page belongs to: something that takes clicks, or the desktop behind the window. */
import { createPetAlphaHitTester } from './alpha-hit-test';
import type { SheetOf } from './sheet-cache';

export interface Surface {
  /** Panels, bubbles, buttons and menus. */
  isInteractivePanelOrBubble(target: EventTarget | null): target is Element;
  isOnPet(target: EventTarget | null): target is Element;
  /** Counts the pet only where it is drawn. */
  isOpaquePetSurfaceHit(target: EventTarget | null, clientX: number, clientY: number): boolean;
  /** Keeps the desktop's own dragging away from transparent pixels. */
  markAlphaTransparency(transparent: boolean): void;
}

/** What the default pet's window carries. */
export const panels = [
  '.burrowly-chat-panel',
  '.burrowly-compact-composer',
  '.burrowly-check-in-panel',
  '.session-card',
  '.session-practice-menu',
].join();

const interactive = [
  panels,
  '[data-burrowly-companion-launcher]',
  '[data-burrowly-check-in-button]',
  '.burrowly-pet-buttons',
  '.bubble',
  '.burrowly-context-menu',
].join();

export function createSurface(sheetOf: SheetOf, cellsWalked: () => number): Surface {
  const root = document.documentElement;
  const tester = createPetAlphaHitTester(sheetOf, cellsWalked);
  const within = (target: EventTarget | null, selector: string): target is Element =>
    target instanceof Element && target.closest(selector) !== null;

  const surface: Surface = {
    isInteractivePanelOrBubble: target => within(target, interactive),
    isOnPet: target => within(target, '.pet-hitbox, .pet-shell') && !within(target, interactive),
    isOpaquePetSurfaceHit(target, clientX, clientY) {
      const opaque = !surface.isOnPet(target) || tester.isOpaqueAt(clientX, clientY);
      surface.markAlphaTransparency(!opaque);
      return surface.isOnPet(target) ? opaque : surface.isInteractivePanelOrBubble(target);
    },
    markAlphaTransparency(transparent) {
      const value = String(transparent);
      if (root.dataset.petAlphaTransparent !== value) root.dataset.petAlphaTransparent = value;
    },
  };
  return surface;
}
