/**
 * Many people double-click what wants one click. By the second, a list may have closed up or a dialog gone, and it would
 * hit whatever came under the pointer; or the button says "Resume" instead of "Pause". So a click where the last one was,
 * without a move between them, counts only on what that one hit, or on what has lain there long enough to be seen.
 */
const movedPx = 6;
const seenMs = 700;

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** A button that says something else is another one. */
interface Target {
  control: Element | null;
  name: string;
}

let last: (Target & { at: Place }) | undefined;
let underPointer: (Target & { sinceMs: number }) | undefined;

const isElsewhere = (one: Place, other: Place): boolean =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) > movedPx;

/** A label and its field are one. */
function targetOf(element: EventTarget | null): Target {
  const control =
    element instanceof Element
      ? (element.closest('label') ?? element.closest('button, a, input, select, summary'))
      : null;
  return { control, name: control?.ariaLabel ?? control?.textContent ?? '' };
}

const isSame = (one: Target, other: Target): boolean =>
  one.control === other.control && one.name === other.name;

/** Dialogs lie above them. */
const isAmongCards = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.card-grid, .modal-overlay') !== null;

/** Since when it has lain there, as far as anybody looked. */
function underPointerSince(target: Target, nowMs: number): number {
  if (!underPointer || !isSame(underPointer, target)) underPointer = { ...target, sinceMs: nowMs };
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
    underPointerSince(targetOf(document.elementFromPoint(clientX, clientY)), performance.now());
  }).observe(document, {
    childList: true,
    subtree: true,
    characterData: true,
    attributeFilter: ['aria-label'],
  });
  // Whoever scrolls or types between two clicks looks at what lies under the pointer now.
  for (const other of ['wheel', 'keydown'])
    addEventListener(other, () => (last = undefined), { passive: true });
  addEventListener(
    'click',
    event => {
      // Clicks of the keyboard have no place.
      if (event.detail === 0) return;
      const target = targetOf(event.target);
      const isFresh = event.timeStamp - underPointerSince(target, event.timeStamp) < seenMs;
      if (last && !isElsewhere(event, last.at) && target.control && !isSame(last, target) && isFresh) {
        event.preventDefault();
        event.stopPropagation();
      } else last = { ...target, at: event };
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
