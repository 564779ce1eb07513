import { useEffect, useRef } from 'react';

/**
 * Controls are disabled while something runs, and a disabled control loses the focus. This gives it back. A control
 * that is gone or stays disabled leaves it to the first button of its list item.
 */
export function useFocusKept(isBusy: boolean): void {
  const before = useRef<Element | null>(null);
  const item = useRef<Element | null>(null);
  const neighbour = useRef<Element | null>(null);
  if (isBusy && !before.current) {
    before.current = document.activeElement;
    item.current = document.activeElement?.closest('li') ?? null;
    neighbour.current = item.current?.nextElementSibling ?? item.current?.previousElementSibling ?? null;
  }
  useEffect(() => {
    if (isBusy) return;
    focusUnlessTaken(before.current);
    // Whoever removes things one by one goes on beside the last.
    for (const place of [item, neighbour])
      if (place.current?.isConnected) focusUnlessTaken(place.current.querySelector('button:enabled'));
    before.current = null;
  }, [isBusy]);
}

function focusUnlessTaken(element: Element | null | undefined): void {
  if (element instanceof HTMLElement && document.activeElement === document.body)
    element.focus({ preventScroll: true });
}
