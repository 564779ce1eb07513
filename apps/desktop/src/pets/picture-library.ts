/** The library that reads and writes pictures. It takes 11 MB, so it is loaded with the first picture. */
import type Sharp from 'sharp';

let library: Promise<typeof Sharp> | undefined;

export function pictureLibrary(): Promise<typeof Sharp> {
  library ??= import('sharp').then(({ default: sharp }) => {
    // It would keep up to 50 MB of pictures, and nobody asks twice for the same one.
    sharp.cache(false);
    return sharp;
  });
  return library;
}
