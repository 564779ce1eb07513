/** The voices that vendors are known for, and what each calls them. */
import { type ProviderAdapter, providerDefinition } from '../../../../protocol/providers';
import type { MessageKey } from '../../../../src/i18n';

interface VoicePreset {
  id: string;
  label: string;
  description?: string;
}

interface VoiceOffer {
  presets: readonly VoicePreset[];
  labelKey: MessageKey;
  placeholderKey: MessageKey;
  hintKey: MessageKey;
}

const voice = (id: string, label: string, description?: string): VoicePreset => ({
  id,
  label,
  ...(description && { description }),
});

export const voiceOffers: Partial<Record<ProviderAdapter, VoiceOffer>> = {
  'elevenlabs-tts': {
    presets: [
      voice('od84OdVweqzO3t6kKlWT', 'Pete'),
      voice('21m00Tcm4TlvDq8ikWAM', 'Rachel', 'Calm & friendly'),
      voice('AZnzlk1XvdvUeBnXmlld', 'Domi', 'Strong & expressive'),
      voice('EXAVITQu4vr4xnSDxMaL', 'Bella', 'Warm & natural'),
      voice('ErXwobaYiN019PkySvjV', 'Antoni', 'Soft & pleasant'),
      voice('MF3mGyEYCl7XYWbV9V6O', 'Elli', 'Youthful & lively'),
      voice('TxGEqnHWrfWFTfGW9XjX', 'Josh', 'Deep & resonant'),
      voice('VR6AewLTigWG4xSOukaG', 'Arnold', 'Crisp & clear'),
      voice('pNInz6obpgDQGcFmaJgB', 'Adam', 'Warm narration'),
    ],
    labelKey: 'settings.providers.field.voiceId',
    placeholderKey: 'settings.providers.field.voiceElevenLabsPlaceholder',
    hintKey: 'settings.providers.field.voiceElevenLabsHint',
  },
  'openai-compatible-speech': {
    presets: [
      voice('alloy', 'Alloy', 'Neutral & balanced'),
      voice('echo', 'Echo', 'Warm & rounded'),
      voice('fable', 'Fable', 'Expressive & dynamic'),
      voice('onyx', 'Onyx', 'Deep & authoritative'),
      voice('nova', 'Nova', 'Bright & energetic'),
      voice('shimmer', 'Shimmer', 'Clear & melodic'),
      voice('ash', 'Ash', 'Subtle & gentle'),
      voice('coral', 'Coral', 'Warm & conversational'),
      voice('sage', 'Sage', 'Calm & thoughtful'),
    ],
    labelKey: 'settings.providers.field.voiceName',
    placeholderKey: 'settings.providers.field.voiceOpenAiPlaceholder',
    hintKey: 'settings.providers.field.voiceOpenAiHint',
  },
  'minimax-tts': {
    presets: [
      voice('English_expressive_narrator', 'Expressive Narrator', 'Expressive English'),
      voice('English_gentle_storyteller', 'Gentle Storyteller', 'Gentle narration'),
      voice('English_lively_youth', 'Lively Youth', 'Young & energetic'),
      voice('English_warm_companion', 'Warm Companion', 'Warm companion'),
      voice('Japanese_sweet_companion', 'Sweet Companion (JA)', 'Japanese conversational'),
      voice('Chinese_expressive_narrator', 'Expressive Narrator (ZH)', 'Chinese expressive'),
    ],
    labelKey: 'settings.providers.field.voiceId',
    placeholderKey: 'settings.providers.field.voiceMiniMaxPlaceholder',
    hintKey: 'settings.providers.field.voiceMiniMaxHint',
  },
};

export const presetOf = (adapter: ProviderAdapter, id: string): VoicePreset | undefined =>
  voiceOffers[adapter]?.presets.find(preset => preset.id === id);

/** Who speaks, for people: not by the vendor's number for them. */
export const voiceNameOf = (adapter: ProviderAdapter, id = ''): string => presetOf(adapter, id)?.label ?? id;

/** A voice that was written by hand survives a change of vendor. */
export function voiceFor(
  adapter: ProviderAdapter,
  before: { adapter: ProviderAdapter; voice: string },
): string {
  const { defaultVoice = '' } = providerDefinition(adapter);
  const isOwn = before.voice !== '' && !presetOf(before.adapter, before.voice);
  return defaultVoice && isOwn ? before.voice : defaultVoice;
}
