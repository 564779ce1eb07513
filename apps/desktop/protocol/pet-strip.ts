/**
 * How a page asks for a few frames of an atlas, side by side and in the size in which it shows them. A whole atlas takes
 * 14 MB in a page's memory, and a gallery shows a hundred pets.
 */
export const petStripScheme = 'burrowly-pet-strip';

export interface PetStrip {
  /** The atlas's own address. */
  atlas: string;
  columns: number;
  rows: number;
  row: number;
  /** The frames' first column, and how many there are. */
  first: number;
  count: number;
  /** Of one frame of the strip. */
  width: number;
  height: number;
}

export function petStripUrl({ atlas, columns, rows, row, first, count, width, height }: PetStrip): string {
  const cut = [columns, rows, row, first, count, width, height].join('-');
  return `${petStripScheme}://frames/${cut}/${encodeURIComponent(atlas)}`;
}

const mostFrames = 32;
const largestFrame = 512;

export function parsePetStripUrl(url: string): PetStrip | undefined {
  const [, cut = '', address = ''] =
    /^[\w-]+:\/\/frames\/(\d+(?:-\d+){6})\/([\w.!~*'()%-]+)$/.exec(url) ?? [];
  if (!address) return undefined;
  const [columns = 0, rows = 0, row = 0, first = 0, count = 0, width = 0, height = 0] = cut
    .split('-')
    .map(Number);
  const isInside = row < rows && count > 0 && first + count <= columns;
  const isSmall = Math.max(columns, rows) <= mostFrames && Math.max(width, height) <= largestFrame;
  if (!isInside || !isSmall || !width || !height) return undefined;
  return { atlas: decodeURIComponent(address), columns, rows, row, first, count, width, height };
}
