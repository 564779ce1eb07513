/** OpenAI's ways, which most vendors and local servers share. */
import { isRecord } from '../../../protocol/check';
import { listIn, memberOf, parsed, textOf } from './read';
import type { SpeechVendor, TextModelMessage, TextVendor, TranscriptionVendor } from './vendor';

export const chatCompletions: TextVendor = {
  path: '/chat/completions',
  // A system message without content is left out; messages of other roles stay even when they are
  // empty.
  encode: (model, { messages, tools, maxTokens, temperature }) => ({
    model,
    max_tokens: maxTokens,
    temperature,
    messages: messages.filter(message => message.role !== 'system' || message.content).map(encodeMessage),
    // Some refuse an empty list.
    ...(tools.length > 0 && {
      tools: tools.map(({ name, description, inputSchema }) => ({
        type: 'function',
        function: { name, description, parameters: inputSchema },
      })),
    }),
  }),
  // Nothing here relies on `object` throwing. The readers turn whatever is odd into undefined or
  // an empty list, so a reply still comes out after a fault was told.
  decode(reply, object) {
    const choices = listIn(reply, 'choices');
    if (choices.length !== 1) object('an invalid OpenAI response');
    const message = memberOf(choices[0], 'message');
    if (!isRecord(message)) object('an invalid OpenAI message');
    // An answer that only calls tools may have null here. It counts as no text, not as a fault.
    const content = memberOf(message, 'content') ?? undefined;
    if (content !== undefined && typeof content !== 'string') object('invalid OpenAI message content');
    // Some say of a plain answer that it holds no calls.
    const calls = memberOf(message, 'tool_calls') ?? [];
    if (!Array.isArray(calls)) object('invalid OpenAI tool calls');
    return {
      ...(typeof content === 'string' && { text: createThoughtFilter()(content) }),
      calls: listIn(message, 'tool_calls').map(call => {
        const called = memberOf(call, 'function');
        // Arguments arrive as JSON within a string. Broken ones become an undefined `input`
        // without a fault, so whoever takes the calls must check it.
        const input = parsed(memberOf(called, 'arguments'));
        return { id: memberOf(call, 'id'), name: memberOf(called, 'name'), input };
      }),
    };
  },
  listen() {
    // The filter remembers what it has seen of one answer, so each `listen` needs its own.
    const leaveOutThoughts = createThoughtFilter();
    return event =>
      leaveOutThoughts(textOf(memberOf(memberOf(listIn(event, 'choices')[0], 'delta'), 'content')));
  },
};

/** Some models on people's own computers think aloud before they answer, and the pet would say all of it. */
function createThoughtFilter(): (piece: string) => string {
  // What was held back until the answer has begun. When a long thought is cut down, its opening
  // tag is put back so that the pattern still matches, and its last eight characters stay, so that
  // a closing tag split between two pieces is found.
  let before = '';
  let hasBegun = false;
  return piece => {
    if (hasBegun) return piece;
    before += piece;
    // A thought that is still open is taken away up to the end of the text. "<thi", "nk>hm" and
    // "</think> Hi" give "", "" and "Hi".
    const answer = before.replace(/^\s*<think>[\s\S]*?(<\/think>\s*|$)/, '');
    // A piece such as "<th" may still become the tag, so it waits. Once anything else shows up,
    // later pieces pass unchanged, tags and all.
    hasBegun = answer.trim() !== '' && !'<think>'.startsWith(answer.trim());
    if (hasBegun) return answer;
    // Thoughts can be very long, and only their end is still looked for.
    if (before.length > 4096 && !before.includes('</think>'))
      before = `<think>${before.slice(-'</think>'.length)}`;
    return '';
  };
}

function encodeMessage(message: TextModelMessage): object {
  if (message.role === 'tool')
    return {
      role: 'tool',
      tool_call_id: message.toolCallId,
      name: message.name,
      content: JSON.stringify(message.result),
    };
  if (message.role !== 'assistant') return { role: message.role, content: message.content };
  // An assistant message without text says so with null instead of lacking the member.
  const { content = null, toolCalls } = message;
  if (!toolCalls) return { role: 'assistant', content };
  // The reverse of `decode`: arguments go out as JSON within a string.
  const calls = toolCalls.map(({ id, name, arguments: input }) => ({
    id,
    type: 'function',
    function: { name, arguments: JSON.stringify(input) },
  }));
  return { role: 'assistant', content, tool_calls: calls };
}

export const transcriptions: TranscriptionVendor = { path: '/audio/transcriptions', modelField: 'model' };

export const speech: SpeechVendor = {
  path: () => '/audio/speech',
  encode: (model, input, { voice, rate: speed }) => ({ model, input, voice, response_format: 'mp3', speed }),
};
