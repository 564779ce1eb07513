/*
 * Reads a plugin's menu as a list of up to 16 items, possibly none, and fails at the first item
 * that is malformed or repeats an id.
 */
import type { PluginMenuItem } from '../../../../protocol/plugins';
import { asRecord, given, readId, readLabel, readList, unlikeEarlier } from '../reading';

const mostItems = 16;

/** The whole of a plugin's part of the pet's menu. */
export function validateMenuItems(list: unknown): PluginMenuItem[] {
  const invalidId = 'Invalid plugin menu item id.';
  const once = unlikeEarlier(invalidId);
  return readList(list, 0, mostItems, 'Invalid plugin menu items.').map(entry => {
    const { id, title, enabled, checked } = asRecord(entry);
    // Flags are kept only where they differ from the usual: `enabled` when false, `checked` when
    // true. Other values, such as 0 or 'yes', count as left out.
    return given({
      id: once(readId(id, invalidId)),
      title: readLabel(title, 80, 'Invalid plugin menu item title.'),
      enabled: enabled === false ? false : undefined,
      checked: checked === true ? true : undefined,
    });
  });
}
