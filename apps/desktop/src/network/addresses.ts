/** Where an address leads: across the internet, to this machine and its own network, or to the keys of a cloud. */
import { BlockList, isIP } from 'node:net';

type Block = readonly [network: string, bits: number];

const local: readonly Block[] = [
  ['10.0.0.0', 8],
  ['127.0.0.0', 8],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['169.254.0.0', 16],
  ['100.64.0.0', 10],
  ['::1', 128],
  ['fc00::', 7],
  ['fe80::', 10],
];

/** What IANA's registries of special addresses don't call globally reachable, and what they reserve. */
const restricted: readonly Block[] = [
  ...local,
  ['0.0.0.0', 8],
  ['192.0.0.0', 24],
  ['192.0.2.0', 24],
  ['192.88.99.0', 24],
  ['198.18.0.0', 15],
  ['198.51.100.0', 24],
  ['203.0.113.0', 24],
  ['224.0.0.0', 3],
  ['::', 128],
  ['fec0::', 10],
  ['ff00::', 8],
  ['64:ff9b:1::', 48],
  ['100::', 64],
  ['100:0:0:1::', 64],
  ['2001::', 23],
  ['2001:db8::', 32],
  ['2002::', 16],
  ['3fff::', 20],
  ['5f00::', 16],
];

/** Within the restricted blocks, and reachable all the same. */
const exceptions: readonly Block[] = [
  ['192.0.0.9', 32],
  ['192.0.0.10', 32],
  ['2001:1::1', 128],
  ['2001:1::2', 128],
  ['2001:1::3', 128],
  ['2001:3::', 32],
  ['2001:4:112::', 48],
  ['2001:20::', 28],
  ['2001:30::', 28],
];

/** Where clouds hand the keys of a machine to whoever asks from inside. */
const metadata: readonly Block[] = [
  ['169.254.169.254', 32],
  ['169.254.170.2', 32],
  ['fd00:ec2::254', 128],
];

/** An IPv4 address that is written as an IPv6 one counts as itself. */
function anyOf(blocks: readonly Block[]): (address: string) => boolean {
  const list = new BlockList();
  for (const [network, bits] of blocks) list.addSubnet(network, bits, familyOf(network));
  return address => list.check(address, familyOf(address));
}

/** The same networks as IPv6 reaches them through the translators of a provider. */
const translated = (blocks: readonly Block[]): Block[] =>
  blocks
    .filter(([network]) => familyOf(network) === 'ipv4')
    .map(([network, bits]) => [`64:ff9b::${network}`, 96 + bits]);

const familyOf = (address: string) => (isIP(address) === 6 ? 'ipv6' : 'ipv4');

const isRestricted = anyOf([...restricted, ...translated(restricted)]);
const isException = anyOf([...exceptions, ...translated(exceptions)]);
const isOfLocalNetwork = anyOf(local);
const isOfMetadata = anyOf(metadata);

export const isPublicAddress = (address: string): boolean =>
  isIP(address) !== 0 && (!isRestricted(address) || isException(address));

export const isLocalAddress = (address: string): boolean => isIP(address) !== 0 && isOfLocalNetwork(address);

/** By its lower-case name, or by its address. */
export const isMetadataHost = (host: string): boolean =>
  isIP(host) === 0 ? host === 'metadata.google.internal' : isOfMetadata(host);
