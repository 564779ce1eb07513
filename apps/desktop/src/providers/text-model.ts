/** Asks the model that the user has chosen, and lets through only what is whole: text, or calls of tools. */
import { isRecord } from '../../protocol/check';
import type { ProviderOperationSnapshot, ProviderOperations } from './service';
import { ProviderError, type ProviderErrorCode, providerCodeOf } from './transport';
import {
  type JsonObject,
  type JsonValue,
  type TextModelMessage,
  type TextModelTool,
  type TextModelToolCall,
  type TextReply,
  vendorFor,
} from './vendors';

export interface TextModelRequest {
  messages: readonly TextModelMessage[];
  tools: readonly TextModelTool[];
}

/**
 * A text answer is never blank, and tool calls come as a non-empty list with distinct ids. Text
 * beside calls isn't checked for content and may be blank.
 */
export type TextModelResponse =
  | { type: 'text'; text: string }
  | { type: 'tool-calls'; toolCalls: readonly TextModelToolCall[]; text?: string };

export interface TextModel {
  generate(request: TextModelRequest, signal?: AbortSignal): Promise<TextModelResponse>;
  /** Whether it may be sent, as this vendor gets it. */
  fits(request: TextModelRequest): boolean;
}

/**
 * Goes along with every request as a fallback: the Anthropic encoder sends it as max_tokens where
 * no maxTokens is given.
 */
const usualTokens = 4096;
/**
 * In bytes of the encoded JSON body, not in characters, so 262144 bytes still fit and one more
 * doesn't.
 */
const longestRequest = 256 * 1024;
const longestResponse = 2 * 1024 * 1024;

/** For several requests to the model that is chosen now, whatever the user changes meanwhile. Fails where none can be used. */
export const beginTextOperation = async (
  provider: Pick<ProviderOperations, 'snapshot' | 'json'>,
): Promise<TextModel> => createTextModel(provider, await provider.snapshot('text'));

/**
 * Adapter and model are read from the snapshot once, so every request of the returned model speaks
 * to the same vendor in the same form.
 */
export function createTextModel(
  provider: Pick<ProviderOperations, 'json'>,
  snapshot: ProviderOperationSnapshot,
): TextModel {
  const { adapter, model } = snapshot.profile;
  // Throws for an adapter that has no text role, so a wrong profile fails here and not at the
  // first request.
  const { path, encode, decode } = vendorFor(adapter, 'text');
  const bodyOf = (request: TextModelRequest) => encode(model, { ...request, usualTokens });
  // Measures the whole body, with the model name, the tool schemas and the vendor's own field
  // names. It doesn't validate, so a caller that asks before generate must pass a well-formed
  // request.
  const fits = (request: TextModelRequest) =>
    Buffer.byteLength(JSON.stringify(bodyOf(request))) <= longestRequest;
  return {
    fits,
    async generate(request, signal) {
      validateRequest(request);
      // Comes after validation, because encoding reads fields of each message and tool. Both
      // checks stand outside the try and fail before anything is sent.
      if (!fits(request)) throw new Error('Text model request is too large.');
      try {
        const reply = await provider.json(snapshot, path, bodyOf(request), {
          signal,
          maxBytes: longestResponse,
        });
        // Two stages refuse differently: decode reports a wrong shape as foreign, while responseOf
        // reports a well-shaped but useless answer as unusable.
        return responseOf(decode(reply, refuseStranger));
      } catch (error) {
        // Undefined for errors that aren't a ProviderError, and those pass on unchanged.
        // Cancellation and timeout keep their code and only get a message that names the text
        // model.
        const code = providerCodeOf(error);
        if (code === 'provider.cancelled') throw new ProviderError('Text model request was cancelled.', code);
        if (code === 'provider.timeout') throw new ProviderError('Text model request timed out.', code);
        throw error;
      }
    },
  };
}

// What a model answers

function refuse(fault: string, code: ProviderErrorCode = 'provider.response.unusable'): never {
  throw new ProviderError(`Text model returned ${fault}.`, code);
}
/** What answers there, answers in no way that a model would. */
const refuseStranger = (fault: string) => refuse(fault, 'provider.response.foreign');

