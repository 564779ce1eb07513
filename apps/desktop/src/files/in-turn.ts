const tails = new Map<string, Promise<void>>();

/**
 * Runs operations of one key one after the other, in the order in which they were asked for. Not re-entrant: one that
 * asks for its own key again waits for itself.
 */
export async function inTurn<T>(key: string, operation: () => Promise<T> | T): Promise<T> {
  const result = (tails.get(key) ?? Promise.resolve()).then(operation);
  const tail = result.then(
    () => {},
    () => {},
  );
  tails.set(key, tail);
  try {
    return await result;
  } finally {
    if (tails.get(key) === tail) tails.delete(key);
  }
}
