/** Questions to the model that the user has chosen for plugins. */
import type { PluginAiRequest } from '@burrowly/plugin-sdk';
import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import {
  asText,
  check,
  clampNumber,
  given,
  ifGiven,
  isRecord,
  normalizeJson,
  readLine,
  readList,
} from '../reading';

/**
 * In characters, for the system prompt and for each message on its own, not for the request as a
 * whole.
 */
const longestText = 32_768;
const largestToolSchema = 16 * 1024;

/**
 * Both ways of asking go through the same validation, so a request that `ai.complete` refuses is
 * refused by `ai.stream` as well. The host gets the rebuilt request, never the plugin's own
 * object.
 */
export function createModelCalls({ needs, host, listenerOf }: PluginSdkContext): PluginSdkCalls<'ai'> {
  return {
    'ai.available'() {
      needs('ai');
      return host.ai.available();
    },
    'ai.complete'(request) {
      needs('ai', 'ai');
      return host.ai.complete(validateAiRequest(request));
    },
    'ai.stream'(request, onToken) {
      needs('ai', 'ai');
      return host.ai.stream(validateAiRequest(request), listenerOf(onToken));
    },
  };
}

/**
 * Wrong shapes and too many messages or tools throw, while numbers out of range are pulled to the
 * nearest limit: a temperature of 3 becomes 2, and `maxTokens` of 10,000 becomes 8192.
 */
function validateAiRequest(request: unknown): PluginAiRequest {
  check(isRecord(request) && Array.isArray(request.messages), 'Invalid AI request.');
  const { messages, system, maxTokens, temperature, tools } = request;
  // `given` leaves out the fields that are undefined, so the host can tell an unset option by its
  // absence.
  return given({
    messages: readList(messages, 1, 64, 'AI request needs 1-64 messages.').map(readMessage),
    system: ifGiven(system, text => readLine(text, longestText, 'Invalid AI system prompt.')),
    maxTokens: ifGiven(maxTokens, most => clampNumber(most, 1, 8192)),
    temperature: ifGiven(temperature, value => clampNumber(value, 0, 2)),
    tools: ifGiven(tools, list => readList(list, 0, 16, 'AI request allows at most 16 tools.').map(readTool)),
  });
}

/**
 * Returns just the role and the content; other fields of the message are dropped. A `system` role
 * is refused here, since that prompt has a field of its own.
 */
function readMessage(message: unknown): PluginAiRequest['messages'][number] {
  const invalid = 'Invalid AI message.';
  check(isRecord(message) && typeof message.content === 'string', invalid);
  const { role, content } = message;
  check(role === 'user' || role === 'assistant', invalid);
  return { role, content: readLine(content, longestText, 'AI message content is too long.') };
}

function readTool(tool: unknown): NonNullable<PluginAiRequest['tools']>[number] {
  const invalid = 'Invalid AI tool definition.';
  check(isRecord(tool) && isRecord(tool.inputSchema), invalid);
  const { name, description, inputSchema } = tool;
  // One to 64 characters, the first of them a letter: `get_time` passes, `2nd` doesn't.
  check(typeof name === 'string' && /^[A-Za-z][\w-]{0,63}$/.test(name), invalid);
  // A description that is too long is cut to 1024 characters, whereas a missing one stays out of
  // the tool.
  return given({
    name,
    description: ifGiven(description, text => asText(text).slice(0, 1024)),
    inputSchema: normalizeJson(inputSchema, largestToolSchema, 'AI tool schema') as Record<string, unknown>,
  });
}
