/*
 * Fetches the atlas picture of a catalog pet as bytes, after its address has been accepted for the
 * given hosts, within a size limit and 15 seconds.
 */
import { fetchBounded } from '../../network';
import { maxCodexSpritesheetBytes } from '../../pets';
import { acceptCatalogUrl, type CatalogHosts } from './hosts';

const fetchTimeoutMs = 15_000;

/** The atlas of a pet that isn't installed yet. */
export async function readCatalogAtlas(address: string, hosts: CatalogHosts): Promise<Buffer> {
  const url = acceptCatalogUrl(address, 'preview', hosts);
  return fetchBounded(url, {
    maxBytes: maxCodexSpritesheetBytes,
    timeoutMs: fetchTimeoutMs,
    assertFinalUrl(finalUrl) {
      // An exact match, so an answer from another address fails even on the same host.
      if (finalUrl !== url) throw new Error('Catalog final URL is not allowed.');
    },
    texts: {
      badStatus: status => `HTTP ${status}`,
      tooLarge: 'The pet’s atlas is too large.',
      noBody: 'The pet’s atlas came without a body.',
    },
  });
}
