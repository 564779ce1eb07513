/** Fetches from the network no more, no longer and from nowhere else than it was told. */
import { readBody } from './read-body';

export interface BoundedFetchOptions {
  maxBytes: number;
  /** For the whole of it, the last byte included. */
  timeoutMs: number;
  /** Looks at the address that answered. */
  assertFinalUrl(url: string): void;
  texts: {
    badStatus(status: number): string;
    tooLarge: string;
    noBody: string;
    /** Without it, the client's own words. */
    timedOut?: string;
  };
}

export async function fetchBounded(url: string, options: BoundedFetchOptions): Promise<Buffer> {
  const { maxBytes, timeoutMs, assertFinalUrl, texts } = options;
  const request = new AbortController();
  let isTimedOut = false;
  const timer = setTimeout(() => {
    isTimedOut = true;
    request.abort();
  }, timeoutMs);
  try {
    const response = await fetch(url, {
      redirect: 'error',
      credentials: 'omit',
      signal: request.signal,
    });
    assertFinalUrl(response.url);
    if (response.status < 200 || response.status > 299) throw new Error(texts.badStatus(response.status));
    if (!response.body) throw new Error(texts.noBody);
    return await readBody(response.body, { signal: request.signal, maxBytes, tooLarge: texts.tooLarge });
  } catch (error) {
    request.abort();
    if (isTimedOut && texts.timedOut) throw new Error(texts.timedOut, { cause: error });
    throw nameCause(error);
  } finally {
    clearTimeout(timer);
  }
}

/** The client says "fetch failed" and keeps the reason to itself. Several reasons at once have no words, only a code. */
export function nameCause(error: unknown): unknown {
  if (!(error instanceof TypeError) || !(error.cause instanceof Error)) return error;
  const { message, code } = error.cause as NodeJS.ErrnoException;
  return new Error(message || code, { cause: error });
}
