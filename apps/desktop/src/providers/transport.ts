/**
 * One exchange with whoever offers a model: in the time allowed, to the end or to its cancellation, nowhere else than asked,
 * and with no more read than wanted. It knows no vendor.
 */
import { isRecord } from '../../protocol/check';
import { credentialHeaders } from '../../protocol/providers';
import { readChunks, withDeadline } from '../network';

export type ProviderErrorCode =
  | `provider.${'cancelled' | 'disabled' | 'timeout'}`
  | `provider.profile.${'incomplete' | 'invalid'}`
  | `provider.response.${'foreign' | 'invalid' | 'too_large' | 'unusable'}`
  | 'provider.credential.missing'
  | 'provider.realtime.unsupported'
  | 'provider.request.failed'
  | 'provider.role.unsupported';

export class ProviderError extends Error {
  constructor(
    message: string,
    readonly code: ProviderErrorCode,
    /** What the vendor answered with, if it has refused. */
    readonly status?: number,
  ) {
    super(message);
  }
}

export const providerCodeOf = (error: unknown): ProviderErrorCode | undefined =>
  error instanceof ProviderError ? error.code : undefined;

const mib = 1024 * 1024;
const longestJson = 2 * mib;
const longestBinary = 64 * mib;
const longestStream = 32 * mib;
const longestErrorBody = 16 * 1024;
const longestDetail = 1024;

export interface ProviderAnswer {
  status: number;
  ok: boolean;
  hasBody: boolean;
  readText(maxBytes: number): Promise<string>;
  /** Also tells how many bytes it took. */
  readJson(maxBytes?: number): Promise<{ value: unknown; bytes: number }>;
  readBytes(options?: { maxBytes?: number; tooLarge?: string }): Promise<Uint8Array>;
  /** Hands over each `data:` line of an event stream as it arrives, and answers how many bytes came. */
  readEvents(received: (data: string) => void): Promise<number>;
  /** Why the vendor refused, in its own words but without keys. */
  requestError(operation: string): Promise<ProviderError>;
}

/** Reads an answer while the exchange lasts, and ends it then, however it went. */
export const askProvider = <T>(
  url: string,
  init: { headers: Headers; body: string | FormData },
  read: (answer: ProviderAnswer) => Promise<T>,
  options: { timeoutMs: number; signal?: AbortSignal | undefined; secret?: string | undefined },
): Promise<T> =>
  withDeadline({ ...options, failure }, async signal => {
    const response = await fetch(url, {
      method: 'POST',
      ...init,
      redirect: 'error',
      credentials: 'omit',
      signal,
    });
    return read(answerOf(response, signal, options.secret));
  });

const failure = (endedBy: 'time' | 'caller') =>
  endedBy === 'time'
    ? new ProviderError('Provider request timed out.', 'provider.timeout')
    : new ProviderError('Provider request was cancelled.', 'provider.cancelled');

function answerOf(response: Response, signal: AbortSignal, secret: string | undefined): ProviderAnswer {
  const { status, ok, body } = response;

  async function read(
    maxBytes: number,
    tooLarge: string,
    received: (chunk: Uint8Array) => void,
  ): Promise<number> {
    let bytes = 0;
    const count = (more: number) => {
      bytes += more;
      if (bytes > maxBytes) throw new ProviderError(tooLarge, 'provider.response.too_large');
    };
    if (Number(response.headers.get('content-length')) > maxBytes) count(maxBytes + 1);
    if (body)
      await readChunks(body, signal, chunk => {
        count(chunk.length);
        received(chunk);
      });
    return bytes;
  }

  const readBytes: ProviderAnswer['readBytes'] = async ({
    maxBytes = longestBinary,
    tooLarge = 'Provider response is too large.',
  } = {}) => {
    const chunks: Uint8Array[] = [];
    await read(maxBytes, tooLarge, chunk => chunks.push(chunk));
    return Buffer.concat(chunks);
  };
  const readText = async (maxBytes: number) => new TextDecoder().decode(await readBytes({ maxBytes }));

  return {
    status,
    ok,
    hasBody: body !== null,
    readText,
    readBytes,
    async readJson(maxBytes = longestJson) {
      const text = await readText(maxBytes);
      try {
        return { value: JSON.parse(text), bytes: Buffer.byteLength(text) };
      } catch {
        // A website, or a server that says hello: no model begins like that.
        const isForeign = !/^\s*[{[]/.test(text);
        throw new ProviderError(
          'Provider returned malformed JSON.',
          `provider.response.${isForeign ? 'foreign' : 'invalid'}`,
        );
      }
    },
    readEvents(received) {
      const decoder = new TextDecoder();
      let rest = '';
      return read(longestStream, 'Provider stream is too large.', chunk => {
        const lines = (rest + decoder.decode(chunk, { stream: true })).split('\n');
        // A last line without its end isn't complete.
        rest = lines.pop() ?? '';
        for (const line of lines)
          if (line.trim().startsWith('data:')) received(line.trim().slice('data:'.length).trim());
      });
    },
    async requestError(operation) {
      const text = await readText(longestErrorBody).catch(() => '');
      signal.throwIfAborted();
      const detail = detailOf(text.trim(), secret);
      return new ProviderError(
        `${operation} with HTTP ${status}${detail && `: ${detail}`}.`,
        'provider.request.failed',
        status,
      );
    },
  };
}

// What a vendor says of its failure

/** Some begin well, and tell of it in the answer. */
export function failureIn(answer: unknown, secret: string | undefined): ProviderError | undefined {
  if (!isRecord(answer) || !answer.error) return undefined;
  const detail = sanitizeProviderErrorText(wordsOf(answer.error), secret);
  return new ProviderError(`Provider request failed${detail && `: ${detail}`}.`, 'provider.request.failed');
}

function detailOf(text: string, secret: string | undefined): string {
  // Whoever answers with a page is no model, and the page says nothing to anybody.
  if (text.startsWith('<')) return '';
  let value: unknown = text;
  try {
    value = JSON.parse(text);
  } catch {
    // Some answer in plain words.
  }
  // It ends a sentence of ours.
  return sanitizeProviderErrorText(wordsOf(value), secret).replace(/\.$/, '');
}

function wordsOf(value: unknown): string {
  if (typeof value === 'string') return value;
  if (!isRecord(value)) return '';
  const inner = wordsOf(value.detail ?? value.error);
  if (inner) return inner;
  const first = (...names: string[]) =>
    names.map(name => value[name]).find((word): word is string => typeof word === 'string' && word !== '');
  const [reason, message] = [first('status', 'code', 'type'), first('message', 'title')];
  return reason && message ? `${reason}: ${message}` : (message ?? reason ?? '');
}

/** Ours, and what else may hold a key. */
const secretHeaders = [...credentialHeaders, 'api-key', 'cookie', 'set-cookie'].join('|');
const keyHeaders = new RegExp(`\\b(${secretHeaders})\\s*:[^\\r\\n]*`, 'gi');

/** Vendors repeat what they were sent. */
function sanitizeProviderErrorText(text: string, secret: string | undefined): string {
  return (secret ? text.replaceAll(secret, '[redacted]') : text)
    .replace(keyHeaders, '$1: [redacted]')
    .replace(/\bbearer\s+\S+/gi, 'Bearer [redacted]')
    .replace(/[\u0000-\u001f\u007f\s]+/g, ' ')
    .trim()
    .slice(0, longestDetail);
}
