/** Where people find plugins: the list of them, and the ZIP of each. */
import { t } from '../../i18n';
import type { CatalogHosts } from '../../installs';
import { fetchBounded } from '../../network';
import { maxPluginZipBytes } from '../package';
import { type PluginCatalog, type PluginCatalogEntry, validatePluginCatalog } from './document';

export interface PluginCatalogClient {
  /** The one that was fetched last, unless a fresh one is wanted. */
  getPluginCatalog(refresh?: boolean): Promise<PluginCatalog>;
  getCatalogPlugin(id: string, refresh?: boolean): Promise<PluginCatalogEntry>;
  /** Whoever asked compares its digest. */
  downloadCatalogPluginZip(entry: PluginCatalogEntry): Promise<Buffer>;
}

const catalogTimeoutMs = 15_000;
const maxCatalogBytes = 2 * 1024 * 1024;
const downloadTimeoutMs = 30_000;

export function createPluginCatalogClient(hosts: CatalogHosts): PluginCatalogClient {
  let known: PluginCatalog | undefined;

  /** A catalog on trial lies on this machine, which has no certificate. */
  function validatePluginZipUrl(text: string): void {
    const { protocol, origin, username, password } = new URL(text);
    const isSafe = protocol === 'https:' || origin === hosts.downloads;
    if (!isSafe || username || password) throw new Error('Plugin ZIP URL is not allowed.');
  }

  async function fetchCatalog(): Promise<Buffer> {
    const end = performance.now() + catalogTimeoutMs;
    let status: number | undefined;
    const fetchVersion = (version: 1 | 2) =>
      fetchBounded(`${hosts.catalog}/plugins/catalog.v${version}.json`, {
        maxBytes: maxCatalogBytes,
        timeoutMs: end - performance.now(),
        followsRedirects: true,
        assertFinalUrl: validatePluginZipUrl,
        texts: {
          badStatus(answered) {
            status = answered;
            return `Plugin catalog fetch failed with HTTP ${answered}.`;
          },
          tooLarge: 'Plugin catalog response is too large.',
          noBody: 'Plugin catalog response body is unavailable.',
          timedOut: t('plugins.catalog.slow'),
        },
      });
    return fetchVersion(2).catch(error => {
      if (status === undefined) throw error;
      return fetchVersion(1);
    });
  }

  async function getPluginCatalog(refresh = false): Promise<PluginCatalog> {
    if (!known || refresh) known = validatePluginCatalog(readJson(await fetchCatalog()));
    return known;
  }

  return {
    getPluginCatalog,
    async getCatalogPlugin(id, refresh) {
      const entry = (await getPluginCatalog(refresh)).plugins.find(plugin => plugin.id === id);
      if (!entry) throw new Error('Plugin is not in the catalog.');
      return entry;
    },
    downloadCatalogPluginZip({ downloadUrl }) {
      validatePluginZipUrl(downloadUrl);
      return fetchBounded(downloadUrl, {
        maxBytes: maxPluginZipBytes,
        timeoutMs: downloadTimeoutMs,
        followsRedirects: true,
        assertFinalUrl: validatePluginZipUrl,
        texts: {
          badStatus: status => `Plugin ZIP download failed with HTTP ${status}.`,
          tooLarge: 'Plugin ZIP is too large.',
          noBody: 'Plugin ZIP response body is unavailable.',
          timedOut: t('plugins.catalog.slow'),
        },
      });
    },
  };
}

/** A network that wants people to sign in first answers whatever they ask with a page of its own. */
function readJson(answer: Buffer): unknown {
  try {
    return JSON.parse(answer.toString());
  } catch (cause) {
    throw new Error(t('plugins.catalog.offline'), { cause });
  }
}
