/** Lets so many in at once. The others wait, and come in the order in which they have come. */
export function createDoor(most: number) {
  let inside = 0;
  const waiting = new Set<() => void>();

  function leave(): void {
    const [next] = waiting;
    if (!next) return void inside--;
    waiting.delete(next);
    next();
  }

  /** Answers how to leave, which counts once. Fails when the signal ends before. */
  return async (signal: AbortSignal): Promise<() => void> => {
    signal.throwIfAborted();
    if (inside < most) inside++;
    else
      await new Promise<void>((enter, giveUp) => {
        waiting.add(enter);
        signal.addEventListener('abort', () => waiting.delete(enter) && giveUp(signal.reason), {
          once: true,
        });
      });
    let isInside = true;
    return () => {
      if (isInside) leave();
      isInside = false;
    };
  };
}
