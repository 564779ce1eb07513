/** Every kind of vendor, by the adapter that a profile names. What speaks to models reads from here how. */
import {
  type ProviderAdapter,
  type ProviderRole,
  type providerCatalog,
  providerSupportsRole,
} from '../../../protocol/providers';
import { ProviderError } from '../transport';
import * as anthropic from './anthropic';
import * as elevenLabs from './elevenlabs';
import * as minimax from './minimax';
import * as openAi from './openai';
import type { SpeechVendor, TextVendor, TranscriptionVendor } from './vendor';

export { parsed } from './read';
export * from './vendor';

/**
 * Ties each role to the shape of its vendors, so the role given to vendorFor decides the type that
 * it returns.
 */
interface Vendors {
  text: TextVendor;
  stt: TranscriptionVendor;
  tts: SpeechVendor;
}

/**
 * The mapped type demands an entry for each adapter except system-tts, of the shape that its role
 * in the catalog calls for. A new adapter without one won't compile.
 */
const vendors: {
  [A in Exclude<ProviderAdapter, 'system-tts'>]: Vendors[(typeof providerCatalog)[A]['role']];
} = {
  'openai-compatible-text': openAi.chatCompletions,
  'openai-realtime': openAi.chatCompletions,
  'anthropic-text': anthropic.messages,
  'openai-compatible-transcription': openAi.transcriptions,
  'elevenlabs-transcription': elevenLabs.transcriptions,
  'minimax-tts': minimax.speech,
  'elevenlabs-tts': elevenLabs.speech,
  'openai-compatible-speech': openAi.speech,
};

export function vendorFor<R extends ProviderRole>(adapter: ProviderAdapter, role: R): Vendors[R] {
  if (adapter === 'system-tts' || !providerSupportsRole(adapter, role))
    throw new ProviderError(
      `Selected provider is not a ${names[role]} profile.`,
      'provider.role.unsupported',
    );
  // The compiler can't link adapter and role here; the check above is what makes this cast hold.
  return vendors[adapter] as Vendors[R];
}

/**
 * Undefined also for vendors that declare no headers, such as the ElevenLabs ones.
 */
export const headersFor = (adapter: ProviderAdapter): Record<string, string> | undefined =>
  adapter === 'system-tts' ? undefined : vendors[adapter].headers;

/**
 * For error messages only: the role stt reads "not a transcription profile".
 */
const names = { text: 'text', stt: 'transcription', tts: 'TTS' };
