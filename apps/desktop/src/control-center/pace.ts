/** A page that hears of a change reads everything anew. While something never stops changing, it hears of that now and then. */
const everyMs = 3_000;

export function tellInPace(tell: () => void): () => void {
  let waiting: NodeJS.Timeout | undefined;
  let hasMore = false;
  function tellNow(): void {
    hasMore = false;
    waiting = setTimeout(() => {
      waiting = undefined;
      if (hasMore) tellNow();
    }, everyMs).unref();
    tell();
  }
  return () => {
    if (waiting) hasMore = true;
    else tellNow();
  };
}
