/** Where the pet catalog is published. */
import { petCatalogOrigin } from '../../../protocol/catalog';

/** A placeholder, as the catalog's own address is. */
const downloadsOrigin = 'https://downloads.burrowly.example';

/** Origins, such as `https://catalog.burrowly.example`. */
export interface CatalogHosts {
  /** Documents and pictures. */
  catalog: string;
  /** The pets' packages. */
  downloads: string;
}

export const makersCatalogHosts: CatalogHosts = { catalog: petCatalogOrigin, downloads: downloadsOrigin };

/** While developing, `BURROWLY_CATALOG_URL` names a catalog to try out. An installed program never looks there. */
export function findCatalogHosts(packaged: boolean, environment: NodeJS.ProcessEnv): CatalogHosts {
  const trial = packaged ? undefined : environment.BURROWLY_CATALOG_URL;
  if (!trial) return makersCatalogHosts;
  const { origin } = new URL(trial);
  return { catalog: origin, downloads: origin };
}

/** Nothing is ever found below `.example`, so nobody needs to ask there, or hear that it failed. */
export const isPlaceholder = (origin: string): boolean => new URL(origin).hostname.endsWith('.example');

const catalogPlaces = {
  preview: { host: 'catalog', path: '/pets/', refusal: 'Preview URL host/path is not allowed.' },
  catalog: { host: 'catalog', path: '/pets/catalog.v3/', refusal: 'Catalog URL host/path is not allowed.' },
  zip: { host: 'downloads', path: '/pets/', refusal: 'Zip URL host/path is not allowed.' },
} as const;

export type CatalogUrlKind = keyof typeof catalogPlaces;

/** The address in its normal form, if a document of the catalog may name it. */
export function acceptCatalogUrl(text: string, kind: CatalogUrlKind, hosts: CatalogHosts): string {
  const url = new URL(text);
  const { host, path, refusal } = catalogPlaces[kind];
  const home = new URL(hosts[host]);
  if (url.protocol !== home.protocol) throw new Error(`${kind} URL must use https.`);
  if (url.username || url.password) throw new Error(`${kind} URL cannot include credentials.`);
  if (url.port !== home.port) throw new Error(`${kind} URL cannot include a custom port.`);
  if (url.hostname !== home.hostname || !url.pathname.startsWith(path)) throw new Error(refusal);
  return url.href;
}

/** The last look at an address before a pet of the catalog is fetched from it. */
export function validateZipUrl(text: string, { downloads }: CatalogHosts): void {
  const url = new URL(text);
  const home = new URL(downloads);
  if (url.protocol !== home.protocol) throw new Error('Zip URL must use https.');
  if (url.hostname !== home.hostname) throw new Error('Zip URL host is not allowed.');
  if (!url.pathname.startsWith('/pets/')) throw new Error('Zip URL path is not allowed.');
  if (url.username || url.password) throw new Error('Zip URL cannot include credentials.');
  if (url.port !== home.port) throw new Error('Zip URL cannot include a custom port.');
}
