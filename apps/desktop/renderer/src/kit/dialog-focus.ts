/** Keeps everybody inside an open dialog, and gives the focus back when it closes. */
import { type RefObject, useEffect, useRef } from 'react';
import { withRing } from './focus-ring';

const tabStop = 'button, input, select, textarea, summary, [tabindex]';

const isTabStop = (element: HTMLElement): boolean => element.matches(tabStop) && element.tabIndex !== -1;

export const isFocusable = (element: Element): boolean =>
  isTabStop(element as HTMLElement) && !element.matches(':disabled');

export const focusableIn = (box: Element): HTMLElement[] =>
  [...box.querySelectorAll<HTMLElement>(tabStop)].filter(isFocusable);

/** Where Tab leads from there, all around, and past what can't be used now. */
export function tabStopsFrom(element: Element, box: Element, isBackwards: boolean): HTMLElement[] {
  const stops = [...box.querySelectorAll<HTMLElement>(tabStop)].filter(
    stop => isTabStop(stop) && stop.getClientRects().length > 0,
  );
  if (isBackwards) stops.reverse();
  const at = stops.indexOf(element as HTMLElement);
  return [...stops.slice(at + 1), ...stops.slice(0, Math.max(at, 0))];
}

/** The last one opened lies on top, and has the keyboard to itself. */
const openDialogs: RefObject<HTMLElement | null>[] = [];

/** `onEscape` may be absent: the key is then left alone. With each `restart`, a dialog that lost the focus takes it anew. */
export function useDialogFocus(
  box: RefObject<HTMLElement | null>,
  isOpen: boolean,
  onEscape: (() => void) | undefined,
  restart?: unknown,
): void {
  const close = useRef(onEscape);
  close.current = onEscape;

  useEffect(() => {
    if (!isOpen) return;
    const before = document.activeElement as HTMLElement | null;
    openDialogs.push(box);
    lockPage();
    const onKey = (event: KeyboardEvent) => {
      if (openDialogs.at(-1) !== box) return;
      if (event.key === 'Escape' && close.current) {
        event.preventDefault();
        close.current();
      } else if (box.current) wrapFocus(event, box.current);
    };
    addEventListener('keydown', onKey);
    return () => {
      removeEventListener('keydown', onKey);
      openDialogs.splice(openDialogs.indexOf(box), 1);
      lockPage();
      before?.focus();
    };
  }, [isOpen, box]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `restart` is there to run this again.
  useEffect(() => {
    if (!isOpen) return;
    const frame = requestAnimationFrame(() => {
      if (box.current) takeFocus(box.current);
    });
    return () => cancelAnimationFrame(frame);
  }, [isOpen, box, restart]);
}

/** Somebody may be typing there already. */
function takeFocus(box: HTMLElement): void {
  const { activeElement } = document;
  if (!activeElement || !box.contains(activeElement) || !isFocusable(activeElement))
    (focusableIn(box)[0] ?? box).focus();
}

const lockPage = () => document.getElementById('root')?.toggleAttribute('inert', openDialogs.length > 0);

/** With Shift, the engine tells only where the key lies. */
export const isTab = ({ code }: KeyboardEvent): boolean => code === 'Tab';

/** From its last control to the first, and back: between them, the engine stops where there is nothing. */
export function wrapFocus(event: KeyboardEvent, box: HTMLElement): void {
  if (!isTab(event) || event.defaultPrevented) return;
  const shown = focusableIn(box).filter(element => element.getClientRects().length > 0);
  const [first, last] = [shown[0], shown.at(-1)];
  if (!first || !last) return;
  if (event.shiftKey && document.activeElement === first) last.focus(withRing);
  else if (!event.shiftKey && document.activeElement === last) first.focus(withRing);
  else return;
  event.preventDefault();
}
