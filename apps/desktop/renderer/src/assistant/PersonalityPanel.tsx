/** How the pet speaks. Nothing of it is sent before it is saved. */
import type { FormEvent } from 'react';
import {
  petAssistantPersonalityLimits as limits,
  type PetAssistantPersonality,
  petAssistantResponseLengthOptions,
} from '../../../protocol/personality';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import type { StoredPreferences } from '../app/use-preferences';
import { Boundary } from '../kit/Boundary';
import { Button } from '../kit/Button';
import { GlassCard } from '../kit/GlassCard';
import { SaveIcon } from '../kit/icons';
import { SelectRow, SettingRow } from '../kit/rows';
import { truncateUtf8Bytes } from './truncate-utf8-bytes';

/**
 * The one-line fields, drawn by the same row below. The caps count UTF-8 bytes while maxLength
 * counts UTF-16 units: with a cap of 10, ten "é" would pass maxLength yet take 20 bytes, so
 * onChange cuts the text again by bytes. isName turns the spelling check off. The literal types
 * from "as const" let each field name index the personality and complete a translation key.
 */
const lines = [
  { field: 'petName', mostBytes: limits.petNameBytes, isName: true },
  { field: 'tone', mostBytes: limits.toneBytes, isName: false },
  { field: 'ownerAddress', mostBytes: limits.ownerAddressBytes, isName: true },
] as const;

/** Only what was changed here: another computer with the same home may have changed the rest. */
export type PersonalityEdits = Partial<PetAssistantPersonality>;

/**
 * Unsaved edits belong to the caller and arrive as props; this component keeps no copy of its own.
 * It lays them over the stored preferences for display and hands every change back through onEdit.
 */
export function PersonalityPanel(props: {
  preferences: StoredPreferences;
  edits: PersonalityEdits;
  onEdit(edits: PersonalityEdits): void;
}) {
  const { preferences, edits, onEdit } = props;
  const { t } = useI18n();
  const { run, state, setState, busyLabel, isLocked } = preferences;
  // Later spreads win: the stored personality, then defaultPetName in place of the stored name,
  // then the edits. A stored tone "calm" with edits { tone: "dry" } shows "dry", and a field
  // emptied by hand stays empty because its key is present in the edits. Before the state is there
  // this is falsy, and the inputs fall back to an empty text or "balanced".
  const shown = state && {
    ...state.preferences.personality,
    petName: state.defaultPetName,
    ...edits,
  };
  // Adds to the edits so far, since onEdit replaces the whole object. A field that is typed back
  // to its stored value remains an edit and is sent with the rest.
  const edit = (change: PersonalityEdits) => onEdit({ ...edits, ...change });

  function save(event: FormEvent): void {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    run(t('settings.busy.saving'), async () => {
      // The answer becomes the new state before the edits are dropped, so the fields go from
      // edited to stored values without showing the old ones. If the request fails, neither step
      // runs and the edits remain for another try.
      setState(await controlCenterApi.updatePreferences({ personality: edits }));
      onEdit({});
      // The task returns the words to show on success, which is why they come last.
      return t('settings.toast.personalitySaved');
    });
  }

  return (
    <form onSubmit={save}>
      <GlassCard className="settings-card personality">
        <p className="eyebrow">{t('settings.personality.eyebrow')}</p>
        <h2>{t('settings.personality.title')}</h2>
        <p className="settings-intro">{t('settings.personality.description')}</p>
        <Boundary
          title={t('settings.personality.boundary.title')}
          text={t('settings.personality.boundary.description')}
        />
        {lines.map(({ field, mostBytes, isName }) => (
          <SettingRow
            key={field}
            title={t(`settings.personality.${field}.title`)}
            description={t(`settings.personality.${field}.description`)}
          >
            <input
              className="text-field"
              aria-label={t(`settings.personality.${field}.title`)}
              spellCheck={!isName}
              maxLength={mostBytes}
              value={shown?.[field] ?? ''}
              disabled={isLocked}
              onChange={event => edit({ [field]: truncateUtf8Bytes(event.target.value, mostBytes) })}
            />
          </SettingRow>
        ))}
        <SelectRow
          title={t('settings.personality.responseLength.title')}
          description={t('settings.personality.responseLength.description')}
          value={shown?.responseLength ?? 'balanced'}
          options={petAssistantResponseLengthOptions.map(({ value }) => ({
            value,
            label: t(`settings.personality.responseLength.${value}`),
          }))}
          disabled={isLocked}
          onChange={length => edit({ responseLength: length as PetAssistantPersonality['responseLength'] })}
        />
        <SettingRow
          title={t('settings.personality.style.title')}
          description={t('settings.personality.style.description')}
        >
          <textarea
            className="text-field"
            aria-label={t('settings.personality.style.title')}
            rows={4}
            maxLength={limits.styleBytes}
            value={shown?.style ?? ''}
            disabled={isLocked}
            onChange={event => edit({ style: truncateUtf8Bytes(event.target.value, limits.styleBytes) })}
          />
        </SettingRow>
        <footer className="personality-save">
          <p className="hint">{t('settings.personality.saveHint')}</p>
          <Button type="submit" icon={<SaveIcon />} disabled={isLocked}>
            {busyLabel || t('settings.personality.save')}
          </Button>
        </footer>
      </GlassCard>
    </form>
  );
}
