import { useCallback, useEffect, useRef, useState } from 'react';

/**
 * For what is saved as soon as it is set: only where its user stops is saved, not what lies on the way. Who goes on while
 * that is being saved isn't held up, and where they stop then is saved next.
 */
export function useRest<Value>(props: {
  value: Value;
  /** Nothing can be saved now. */
  isBusy: boolean;
  onRest(value: Value): void;
}) {
  const { value, isBusy, onRest } = props;
  /** Where its user has put it, until that is stored. */
  const [moved, setMoved] = useState<Value>();
  const [isMoving, setMoving] = useState(false);
  const saved = useRef<Value>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    if (isBusy || isMoving || moved === undefined) return;
    const isOver = moved === value || moved === saved.current;
    saved.current = isOver ? undefined : moved;
    // Somebody may have gone on since this was drawn.
    if (isOver) setMoved(now => (now === moved ? undefined : now));
    else onRest(moved);
  }, [isBusy, isMoving, moved, value, onRest]);
  useEffect(() => () => clearTimeout(timer.current), []);

  /** Without a time, it rests at `rest`. */
  const start = useCallback((restsAfterMs?: number) => {
    clearTimeout(timer.current);
    setMoving(true);
    if (restsAfterMs !== undefined) timer.current = setTimeout(setMoving, restsAfterMs, false);
  }, []);
  const rest = useCallback(() => {
    clearTimeout(timer.current);
    setMoving(false);
  }, []);
  return { shown: moved ?? value, isMoving, move: setMoved, start, rest };
}
