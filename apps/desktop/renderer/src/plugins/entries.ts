/** The screen's one list out of two: installed plugins, and what the catalog offers. */
import type { PluginCatalogListing, SafePluginRecord } from '../../../protocol/plugins';

/** One of the two is there. */
export interface PluginEntry {
  id: string;
  installed?: SafePluginRecord;
  catalog?: PluginCatalogListing;
  /** It has just left. */
  isGone?: boolean;
}

export const pluginDisplayName = ({ installed, catalog, id }: PluginEntry): string =>
  installed?.name || catalog?.name || id;

/** What people have comes first. */
export function mergePluginEntries(
  installed: readonly SafePluginRecord[] = [],
  catalog: readonly PluginCatalogListing[] = [],
): PluginEntry[] {
  const entries = new Map<string, PluginEntry>(
    installed.map(plugin => [plugin.id, { id: plugin.id, installed: plugin }]),
  );
  for (const plugin of catalog)
    entries.set(plugin.id, { ...entries.get(plugin.id), id: plugin.id, catalog: plugin });
  return [...entries.values()].sort(
    (one, other) =>
      Number(!one.installed) - Number(!other.installed) ||
      compareNames(pluginDisplayName(one), pluginDisplayName(other)),
  );
}

const compareNames = new Intl.Collator().compare;
