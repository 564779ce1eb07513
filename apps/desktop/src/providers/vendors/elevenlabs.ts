/*
 * Describes requests for transcription and speech: the voice goes into the path, text and model
 * into the body.
 */
import type { SpeechVendor, TranscriptionVendor } from './vendor';

export const transcriptions: TranscriptionVendor = { path: '/speech-to-text', modelField: 'model_id' };

export const speech: SpeechVendor = {
  path: voice => `/text-to-speech/${encodeURIComponent(voice)}`,
  // Without a rate, voice_settings is left out.
  encode: (model, text, { rate: speed }) => ({
    text,
    model_id: model,
    ...(speed !== undefined && { voice_settings: { speed } }),
  }),
};
