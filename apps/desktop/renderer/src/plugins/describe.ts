/** How a plugin is told of: its name, what it does, how it is doing and what it may do. */
import type { PluginPermission, SafePluginRecord } from '../../../protocol/plugins';
import type { MessageKey, Translate } from '../../../src/i18n';
import type { PillTone } from '../kit/Pill';

export const pluginDisplayName = ({ name, id }: SafePluginRecord): string => name || id;

export const sortedByName = (plugins: readonly SafePluginRecord[]): SafePluginRecord[] =>
  plugins.toSorted((one, other) => compareNames(pluginDisplayName(one), pluginDisplayName(other)));

const compareNames = new Intl.Collator().compare;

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
  const known = Object.keys(pageProblems).find(beginning => brokenReason?.startsWith(beginning));
  const key = known && pageProblems[known];
  return key ? t(key) : brokenReason;
}

export const pluginDescriptionText = (plugin: SafePluginRecord, t: Translate): string =>
  pluginProblem(plugin, t) || plugin.description || t('plugins.description.installedReady');

export function pluginStatus({ brokenReason, enabled }: SafePluginRecord): {
  labelKey: MessageKey;
  tone: PillTone;
} {
  if (brokenReason) return { labelKey: 'plugins.status.broken', tone: 'red' };
  if (enabled) return { labelKey: 'plugins.status.active', tone: 'green' };
  return { labelKey: 'plugins.status.disabled', tone: 'slate' };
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

export const permissionTone = (permission: PluginPermission): PillTone =>
  permissionTones[permission] ?? 'blue';

export const permissionLabel = (permission: PluginPermission, t: Translate): string =>
  permission === 'ui:session' ? permission : t(`plugins.permission.${permission}`);

export const pluginFilters = {
  all: { labelKey: 'plugins.filter.all', keeps: () => true },
  local: { labelKey: 'plugins.filter.local', keeps: ({ source }) => source === 'local' },
  broken: { labelKey: 'plugins.filter.broken', keeps: ({ brokenReason }) => Boolean(brokenReason) },
} as const satisfies Record<string, { labelKey: MessageKey; keeps(plugin: SafePluginRecord): boolean }>;

export type PluginFilter = keyof typeof pluginFilters;
