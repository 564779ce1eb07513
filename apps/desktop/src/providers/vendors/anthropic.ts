/** Messages in blocks, as Anthropic speaks them. */
import { isRecord } from '../../../protocol/check';
import { listIn, memberOf, textOf } from './read';
import type { TextModelMessage, TextReply, TextVendor } from './vendor';

export const messages: TextVendor = {
  path: '/v1/messages',
  headers: { 'anthropic-version': '2023-06-01' },
  // The request's own maxTokens wins over usualTokens: 1000 and 4096 give 1000, and an absent one
  // gives 4096. An undefined temperature disappears when the body is turned into JSON.
  encode(model, { messages, tools, maxTokens, usualTokens, temperature }) {
    // Kept as a list, so that the system field depends on whether there are such messages, not on
    // what they say.
    const system = messages.flatMap(message => (message.role === 'system' ? [message.content] : []));
    return {
      model,
      max_tokens: maxTokens ?? usualTokens,
      temperature,
      ...(system.length > 0 && { system: system.join('\n\n') }),
      messages: messages.filter(({ role }) => role !== 'system').map(encodeMessage),
      // An empty list is refused.
      ...(tools.length > 0 && {
        tools: tools.map(({ name, description, inputSchema }) => ({
          name,
          description,
          input_schema: inputSchema,
        })),
      }),
    };
  },
  // Sorts blocks into text and calls, and reports a wrong shape through object, which throws when
  // the text model asks. The parts of a call are passed on unchecked; the text model checks them
  // afterwards.
  decode(reply, object) {
    const blocks = listIn(reply, 'content');
    if (blocks.length === 0) object('an invalid Anthropic response');
    const texts: string[] = [];
    const calls: TextReply['calls'] = [];
    for (const block of blocks) {
      // A block that is no record becomes an empty one, whose missing type leads to the objection
      // below.
      const { type, text, id, name, input } = isRecord(block) ? block : {};
      if (type === 'tool_use') calls.push({ id, name, input });
      else if (type === 'text' && typeof text === 'string') texts.push(text);
      // What a model thinks before it answers comes in blocks of its own.
      else if (type !== 'thinking' && type !== 'redacted_thinking')
        object('an unsupported Anthropic content block');
    }
    // Blocks of thinking, text "Hi" and one tool_use give the text "Hi" and one call. Without text
    // blocks the key is left out.
    return { ...(texts.length > 0 && { text: texts.join('') }), calls };
  },
  // Takes the text from the delta of a single event and keeps nothing between events.
  listen: () => event => textOf(memberOf(memberOf(event, 'delta'), 'text')),
};

function encodeMessage(message: TextModelMessage): object {
  if (message.role === 'tool') {
    const { toolCallId, result } = message;
    // Only "completed" counts as success; every other status sets is_error.
    const failed = result.status === 'completed' ? {} : { is_error: true };
    const block = {
      type: 'tool_result',
      tool_use_id: toolCallId,
      content: JSON.stringify(result),
      ...failed,
    };
    // This format has no tool role, so the result travels as a user message.
    return { role: 'user', content: [block] };
  }
  if (message.role !== 'assistant' || !message.toolCalls)
    return { role: message.role, content: message.content ?? '' };
  const { content, toolCalls } = message;
  // Other vendors' models often say nothing beside their calls, and this one refuses an empty text.
  const text = content?.trim() ? [{ type: 'text', text: content }] : [];
  const calls = toolCalls.map(({ id, name, arguments: input }) => ({ type: 'tool_use', id, name, input }));
  return { role: 'assistant', content: [...text, ...calls] };
}
