/** Asks the model that the user has chosen, and lets through only what is whole: text, or calls of tools. */
import type { ProviderOperationSnapshot, ProviderOperations } from '../service';
import { ProviderError, providerCodeOf } from '../transport';
import * as anthropic from './anthropic';
import { type TextModelRequest, type TextModelResponse, validateRequest } from './conversation';
import * as openAi from './openai';

export * from './conversation';

export interface TextModel {
  generate(request: TextModelRequest, signal?: AbortSignal): Promise<TextModelResponse>;
  /** Whether it may be sent, as this vendor gets it. */
  fits(request: TextModelRequest): boolean;
}

const longestRequest = 256 * 1024;
const longestResponse = 2 * 1024 * 1024;

/** For several requests to the model that is chosen now, whatever the user changes meanwhile. Fails where none can be used. */
export const beginTextOperation = async (
  provider: Pick<ProviderOperations, 'snapshot' | 'json'>,
): Promise<TextModel> => createTextModel(provider, await provider.snapshot('text'));

export function createTextModel(
  provider: Pick<ProviderOperations, 'json'>,
  snapshot: ProviderOperationSnapshot,
): TextModel {
  const { adapter, model } = snapshot.profile;
  const { path, encode, decode } = adapter === 'anthropic-text' ? anthropic : openAi;
  const fits = (request: TextModelRequest) =>
    Buffer.byteLength(JSON.stringify(encode(model, request))) <= longestRequest;
  return {
    fits,
    async generate(request, signal) {
      validateRequest(request);
      if (!fits(request)) throw new Error('Text model request is too large.');
      const body = encode(model, request);
      try {
        return decode(await provider.json(snapshot, path, body, { signal, maxBytes: longestResponse }));
      } catch (error) {
        const code = providerCodeOf(error);
        if (code === 'provider.cancelled') throw new ProviderError('Text model request was cancelled.', code);
        if (code === 'provider.timeout') throw new ProviderError('Text model request timed out.', code);
        throw error;
      }
    },
  };
}
