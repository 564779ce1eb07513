/** What people can choose of a plugin, and what it says of itself. */
import type { PluginSdkCalls } from '../api';
import { resolveAssetRef } from '../assets';
import type { PluginSdkContext } from '../context';
import { asText, check } from '../reading';
import { validateCommand, validateStatus } from '../validators/command';

const mostCommands = 32;

export function createCommandCalls(context: PluginSdkContext): PluginSdkCalls<'commands' | 'status'> {
  const { needs, state, functionOf } = context;
  const { commands } = state;
  return {
    'commands.register'(command, handler) {
      needs('commands');
      const meta = validateCommand(command, icon => resolveAssetRef(context, icon, 'icon'));
      check(commands.size < mostCommands || commands.has(meta.id), 'Plugin command quota exceeded.');
      commands.set(meta.id, { meta, run: functionOf(handler) });
    },
    'commands.unregister'(id) {
      needs('commands');
      commands.delete(asText(id));
    },
    'status.set'(status) {
      needs('status');
      state.status = validateStatus(status);
    },
    'status.clear'() {
      needs('status');
      state.status = undefined;
    },
  };
}
