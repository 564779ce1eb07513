/** Sends plugins' requests: only where the user lets them go, in the size and time allowed, and never on from there. */
import type { IncomingMessage } from 'node:http';
import { Readable } from 'node:stream';
import type { ReadableStream } from 'node:stream/web';
import type { PluginHttpResponse } from '@burrowly/plugin-sdk';
import { type Internet, readBody, withDeadline } from '../../../network';
import type { Activation } from '../../runtime/activation';
import { classifyPluginError } from '../../runtime/diagnostics';
import { pluginHasEnded } from '../context';
import { findAllowedAddresses, hostOf, type NetworkPolicy } from './allowed-addresses';
import type { PluginRequest } from './request-options';

/**
 * The options have been validated by now, but `url` is still the plugin's raw text and may not
 * parse. `route` only names the call in the log; what is allowed depends on `policy`.
 */
export interface GuardedRequest extends PluginRequest {
  url: string;
  route: string;
  policy: NetworkPolicy;
  internet: Internet;
  /** The plugin's start. */
  activation: Pick<Activation, 'signal' | 'tell'>;
}

/**
 * A body of exactly this size still passes.
 */
const mostBytes = { fetch: 4 * 1024 * 1024, stream: 10 * 1024 * 1024 };
/**
 * These apply when a request names no usable time of its own.
 */
const usualTimeMs = { fetch: 10_000, stream: 120_000 };
const mediaTimeMs = 60_000;
/**
 * Other response headers, such as `set-cookie`, are withheld from the plugin.
 */
const passedHeaders = ['content-type', 'etag', 'last-modified', 'retry-after', 'x-ratelimit-remaining'];

export const safeHttpFetch = (request: GuardedRequest): Promise<PluginHttpResponse> =>
  exchange(request, 'fetch', async (response, signal) => {
    const body = await readWhole(response, mostBytes.fetch, signal);
    // Node may give a header as a list, hence `String`. Missing and empty ones are left out.
    const headers = Object.fromEntries(
      passedHeaders.flatMap(name => (response.headers[name] ? [[name, String(response.headers[name])]] : [])),
    );
    const text = body.toString();
    return {
      sizeBytes: body.length,
      answer: { ...statusOf(response), headers, text, ...readJson(headers['content-type'], text) },
    };
  });

/** For sounds, which the program fetches on a plugin's behalf. */
export const safeHttpFetchBytes = (
  request: Omit<GuardedRequest, keyof PluginRequest>,
  maxBytes: number,
): Promise<{ status: number; ok: boolean; contentType: string | undefined; body: Buffer }> =>
  exchange({ ...request, method: 'GET', timeoutMs: mediaTimeMs }, 'fetch', async (response, signal) => {
    const body = await readWhole(response, maxBytes, signal);
    const contentType = response.headers['content-type'];
    return { sizeBytes: body.length, answer: { ...statusOf(response), contentType, body } };
  });

/** Hands over the text as it comes. The next piece is read when the listener is done with the one before. */
export const safeHttpStream = (
  request: GuardedRequest,
  onChunk: (text: string) => unknown,
): Promise<{ status: number; ok: boolean }> =>
  exchange(request, 'stream', async response => {
    // One decoder serves the whole stream, because a letter may be split between chunks. Of the
    // bytes 4f c3 it gives "O" and keeps c3 until a9 completes the é.
    const decoder = new TextDecoder();
    const tell = async (text: string) => {
      // A chunk that holds only part of a letter gives no text yet, and the listener isn't called
      // for it.
      if (text) await onChunk(text);
    };
    let sizeBytes = 0;
    for await (const chunk of response as AsyncIterable<Buffer>) {
      sizeBytes += chunk.length;
      // Checked before decoding, so the chunk that exceeds the limit isn't handed over, though
      // earlier ones have been. Leaving the loop by an error also destroys the response.
      if (sizeBytes > mostBytes.stream) throw new Error('Plugin HTTP stream is too large.');
      await tell(decoder.decode(chunk, { stream: true }));
    }
    // Flushes the decoder: a letter cut off by the end of the stream comes out as a replacement
    // character.
    await tell(decoder.decode());
    return { answer: statusOf(response) };
  });

