/** The voices that vendors are known for, and what each calls them. */
import { type ProviderAdapter, providerDefinition } from '../../../../protocol/providers';
import type { MessageKey } from '../../../../src/i18n';

/**
 * `id` is what a profile holds as its voice, `label` what people read.
 */
interface VoicePreset {
  id: string;
  label: string;
  descriptionKey?: MessageKey;
}

/**
 * The presets are suggestions, not a limit: `voiceFor` reckons with ids that are in none of them.
 */
interface VoiceOffer {
  presets: readonly VoicePreset[];
  labelKey: MessageKey;
  placeholderKey: MessageKey;
  hintKey: MessageKey;
}

/**
 * Without a description the property is absent rather than undefined, as for Pete.
 */
const voice = (id: string, label: string, descriptionKey?: MessageKey): VoicePreset => ({
  id,
  label,
  ...(descriptionKey && { descriptionKey }),
});

/**
 * Adapters without an entry have no presets, so `presetOf` finds nothing for them and
 * `voiceNameOf` shows the id itself.
 */
export const voiceOffers: Partial<Record<ProviderAdapter, VoiceOffer>> = {
  'elevenlabs-tts': {
    presets: [
      voice('od84OdVweqzO3t6kKlWT', 'Pete'),
      voice('21m00Tcm4TlvDq8ikWAM', 'Rachel', 'providers.voice.calm'),
      voice('AZnzlk1XvdvUeBnXmlld', 'Domi', 'providers.voice.strong'),
      voice('EXAVITQu4vr4xnSDxMaL', 'Bella', 'providers.voice.warm'),
      voice('ErXwobaYiN019PkySvjV', 'Antoni', 'providers.voice.soft'),
      voice('MF3mGyEYCl7XYWbV9V6O', 'Elli', 'providers.voice.youthful'),
      voice('TxGEqnHWrfWFTfGW9XjX', 'Josh', 'providers.voice.deep'),
      voice('VR6AewLTigWG4xSOukaG', 'Arnold', 'providers.voice.crisp'),
      voice('pNInz6obpgDQGcFmaJgB', 'Adam', 'providers.voice.warmNarration'),
    ],
    labelKey: 'settings.providers.field.voiceId',
    placeholderKey: 'settings.providers.field.voiceElevenLabsPlaceholder',
    hintKey: 'settings.providers.field.voiceElevenLabsHint',
  },
  'openai-compatible-speech': {
    presets: [
      voice('alloy', 'Alloy', 'providers.voice.neutral'),
      voice('echo', 'Echo', 'providers.voice.rounded'),
      voice('fable', 'Fable', 'providers.voice.dynamic'),
      voice('onyx', 'Onyx', 'providers.voice.authoritative'),
      voice('nova', 'Nova', 'providers.voice.bright'),
      voice('shimmer', 'Shimmer', 'providers.voice.clear'),
      voice('ash', 'Ash', 'providers.voice.gentle'),
      voice('coral', 'Coral', 'providers.voice.conversational'),
      voice('sage', 'Sage', 'providers.voice.thoughtful'),
    ],
    labelKey: 'settings.providers.field.voiceName',
    placeholderKey: 'settings.providers.field.voiceOpenAiPlaceholder',
    hintKey: 'settings.providers.field.voiceOpenAiHint',
  },
  'minimax-tts': {
    presets: [
      voice('English_expressive_narrator', 'Expressive Narrator', 'providers.voice.english'),
      voice('English_gentle_storyteller', 'Gentle Storyteller', 'providers.voice.gentleNarration'),
      voice('English_lively_youth', 'Lively Youth', 'providers.voice.young'),
      voice('English_warm_companion', 'Warm Companion', 'providers.voice.companion'),
      voice('Japanese_sweet_companion', 'Sweet Companion (JA)', 'providers.voice.japanese'),
      voice('Chinese_expressive_narrator', 'Expressive Narrator (ZH)', 'providers.voice.chinese'),
    ],
    labelKey: 'settings.providers.field.voiceId',
    placeholderKey: 'settings.providers.field.voiceMiniMaxPlaceholder',
    hintKey: 'settings.providers.field.voiceMiniMaxHint',
  },
};

/**
 * Undefined has two causes: the adapter offers no presets, or the id isn't among them.
 */
