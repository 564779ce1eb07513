/** A document from the network decides how many requests follow from it, but not how many of them run together. */
const mostAtOnce = 6;

/** The results in the order of the items. The first failure ends it all, and nothing new is begun. */
export async function forEachAtOnce<T, R>(
  items: readonly T[],
  operation: (item: T, index: number) => Promise<R>,
): Promise<R[]> {
  const results: R[] = [];
  const waiting = [...items.entries()];
  const work = async () => {
    for (let next = waiting.shift(); next; next = waiting.shift()) {
      const [index, item] = next;
      results[index] = await operation(item, index);
    }
  };
  try {
    await Promise.all(Array.from({ length: mostAtOnce }, work));
  } finally {
    waiting.length = 0;
  }
  return results;
}
