/**
 * Many people double-click what wants one click. By the second, a list may have closed up or a dialog gone, and it would
 * hit whatever came under the pointer. So a click where the last one was, without a move between them, counts only on
 * what that one hit, or on what has lain there long enough to be seen.
 */
const movedPx = 6;
const seenMs = 700;

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>;

let last: { at: Place; control: Element | null } | undefined;
let underPointer: { control: Element | null; sinceMs: number } | undefined;

const isElsewhere = (one: Place, other: Place): boolean =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) > movedPx;

/** A label and its field are one. */
const controlOf = (target: EventTarget | null): Element | null =>
  target instanceof Element
    ? (target.closest('label') ?? target.closest('button, a, input, select, summary'))
    : null;

/** Dialogs lie above them. */
const isAmongCards = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.card-grid, .modal-overlay') !== null;

/** Since when it has lain there, as far as anybody looked. */
function underPointerSince(control: Element | null, nowMs: number): number {
  if (underPointer?.control !== control) underPointer = { control, sinceMs: nowMs };
  return underPointer.sinceMs;
}

export function ignoreSecondClicksElsewhere(): void {
  addEventListener('pointermove', event => {
    if (last && isElsewhere(event, last.at)) last = undefined;
  });
  // The engine tells of what comes under a resting pointer only when that is pressed or moved.
  new MutationObserver(() => {
    if (!last) return;
    const { clientX, clientY } = last.at;
    underPointerSince(controlOf(document.elementFromPoint(clientX, clientY)), performance.now());
  }).observe(document, { childList: true, subtree: true });
  // Whoever scrolls or types between two clicks looks at what lies under the pointer now.
  for (const other of ['wheel', 'keydown'])
    addEventListener(other, () => (last = undefined), { passive: true });
  addEventListener(
    'click',
    event => {
      // Clicks of the keyboard have no place.
      if (event.detail === 0) return;
      const control = controlOf(event.target);
      const isFresh = event.timeStamp - underPointerSince(control, event.timeStamp) < seenMs;
      if (last && !isElsewhere(event, last.at) && control && control !== last.control && isFresh) {
        event.preventDefault();
        event.stopPropagation();
      } else last = { at: event, control };
    },
    { capture: true },
  );
}

/**
 * Calls once the pointer has left the cards, or the keyboard goes on. On its way from one card to the next, those have to
 * stay where its user has seen them. Answers what calls it off.
 */
export function onceElsewhere(goOn: () => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const end = () => {
    listening.abort();
    goOn();
  };
  addEventListener('pointermove', ({ target }) => isAmongCards(target) || end(), { signal });
  addEventListener('keydown', ({ key }) => ['Enter', ' '].includes(key) || end(), { signal });
  addEventListener('wheel', end, { signal });
  return () => listening.abort();
}
