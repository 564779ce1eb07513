import type { ReactNode } from 'react';

/** A text with something else than text in the place of its line break: translations say where that stands. */
export function Spliced({ text, children }: { text: string; children: ReactNode }) {
  const [before, after] = text.split('\n');
  return after === undefined ? (
    text
  ) : (
    <>
      {before}
      {children}
      {after}
    </>
  );
}
