/** The rules for the hosts that a plugin will talk to. */
import {
  entries,
  explained,
  inOrder,
  isList,
  matches,
  member,
  members,
  must,
  type Rule,
  rule,
  unlikeEarlier,
} from '../../../../protocol/rules';
import { isMetadataHost } from '../../../network';

/** A full stop at the end leads to the same host. */
const hostNameOf = (host: string) => (host.split(':', 1)[0] as string).toLowerCase().replace(/\.$/, '');

/** Of this machine or its own network. The host may come with a port. */
export function isLocalNetworkHost(host: unknown): boolean {
  if (typeof host !== 'string') return false;
  // From here on `LOCALHOST.:80` is `localhost`, so case, port and a last full stop change
  // nothing.
  const name = hostNameOf(host);
  if (name === 'localhost' || name.endsWith('.localhost')) return true;
  // Parts that aren't one to three digits become `NaN`, which fails `<= 255` below. So
  // `10.example.org` is a name, not an address that begins with 10.
  const numbers = name.split('.').map(part => (/^\d{1,3}$/.test(part) ? Number(part) : Number.NaN));
  if (numbers.length !== 4 || !numbers.every(number => number <= 255)) return false;
  const [a, b] = numbers as [number, number];
  return (
    [0, 10, 127].includes(a) ||
    (a === 169 && b === 254) ||
    (a === 172 && b >= 16 && b <= 31) ||
    (a === 192 && b === 168) ||
    (a === 100 && b >= 64 && b <= 127)
  );
}

const host = () =>
  inOrder(
    must(
      matches(/^[A-Za-z0-9.-]+(?::\d{1,5})?$/),
      'invalid_network_host',
      'network hosts must be exact host names.',
    ),
    must<string>(
      entry => !isMetadataHost(hostNameOf(entry)),
      'blocked_host',
      'This host is unconditionally blocked for security reasons.',
    ),
    must(
      (entry, { permissions }) => !isLocalNetworkHost(entry) || permissions.has('network:local'),
      'missing_local_network_permission',
      'Local/private network hosts require the "network:local" permission.',
    ),
    must<string>(
      entry => !isLocalNetworkHost(entry) || entry.includes(':'),
      'missing_port',
      "network:local hosts must include a port (e.g. '127.0.0.1:8765').",
    ),
    unlikeEarlier('duplicate_network_host', 'Duplicate network host.'),
  );

/**
 * The second function is for editors only. It calls `host()` for a rule of its own, just to
 * describe it.
 */
const hosts = explained(
  'Such as `api.example.org`, each with its port if it isn’t the usual one.',
  rule<string[]>(entries(host), () => ({ items: host().describe(), uniqueItems: true })),
);

/**
 * `hosts` must be known as an array before `members` goes through its entries, so `{}` and `{
 * hosts: 'example.org' }` stop at the first step.
 */
export const network = inOrder(
  member('hosts', must(isList, 'invalid_network_hosts', 'network.hosts must be an array.') as Rule),
  members({ hosts }),
);