/**
 * The one way out for all requests. It tells the log `begin` and then exactly one ending:
 * `success`, `denied` before the addresses are allowed, `fail` after that, or `cancel` when the
 * plugin has ended. The deadline spans resolving, sending and reading, including a stream's
 * listener.
 */
async function exchange<T>(
  request: GuardedRequest,
  kind: 'fetch' | 'stream',
  read: (response: IncomingMessage, signal: AbortSignal) => Promise<{ answer: T; sizeBytes?: number }>,
): Promise<T> {
  const { url: address, route, method, headers, body, policy, internet, activation } = request;
  const begun = performance.now();
  // An address that doesn't parse must not throw here, outside the `try`. It fails below, where
  // the refusal is logged.
  const host = URL.canParse(address) ? hostOf(new URL(address)) : 'invalid';
  const tell = (level: 'debug' | 'warn', fields: object) =>
    activation.tell(level, 'plugin network request', { route, method, host, ...fields });
  let phase = 'denied';
  tell('debug', { phase: 'begin' });
  try {
    const { status, answer, sizeBytes } = await withDeadline(
      {
        timeoutMs: timeoutFor(request, usualTimeMs[kind]),
        signal: activation.signal,
        failure: endedBy => new Error(endedBy === 'time' ? `Plugin HTTP ${kind} timed out.` : pluginHasEnded),
      },
      async signal => {
        const url = new URL(address);
        const addresses = await findAllowedAddresses(url, policy, internet);
        // The address check takes no signal, so time may have run out or the plugin ended
        // meanwhile. Nothing may be sent then.
        signal.throwIfAborted();
        phase = 'fail';
        // The addresses that passed the check go along with the URL, whose name the server still
        // sees.
        const response = await internet.send(url, { method, headers, body, addresses, signal });
        const status = response.statusCode as number;
        // A 304 has no `location` and passes as an answer.
        if (status >= 300 && status < 400 && response.headers.location)
          throw new Error('Plugin HTTP redirects are not allowed.');
        return { status, ...(await read(response, signal)) };
      },
    );
    tell('debug', { phase: 'success', status, sizeBytes, durationMs: performance.now() - begun });
    return answer;
  } catch (error) {
    tell('warn', {
      phase: activation.signal.aborted ? 'cancel' : phase,
      reason: error,
      errorCode: classifyPluginError(error),
      durationMs: performance.now() - begun,
    });
    throw error;
  }
}

/**
 * `readBody` takes a web stream, so Node's response is converted first.
 */
const readWhole = (response: IncomingMessage, maxBytes: number, signal: AbortSignal) =>
  readBody(Readable.toWeb(response) as ReadableStream<Uint8Array>, {
    signal,
    maxBytes,
    tooLarge: 'Plugin HTTP response is too large.',
  });

function timeoutFor({ timeoutMs = Number.NaN }: PluginRequest, usualMs: number): number {
  // Missing, `NaN` and infinite times give the usual one; the rest is kept between one second and
  // two minutes. So 1 becomes 1000, and 1e9 becomes 120,000.
  return Math.min(Math.max(Number.isFinite(timeoutMs) ? timeoutMs : usualMs, 1000), 120_000);
}

function statusOf({ statusCode }: IncomingMessage): { status: number; ok: boolean } {
  const status = statusCode as number;
  return { status, ok: status >= 200 && status < 300 };
}

/**
 * The result is spread into the answer, so `json` is absent when the text isn't valid JSON,
 * whereas the text `null` gives `json: null`.
 */
function readJson(contentType: string | undefined, text: string): { json?: unknown } {
  if (!contentType?.includes('application/json')) return {};
  try {
    return { json: JSON.parse(text) };
  } catch {
    return {};
  }
}
