/** What has the focus stays in sight when something appears: a message may lie over it, or push it under a dialog's foot. */

let wasInSight = false;

export function keepFocusInSight(): void {
  const look = () => {
    wasInSight = isInSight(document.activeElement);
  };
  const lookAgain = () => {
    const { activeElement } = document;
    // Whoever has scrolled away from it looks at something else.
    if (wasInSight && !isInSight(activeElement)) activeElement?.scrollIntoView({ block: 'nearest' });
    look();
  };
  let frame = 0;
  const afterLayout = (then: () => void) => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(then);
  };
  addEventListener('focusin', () => afterLayout(look));
  addEventListener('scroll', look, { capture: true, passive: true });
  new MutationObserver(() => afterLayout(lookAgain)).observe(document.body, {
    childList: true,
    characterData: true,
    subtree: true,
  });
}

/** Its lower end is covered first. */
function isInSight(element: Element | null): boolean {
  if (!element || element === document.body) return false;
  const { left, width, bottom } = element.getBoundingClientRect();
  const there = document.elementFromPoint(left + width / 2, bottom - 3);
  return there !== null && (element.contains(there) || there.contains(element));
}
