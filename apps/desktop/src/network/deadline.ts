import { nameCause } from './name-cause';

export interface Deadline {
  /** For the whole of it, the last byte included. */
  timeoutMs: number;
  /** Its caller's. */
  signal?: AbortSignal;
  /** Without them, the client's own words. */
  texts?: { timedOut?: string; cancelled?: string };
}

/**
 * Runs an exchange with the network, which ends with its time or its caller's signal, whatever it waits for then. Nothing
 * that hangs on the signal it gets goes on after it.
 */
export async function withDeadline<T>(
  { timeoutMs, signal, texts = {} }: Deadline,
  exchange: (signal: AbortSignal) => Promise<T>,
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
    return await Promise.race([exchange(controller.signal), ended]);
  } catch (error) {
    const text = signal?.aborted ? texts.cancelled : isTimedOut ? texts.timedOut : undefined;
    throw text ? new Error(text, { cause: error }) : nameCause(error);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', end);
    end();
  }
}
