import { useCallback, useEffect, useRef, useState } from 'react';

const usualMs = 2200;
/** For whoever reads slowly. */
const letterMs = 60;

/** A text that goes by itself. A new one stays as long as the first. */
export function usePassingText(shownMs = usualMs): [string, (text: string) => void] {
  const [text, setText] = useState('');
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const tell = useCallback(
    (next: string) => {
      clearTimeout(timer.current);
      setText(next);
      if (next) timer.current = setTimeout(setText, Math.max(shownMs, letterMs * next.length), '');
    },
    [shownMs],
  );
  return [text, tell];
}
