/** Messages in blocks, as Anthropic speaks them. */
import { isRecord } from '../../../protocol/check';
import {
  collectCalls,
  type TextModelMessage,
  type TextModelRequest,
  type TextModelResponse,
  textResponse,
} from './conversation';

export const path = '/v1/messages';

/**
 * Sent as max_tokens with each request, whatever its length.
 */
const longestAnswerTokens = 4096;

/**
 * System messages leave the list and travel in a field of their own, joined by an empty line: "A"
 * and "B" become "A\n\nB". Without any system text the field is left out. The other messages keep
 * their order.
 */
export function encode(model: string, { messages, tools }: TextModelRequest): object {
  const system = messages
    .flatMap(message => (message.role === 'system' ? [message.content] : []))
    .join('\n\n');
  return {
    model,
    max_tokens: longestAnswerTokens,
    ...(system ? { system } : {}),
    messages: messages.filter(({ role }) => role !== 'system').map(encodeMessage),
    tools: tools.map(({ name, description, inputSchema }) => ({
      name,
      description,
      input_schema: inputSchema,
    })),
  };
}

function encodeMessage(message: TextModelMessage): object {
  if (message.role === 'tool') {
    const { toolCallId, result } = message;
    // Any status but "completed", even a missing one, marks the result as an error.
    const failed = result.status === 'completed' ? {} : { is_error: true };
    const block = {
      type: 'tool_result',
      tool_use_id: toolCallId,
      content: JSON.stringify(result),
      ...failed,
    };
    // A tool's result goes back under the user role, tied to its call by tool_use_id alone; the
    // tool's name isn't sent.
    return { role: 'user', content: [block] };
  }
  // Only an assistant message with a toolCalls list needs blocks; the others keep their content as
  // a plain string.
  if (message.role !== 'assistant' || !message.toolCalls)
    return { role: message.role, content: message.content ?? '' };
  const { content, toolCalls } = message;
  // Other vendors' models often say nothing beside their calls, and this one refuses an empty text.
  const text = content?.trim() ? [{ type: 'text', text: content }] : [];
  const calls = toolCalls.map(({ id, name, arguments: input }) => ({ type: 'tool_use', id, name, input }));
  return { role: 'assistant', content: [...text, ...calls] };
}

/**
 * Text blocks are joined without a separator, and calls keep the order of their blocks. A block of
 * any other type fails the whole reply.
 */
export function decode(reply: unknown): TextModelResponse {
  const content = isRecord(reply) ? reply.content : undefined;
  if (!Array.isArray(content) || content.length === 0)
    throw new Error('Text model returned an invalid Anthropic response.');
  const texts: string[] = [];
  // Checks each call as it is added, so a repeated id throws in the middle of the loop.
  const collected = collectCalls();
  for (const block of content as unknown[]) {
    if (!isRecord(block)) throw new Error('Text model returned an invalid Anthropic content block.');
    if (block.type === 'text') {
      if (typeof block.text !== 'string') throw new Error('Text model returned malformed Anthropic text.');
      texts.push(block.text);
    } else if (block.type === 'tool_use') collected.add(block.id, block.name, block.input);
    else throw new Error('Text model returned an unsupported Anthropic content block.');
  }
  // Without calls the text is the whole answer, so textResponse refuses it if it is blank.
  if (collected.calls.length === 0) return textResponse(texts.join(''));
  return {
    type: 'tool-calls',
    toolCalls: collected.calls,
    ...(texts.length > 0 ? { text: texts.join('') } : {}),
  };
}
