/** What the program knows of an installed plugin, and how much of a stored record can be used. */
import { isRecord } from '../../../protocol/check';
import type {
  PluginConfig,
  PluginPermission,
  PluginRuntimeKind,
  PluginSource,
} from '../../../protocol/plugins';
import type { TeamOwnership } from '../../../protocol/state';
import { normalizeTeamOwnership } from '../../app';
import { canonicalizePluginPermissions } from '../package';

export interface PluginStateRecord {
  id: string;
  version: string;
  manifestPath: string;
  installPath: string;
  source: PluginSource;
  /** The developer's own folder, by its real path. */
  sourcePath?: string;
  teamOwnership?: TeamOwnership;
  teamPolicy?: 'required' | 'optional';
  teamPendingApproval?: TeamPluginPendingApproval;
  /** Whoever approves must present it. */
  teamApprovalToken?: string;
  /** Comes with the program. */
  bundled?: true;
  manifestVersion?: 1 | 2 | 3;
  runtime?: PluginRuntimeKind;
  sdkVersion?: string;
  /** Whether it is meant to run. */
  enabled: boolean;
  approvedPermissions: PluginPermission[];
  approvedNetworkHosts?: string[];
  /** Secret settings are sealed in it. */
  config: PluginConfig;
  /** What its folder asked for in vain. Nobody is asked for the same by itself again. */
  declined?: string;
  brokenReason?: string;
  /** Since it was installed or broke, it hasn't run for long enough to be trusted. */
  isUntried?: true;
  catalogDisabled?: boolean;
  catalogDeprecated?: boolean;
  catalogStatusReason?: string;
  update?: Partial<Record<(typeof updateFields)[number], string>>;
}

/** What a delivered version asks for beyond what is approved. */
export interface TeamPluginPendingApproval {
  permissions: PluginPermission[];
  networkHosts: string[];
  /** What becomes of the plugin once it is approved. */
  previousEnabled?: boolean;
}

const updateFields = ['availableVersion', 'checkedAt', 'catalogUrl'] as const;

/** A member's value, or nothing where it can't be used. */
type Reader<T> = (value: unknown, record: Record<string, unknown>) => T | undefined;

const text: Reader<string> = value => (typeof value === 'string' && value.trim() ? value : undefined);
const flag: Reader<boolean> = value => (typeof value === 'boolean' ? value : undefined);
const oneOf =
  <const T>(...values: T[]): Reader<T> =>
  value =>
    values.find(known => known === value);
const only =
  <T>(source: PluginSource, read: Reader<T>): Reader<T> =>
  (value, record) =>
    record.source === source ? read(value, record) : undefined;

const permissions: Reader<PluginPermission[]> = value => {
  try {
    return canonicalizePluginPermissions(value);
  } catch {
    return undefined;
  }
};

const texts = (value: unknown): string[] =>
  Array.isArray(value) ? [...new Set(value.filter(entry => text(entry, {}) !== undefined))] : [];

const pendingApproval: Reader<TeamPluginPendingApproval> = value => {
  const asked = isRecord(value) ? permissions(value.permissions, value) : undefined;
  if (!isRecord(value) || !asked) return undefined;
  const networkHosts = texts(value.networkHosts);
  if (asked.length + networkHosts.length === 0) return undefined;
  const previousEnabled = flag(value.previousEnabled, value);
  return { permissions: asked, networkHosts, ...(previousEnabled !== undefined && { previousEnabled }) };
};

/** In the order in which they are written down. */
const members: { [K in keyof Required<PluginStateRecord>]: Reader<PluginStateRecord[K]> } = {
  id: text,
  version: text,
  manifestPath: text,
  installPath: text,
  source: oneOf('catalog', 'local', 'team'),
  sourcePath: only('local', text),
  teamOwnership: only('team', normalizeTeamOwnership),
  teamPolicy: only('team', oneOf('required', 'optional')),
  teamPendingApproval: only('team', pendingApproval),
  teamApprovalToken: only('team', value =>
    typeof value === 'string' && /^[\w-]{43}$/.test(value) ? value : undefined,
  ),
  bundled: oneOf(true),
  manifestVersion: oneOf(1, 2, 3),
  runtime: oneOf('declarative', 'javascript'),
  sdkVersion: text,
  enabled: flag,
  approvedPermissions: permissions,
  approvedNetworkHosts(value) {
    const hosts = texts(value);
    return hosts.length > 0 ? hosts : undefined;
  },
  config: value => (isRecord(value) ? value : undefined),
  declined: only('local', text),
  brokenReason: text,
  isUntried: oneOf(true),
  catalogDisabled: flag,
  catalogDeprecated: flag,
  catalogStatusReason: text,
  update(value) {
    const known = updateFields.filter(name => isRecord(value) && text(value[name], value));
    return known.length > 0 ? pick(value as Record<string, string>, known) : undefined;
  },
};

const needed = [
  'id',
  'version',
  'manifestPath',
  'installPath',
  'source',
  'enabled',
  'approvedPermissions',
  'config',
] as const satisfies (keyof PluginStateRecord)[];
const neededOfTeams = [...needed, 'teamOwnership', 'teamPolicy'] as const;

/** Members that can't be used are left out. Nothing for a record that can't do without one of them. */
export function readPluginRecord(value: unknown): PluginStateRecord | undefined {
  if (!isRecord(value)) return undefined;
  const usable = Object.entries(members)
    .map(([name, read]) => [name, read(value[name], value)] as const)
    .filter(([, member]) => member !== undefined);
  const record = Object.fromEntries(usable) as unknown as PluginStateRecord;
  return (record.source === 'team' ? neededOfTeams : needed).every(name => name in record)
    ? record
    : undefined;
}

const pick = <K extends string>(value: Record<K, string>, names: readonly K[]) =>
  Object.fromEntries(names.map(name => [name, value[name]])) as Partial<Record<K, string>>;
