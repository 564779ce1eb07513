/**
 * How a page asks for a few frames of an atlas as one small moving picture. A whole atlas takes 14 MB in a page's memory,
 * and a gallery shows a hundred pets; and where no graphics card helps, a picture that moves by itself costs a fraction
 * of what the page's own animations do.
 */
export const petClipScheme = 'burrowly-pet-clip';

export interface PetClip {
  /** The atlas's own address. */
  atlas: string;
  columns: number;
  rows: number;
  row: number;
  /** The frames' first column, and how many there are. */
  first: number;
  count: number;
  /** Of the picture. */
  width: number;
  height: number;
  /** Of one round. */
  durationMs: number;
}

/** The host keeps a picture for a while, and so does the page, unless the atlas has another edition by then. */
export function petClipUrl({ atlas, ...cut }: PetClip, edition = 0): string {
  const { columns, rows, row, first, count, width, height, durationMs } = cut;
  const numbers = [columns, rows, row, first, count, width, height, durationMs].join('-');
  return `${petClipScheme}://frames/${numbers}/${encodeURIComponent(atlas)}?${edition}`;
}

const mostFrames = 32;
const largestSide = 512;

/** A picture from the network, whole. The page would decode it however large it is; the host looks first. */
export const stillPictureUrl = (address: string): string =>
  petClipUrl({
    atlas: address,
    columns: 1,
    rows: 1,
    row: 0,
    first: 0,
    count: 1,
    width: largestSide,
    height: largestSide,
    durationMs: 0,
  });

export const isStillPicture = ({ columns, rows }: PetClip): boolean => columns * rows === 1;

export function parsePetClipUrl(url: string): PetClip | undefined {
  const [, numbers = '', address = ''] =
    /^[\w-]+:\/\/frames\/(\d+(?:-\d+){7})\/([\w.!~*'()%-]+)\?\d+$/.exec(url) ?? [];
  if (!address) return undefined;
  const [columns = 0, rows = 0, row = 0, first = 0, count = 0, width = 0, height = 0, durationMs = 0] =
    numbers.split('-').map(Number);
  const isInside = row < rows && count > 0 && first + count <= columns;
  const isSmall = Math.max(columns, rows) <= mostFrames && Math.max(width, height) <= largestSide;
  if (!isInside || !isSmall || !width || !height) return undefined;
  return { atlas: decodeURIComponent(address), columns, rows, row, first, count, width, height, durationMs };
}
