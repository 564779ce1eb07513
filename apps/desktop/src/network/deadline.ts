import { nameCause } from './name-cause';

export interface Deadline {
  /** For the whole of it, the last byte included; or for a silence, where the exchange tells of each sign of life. */
  timeoutMs: number;
  /** Its caller's. */
  signal?: AbortSignal;
  /** What it fails with when one of them ends it. Without it, the client's own words. */
  failure?(endedBy: 'time' | 'caller'): Error | undefined;
}

/**
 * Runs an exchange with the network, which ends with its time or its caller's signal, whatever it waits for then. Nothing
 * that hangs on the signal it gets goes on after it.
 */
export async function withDeadline<T>(
  { timeoutMs, signal, failure }: Deadline,
  exchange: (signal: AbortSignal, goesOn: () => void) => Promise<T>,
): Promise<T> {
  const controller = new AbortController();
  const end = () => controller.abort();
  let isTimedOut = false;
  const timer = setTimeout(() => {
    isTimedOut = true;
    end();
  }, timeoutMs);
  signal?.addEventListener('abort', end);
  try {
    signal?.throwIfAborted();
    const ended = new Promise<never>((_, reject) => {
      controller.signal.addEventListener('abort', () => reject(controller.signal.reason));
    });
    return await Promise.race([exchange(controller.signal, () => timer.refresh()), ended]);
  } catch (error) {
    const endedBy = signal?.aborted ? 'caller' : isTimedOut ? 'time' : undefined;
    throw (endedBy && failure?.(endedBy)) ?? nameCause(error);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', end);
    end();
  }
}
