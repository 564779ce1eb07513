/** What people can choose of a plugin, and what it says of itself. */
import type { PluginSdkCalls } from '../api';
import { resolveAssetRef } from '../assets';
import type { PluginSdkContext } from '../context';
import { asText, check } from '../reading';
import { validateCommand, validateStatus } from '../validators/command';

const mostCommands = 32;

/** `changed` hears of whatever people can see of it. */
export function createCommandCalls(
  context: PluginSdkContext,
  changed: () => void,
): PluginSdkCalls<'commands' | 'status'> {
  const { needs, state, functionOf } = context;
  const { commands } = state;
  return {
    'commands.register'(command, handler) {
      needs('commands');
      const meta = validateCommand(command, icon => resolveAssetRef(context, icon, 'icon'));
      // Registering a known id replaces it and is allowed even with 32 commands. The check needs
      // the id, so it follows the validation.
      check(commands.size < mostCommands || commands.has(meta.id), 'Plugin command quota exceeded.');
      commands.set(meta.id, { meta, run: functionOf(handler) });
      changed();
    },
    'commands.unregister'(id) {
      needs('commands');
      // delete says whether the command was there, so an unknown id doesn't cause a needless
      // update.
      if (commands.delete(asText(id))) changed();
    },
    'status.set'(status) {
      needs('status');
      // If the validation throws, the former status stays and changed isn't called.
      state.status = validateStatus(status);
      changed();
    },
    'status.clear'() {
      needs('status');
      state.status = undefined;
      changed();
    },
  };
}
