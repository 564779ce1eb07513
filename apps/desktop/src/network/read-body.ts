export interface BodyLimits {
  /** Of the request. */
  signal: AbortSignal;
  maxBytes: number;
  tooLarge: string;
  /** Called with everything that comes. */
  received?(): void;
}

/** Reads an answer to its end, or until the request is cancelled. */
export async function readBody(body: ReadableStream<Uint8Array>, limits: BodyLimits): Promise<Buffer> {
  const { signal, maxBytes, tooLarge, received } = limits;
  // Memory that nothing is written to is never taken, and nothing needs to be joined at the end.
  const bytes = Buffer.allocUnsafeSlow(maxBytes);
  let length = 0;
  await readChunks(body, signal, chunk => {
    received?.();
    if (length + chunk.length > maxBytes) throw new Error(tooLarge);
    bytes.set(chunk, length);
    length += chunk.length;
  });
  return bytes.subarray(0, length);
}

/** The same, piece by piece. */
export async function readChunks(
  body: ReadableStream<Uint8Array>,
  signal: AbortSignal,
  received: (chunk: Uint8Array) => void,
): Promise<void> {
  // Once an answer has begun, the client may lose its request's signal to the garbage collector.
  const reader = body.getReader();
  signal.addEventListener('abort', () => reader.cancel().catch(() => {}));
  for (let read = await reader.read(); !read.done; read = await reader.read()) received(read.value);
  signal.throwIfAborted();
}
