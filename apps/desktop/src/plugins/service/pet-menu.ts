/** What the plugins that run have in the default pet's menu. */
import type { PluginsSnapshot, SafePluginRecord } from '../../../protocol/plugins';
import type { PetMenuPlugins } from '../../pet-window';
import { compareNames, type PluginTexts } from '../package';
import type { PluginSdk } from '../sdk';
import type { AskedCommand } from './command-form';

/** Of each plugin, so that one can't fill the menu. */
const mostCommands = 8;
const mostItems = 8;

export interface PetMenuDeps {
  sdk: Pick<PluginSdk, 'getPublicState' | 'executeMenuSelect'>;
  texts: Pick<PluginTexts, 'resolvePluginText'>;
  getSnapshot(): Promise<PluginsSnapshot>;
  /** Fails as the command does. */
  runCommand(pluginId: string, commandId: string, args?: unknown): Promise<void>;
  askFor(command: AskedCommand): Promise<void>;
}

export function createPetMenu({ sdk, texts, getSnapshot, runCommand, askFor }: PetMenuDeps): PetMenuPlugins {
  async function listPlugins(): Promise<(SafePluginRecord & { name: string })[]> {
    const { plugins } = await getSnapshot();
    return plugins
      .filter(({ enabled, brokenReason }) => enabled && !brokenReason)
      .map(plugin => ({ ...plugin, name: plugin.name ?? plugin.id }))
      .sort((one, other) => compareNames(one.name, other.name) || compareNames(one.id, other.id));
  }

  return {
    async getDefaultPetPluginCommands() {
      const plugins = await listPlugins();
      return plugins.flatMap(({ id, name, commands = [] }) =>
        commands
          .slice(0, mostCommands)
          .map(({ id: commandId, title, form, placement, priority, featured }) => ({
            pluginId: id,
            pluginName: name,
            commandId,
            commandTitle: title,
            form,
            placement,
            priority,
            featured,
          })),
      );
    },
    async getDefaultPetPluginMenuItems() {
      const plugins = await listPlugins();
      return plugins.flatMap(({ id, name }) =>
        sdk
          .getPublicState(id)
          .menuItems.slice(0, mostItems)
          .map(({ id: itemId, title, enabled, checked }) => ({
            pluginId: id,
            pluginName: name,
            itemId,
            title: texts.resolvePluginText(id, title),
            enabled,
            checked,
          })),
      );
    },
    executeDefaultPetPluginCommand({ pluginId, commandId, commandTitle: title, form }) {
      const run = (values?: object) => runCommand(pluginId, commandId, values);
      return form ? askFor({ title, form, run }) : run();
    },
    executeDefaultPetPluginMenuSelect: sdk.executeMenuSelect,
  };
}
