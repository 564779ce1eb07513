/** Asks the model that the user has chosen, and lets through only what is whole: text, or calls of tools. */
import type { ProviderOperationSnapshot, ProviderOperations } from '../service';
import { ProviderError, providerCodeOf } from '../transport';
import * as anthropic from './anthropic';
import { type TextModelRequest, type TextModelResponse, validateRequest } from './conversation';
import * as openAi from './openai';

export * from './conversation';

export interface TextModel {
  generate(request: TextModelRequest, signal?: AbortSignal): Promise<TextModelResponse>;
}

export interface TextModelClient extends TextModel {
  /** For several requests to the model that is chosen now. */
  beginOperation(): Promise<TextModel>;
}

const longestRequest = 256 * 1024;
const longestResponse = 2 * 1024 * 1024;

export function createTextModelClient(
  provider: Pick<ProviderOperations, 'snapshot' | 'json'>,
): TextModelClient {
  const beginOperation = async () => createTextModel(provider, await provider.snapshot('text'));
  return {
    beginOperation,
    generate: async (request, signal) => (await beginOperation()).generate(request, signal),
  };
}

export function createTextModel(
  provider: Pick<ProviderOperations, 'json'>,
  snapshot: ProviderOperationSnapshot,
): TextModel {
  const { adapter, model } = snapshot.profile;
  const { path, encode, decode } = adapter === 'anthropic-text' ? anthropic : openAi;
  return {
    async generate(request, signal) {
      validateRequest(request);
      const body = encode(model, request);
      if (Buffer.byteLength(JSON.stringify(body)) > longestRequest)
        throw new Error('Text model request is too large.');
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
