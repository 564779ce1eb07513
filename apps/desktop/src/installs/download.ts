/** Fetches a pet's ZIP, from where it was asked for and in the size and time allowed. */
import { fetchBounded } from '../network';
import { hasSupportedZipMagic } from './zip/entry-paths';

const downloadTimeoutMs = 30_000;

export interface ZipDownload {
  maxBytes: number;
  /** Throws a sentence for the user where an address isn't acceptable. */
  validateUrl(url: string): void;
}

export async function downloadZip(zipUrl: string, { maxBytes, validateUrl }: ZipDownload): Promise<Buffer> {
  validateUrl(zipUrl);
  const url = withoutFragment(zipUrl);
  const bytes = await fetchBounded(url, {
    maxBytes,
    timeoutMs: downloadTimeoutMs,
    assertFinalUrl(finalUrl) {
      validateUrl(finalUrl);
      if (finalUrl !== url) throw new Error('Zip download final URL changed.');
    },
    texts: {
      badStatus: status => `Zip download failed with HTTP ${status}.`,
      tooLarge: 'Zip download is too large.',
      noBody: 'Zip response body is unavailable for bounded reading.',
      timedOut: 'Zip download timed out.',
    },
  });
  validateZipMagic(bytes);
  return bytes;
}

export function validateZipMagic(bytes: Buffer): void {
  if (!hasSupportedZipMagic(bytes)) throw new Error('Downloaded file has an unsupported zip signature.');
}

/** No server ever sees it, so the address that answers has none. */
function withoutFragment(address: string): string {
  const url = new URL(address);
  url.hash = '';
  return url.href;
}
