import { useRef } from 'react';

/** For screen readers: what is shown now, once that has changed. Its first words are silent. */
export function ToldChange({ words }: { words: string }) {
  const first = useRef<string | undefined>(words);
  if (words !== first.current) first.current = undefined;
  return (
    <div role="status" className="visually-hidden">
      {/* The engine tells only of what is added, not of words that change. */}
      {first.current === undefined && <p key={words}>{words}</p>}
    </div>
  );
}
