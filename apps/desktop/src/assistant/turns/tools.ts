/** What the plugins that run can do, as the tools of one turn. */
import type { PluginService } from '../../plugins';
import type { JsonObject, TextModelTool, TextModelToolCall } from '../../providers';
import type { PetAssistantToolResult, PresentedToolCall } from './messages';
import { assignProviderToolNames } from './tool-names';

export interface PetAssistantTools {
  readonly offered: readonly TextModelTool[];
  present(call: TextModelToolCall): PresentedToolCall;
  run(call: TextModelToolCall): Promise<PetAssistantToolResult>;
}

export type PluginCapabilities = PluginService['assistantCapabilities'];

const longestLabel = 96;

export function buildPetAssistantTools(capabilities: PluginCapabilities): PetAssistantTools {
  // Sorted, so that the order in which plugins are listed changes neither the tools nor their
  // names.
  const entries = capabilities.list().sort((one, other) => compare(identityOf(one), identityOf(other)));
  // Each name stands at the index of its entry, which is what the lookup below relies on. Two
  // entries with the same plugin and capability id would get the same hash, and naming them
  // throws.
  const names = assignProviderToolNames(entries);
  const find = (name: string) => entries[names.indexOf(name)];

  return {
    offered: entries.map(({ capability: { description, inputSchema } }, at) => ({
      name: names[at] as string,
      description,
      inputSchema: inputSchema as unknown as JsonObject,
    })),
    // A model may ask for a name that was never offered. Such a call still gets a label, so it can
    // be noted like any other.
    present: call => ({
      ...call,
      displayLabel: concise(find(call.name)?.capability.description ?? 'Unavailable capability'),
    }),
    // Refusals and failures that the plugins report come back as results, so the model hears of
    // them and the turn goes on.
    async run(call) {
      const handle = find(call.name)?.handle;
      if (!handle) return { status: 'unavailable', reason: 'Capability is unavailable.' };
      // Its plugin may have been reloaded since.
      if (!capabilities.list().some(entry => entry.handle === handle))
        return { status: 'unavailable', reason: 'Assistant capability is no longer active.' };
      // Runs the entry found when the tools were built, so a call can't reach another capability
      // that has since taken the same name.
      const outcome = await capabilities.execute(handle, call.arguments);
      if (outcome.ok) return { status: 'completed', result: outcome.result as JsonObject };
      const { stage, message: reason, missingInformation } = outcome.error;
      // Once it has begun, nobody knows what it did before it failed.
      const status = stage === 'input' ? 'rejected' : 'indeterminate';
      // The flag is left out unless it is set, since the result type knows it only as true.
      return { status, reason, ...(missingInformation && { missingInformation }) };
    },
  };
}

type Entry = ReturnType<PluginCapabilities['list']>[number];
const identityOf = ({ pluginId, capability }: Entry) => `${pluginId}\0${capability.id}`;
/**
 * Compares code units and not by language, so the order is the same on every machine.
 */
const compare = (one: string, other: string) => (one < other ? -1 : 1);

function concise(description: string): string {
  const label = description.trim().replace(/\s+/g, ' ');
  // The dots count towards the limit: a label of 100 characters keeps its first 93 and ends up at
  // 96.
  return label.length > longestLabel ? `${label.slice(0, longestLabel - 3)}...` : label;
}