export const presetOf = (adapter: ProviderAdapter, id: string): VoicePreset | undefined =>
  voiceOffers[adapter]?.presets.find(preset => preset.id === id);

/** Who speaks, for people: not by the vendor's number for them. */
export const voiceNameOf = (adapter: ProviderAdapter, id = ''): string => presetOf(adapter, id)?.label ?? id;

interface SystemVoice {
  name: string;
  /** As in `fr-CH`, though some say more than is allowed there. */
  language: string;
}

/**
 * The desktop's voices are mostly called by their language in English: people read it in their own. Those that speak it come
 * first.
 */
export function namedVoices(
  voices: readonly SystemVoice[],
  locale: string,
): { name: string; label: string }[] {
  // `fallback: 'none'` makes an unknown language undefined instead of echoing its code, which the
  // `??` and the `!spoken` below rely on. The English names serve only to recognize the language
  // in a voice's own name.
  const [own, english] = [locale, 'en'].map(
    one => new Intl.DisplayNames([one], { type: 'language', fallback: 'none' }),
  ) as [Intl.DisplayNames, Intl.DisplayNames];
  const named = voices.map(({ name, language }) => {
    // The language without region or variant: `en` for `en-US-NYC`.
    const [alone = ''] = language.split('-');
    // The full code comes first, as it can name the regional form, such as `anglais britannique`
    // for `en-GB`. The short one steps in where the full one has no name or is refused.
    const spoken = languageName(own, language) ?? languageName(own, alone);
    // As in `English (Lancaster)`.
    const [, ofLanguage, place] = /^([^(]+?)(?: \((.+)\))?$/.exec(name) ?? [];
    // `English (Lancaster)` splits into `English` and `Lancaster`, and the first is what `en` is
    // called in English. `Amélie` is no language's name, so that voice is known by a name of its
    // own.
    const isLanguage = ofLanguage === languageName(english, alone);
    // Only the first parts are compared, so a voice in `fr-CA` is one's own under `fr` as well as
    // under `fr-FR`.
    return { name, language, spoken, isLanguage, place, isOwn: alone === locale.split('-')[0] };
  });
  /** Others speak it in their own way, as their longer codes say. */
  const isPlain = (voice: (typeof named)[number]) =>
    voice.isLanguage &&
    named.every(
      other =>
        other === voice ||
        other.spoken !== voice.spoken ||
        (other.isLanguage && other.language.length > voice.language.length),
    );
  // The bare language goes to one voice at most among those with the same `spoken`. `en-GB` has 5
  // characters and `en-GB-X-GBCLAN` 14, so the first is `anglais britannique` and the second gets
  // its place in brackets. Two codes of equal length both get brackets, as does any voice that
  // shares its `spoken` with one called by a name of its own.
  return named
    .map(voice => {
      const { name, spoken, isLanguage, place, isOwn } = voice;
      // The place if the name is a language with one, else the whole name: `Lancaster`, but
      // `Amélie`.
      const detail = (isLanguage && place) || name;
      // Some are called by a word of programmers.
      const label = !spoken ? name.replaceAll('_', ' ') : isPlain(voice) ? spoken : `${spoken} (${detail})`;
      // `isOwn` comes along for the sort below, which puts one's own language first and then goes
      // by label in the reader's alphabet.
      return { name, label, isOwn };
    })
    .sort(
      (one, other) => Number(other.isOwn) - Number(one.isOwn) || one.label.localeCompare(other.label, locale),
    );
}

function languageName(names: Intl.DisplayNames, language: string): string | undefined {
  // `of` throws a RangeError for a code it can't parse. Caught here, one odd voice falls back to
  // its shorter code or its plain name instead of taking the whole list down.
  try {
    return names.of(language);
  } catch {
    return undefined;
  }
}

/** A voice that was written by hand survives a change of vendor. */
export function voiceFor(
  adapter: ProviderAdapter,
  before: { adapter: ProviderAdapter; voice: string },
): string {
  // An adapter without a usual voice gets an empty one, whatever was there before.
  const { defaultVoice = '' } = providerDefinition(adapter);
  // A preset belongs to its vendor and gives way to the new default: `alloy` doesn't outlive
  // `openai-compatible-speech`, while an id that isn't among that adapter's presets does.
  const isOwn = before.voice !== '' && !presetOf(before.adapter, before.voice);
  return defaultVoice && isOwn ? before.voice : defaultVoice;
}
