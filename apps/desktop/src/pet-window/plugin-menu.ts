/** What plugins put into the default pet's context menu. */
import type { PluginCommandForm } from '../../protocol/plugins';
import type { MenuItem } from '../platform';

/**
 * A command goes into the menu itself when `placement` is 'top' or `featured` is set. Leaving out
 * both, or giving only 'submenu', puts it into the plugin's submenu.
 */
export interface DefaultPetPluginCommand {
  pluginId: string;
  pluginName: string;
  commandId: string;
  commandTitle: string;
  form?: PluginCommandForm;
  placement?: 'top' | 'submenu';
  priority?: number;
  featured?: true;
}

export interface DefaultPetPluginMenuItem {
  pluginId: string;
  pluginName: string;
  itemId: string;
  title: string;
  enabled?: false;
  checked?: true;
}

export interface PetMenuPlugins {
  getDefaultPetPluginCommands(): Promise<readonly DefaultPetPluginCommand[]>;
  getDefaultPetPluginMenuItems(): Promise<readonly DefaultPetPluginMenuItem[]>;
  /** Asks for the values of the command's form first, if it has one. */
  executeDefaultPetPluginCommand(command: DefaultPetPluginCommand): Promise<void>;
  executeDefaultPetPluginMenuSelect(pluginId: string, itemId: string): Promise<void>;
}

/** Featured commands stand in the menu itself, below their plugin's name; all else in a submenu that is called so. */
export async function buildPluginItems(
  plugins: PetMenuPlugins,
  run: (what: string, action: () => Promise<void>) => void,
): Promise<MenuItem[]> {
  // Both maps are keyed by plugin id and keep insertion order, so a plugin stands where its first
  // item was placed. One plugin can have entries in both.
  const top = new Map<string, MenuItem[]>();
  const submenus = new Map<string, { label: string; submenu: MenuItem[] }>();
  function place(owner: { pluginId: string; pluginName: string }, item: MenuItem, onTop: boolean): void {
    const { pluginId, pluginName } = owner;
    const submenu = submenus.get(pluginId)?.submenu ?? [];
    // The first item for a plugin brings a disabled label with its name along; later items are
    // appended below that.
    if (onTop) top.set(pluginId, [...(top.get(pluginId) ?? [{ label: pluginName, enabled: false }]), item]);
    else submenus.set(pluginId, { label: pluginName, submenu: [...submenu, item] });
  }

  const commands = await plugins.getDefaultPetPluginCommands();
  // `toSorted` sorts a copy, as the list is readonly. Higher priority comes first, a missing one
  // counts as 0, and equals keep their order: 5, none, -1.
  for (const command of commands.toSorted((a, b) => (b.priority ?? 0) - (a.priority ?? 0))) {
    const click = () => run('plugin command failed', () => plugins.executeDefaultPetPluginCommand(command));
    place(command, { label: command.commandTitle, click }, command.placement === 'top' || !!command.featured);
  }
  // These come after the commands, so they stand below them in a shared submenu. If either request
  // rejects, no menu is built.
  for (const item of await plugins.getDefaultPetPluginMenuItems()) {
    const { pluginId, itemId, title, enabled = true, checked = false } = item;
    const click = () =>
      run('plugin menu select failed', () => plugins.executeDefaultPetPluginMenuSelect(pluginId, itemId));
    place(item, { kind: checked ? 'checkbox' : 'normal', label: title, enabled, checked, click }, false);
  }

  const separator: MenuItem = { kind: 'separator' };
  // Each top group ends with a separator, and all submenus together share one. Without any plugin
  // items the result is empty, with no stray separator.
  return [
    ...[...top.values()].flatMap(items => [...items, separator]),
    ...submenus.values(),
    ...(submenus.size > 0 ? [separator] : []),
  ];
}
