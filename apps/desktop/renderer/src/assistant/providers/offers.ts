/** Where models are, and what their addresses look like. */
import { isLocalEndpoint, type ProviderAdapter } from '../../../../protocol/providers';

export const customTemplateId = 'custom';

export const exampleUrls: Partial<Record<ProviderAdapter, string>> = {
  'openai-compatible-text': 'https://openrouter.ai/api/v1',
  'openai-realtime': 'https://api.openai.com/v1',
  'anthropic-text': 'https://api.anthropic.com',
  'openai-compatible-transcription': 'https://api.openai.com/v1',
  'elevenlabs-transcription': 'https://api.elevenlabs.io/v1',
  'minimax-tts': 'https://api.minimax.io/v1',
  'elevenlabs-tts': 'https://api.elevenlabs.io/v1',
  'openai-compatible-speech': 'https://api.openai.com/v1',
};

/** Few people type how an address begins. */
export const withScheme = (address: string): string =>
  address.includes('://') ? address : `${isLocalEndpoint(address) ? 'http' : 'https'}://${address}`;
