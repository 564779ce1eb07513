/** From the last control Tab leads to the first, and back: between them, the engine stops where there is nothing to see. */
export function leadTabAround(): void {
  document.addEventListener('keydown', event => {
    if (event.code !== 'Tab') return;
    const { activeElement } = document;
    const [first, last] = [stops().at(0), stops().at(-1)];
    if (activeElement !== (event.shiftKey ? first : last)) return;
    event.preventDefault();
    // People who used the mouse before would see no ring otherwise.
    (event.shiftKey ? last : first)?.focus({ focusVisible: true } as FocusOptions);
  });
}

const stops = (): HTMLElement[] =>
  [...document.querySelectorAll<HTMLElement>('a, button, input, select, textarea, [tabindex]')].filter(
    element =>
      element.tabIndex >= 0 &&
      !element.matches(':disabled, [inert] *') &&
      element.getClientRects().length > 0 &&
      getComputedStyle(element).visibility === 'visible',
  );
