/** How a plugin is told of: what it does, how it is doing and what it may do. */
import type { PluginPermission, SafePluginRecord } from '../../../protocol/plugins';
import type { MessageKey, Translate } from '../../../src/i18n';
import type { PillTone } from '../kit/Pill';
import type { PluginEntry } from './entries';

/** What the program has written down about a plugin's code, by its beginning. */
const pageProblems: Record<string, MessageKey> = {
  'JavaScript plugin renderer became unresponsive.': 'plugins.problem.hangs',
  'JavaScript plugin renderer exited: out of memory': 'plugins.problem.memory',
  'JavaScript plugin renderer exited: ': 'plugins.problem.crashed',
  'JavaScript plugin startup timed out.': 'plugins.problem.late',
  'JavaScript plugin did not register.': 'plugins.problem.exportsNothing',
};

/** Why it doesn't run, if it should and doesn't. */
export function pluginProblem({ brokenReason }: SafePluginRecord, t: Translate): string | undefined {
  // The first beginning that fits wins, so "exited: out of memory" has to stand before the shorter
  // "exited: ", which would match it as well. Without a `brokenReason` nothing fits, and the
  // result is undefined.
  const known = Object.keys(pageProblems).find(beginning => brokenReason?.startsWith(beginning));
  const key = known && pageProblems[known];
  // A reason that isn't in the table is shown as it stands, untranslated.
  return key ? t(key) : brokenReason;
}

/** Why its folder's newest version doesn't run. */
export function pluginWaits({ waitsFor, folderFault }: SafePluginRecord, t: Translate): string | undefined {
  // A fault in the folder goes before any wishes: if both are there, only the fault is told.
  if (folderFault) return t('plugins.unfit', { reason: folderFault });
  if (!waitsFor) return undefined;
  const { permissions, hosts } = waitsFor;
  // Permissions are put into words, while hosts stay as they are, after them in the same list.
  const wishes = [...permissions.map(permission => permissionLabel(permission, t)), ...hosts].join(', ');
  return t('plugins.waits', { wishes });
}

/**
 * The first text that isn't empty wins: a problem, then what it waits for, then its own
 * description, then the catalog's, and at last a general sentence. `||` rather than `??` lets an
 * empty description fall through to the next one.
 */
export function pluginDescriptionText({ installed, catalog }: PluginEntry, t: Translate): string {
  const news = installed && (pluginProblem(installed, t) ?? pluginWaits(installed, t));
  const described = news || installed?.description || catalog?.description;
  return described || t(`plugins.description.${installed ? 'installedReady' : 'availableCatalog'}`);
}

/**
 * The order of these checks decides, as several may hold at once: a plugin that is enabled but has
 * a `brokenReason` is red, not green, and one that is enabled and still starting is blue.
 */
export function pluginStatus({ installed }: PluginEntry): { labelKey: MessageKey; tone: PillTone } {
  if (!installed) return { labelKey: 'plugins.status.available', tone: 'blue' };
  if (installed.brokenReason) return { labelKey: 'plugins.status.broken', tone: 'red' };
  if (installed.catalogDisabled) return { labelKey: 'plugins.status.catalogDisabled', tone: 'orange' };
  if (installed.isStarting) return { labelKey: 'plugins.status.starting', tone: 'blue' };
  if (installed.enabled) return { labelKey: 'plugins.status.active', tone: 'green' };
  return { labelKey: 'plugins.status.disabled', tone: 'slate' };
}

/** Whoever publishes a plugin may also go back to an earlier version. */
export const isOutdated = ({ installed, catalog }: PluginEntry): boolean =>
  installed?.source === 'catalog' &&
  !installed.bundled &&
  catalog !== undefined &&
  catalog.version !== installed.version;

/** Where it comes from, and whether it has a future. */
export function pluginOrigin({
  installed,
  catalog,
}: PluginEntry): { labelKey: MessageKey; tone: PillTone }[] {
  // Unlike the status, these don't exclude each other. A bundled plugin that is deprecated gets
  // two badges, blue and then orange, in the order of this list.
  const origins: [boolean | undefined, MessageKey, PillTone][] = [
    [installed?.bundled, 'plugins.badge.bundled', 'blue'],
    [installed?.source === 'team', 'teams.managed', 'blue'],
    [catalog?.publisherType === 'community', 'plugins.badge.community', 'orange'],
    [installed?.source === 'local', 'plugins.badge.local', 'orange'],
    [installed?.catalogDeprecated || catalog?.deprecated, 'plugins.badge.deprecated', 'orange'],
  ];
  return origins.flatMap(([holds, labelKey, tone]) => (holds ? [{ labelKey, tone }] : []));
}

/** What reaches furthest into somebody's life stands out. */
const permissionTones: Partial<Record<PluginPermission, PillTone>> = {
  'voice:listen': 'red',
  clipboard: 'red',
  'pet:speak:dynamic': 'red',
  'network:local': 'red',
  network: 'orange',
  'network:write': 'orange',
};

/**
 * A permission that `permissionTones` doesn't list is blue, so a new one that should stand out has
 * to be added there.
 */
export const permissionTone = (permission: PluginPermission): PillTone =>
  permissionTones[permission] ?? 'blue';

/**
 * `ui:session` has its words under a key of its own, outside `plugins.permission`.
 */
export const permissionLabel = (permission: PluginPermission, t: Translate): string =>
  permission === 'ui:session' ? t('plugins.practices') : t(`plugins.permission.${permission}`);

/**
 * "catalog" keeps only what isn't installed yet, so it can show fewer plugins than the hub's count
 * of the catalog, which includes installed ones. `satisfies` checks each entry without widening
 * the keys, from which `PluginFilter` is made.
 */
export const pluginFilters = {
  all: { labelKey: 'plugins.filter.all', keeps: () => true },
  installed: { labelKey: 'plugins.filter.installed', keeps: ({ installed }) => installed !== undefined },
  catalog: { labelKey: 'plugins.filter.catalog', keeps: ({ installed }) => installed === undefined },
  local: { labelKey: 'plugins.filter.local', keeps: ({ installed }) => installed?.source === 'local' },
  broken: { labelKey: 'plugins.filter.broken', keeps: ({ installed }) => Boolean(installed?.brokenReason) },
} as const satisfies Record<string, { labelKey: MessageKey; keeps(plugin: PluginEntry): boolean }>;

export type PluginFilter = keyof typeof pluginFilters;
