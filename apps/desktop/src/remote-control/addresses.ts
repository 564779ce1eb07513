/** Remote agents are reached through private networks only, and in IPv4. */
import { networkInterfaces } from 'node:os';
import { ipv4Bytes } from '@burrowly/client';
import { isLocalAddress } from '../network';

/** Never all addresses at once: one of them may lead to the internet. */
export const isValidRemoteBindAddress = (value: unknown): value is string =>
  typeof value === 'string' && ipv4Bytes(value) !== undefined && isLocalAddress(value);

/** A peer's address as it is written elsewhere. None for a stranger. */
export function normalizeRemotePeer(address: string | undefined): string | undefined {
  const plain = address?.replace(/^::ffff:/, '');
  return isValidRemoteBindAddress(plain) ? plain : undefined;
}

/** Those of this machine at which others can reach it. */
export const listBindAddresses = (): string[] =>
  Object.values(networkInterfaces())
    .flatMap(addresses => addresses ?? [])
    .filter(({ address, internal }) => !internal && isValidRemoteBindAddress(address))
    .map(({ address }) => address);
