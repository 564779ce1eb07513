import { type IncomingMessage, request as requestOpenly } from 'node:http';
import { request as requestSecurely } from 'node:https';
import { isIP, type LookupFunction } from 'node:net';

export interface DirectRequest {
  method: string;
  headers?: Record<string, string>;
  body?: string;
  /** Where it goes, whatever the address's name leads to by then. */
  addresses: readonly string[];
  signal: AbortSignal;
}

/**
 * Sends a request to addresses that its caller has looked at, over a connection of its own, and answers once the response
 * has begun. It follows no redirect and knows no cookies.
 */
export function requestDirectly(url: URL, options: DirectRequest): Promise<IncomingMessage> {
  const { method, headers, body, signal } = options;
  const addresses = options.addresses.map(address => ({ address, family: isIP(address) }));
  const lookup: LookupFunction = (_, { all }, answer) =>
    all ? answer(null, addresses) : answer(null, addresses[0]?.address ?? '', addresses[0]?.family);
  const request = url.protocol === 'https:' ? requestSecurely : requestOpenly;
  return new Promise((resolve, reject) => {
    request(url, {
      method,
      headers: {
        accept: '*/*',
        'user-agent': 'Burrowly',
        ...headers,
        // Nobody here unpacks answers.
        'accept-encoding': 'identity',
        // Node.js leaves it out for methods that seldom have a body.
        ...(body !== undefined && { 'content-length': Buffer.byteLength(body) }),
      },
      agent: false,
      lookup,
      signal,
    })
      .on('response', resolve)
      .on('error', reject)
      .end(body);
  });
}
