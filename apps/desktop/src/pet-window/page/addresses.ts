/** How addresses enter a pet's page. */
import { type Stats, statSync } from 'node:fs';
import { pathToFileURL } from 'node:url';

/**
 * A picture's address for pages. They share what they have loaded, so a file that has changed needs another one. Without
 * the file it is an address all the same.
 */
export function pictureUrl(
  path: string,
  file: Pick<Stats, 'mtimeMs'> | undefined = statSync(path, { throwIfNoEntry: false }),
): string {
  const url = pathToFileURL(path);
  if (file) url.search = `${file.mtimeMs}`;
  return url.href;
}

/** For addresses between double quotes in a stylesheet. */
export const escapeCssUrl = (address: string): string =>
  address.replace(/["\\]/g, '\\$&').replaceAll('\n', '');
