/** Beyond twice their usual size, a pet's window has no room for words. */
const largestTexts = 2;

/** Whoever wants small texts on a large desktop still wants to read them from afar. */
export const textSizeOnPets = (wanted: number): number => Math.min(Math.max(wanted, 1), largestTexts);
