/**
 * Many people double-click what wants one click. By the second, a list may have closed up or a dialog gone, and it would
 * hit whatever came under the pointer; or the button says "Resume" instead of "Pause". So a click where the last one was,
 * without a move between them, counts only on what that one hit, or on what has lain there long enough to be seen. What
 * deletes is locked until the pointer moves, however long that takes: a list closes up after each click on a bin.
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

/** Bins, whatever is red, and what names itself so; but not what says that it doesn't. */
export const deleting = ':is(.btn-danger, [data-deletes], :has(.icon-remove)):not([data-deletes="false"])';
const deletes = ({ control }: Target): boolean => control?.matches(deleting) ?? false;

/** People see why a click does nothing. */
let locked: Element | undefined;
function lock(target: Target | undefined): void {
  const next = target && deletes(target) ? (target.control ?? undefined) : undefined;
  if (next === locked) return;
  locked?.removeAttribute('data-locked');
  next?.setAttribute('data-locked', '');
  locked = next;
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
  const goOn = () => {
    last = undefined;
    lock(undefined);
  };
  addEventListener('pointermove', event => {
    if (last && isElsewhere(event, last.at)) goOn();
  });
  // The engine tells of what comes under a resting pointer only when that is pressed or moved.
  new MutationObserver(() => {
    if (!last) return;
    const { clientX, clientY } = last.at;
    const target = targetOf(document.elementFromPoint(clientX, clientY));
    underPointerSince(target, performance.now());
    lock(isSame(target, last) ? undefined : target);
  }).observe(document, {
    childList: true,
    subtree: true,
    characterData: true,
    attributeFilter: ['aria-label'],
  });
  // Whoever scrolls or types between two clicks looks at what lies under the pointer now.
  for (const other of ['wheel', 'keydown']) addEventListener(other, goOn, { passive: true });
  addEventListener(
    'click',
    event => {
      // Clicks of the keyboard have no place.
      if (event.detail === 0) return;
      const target = targetOf(event.target);
      const isFresh = event.timeStamp - underPointerSince(target, event.timeStamp) < seenMs;
      const isAnother = last && !isElsewhere(event, last.at) && target.control && !isSame(last, target);
      if (isAnother && (isFresh || deletes(target))) {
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
