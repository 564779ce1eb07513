/**
 * Joins the two worlds of a page, which share its window but no value. A message port would do so too, but each of its messages
 * goes by way of another process. Both ends join before the page's scripts run, so these never hear what passes.
 */
type End = 'page' | 'bridge';
type Passing = { burrowlyLine?: string; to?: End; message?: unknown } | null;

/** Answers what sends. It throws for what can't be copied. */
export function joinLine<Heard>(
  name: string,
  end: End,
  hear: (message: Heard) => void,
): (message: unknown) => void {
  const to: End = end === 'page' ? 'bridge' : 'page';
  const post = window.postMessage.bind(window);
  addEventListener('message', event => {
    const data = event.data as Passing;
    if (event.source !== window || data?.burrowlyLine !== name || data.to !== end) return;
    event.stopImmediatePropagation();
    hear(data.message as Heard);
  });
  return message => post({ burrowlyLine: name, to, message } satisfies Passing, '*');
}
