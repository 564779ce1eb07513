/** As many whole characters from the beginning as fit. */
export function truncateUtf8Bytes(text: string, mostBytes: number): string {
  const { read } = new TextEncoder().encodeInto(text, new Uint8Array(mostBytes));
  return text.slice(0, read);
}
