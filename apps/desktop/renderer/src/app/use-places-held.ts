import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { onceElsewhere } from '../kit/second-click';

interface Listed {
  id: string;
  /** It has just left, and nothing can be done with it any more. */
  isGone?: boolean;
}

/**
 * `hold` keeps a list as it is until nothing runs any more and the pointer has left the cards or the keyboard has gone on,
 * or until there is another `filter`.
 */
export function usePlacesHeld<E extends Listed>(
  entries: E[],
  filter: string,
  isBusy: boolean,
): { shown: E[]; hold(): void } {
  const [held, setHeld] = useState<{ filter: string; entries: E[] }>();
  useEffect(() => (held && !isBusy ? onceElsewhere(() => setHeld(undefined)) : undefined), [held, isBusy]);
  const shown = useMemo(
    () => (held?.filter === filter ? inTheirPlaces(entries, held.entries) : entries),
    [entries, held, filter],
  );
  // Cards are drawn anew only when they change themselves, so what one calls may be of an earlier list.
  const now = useRef({ filter, entries: shown });
  now.current = { filter, entries: shown };
  return { shown, hold: useCallback(() => setHeld(now.current), []) };
}

/** As they were before an action: whoever has just clicked looks there. What is new stands behind the one it follows. */
export function inTheirPlaces<E extends Listed>(entries: readonly E[], before: readonly E[]): E[] {
  const now = new Map(entries.map(entry => [entry.id, entry]));
  const known = new Set(before.map(({ id }) => id));
  const shown = before.map(entry => now.get(entry.id) ?? { ...entry, isGone: true });
  for (const [at, entry] of entries.entries())
    if (!known.has(entry.id)) {
      const previous = entries[at - 1]?.id;
      shown.splice(shown.findIndex(({ id }) => id === previous) + 1, 0, entry);
    }
  return shown;
}
