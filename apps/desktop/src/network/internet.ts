import { lookup } from 'node:dns/promises';
import { requestDirectly } from './direct-request';

/** The way to what other machines offer. */
export interface Internet {
  /** All addresses of a name. */
  resolve(name: string): Promise<readonly string[]>;
  send: typeof requestDirectly;
  /** What a browser has to open to see this page. */
  pageAt(url: string): string;
}

export const internet: Internet = {
  resolve: async name => (await lookup(name, { all: true })).map(({ address }) => address),
  send: requestDirectly,
  pageAt: url => url,
};

/** Any public address will do, since nothing is sent there. */
const somewhere = '192.0.0.9';

/**
 * For trials and tests: a server on this machine stands in for all secure ones. It finds the name of the host that was
 * meant at the beginning of each path.
 */
export function createStandInInternet(origin: string): Internet {
  const placeOf = ({ host, pathname, search }: URL) => new URL(`/${host}${pathname}${search}`, origin);
  const isMeant = ({ protocol }: URL) => protocol === 'https:';
  return {
    resolve: async () => [somewhere],
    send: (url, options) =>
      isMeant(url)
        ? requestDirectly(placeOf(url), { ...options, addresses: ['127.0.0.1'] })
        : requestDirectly(url, options),
    pageAt: url => (isMeant(new URL(url)) ? placeOf(new URL(url)).href : url),
  };
}
