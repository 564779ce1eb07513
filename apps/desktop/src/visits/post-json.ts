/** The clients' side of what the machines of an office tell each other. */
import { type IncomingHttpHeaders, request } from 'node:http';
import { sessionHeader, tokenHeader } from './request-handler';

/** An office of some thousand machines. */
const mostResponseBytes = 1024 * 1024;

export interface PostOptions {
  /**
   * Null leaves the header out altogether; the same goes for the session.
   */
  token: string | null;
  session: string | null;
  /** Of silence. */
  timeoutMs: number;
  signal: AbortSignal;
  onResponse?(status: number, headers: IncomingHttpHeaders): void;
}

/**
 * Carries the status, so that a caller can tell a refusal by the server from a failed connection.
 */
export class HttpError extends Error {
  constructor(readonly status: number) {
    super(`HTTP ${status}`);
  }
}

/** Fails for every answer that says so. */
export function postJson(target: string, record: object, options: PostOptions): Promise<unknown> {
  const { token, session, timeoutMs, signal, onResponse } = options;
  // Made once, because the length in the headers has to be that of the very text sent, in bytes:
  // an é counts as two.
  const body = JSON.stringify(record);
  return new Promise((resolve, reject) => {
    const sent = request(target, {
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        'content-length': Buffer.byteLength(body),
        ...(token !== null && { [tokenHeader]: token }),
        ...(session !== null && { [sessionHeader]: session }),
      },
      // The server may have closed one that was kept.
      agent: false,
      timeout: timeoutMs,
      signal,
    });
    // The timeout event alone ends nothing. Destroying the request with an error leads to the
    // listener that rejects.
    sent.on('error', reject).on('timeout', () => sent.destroy(new Error('request_timeout')));
    sent.on('response', response => {
      const { statusCode: status = 500, headers } = response;
      // Runs before the body is read and for failures too, so a connection can note a new session,
      // or drop its own on a 403, before the promise settles.
      onResponse?.(status, headers);
      const chunks: Buffer[] = [];
      let length = 0;
      response
        .on('data', (chunk: Buffer) => {
          length += chunk.length;
          chunks.push(chunk);
          // Exactly the limit still passes. Beyond it the error reaches the listener below, and no
          // more is collected.
          if (length > mostResponseBytes) response.destroy(new Error('response_too_large'));
        })
        .on('error', reject)
        .on('end', () => {
          if (status >= 400) return reject(new HttpError(status));
          // An exception thrown in this listener wouldn't reach the promise by itself, so a body
          // that isn't JSON is turned into a rejection here.
          try {
            resolve(JSON.parse(Buffer.concat(chunks).toString()));
          } catch (error) {
            reject(error);
          }
        });
    });
    sent.end(body);
  });
}
