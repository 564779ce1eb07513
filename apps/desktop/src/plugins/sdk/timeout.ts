import timers from 'node:timers/promises';

/** Stops waiting after a while. The operation itself goes on. */
export async function withTimeout<T>(
  operation: Promise<T>,
  timeoutMs: number,
  makeError: () => Error,
): Promise<T> {
  const over = new AbortController();
  const timeout = timers.setTimeout(timeoutMs, undefined, { signal: over.signal, ref: false }).then(() => {
    throw makeError();
  });
  // Its end is nobody's failure.
  timeout.catch(() => {});
  return Promise.race([operation, timeout]).finally(() => over.abort());
}
