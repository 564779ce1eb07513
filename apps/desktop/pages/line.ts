/**
 * Joins the two worlds of a page, which share its elements but no value. A message port would do so too, but each of its
 * messages goes by way of another process. So what passes are events of an element that stands in no document: no new one takes
 * its listeners away. It is a `details`, since the engine tells of its opening in a turn of its own, and without the click that
 * the program's scripts count as. Timers and messages of the window hand that on.
 */
type End = 'page' | 'bridge';

export const createLine = () => document.createElement('details');

/** Answers what sends. It throws for what can't be copied. */
export function joinLine<Heard, Told>(
  line: HTMLDetailsElement,
  end: End,
  hear: (message: Heard) => void,
): (message: Told) => void {
  const to: End = end === 'page' ? 'bridge' : 'page';
  let heard: Heard[] = [];

  line.addEventListener(end, event => {
    heard.push((event as CustomEvent<Heard>).detail);
    line.toggleAttribute('open');
  });
  line.addEventListener('toggle', () => {
    const messages = heard;
    heard = [];
    for (const message of messages)
      try {
        hear(message);
      } catch (error) {
        reportError(error);
      }
  });
  return message => line.dispatchEvent(new CustomEvent(to, { detail: structuredClone(message) }));
}
