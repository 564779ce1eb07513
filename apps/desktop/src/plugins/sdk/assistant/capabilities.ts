/** What plugins can do for the assistant. */
import { messageOf } from '../../../log';
import type { PluginStateStore } from '../../state';
import type { PluginSdkCalls } from '../api';
import { type PluginFunction, type PluginSdkContext, pluginHasEnded } from '../context';
import { asText, check } from '../reading';
import { withTimeout } from '../timeout';
import { type AssistantCapabilityFailure, type AssistantCapabilityOutcome, CapabilityError } from './outcome';
import {
  type AssistantCapability,
  normalizeAssistantResult,
  readCapability,
  validateAssistantInput,
} from './schema';

export interface AssistantCapabilities {
  /** Of all plugins that run. */
  list(): AssistantCapabilityEntry[];
  /** Answers only what the same registration has done from beginning to end. */
  execute(handle: object, input: unknown): Promise<AssistantCapabilityOutcome>;
  createCalls(context: PluginSdkContext): PluginSdkCalls<'assistant'>;
}

export interface AssistantCapabilityEntry {
  pluginId: string;
  capability: AssistantCapability;
  /** The same one for as long as the capability stays what it is. */
  handle: object;
}

/**
 * What list hands out, together with the plugin's function, which list leaves out, so callers
 * reach it through execute alone.
 */
interface Registration extends AssistantCapabilityEntry {
  run: PluginFunction;
}

const mostCapabilities = 32;
const longestRunMs = 5000;
const tooLate = () => new CapabilityError('handler', 'timeout', 'Plugin assistant capability timed out.');

export function createAssistantCapabilities(
  store: Pick<PluginStateStore, 'getRecord'>,
): AssistantCapabilities {
  // By plugin id, then by capability id. What counts as current is the registration object found
  // here, not its id.
  const plugins = new Map<string, Map<string, Registration>>();
  /** Nobody can make a handle, or learn anything from one. */
  const handles = new WeakMap<object, Registration>();

  // Passes if the plugin may still run and this very object is the one on file. Registering the
  // same id again puts another object there, so the old handle ends in stale_generation although
  // the id still exists.
  function assertCurrent(registration: Registration): void {
    const { pluginId, capability } = registration;
    const record = store.getRecord(pluginId);
    if (!record?.enabled || record.catalogDisabled || record.brokenReason)
      throw new CapabilityError('lifecycle', 'inactive_plugin', pluginHasEnded);
    if (plugins.get(pluginId)?.get(capability.id) !== registration)
      throw new CapabilityError('lifecycle', 'stale_generation', pluginHasEnded);
  }

  // Goes through handle, lifecycle, input, handler, lifecycle once more and result, and stops at
  // the first that throws. The handler gets the checked copy of the input, not the caller's own
  // object.
  async function run(registration: Registration | undefined, input: unknown) {
    if (!registration)
      throw new CapabilityError('handle', 'invalid_handle', 'Assistant capability handle is invalid.');
    assertCurrent(registration);
    const { inputSchema } = registration.capability;
    const checked = await inStage('input', 'invalid_input', () => validateAssistantInput(inputSchema, input));
    const answer = await inStage('handler', 'handler_failed', () =>
      withTimeout(registration.run(checked), longestRunMs, tooLate),
    );
    // While the handler ran, the plugin may have been turned off or the capability replaced, so an
    // answer from a registration that no longer stands is dropped.
    assertCurrent(registration);
    return inStage('result', 'invalid_result', () => normalizeAssistantResult(answer));
  }

  return {
    // Sorted by plugin id, and within a plugin in the order of registration. A capability that is
    // registered again under its id keeps its place, as a Map does.
    list: () =>
      [...plugins.keys()]
        .sort()
        .flatMap(id => [...(plugins.get(id)?.values() ?? [])])
        .map(({ pluginId, capability, handle }) => ({ pluginId, capability, handle })),

    // An unknown handle gives undefined here, which run turns into invalid_handle. Failures become
    // a value with ok false instead of a rejection.
    execute: (handle, input) =>
      run(handles.get(handle), input).then(
        result => ({ ok: true, result }),
        ({ stage, code, message, isMissingInformation }: CapabilityError) => ({
          ok: false,
          error: { stage, code, message, ...(isMissingInformation && { missingInformation: true }) },
        }),
      ),

    createCalls({ needs, functionOf, pluginId, signal }) {
      // A new map for each context, so handles from an earlier one of the same plugin no longer
      // pass assertCurrent.
      const capabilities = new Map<string, Registration>();
      plugins.set(pluginId, capabilities);
      signal.addEventListener('abort', () => {
        // The plugin may have a newer context by the time the old signal aborts. Without this
        // comparison the old one would take the new capabilities away.
        if (plugins.get(pluginId) === capabilities) plugins.delete(pluginId);
      });
      return {
        'assistant.registerCapability'(value, callback) {
          check(typeof callback === 'string', 'Invalid plugin SDK callback.');
          needs();
          const capability = readCapability(value);
          // Replacing a known id is allowed even at 32, as the map doesn't grow.
          check(
            capabilities.has(capability.id) || capabilities.size < mostCapabilities,
            'Plugin assistant capability quota exceeded.',
          );
          const registration = { pluginId, capability, handle: Object.freeze({}), run: functionOf(callback) };
          capabilities.set(capability.id, registration);
          handles.set(registration.handle, registration);
        },
        'assistant.unregisterCapability'(id) {
          needs();
          // The handle stays in the WeakMap, so using it later gives stale_generation rather than
          // invalid_handle.
          capabilities.delete(asText(id));
        },
      };
    },
  };
}

/** Says how far it came when it fails, unless the failure does so itself. */
async function inStage<T>(
  stage: AssistantCapabilityFailure['stage'],
  code: string,
  step: () => T | Promise<T>,
): Promise<T> {
  try {
    // Without await, a promise that rejects would leave this block before the catch could give it
    // a stage.
    return await step();
  } catch (error) {
    // Wrapping a CapabilityError again would lose its own code and its mark for missing
    // information.
    throw error instanceof CapabilityError ? error : new CapabilityError(stage, code, messageOf(error));
  }
}
