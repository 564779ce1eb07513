/** Somebody else's words as one line that can neither leave its place among ours, nor turn them around, nor command a terminal. */
export const inOneLine = (text: string): string =>
  text
    .replace(/\p{Bidi_Control}/gu, '')
    // Nobody sees these letters, but models read them. In flags they say which one it is.
    .replace(/[\u{E0000}-\u{E007F}]+/gu, '')
    .replace(/[\p{Cc}\p{Z}]+/gu, ' ')
    // A pile of accents covers the lines above it.
    .replace(/(\p{M}{4})\p{M}+/gu, '$1')
    .trim();

/** Wide letters would push away what stands beside it, and make a menu as wide as the screen. */
export function inOneShortLine(text: string, longest: number): string {
  const line = inOneLine(text);
  const letters = [...line];
  return letters.length > longest ? `${letters.slice(0, longest - 1).join('')}…` : line;
}
