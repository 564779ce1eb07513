/** Where the desktop program listens: a socket file, a named pipe, or an IPv4 address. */
export type IpcEndpoint = { kind: 'tcp'; host: string; port: number } | { kind: 'path'; path: string };

/**
 * Throws on whatever it can't accept, and checks only the form: it opens nothing. Both options are
 * off by default, so a caller has to ask for port 0 or for addresses beyond 127.0.0.1.
 */
export function parseIpcEndpoint(
  endpoint: string,
  { allowPortZero = false, allowNonLoopback = false } = {},
): IpcEndpoint {
  if (endpoint.length < 1 || endpoint.length > 240)
    throw new Error('Burrowly IPC endpoint length is invalid.');
  if (endpoint.includes('\0')) throw new Error('Burrowly IPC endpoint contains NUL.');
  if (!endpoint.startsWith('tcp://')) return { kind: 'path', path: endpoint };

  const url = parseUrl(endpoint);
  if (!url) throw new Error('Burrowly TCP IPC endpoint is invalid.');
  if (url.username || url.password || !['', '/'].includes(url.pathname) || url.search || url.hash)
    throw new Error(
      'Burrowly TCP IPC endpoint must be tcp://<host>:<port> with no credentials, path, query, or fragment.',
    );
  if (!ipv4Bytes(url.hostname))
    throw new Error(
      'Burrowly TCP IPC endpoint host must be a valid IPv4 address (127.0.0.1, 0.0.0.0, or a concrete address).',
    );
  if (!allowNonLoopback && url.hostname !== '127.0.0.1')
    throw new Error('Burrowly TCP IPC endpoint must bind to loopback host 127.0.0.1.');
  const port = Number(url.port);
  // A missing port is told by its text, since `Number('')` is 0 too and would pass with
  // `allowPortZero`. Ports above 65535 have already failed in `URL`.
  if (url.port === '' || (port === 0 && !allowPortZero))
    throw new Error('Burrowly TCP IPC endpoint port is invalid.');
  return { kind: 'tcp', host: url.hostname, port };
}

/** The four numbers of a plainly written address: no names, no signs, no leading zeros. */
export function ipv4Bytes(host: string): [number, number, number, number] | undefined {
  const parts = host.split('.');
  const plain = parts.every(part => /^(?:0|[1-9]\d{0,2})$/.test(part) && Number(part) <= 255);
  // The count matters as well: 1.2.3 has plain parts, but only three.
  return parts.length === 4 && plain ? (parts.map(Number) as [number, number, number, number]) : undefined;
}

function parseUrl(text: string): URL | undefined {
  try {
    return new URL(text);
  } catch {
    return undefined;
  }
}
