/**
 * Where the focus goes when its place can't have it. A control that rests while something runs gets it back, and from one
 * that is gone, or stays disabled, it goes to the nearest thing around it. Whoever works with the keyboard would otherwise
 * begin anew at the top of the page.
 */
import { useLayoutEffect } from 'react';
import { focusableIn, isFocusable, isTab, tabStopsFrom, wrapFocus } from './dialog-focus';
import { withRing } from './focus-ring';
import { deleting } from './second-click';

interface Place {
  element: Element;
  /** What stands around it, from the inside out. A screen may need a moment until something there can be used again. */
  around: Surroundings[];
  /** Where Tab leads on to, if it has led here. */
  onward?: Element[];
}

interface Surroundings {
  box: Element;
  /** What was in it, and at which place of these. */
  known: Element[];
  at: number;
}

let focused: Place | undefined;
/** Where people were before they went to a message, which lies above dialogs too. */
let belowMessages: Place | undefined;
/** Where people were before a dialog lay above it. */
let onPage: Place | undefined;
/** Otherwise it was left on purpose. */
let wasDisabled = false;
let running = 0;

/** Until what runs is over, a control that rests isn't given up. */
export function useFocusKept(isBusy: boolean): void {
  // Before the page is drawn, since only then what is disabled loses the focus.
  useLayoutEffect(() => {
    if (!isBusy) return leadFocus();
    running++;
    return () => void running--;
  }, [isBusy]);
}

export function keepFocus(): void {
  addEventListener('focusin', ({ target }) => {
    if (!(target instanceof Element)) return;
    focused = { element: target, around: surroundingsOf(target) };
    wasDisabled = false;
    if (target.closest('#notices')) return;
    belowMessages = focused;
    if (!target.closest('.modal-overlay')) onPage = focused;
  });
  addEventListener('focusout', ({ relatedTarget }) => {
    if (!relatedTarget) leadFocus();
  });
  addEventListener('keydown', event => {
    leaveResting(event);
    // An open dialog has the keyboard to itself.
    if (!document.querySelector('#root[inert]')) wrapFocus(event, document.body);
  });
  // Whoever clicks beside everything has left by themselves.
  addEventListener('pointerdown', () => {
    focused = undefined;
  });
  // What is disabled or covered now is looked at again once that changes.
  new MutationObserver(() => {
    // Whatever comes together with its end has taken its place.
    for (const place of [focused, belowMessages, onPage])
      if (place?.element.isConnected) place.around = surroundingsOf(place.element);
    leadFocus();
  }).observe(document.body, {
    childList: true,
    subtree: true,
    attributeFilter: ['disabled', 'inert'],
  });
}

/**
 * The engine would begin at what isn't disabled, which may be the page's last button. So Tab leads on as if nothing rested,
 * and where the next control rests too, that one gets the focus once it can.
 */
function leaveResting(event: KeyboardEvent): void {
  if (!isTab(event) || !focused?.element.matches(':disabled')) return;
  const box = focused.element.closest('.modal-overlay') ?? document.body;
  const [next, ...onward] = tabStopsFrom(focused.element, box, event.shiftKey);
  if (!next) return;
  event.preventDefault();
  if (isFocusable(next)) {
    next.focus(withRing);
    return;
  }
  focused = { element: next, around: surroundingsOf(next), onward };
  next.scrollIntoView({ block: 'nearest' });
  // A disabled control has the focus until the page is drawn, and would keep it if it's enabled before.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

function surroundingsOf(element: Element): Surroundings[] {
  const around: Surroundings[] = [];
  let at = element;
  while (at.parentElement && !at.matches('main, body > *')) {
    const known = [...at.parentElement.children];
    around.push({ box: at.parentElement, known, at: known.indexOf(at) });
    at = at.parentElement;
  }
  return around;
}

function leadFocus(): void {
  // A disabled control has the focus until the page is drawn.
  if (focused?.element.isConnected && focused.element.matches(':disabled')) wasDisabled = true;
  if (!focused || document.activeElement !== document.body) return;
  if (focused.element.isConnected && !wasDisabled) return;
  for (const place of [focused, belowMessages, onPage]) {
    if (!place) continue;
    if (lead([place.element], { preventScroll: true })) return;
    // What stands around it may rest as well, and only what is far away could be used now.
    if (running === 0 && (lead(place.onward ?? []) || leadNear(place))) return;
    if (running > 0 && place.element.isConnected) return;
  }
  if (running > 0) return;
  // A button has led to another screen, or a dialog lay above it from the start: what people come for, or else its tab.
  lead([...document.querySelectorAll('[data-first], [aria-current="page"]')].reverse());
}

function leadNear({ element, around }: Place): boolean {
  // Where a bin was pressed, one more Enter shall do nothing to the next row.
  const hasDeleted = element.matches(deleting);
  return around.some(({ box, known, at }) => {
    if (!box.isConnected) return false;
    // "Move down" rests on the last place, and "Move up" stands before it.
    const beside = [known[at + 1], known[at - 1]];
    if (element.isConnected) beside.reverse();
    const arrived = [...box.children].filter(child => !known.includes(child));
    return (
      [...arrived, ...beside, box].some(
        near => near && ((hasDeleted && leadToRow(near)) || lead(harmlessIn(near)) || leadToRow(near)),
      ) ||
      (box.matches('li, article, section') && leadToWhole(box))
    );
  });
}

/**
 * Whoever presses "Move down" once more than there are places shall not delete by it, and whoever types on shall change
 * nothing.
 */
const harmlessIn = (place: Element): Element[] =>
  [place, ...focusableIn(place)].filter(
    element => !element.matches(deleting) && !element.matches('input, select, textarea'),
  );

const leadToRow = (row: Element): boolean =>
  row.matches('li, article') && row.querySelector(deleting) !== null && leadToWhole(row);

/** It is read out, and Tab leads on to what is in it. */
function leadToWhole(box: Element): boolean {
  if (!(box instanceof HTMLElement && box.isConnected)) return false;
  box.tabIndex = -1;
  box.focus(withRing);
  return document.activeElement === box;
}

/** To the first that can have it. */
function lead(elements: Element[], options?: FocusOptions): boolean {
  const first = elements.find(
    element => element.isConnected && isFocusable(element) && element.getClientRects().length > 0,
  );
  if (first instanceof HTMLElement) first.focus(options);
  return document.activeElement !== document.body;
}
