/** What a plugin may say of its request. */
import { isRecord } from '../../../../protocol/check';

export interface PluginRequest {
  method: string;
  headers?: Record<string, string>;
  body?: string;
  timeoutMs?: number;
}

const methods = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'];
const mostBodyBytes = 256 * 1024;
const mostHeaders = 24;

/** These say who asks, or how the connection works. */
const forbiddenHeaders = [
  'host',
  'cookie',
  'cookie2',
  'origin',
  'referer',
  'content-length',
  'connection',
  'transfer-encoding',
  'upgrade',
  'keep-alive',
  'te',
  'trailer',
  'expect',
  'via',
];

/** `requireWriting` fails for a plugin that may only read. */
export function validateNetOptions(value: unknown, requireWriting: () => void): PluginRequest {
  const options = isRecord(value) ? value : {};
  const method = String(options.method ?? 'GET').toUpperCase();
  if (!methods.includes(method)) throw new Error('Plugin HTTP method is not allowed.');
  if (method !== 'GET') requireWriting();
  const request = { method, ...readHeadersAndTime(options) };
  if (options.body === undefined) return request;
  if (method === 'GET') throw new Error('Plugin GET requests must not have a body.');
  const body = asBody(options.body);
  if (Buffer.byteLength(body) > mostBodyBytes) throw new Error('Plugin HTTP request body is too large.');
  return { ...request, body };
}

/** A list or record would say nothing as a text. */
const asBody = (value: unknown): string =>
  typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value);

/** For plugins that only ever read. Other options of theirs are left out. */
export function validateGetOptions(value: unknown): PluginRequest {
  const options = isRecord(value) ? value : {};
  if (options.method !== undefined && String(options.method).toUpperCase() !== 'GET')
    throw new Error('Plugin HTTP fetch only supports GET.');
  return { method: 'GET', ...readHeadersAndTime(options) };
}

function readHeadersAndTime({ headers, timeoutMs }: Record<string, unknown>): Omit<PluginRequest, 'method'> {
  return {
    ...(isRecord(headers) && { headers: normalizeNetHeaders(headers) }),
    ...(timeoutMs !== undefined && { timeoutMs: Number(timeoutMs) }),
  };
}

/** What may not be sent is left out. */
function normalizeNetHeaders(headers: Record<string, unknown>): Record<string, string> {
  const given = Object.entries(headers).slice(0, mostHeaders);
  const sent = given.map(([name, value]) => [name.toLowerCase(), value] as const).filter(isAllowedHeader);
  return Object.fromEntries(sent);
}

const isAllowedHeader = (header: readonly [name: string, value: unknown]): header is [string, string] => {
  const [name, value] = header;
  return (
    /^[a-z0-9-]{1,64}$/.test(name) &&
    !forbiddenHeaders.includes(name) &&
    !/^(?:proxy|sec)-/.test(name) &&
    typeof value === 'string' &&
    value.length <= 4096 &&
    !/[\r\n\0]/.test(value)
  );
};
