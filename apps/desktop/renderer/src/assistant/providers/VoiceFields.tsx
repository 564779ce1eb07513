/** Who speaks: a voice of the desktop, or one of a vendor's. */
import { useState } from 'react';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import { useI18n } from '../../app/i18n';
import { Field } from '../../kit/sections';
import type { Draft } from './draft';
import { useSystemVoices } from './use-system-voices';
import { presetOf, voiceOffers } from './voices';

/**
 * The patch can hold nothing but the voice, so these fields cannot touch the rest of the draft.
 */
type Props = { api: ControlCenterApi; draft: Draft; onChange(patch: Pick<Draft, 'voice'>): void };

/**
 * Marks the entry for a voice written by hand. Both selects check for it before calling
 * `onChange`, so picking that entry never puts this marker into the draft.
 */
const custom = '__custom__';

/**
 * The desktop's voices have a component of their own because they need further hooks; called here
 * after a condition, those would break React's order of hooks.
 */
export function VoiceFields(props: Props) {
  const { adapter, voice } = props.draft;
  const { t } = useI18n();
  const offer = voiceOffers[adapter];
  if (adapter === 'system-tts') return <SystemVoiceFields {...props} />;
  // An adapter without an entry in `voiceOffers` gets no voice fields at all.
  if (!offer) return null;
  // Worked out from the draft, not remembered: typing the id of a preset into the text field moves
  // the select to that preset, and changing one letter moves it back to the custom entry.
  const isPreset = presetOf(adapter, voice) !== undefined;
  return (
    <>
      <Field caption={t('settings.providers.field.voicePresets')}>
        <select
          value={isPreset ? voice : custom}
          onChange={({ target }) => target.value !== custom && props.onChange({ voice: target.value })}
        >
          <option value={custom}>
            {t(
              isPreset
                ? 'settings.providers.field.voicePresetCustomOption'
                : 'settings.providers.field.voicePresetCustomActive',
            )}
          </option>
          {offer.presets.map(({ id, label, descriptionKey }) => (
            <option key={id} value={id}>
              {descriptionKey ? `${label} (${t(descriptionKey)})` : label}
            </option>
          ))}
        </select>
      </Field>
      <Field caption={t(offer.labelKey)}>
        <input
          className="text-field code-field"
          maxLength={128}
          spellCheck={false}
          placeholder={t(offer.placeholderKey)}
          value={voice}
          onChange={event => props.onChange({ voice: event.target.value })}
        />
      </Field>
      <p className="hint editor-hint">{t(offer.hintKey)}</p>
    </>
  );
}

/**
 * The draft holds the voice's name, and the list only supplies labels. An empty name stands for
 * the desktop's default voice.
 */
function SystemVoiceFields({ api, draft: { voice }, onChange }: Props) {
  const { t } = useI18n();
  const voices = useSystemVoices(api, true);
  // The voice alone cannot tell that someone asked to write one, since it may still be empty or a
  // listed name at that moment. This flag keeps the text field open then.
  const [isCustom, setCustom] = useState(false);

  // The comparison is exact: with 'Anna' in the list, 'Anna ' is unknown and stays in the text
  // field. Blank text is not unknown.
  const isUnknown = voice.trim() !== '' && !voices?.some(({ name }) => name === voice);
  // Before the list arrives, any voice that is not blank looks unknown. Waiting for the list keeps
  // the text field from flashing up; meanwhile the select carries an extra option with the bare
  // name, so that its value has a match.
  const isWritten = voices !== undefined && (isCustom || isUnknown);
  return (
    <>
      <Field caption={t('settings.providers.field.voice')}>
        <select
          // Screen readers only ever hear of the options that a list began with.
          key={voices?.length}
          value={isWritten ? custom : voice}
          onChange={({ target }) => {
            // Picking the custom entry leaves the draft as it is, so the text field opens with the
            // current voice. Picking any other entry clears the flag and sets the voice.
            setCustom(target.value === custom);
            if (target.value !== custom) onChange({ voice: target.value });
          }}
        >
          <option value="">{t('settings.providers.field.voiceSystemDefault')}</option>
          {!voices && voice && <option value={voice}>{voice}</option>}
          {voices?.map(({ name, label }) => (
            <option key={name} value={name}>
              {label}
            </option>
          ))}
          <option value={custom}>{t('settings.providers.field.voiceCustomSystem')}</option>
        </select>
      </Field>
      {isWritten && (
        <Field caption={t('settings.providers.field.voiceCustomSystemLabel')}>
          <input
            className="text-field code-field"
            maxLength={128}
            spellCheck={false}
            placeholder={t('settings.providers.field.voiceCustomSystemPlaceholder')}
            value={voice}
            onChange={event => onChange({ voice: event.target.value })}
          />
        </Field>
      )}
      <p className="hint editor-hint">{t('settings.providers.field.voiceSystemHint')}</p>
    </>
  );
}
