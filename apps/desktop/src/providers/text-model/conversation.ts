/** A conversation with a model that may use tools, as no vendor writes it. */
import { isRecord } from '../../../protocol/check';

/**
 * Readonly all the way down, so a value that was checked once can't be changed through this type.
 */
export type JsonValue = string | number | boolean | null | readonly JsonValue[] | JsonObject;
export interface JsonObject {
  readonly [name: string]: JsonValue;
}

export interface TextModelTool {
  name: string;
  description: string;
  /** Of its arguments. */
  inputSchema: JsonObject;
}

export interface TextModelToolCall {
  id: string;
  name: string;
  /**
   * Already parsed; an encoder whose vendor wants a string must serialize it.
   */
  arguments: JsonObject;
}

export type TextModelMessage =
  | { role: 'system' | 'user'; content: string }
  | { role: 'assistant'; content?: string; toolCalls?: readonly TextModelToolCall[] }
  /** Its `status` is "completed" where all went well. */
  | { role: 'tool'; toolCallId: string; name: string; result: JsonObject };

export interface TextModelRequest {
  messages: readonly TextModelMessage[];
  tools: readonly TextModelTool[];
}

/**
 * Callers tell the two apart by type. Text beside tool calls is optional and, unlike a text
 * answer, may be blank.
 */
export type TextModelResponse =
  | { type: 'text'; text: string }
  | { type: 'tool-calls'; toolCalls: readonly TextModelToolCall[]; text?: string };

export function isStrictJsonValue(value: unknown): value is JsonValue {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return true;
  if (typeof value === 'number') return Number.isFinite(value);
  // Arrays are checked entry by entry, and whatever is left must be an object. The two functions
  // call each other until they reach plain values, so [1, [Infinity]] fails at the inner number.
  return Array.isArray(value) ? value.every(isStrictJsonValue) : isJsonObject(value);
}

export const isJsonObject = (value: unknown): value is JsonObject =>
  isRecord(value) && Object.values(value).every(isStrictJsonValue);

const isWord = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
const isText = (value: unknown) => typeof value === 'string';

function check(ok: boolean, message: string): asserts ok {
  if (!ok) throw new Error(message);
}

/**
 * Must run before a request is encoded, since the encoders read these fields without checks. Empty
 * lists of messages and tools pass.
 */
export function validateRequest(request: TextModelRequest): void {
  const fits = isRecord(request) && Array.isArray(request.messages) && Array.isArray(request.tools);
  check(fits, 'Text model request is malformed.');
  for (const message of request.messages) {
    // Either a phrase that completes the error message or false, so the message is only of use
    // when the check fails.
    const fault = faultOf(message);
    check(!fault, `Text model request contains ${fault}.`);
  }
  for (const tool of request.tools)
    check(
      isRecord(tool) && isWord(tool.name) && isText(tool.description) && isJsonObject(tool.inputSchema),
      'Text model request contains a malformed tool.',
    );
}

/**
 * Reports the fault instead of throwing. The cases use "not valid && phrase", which gives false
 * for a sound message.
 */
function faultOf(message: TextModelMessage): string | false {
  if (!isRecord(message)) return 'a malformed message';
  switch (message.role) {
    case 'system':
    case 'user':
      return !isText(message.content) && 'malformed message content';
    case 'assistant': {
      const { content, toolCalls = [] } = message;
      if (content !== undefined && !isText(content)) return 'malformed assistant content';
      // Stops at the first test that fails, so ids are compared only once every entry is known to
      // be a call.
      const areCalls = Array.isArray(toolCalls) && toolCalls.every(isCall) && haveOwnIds(toolCalls);
      return !areCalls && 'malformed or duplicate tool calls';
    }
    case 'tool': {
      const { toolCallId, name, result } = message;
      // The result must be an object, but its status isn't checked here.
      return !(isWord(toolCallId) && isWord(name) && isJsonObject(result)) && 'malformed tool result';
    }
    default:
      return 'an unsupported message role';
  }
}

const isCall = (call: unknown) =>
  isRecord(call) && isWord(call.id) && isWord(call.name) && isJsonObject(call.arguments);

const haveOwnIds = (calls: readonly TextModelToolCall[]) =>
  new Set(calls.map(({ id }) => id)).size === calls.length;

// What a model answers

/** Takes the calls of one answer, each with an id of its own. */
export function collectCalls(): {
  calls: TextModelToolCall[];
  add(id: unknown, name: unknown, input: unknown): void;
} {
  // The returned object exposes this same array, so a caller adds every call first and then reads
  // calls.
  const calls: TextModelToolCall[] = [];
  return {
    calls,
    add(id, name, input) {
      // The id and name arrive as unknown; this check and the next narrow them, so the push needs
      // no casts. A refused call throws before it is stored.
      check(
        isWord(id) && !calls.some(call => call.id === id) && isWord(name),
        'Text model returned missing or duplicate tool-call ids.',
      );
      check(isJsonObject(input), 'Text model returned malformed tool-call arguments.');
      calls.push({ id, name, arguments: input });
    },
  };
}

export function textResponse(text: unknown): TextModelResponse {
  // Also refuses null and whitespace, but returns accepted text untrimmed.
  check(isWord(text), 'Text model returned no assistant text.');
  return { type: 'text', text };
}
