/** What the plugins that run have in the default pet's menu. It opens at once, so no file is read for it. */
import { inOneLine, inOneShortLine } from '../../i18n';
import type { PetMenuPlugins } from '../../pet-window';
import { canBeSeen, compareNames, type PluginTexts } from '../package';
import type { PluginSdk } from '../sdk';
import type { AskedCommand } from './command-form';
import { translateCommand } from './presentation';

/** Of each plugin, so that one can't fill the menu. */
const mostCommands = 8;
const mostItems = 8;
const longestTitle = 48;

export interface PetMenuDeps {
  sdk: Pick<PluginSdk, 'listRunning' | 'executeMenuSelect'>;
  texts: Pick<PluginTexts, 'resolvePluginText'>;
  /** Fails as the command does. */
  runCommand(pluginId: string, commandId: string, args?: unknown): Promise<void>;
  askFor(command: AskedCommand): Promise<void>;
}

export function createPetMenu({ sdk, texts, runCommand, askFor }: PetMenuDeps): PetMenuPlugins {
  const listPlugins = () =>
    sdk
      .listRunning()
      .map(({ id, name: givenName, commands, menuItems }) => {
        const translate = <T extends string | undefined>(text: T) => texts.resolvePluginText(id, text);
        const name = inOneLine(translate(givenName));
        return {
          plugin: { pluginId: id, pluginName: canBeSeen(name) ? name : id },
          commands: commands.slice(0, mostCommands).map(command => translateCommand(command, translate)),
          menuItems: menuItems.slice(0, mostItems).map(item => ({
            ...item,
            title: inOneShortLine(translate(item.title), longestTitle),
          })),
        };
      })
      .sort(
        ({ plugin: one }, { plugin: other }) =>
          compareNames(one.pluginName, other.pluginName) || compareNames(one.pluginId, other.pluginId),
      );

  return {
    getDefaultPetPluginCommands: async () =>
      listPlugins().flatMap(({ plugin, commands }) =>
        commands.map(({ id: commandId, title, form, placement, priority, featured }) => ({
          ...plugin,
          commandId,
          commandTitle: inOneShortLine(title, longestTitle),
          form,
          placement,
          priority,
          featured,
        })),
      ),
    getDefaultPetPluginMenuItems: async () =>
      listPlugins().flatMap(({ plugin, menuItems }) =>
        menuItems.map(({ id: itemId, ...item }) => ({ ...plugin, itemId, ...item })),
      ),
    executeDefaultPetPluginCommand({ pluginId, commandId, commandTitle: title, form }) {
      const run = (values?: object) => runCommand(pluginId, commandId, values);
      const plugin = sdk.listRunning().find(({ id }) => id === pluginId);
      return form && plugin ? askFor({ title, form, run, signal: plugin.signal }) : run();
    },
    executeDefaultPetPluginMenuSelect: sdk.executeMenuSelect,
  };
}
