/** One request a connection: a line of JSON in, a line of JSON out. */
import { chmodSync, mkdirSync, rmSync, statSync } from 'node:fs';
import { createServer, type Socket } from 'node:net';
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import { type Log, messageOf } from '../log';
import { type Parameters, requireRecord } from './parameters';

const longestRequest = 64 * 1024;
const stickyBit = 0o1000;
/** The kernel's limit. A longer name would be cut off, and make a socket somewhere else. */
const longestSocketPath = 107;

export type CaptureMethods = Record<string, (parameters: Parameters) => unknown>;

export interface CaptureSocketDeps {
  sessionDir: string;
  log: Log;
  methods: CaptureMethods;
}

/** Returns what closes the socket and takes its file away. */
export function listenForRequests({ sessionDir, log, methods }: CaptureSocketDeps): () => void {
  const socketPath = join(sessionDir, 'control.sock');
  makePrivate(sessionDir);
  if (Buffer.byteLength(socketPath) > longestSocketPath) {
    log.warn('capture', 'control socket error', {
      error: `The path is too long for a socket: ${socketPath}`,
    });
    return () => {};
  }
  rmSync(socketPath, { force: true });

  // A client may close its side as soon as it has asked.
  const server = createServer({ allowHalfOpen: true }, connection => {
    connection.on('error', error =>
      log.debug('capture', 'control connection error', { error: error.message }),
    );
    readLine(connection, line => void answer(line, methods, log).then(reply => send(connection, reply)));
  });
  server.on('error', error => log.warn('capture', 'control socket error', { error: error.message }));

  // The file gets its rights as it is made: nobody else can slip in before they are tightened.
  const umask = process.umask(0o177);
  server.listen(socketPath, () =>
    log.info('capture', 'capture session listening', { sessionDir, socketPath }),
  );
  process.umask(umask);

  return () => {
    server.close();
    rmSync(socketPath, { force: true });
  };
}

/** A folder that everybody shares, such as the temporary one, stays as it is. */
function makePrivate(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  if ((statSync(folder).mode & stickyBit) === 0) chmodSync(folder, 0o700);
}

/** Hands on the first line, or nothing when too much arrives with it. */
function readLine(connection: Socket, take: (line: string | undefined) => void): void {
  let text = '';
  const leave = () => connection.end();
  connection.setEncoding('utf8').once('end', leave);
  connection.on('data', function collect(piece: string) {
    text += piece;
    const end = text.indexOf('\n');
    const tooLong = text.length > longestRequest;
    if (end < 0 && !tooLong) return;
    connection.off('data', collect).off('end', leave);
    take(tooLong ? undefined : text.slice(0, end));
  });
}

function send(connection: Socket, reply: object): void {
  if (connection.writable) connection.end(`${JSON.stringify(reply)}\n`);
}

async function answer(line: string | undefined, methods: CaptureMethods, log: Log): Promise<object> {
  if (line === undefined) return { ok: false, error: 'Request is too large.' };
  let method = 'unknown';
  try {
    const request: unknown = JSON.parse(line);
    if ((!isRecord(request) && !Array.isArray(request)) || typeof Object(request).method !== 'string')
      throw new Error('Request must be {"method": string, "params"?: object}.');
    const { method: name, params = {} } = request as { method: string; params?: unknown };
    method = name;
    const run = Object.hasOwn(methods, name) ? methods[name] : undefined;
    if (!run) throw new Error(`Unknown capture method: ${name}`);
    return { ok: true, result: await run(requireRecord({ params }, 'params')) };
  } catch (error) {
    log.warn('capture', 'capture request failed', { method, error: messageOf(error) });
    return { ok: false, error: messageOf(error) };
  }
}
