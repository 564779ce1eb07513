/** Runs what the user has chosen of a plugin, in the pet's menu or in the Control Center. */
import { classifyPluginError, explainPluginError } from '../runtime/diagnostics';
import type { PluginSdkContext } from './context';
import { check } from './reading';
import { withTimeout } from './timeout';
import { validateCommandFormValues } from './validators/command-form';

const usualTimeoutMs = 5000;
/** So long after a command a plugin may still do what needs its user's wish. */
const wishLastsMs = 2000;

export async function executeCommand(
  context: PluginSdkContext,
  commandId: string,
  args: unknown,
): Promise<void> {
  const { state } = context;
  const { commands } = state;
  const command = commands.get(commandId);
  if (!command) throw notRegistered(context.pluginId, commandId, [...commands.keys()]);
  const { meta, run } = command;
  const values = meta.form ? [validateCommandFormValues(meta.form, args)] : [];
  const { windowsOpened } = state;
  const tooLate = new Error('Plugin command timed out.', {
    cause: 'It had five seconds, or its own timeoutMs. What it began goes on.',
  });
  await asUser(context, { commandId }, () =>
    withTimeout(run(...values), meta.timeoutMs ?? usualTimeoutMs, () => tooLate).catch(error => {
      // What it has opened is what its user wanted, and waits for them.
      if (error !== tooLate || state.windowsOpened === windowsOpened) throw error;
    }),
  );
}

export function notRegistered(pluginId: string, commandId: string, registered: string[]): Error {
  const others = registered.length > 0 ? ` Registered command IDs: ${registered.join(', ')}.` : '';
  return new Error(`Plugin command "${commandId}" is not registered for plugin "${pluginId}".${others}`);
}

export async function executeMenuSelect(context: PluginSdkContext, menuItemId: string): Promise<void> {
  const { menuItems, menuListeners } = context.state;
  check(
    menuItems.some(({ id }) => id === menuItemId),
    'Plugin menu item is not registered.',
  );
  await asUser(context, { menuItemId }, async () => {
    for (const tell of menuListeners) void tell(menuItemId);
  });
}

/** A failure is the command's, and breaks no plugin. */
async function asUser(
  { state, tell }: PluginSdkContext,
  what: { commandId: string } | { menuItemId: string },
  run: () => Promise<unknown>,
): Promise<void> {
  state.userCommandDepth += 1;
  try {
    await run();
  } catch (error) {
    tell('warn', 'plugin callback failed', {
      ...what,
      reason: explainPluginError(error),
      errorCode: classifyPluginError(error),
    });
    throw error;
  } finally {
    setTimeout(() => (state.userCommandDepth -= 1), wishLastsMs).unref();
  }
}
