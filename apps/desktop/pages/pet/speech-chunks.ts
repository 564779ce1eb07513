const longestUtterance = 500;

/** Cuts a text after white space where it can. The pieces together are the text. */
export function splitSystemSpeech(text: string, longest = longestUtterance): string[] {
  const chunks: string[] = [];
  for (let start = 0; start < text.length; start += chunks.at(-1)?.length ?? 0) {
    const window = text.slice(start, start + longest);
    const isLast = start + longest >= text.length;
    const lastSpace = isLast ? -1 : window.search(/\s\S*$/);
    chunks.push(lastSpace > 0 ? window.slice(0, lastSpace + 1) : window);
  }
  return chunks;
}
