/** Which addresses a plugin's request may go to. */
import { isIP } from 'node:net';
import { type Internet, isLocalAddress, isMetadataHost, isPublicAddress } from '../../../network';

export interface NetworkPolicy {
  /** Lower-case names that the user has approved, with or without a port. */
  hosts: ReadonlySet<string>;
  /** Whether this machine and its own network may be among them. */
  allowsLocal: boolean;
}

/** Fails unless the user has approved the address's host and all that it leads to is where it seems to be. */
export async function findAllowedAddresses(
  url: URL,
  policy: NetworkPolicy,
  { resolve }: Pick<Internet, 'resolve'>,
): Promise<readonly string[]> {
  if (url.username || url.password) throw new Error('Plugin HTTP fetch credentials are not allowed.');
  const host = hostOf(url);
  if (isMetadataHost(host))
    throw new Error('Plugin HTTP host is unconditionally blocked (metadata service).');
  const isLocalName = host === 'localhost' || host.endsWith('.localhost');
  const isLocal = isLocalName || isLocalAddress(host);
  if (!schemesFor(isLocal, policy).includes(url.protocol))
    throw new Error('Plugin HTTP fetch requires HTTPS (or HTTP with network:local).', {
      cause: isLocal
        ? 'Only net.fetch reaches this computer and its network, and only with network:local.'
        : 'The address must begin with https.',
    });
  if (!isApproved(url, policy)) throw new Error('Plugin HTTP host is not approved.');

  if (isLocalName) return ['127.0.0.1'];
  if (isLocal) return [host];
  const addresses = isIP(host) ? [host] : await resolve(host).catch(() => []);
  // One of them would do to lead a request astray.
  if (addresses.length === 0 || !addresses.every(isPublicAddress))
    throw new Error('Plugin HTTP host resolves to a restricted address.');
  return addresses;
}

export const hostOf = (url: URL): string => url.hostname.toLowerCase().replace(/^\[|\]$/g, '');

function schemesFor(isLocal: boolean, { allowsLocal }: NetworkPolicy): readonly string[] {
  if (!isLocal) return ['https:'];
  return allowsLocal ? ['https:', 'http:'] : [];
}

/** A name without a port stands for the scheme's own. */
function isApproved(url: URL, { hosts }: NetworkPolicy): boolean {
  const usualPort = url.protocol === 'https:' ? '443' : '80';
  const host = hostOf(url);
  return hosts.has(`${host}:${url.port || usualPort}`) || (url.port === '' && hosts.has(host));
}
