/** Speech that comes as hexadecimal digits within JSON. */
import { isRecord } from '../../../protocol/check';
import { ProviderError } from '../transport';
import type { SpeechVendor } from './vendor';

/**
 * Counted in decoded bytes. Hexadecimal spends two digits on a byte, so the text of the audio may
 * have twice as many: 134,217,728.
 */
const longestAudio = 64 * 1024 * 1024;

export const speech: SpeechVendor = {
  path: () => '/t2a_v2',
  encode: (model, text, { voice, rate: speed }) => ({
    model,
    text,
    stream: false,
    output_format: 'hex',
    audio_setting: { format: 'mp3' },
    voice_setting: { voice_id: voice, speed },
  }),
  longestReply: 2 * longestAudio + 16 * 1024,
  decode(reply) {
    // A reply that is no object gets past the status check, as both names are undefined, and fails
    // at the audio instead.
    const { base_resp: outcome, data } = isRecord(reply) ? reply : {};
    if (isRecord(outcome) && outcome.status_code !== undefined && outcome.status_code !== 0)
      throw new ProviderError('MiniMax speech synthesis failed.', 'provider.response.invalid');
    const audio = isRecord(data) && data.status === 2 ? data.audio : undefined;
    // `Buffer.from` would cut the audio short at a bad or odd digit without a word, so the digits
    // are checked first. An empty string fails here too.
    if (typeof audio !== 'string' || audio.length % 2 !== 0 || !/^[\da-f]+$/i.test(audio))
      throw new ProviderError('MiniMax returned invalid speech audio.', 'provider.response.invalid');
    if (audio.length > 2 * longestAudio)
      throw new ProviderError('MiniMax speech audio is too large.', 'provider.response.too_large');
    return Buffer.from(audio, 'hex');
  },
};
