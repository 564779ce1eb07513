/**
 * The reason in words: one client says "fetch failed" and keeps the reason to itself, and several reasons at once have
 * only a code.
 */
export function nameCause(error: unknown): unknown {
  const reason = error instanceof TypeError && error.cause instanceof Error ? error.cause : error;
  if (!(reason instanceof Error) || (reason === error && reason.message)) return error;
  return new Error(reason.message || (reason as NodeJS.ErrnoException).code, { cause: error });
}
