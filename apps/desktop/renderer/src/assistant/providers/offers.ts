/** Where models are, and what their addresses look like. */
import type { ProviderAdapter } from '../../../../protocol/providers';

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

const hasScheme = (address: string) => address.includes('://');

/** Few people type how an address begins. */
export const withScheme = (address: string): string =>
  hasScheme(address) ? address : `${isLocalEndpoint(address) ? 'http' : 'https'}://${address}`;

/** On this computer or in the same house, where most ask for no key. */
export function isLocalEndpoint(baseUrl = ''): boolean {
  const address = hasScheme(baseUrl) ? baseUrl : `http://${baseUrl}`;
  if (!URL.canParse(address)) return false;
  const { hostname } = new URL(address);
  return (
    ['localhost', '[::1]'].includes(hostname) ||
    /\.local$|^(127|10)(\.\d+){3}$|^192\.168(\.\d+){2}$|^172\.(1[6-9]|2\d|3[01])(\.\d+){2}$/.test(hostname)
  );
}
