/** Fetches from the network no more, no longer and from nowhere else than it was told. */
import { withDeadline } from './deadline';
import { readBody } from './read-body';

export interface BoundedFetchOptions {
  maxBytes: number;
  /** For the whole of it, the last byte included. */
  timeoutMs: number;
  /** Otherwise one that leads elsewhere fails. */
  followsRedirects?: boolean;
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
  const { maxBytes, timeoutMs, followsRedirects, assertFinalUrl, texts } = options;
  const failure = () => (texts.timedOut ? new Error(texts.timedOut) : undefined);
  return withDeadline({ timeoutMs, failure }, async signal => {
    const redirect = followsRedirects ? 'follow' : 'error';
    const response = await fetch(url, { redirect, credentials: 'omit', signal });
    assertFinalUrl(response.url);
    if (response.status < 200 || response.status > 299) throw new Error(texts.badStatus(response.status));
    if (!response.body) throw new Error(texts.noBody);
    return readBody(response.body, { signal, maxBytes, tooLarge: texts.tooLarge });
  });
}
