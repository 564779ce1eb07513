/** Chat completions, as most vendors and local servers speak them. */
import { isRecord } from '../../../protocol/check';
import {
  collectCalls,
  type TextModelMessage,
  type TextModelRequest,
  type TextModelResponse,
  textResponse,
} from './conversation';

export const path = '/chat/completions';

export const encode = (model: string, { messages, tools }: TextModelRequest) => ({
  model,
  messages: messages.map(encodeMessage),
  // Also when there are none.
  tools: tools.map(({ name, description, inputSchema }) => ({
    type: 'function',
    function: { name, description, parameters: inputSchema },
  })),
});

function encodeMessage(message: TextModelMessage): object {
  if (message.role === 'tool')
    return {
      role: 'tool',
      tool_call_id: message.toolCallId,
      name: message.name,
      content: JSON.stringify(message.result),
    };
  if (message.role !== 'assistant') return { role: message.role, content: message.content };
  const { content = null, toolCalls } = message;
  if (!toolCalls) return { role: 'assistant', content };
  const calls = toolCalls.map(({ id, name, arguments: input }) => ({
    id,
    type: 'function',
    function: { name, arguments: JSON.stringify(input) },
  }));
  return { role: 'assistant', content, tool_calls: calls };
}

function recordOf(value: unknown, what: string): Record<string, unknown> {
  if (!isRecord(value)) throw new Error(`Text model returned an invalid OpenAI ${what}.`);
  return value;
}

export function decode(reply: unknown): TextModelResponse {
  const choices = isRecord(reply) ? reply.choices : undefined;
  if (!Array.isArray(choices) || choices.length !== 1)
    throw new Error('Text model returned an invalid OpenAI response.');
  const message = recordOf(recordOf(choices[0], 'choice').message, 'message');
  const { content = null, tool_calls: calls } = message;
  if (content !== null && typeof content !== 'string')
    throw new Error('Text model returned invalid OpenAI message content.');
  // Some servers say of a plain answer that it holds no calls.
  const list = calls ?? [];
  if (!Array.isArray(list)) throw new Error('Text model returned invalid OpenAI tool calls.');
  if (list.length === 0) return textResponse(content && withoutThoughts(content));

  const collected = collectCalls();
  for (const value of list) {
    const call = recordOf(value, 'tool call');
    const { name, arguments: input } = recordOf(call.function, 'function call');
    collected.add(call.id, name, parsed(input));
  }
  return { type: 'tool-calls', toolCalls: collected.calls, ...(content === null ? {} : { text: content }) };
}

/** Some models on people's own computers think aloud before they answer, and the pet would say all of it. */
const withoutThoughts = (text: string) => text.replace(/^\s*<think>[\s\S]*?<\/think>\s*/, '');

/** What is no JSON is no record either, and refused as such. */
function parsed(input: unknown): unknown {
  try {
    return typeof input === 'string' ? JSON.parse(input) : undefined;
  } catch {
    return undefined;
  }
}