function responseOf({ text, calls }: TextReply): TextModelResponse {
  // Only the test trims: " Hi " is returned with its spaces, while "  " is refused.
  if (calls.length === 0) return text?.trim() ? { type: 'text', text } : refuse('no assistant text');
  const toolCalls: TextModelToolCall[] = [];
  // One bad call refuses the whole answer, so a caller never gets part of the list. Ids "a", "b",
  // "a" fail at the third call.
  for (const { id, name, input } of calls) {
    if (!isWord(id) || !isWord(name) || toolCalls.some(call => call.id === id))
      refuse('missing or duplicate tool-call ids');
    if (!isJsonObject(input)) refuse('malformed tool-call arguments');
    toolCalls.push({ id, name, arguments: input });
  }
  // Spreading false adds nothing, so the text key is missing, not undefined, where the model sent
  // no text.
  return { type: 'tool-calls', toolCalls, ...(text !== undefined && { text }) };
}

// What it is asked

export function isStrictJsonValue(value: unknown): value is JsonValue {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return true;
  // NaN and the infinities have no JSON form, and JSON.stringify would silently turn them into
  // null.
  if (typeof value === 'number') return Number.isFinite(value);
  return Array.isArray(value) ? value.every(isStrictJsonValue) : isJsonObject(value);
}

/**
 * Calls back into isStrictJsonValue for each field, so the check reaches any depth: { a: [1, { b:
 * NaN }] } fails because of the innermost number. An object without fields passes.
 */
export const isJsonObject = (value: unknown): value is JsonObject =>
  isRecord(value) && Object.values(value).every(isStrictJsonValue);

const isWord = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
const isText = (value: unknown) => typeof value === 'string';

/**
 * The asserts clause lets the compiler narrow types after the call, which a plain boolean helper
 * wouldn't do.
 */
function check(ok: boolean, message: string): asserts ok {
  if (!ok) throw new Error(message);
}

/**
 * Throws at the first fault and changes nothing. Each message is checked by itself, so the order
 * of roles isn't looked at.
 */
export function validateRequest(request: TextModelRequest): void {
  const fits = isRecord(request) && Array.isArray(request.messages) && Array.isArray(request.tools);
  check(fits, 'Text model request is malformed.');
  for (const message of request.messages) {
    const fault = faultOf(message);
    check(!fault, `Text model request contains ${fault}.`);
  }
  for (const tool of request.tools)
    check(
      isRecord(tool) && isWord(tool.name) && isText(tool.description) && isJsonObject(tool.inputSchema),
      'Text model request contains a malformed tool.',
    );
}

function faultOf(message: TextModelMessage): string | false {
  if (!isRecord(message)) return 'a malformed message';
  switch (message.role) {
    case 'system':
    case 'user':
      return !isText(message.content) && 'malformed message content';
    case 'assistant': {
      // The default covers only an absent list; null stays null and is refused below.
      const { content, toolCalls = [] } = message;
      if (content !== undefined && !isText(content)) return 'malformed assistant content';
      // The order matters: haveOwnIds reads the id of each entry, so isCall must have accepted
      // them all before.
      const areCalls = Array.isArray(toolCalls) && toolCalls.every(isCall) && haveOwnIds(toolCalls);
      return !areCalls && 'malformed or duplicate tool calls';
    }
    case 'tool': {
      const { toolCallId, name, result } = message;
      return !(isWord(toolCallId) && isWord(name) && isJsonObject(result)) && 'malformed tool result';
    }
    default:
      // The types allow no other role, so this catches values that got past them at run time.
      return 'an unsupported message role';
  }
}

const isCall = (call: unknown) =>
  isRecord(call) && isWord(call.id) && isWord(call.name) && isJsonObject(call.arguments);

/**
 * A set drops repeats: ids "a", "b", "a" leave a size of 2 against a length of 3.
 */
const haveOwnIds = (calls: readonly TextModelToolCall[]) =>
  new Set(calls.map(({ id }) => id)).size === calls.length;
