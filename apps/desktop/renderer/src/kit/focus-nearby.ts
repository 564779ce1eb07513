/**
 * Where the focus goes when its place goes: to the nearest thing that is left around it. Whoever works with the keyboard
 * would otherwise begin anew at the top of the page.
 */
import { focusableIn, isFocusable } from './dialog-focus';

/** What stands around an element, from the inside out. A screen may need a moment until something on it can be used again. */
function surroundingsOf(element: Element): Element[] {
  const around: Element[] = [];
  let at = element;
  while (at.parentElement && !at.matches('main, body > *')) {
    for (const next of [at.nextElementSibling, at.previousElementSibling, at.parentElement])
      if (next) around.push(next);
    at = at.parentElement;
  }
  return around;
}

export function keepFocusNearby(): void {
  let focused: Element | undefined;
  let around: Element[] = [];
  /** Where people were before a dialog lay above it. */
  let aroundOnPage: Element[] = [];

  addEventListener('focusin', ({ target }) => {
    if (!(target instanceof Element)) return;
    focused = target;
    around = surroundingsOf(target);
    if (!target.closest('.modal-overlay')) aroundOnPage = around;
  });
  // Whoever clicks beside everything has left by themselves.
  addEventListener('pointerdown', () => {
    focused = undefined;
  });
  new MutationObserver(() => {
    if (!focused || focused.isConnected || document.activeElement !== document.body) return;
    for (const place of [...around, ...aroundOnPage]) {
      if (!place.isConnected) continue;
      const near = [place, ...focusableIn(place)].find(
        element => isFocusable(element) && element.getClientRects().length > 0,
      );
      if (near instanceof HTMLElement) near.focus();
      if (document.activeElement !== document.body) return;
    }
    // What is disabled or covered now is looked at again once that changes.
  }).observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled', 'inert'] });
}
