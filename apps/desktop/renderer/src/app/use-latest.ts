import { useEffect, useMemo, useRef } from 'react';

/**
 * Runs requests of one kind and hands on the answer of the newest alone, as long as the component is there. What it answers
 * itself tells when that is over.
 */
export function useLatest(): <T>(
  request: Promise<T>,
  done: (answer: T) => void,
  failed: (why: unknown) => void,
) => Promise<void> {
  const newest = useRef(0);
  useEffect(() => () => void newest.current++, []);
  return useMemo(
    () => (request, done, failed) => {
      const mine = ++newest.current;
      const ifNewest =
        <A>(hear: (answer: A) => void) =>
        (answer: A) => {
          if (mine === newest.current) hear(answer);
        };
      return request.then(ifNewest(done), ifNewest(failed));
    },
    [],
  );
}
