/** What the plugins that run have in the default pet's menu. It opens at once, so no file is read for it. */
import { inOneShortLine, looksLikeOurs } from '../../i18n';
import { messageOf } from '../../log';
import type { PetMenuPlugins } from '../../pet-window';
import { compareNames, type PluginTexts } from '../package';
import type { PluginSdk } from '../sdk';
import type { AskedCommand } from './command-form';
import { translateCommand } from './presentation';

/** Of each plugin, so that one can't fill the menu. */
const mostCommands = 8;
const mostItems = 8;
/**
 * Counts the plugin's name, too, where that is put before a title. A name of the full 28
 * characters and the colon with its space leave 18 for the title itself.
 */
const longestTitle = 48;
const longestName = 28;

export interface PetMenuDeps {
  sdk: Pick<PluginSdk, 'listRunning' | 'executeMenuSelect'>;
  texts: Pick<PluginTexts, 'resolvePluginText' | 'nameOf'>;
  /** Fails as the command does. */
  runCommand(pluginId: string, commandId: string, args?: unknown): Promise<void>;
  askFor(command: AskedCommand): Promise<void>;
  /** Tells why a command that asks for nothing did nothing. */
  tellFailure(reason: string): void;
}

/**
 * Nothing is kept between calls: both lists are made from the plugins that run at that moment, and
 * an entry that is chosen later comes back with all that is needed to run it.
 */
export function createPetMenu(deps: PetMenuDeps): PetMenuPlugins {
  const { sdk, texts, runCommand, askFor, tellFailure } = deps;
  const listPlugins = () =>
    sdk
      .listRunning()
      .map(({ id, name, commands, menuItems }) => {
        const translate = <T extends string | undefined>(text: T) => texts.resolvePluginText(id, text);
        const pluginName = inOneShortLine(texts.nameOf({ id, name }), longestName);
        // Nobody shall take it for an entry of the program's own.
        const entryOf = (title: string) =>
          inOneShortLine(looksLikeOurs(title) ? `${pluginName}: ${title}` : title, longestTitle);
        return {
          plugin: { pluginId: id, pluginName },
          commands: commands.slice(0, mostCommands).map(command => {
            // Translated first and checked and cut after that, so a text from the plugin's catalog
            // is held to the same limits as one written in its code.
            const translated = translateCommand(command, translate);
            return { ...translated, title: entryOf(translated.title) };
          }),
          menuItems: menuItems.slice(0, mostItems).map(item => ({
            ...item,
            title: entryOf(translate(item.title)),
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
          commandTitle: title,
          form,
          placement,
          priority,
          featured,
        })),
      ),
    // The item's id becomes itemId, and the rest of it goes along as it is.
    getDefaultPetPluginMenuItems: async () =>
      listPlugins().flatMap(({ plugin, menuItems }) =>
        menuItems.map(({ id: itemId, ...item }) => ({ ...plugin, itemId, ...item })),
      ),
    executeDefaultPetPluginCommand({ pluginId, pluginName, commandId, commandTitle: title, form }) {
      // A command without a form runs with no values at all.
      const run = (values?: object) => runCommand(pluginId, commandId, values);
      // Looked up anew, as the plugin may have stopped since the menu was made. Then no form is
      // opened, and the run itself has to tell what is wrong. Where there is a form, the plugin's
      // signal goes with it, so that it needn't outlive the plugin.
      const plugin = sdk.listRunning().find(({ id }) => id === pluginId);
      if (form && plugin) return askFor({ commandId, pluginName, title, form, run, signal: plugin.signal });
      return run().catch(error => {
        tellFailure(messageOf(error));
        // Thrown on, so that whoever chose the entry learns of the failure as well.
        throw error;
      });
    },
    executeDefaultPetPluginMenuSelect: sdk.executeMenuSelect,
  };
}
