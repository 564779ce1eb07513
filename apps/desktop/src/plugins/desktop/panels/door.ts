export interface Door {
  /** Answers how to leave, which counts once, or nothing where there is no room. */
  enterNow(): (() => void) | undefined;
  /** As soon as there is room. Answers how to wait no longer, which tells whether that was still so. */
  wait(enter: (leave: () => void) => void): () => boolean;
}

const lookAgainMs = 5_000;

/** Lets in so many at once, which may change. The others wait, and come in the order in which they have come. */
export function createDoor(most: () => number): Door {
  let inside = 0;
  const waiting = new Set<(leave: () => void) => void>();
  let timer: NodeJS.Timeout | undefined;

  function enterNow(): (() => void) | undefined {
    if (inside >= most()) return undefined;
    inside++;
    let isInside = true;
    return () => {
      if (!isInside) return;
      isInside = false;
      inside--;
      admit();
    };
  }

  function admit(): void {
    clearTimeout(timer);
    for (const enter of waiting) {
      const leave = enterNow();
      if (!leave) break;
      waiting.delete(enter);
      enter(leave);
    }
    if (waiting.size > 0) timer = setTimeout(admit, lookAgainMs).unref();
  }

  return {
    enterNow,
    wait(enter) {
      waiting.add(enter);
      admit();
      return () => waiting.delete(enter);
    },
  };
}
