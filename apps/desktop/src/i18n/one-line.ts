/** Somebody else's words as one line that can neither leave its place among ours, nor turn them around, nor command a terminal. */
export const inOneLine = (text: string): string =>
  text
    .replace(/\p{Bidi_Control}/gu, '')
    .replace(/[\p{Cc}\p{Z}]+/gu, ' ')
    .trim();
