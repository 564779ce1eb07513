import { useEffect, useRef } from 'react';

/** Controls are disabled while something runs, and a disabled control loses the focus. This gives it back. */
export function useFocusKept(isBusy: boolean): void {
  const before = useRef<Element | null>(null);
  if (isBusy) before.current ??= document.activeElement;
  useEffect(() => {
    if (isBusy) return;
    if (before.current instanceof HTMLElement && document.activeElement === document.body)
      before.current.focus({ preventScroll: true });
    before.current = null;
  }, [isBusy]);
}
