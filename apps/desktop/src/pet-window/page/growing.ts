/**
 * Styles of whatever holds words. Their lengths grow with the desktop's texts, except hairlines and those that are named, which
 * say how much room there is.
 */
export const growing = (styles: string): string =>
  styles.replace(/(?<!--[\w-]+: [^;{}]*)(-?\d*\.?\d+)px/g, (length, number) =>
    Math.abs(Number(number)) <= 1 ? length : `calc(${length} * var(--text-size))`,
  );

/** Beyond twice their usual size, a pet's window has no room for words. */
const largestTexts = 2;

/** Whoever wants small texts on a large desktop still wants to read them from afar. */
export const textSizeOnPets = (wanted: number): number => Math.min(Math.max(wanted, 1), largestTexts);
