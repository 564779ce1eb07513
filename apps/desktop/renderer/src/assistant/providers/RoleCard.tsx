/** One thing that a model does for the pets: which one does it, and whether it can. */
import type { ControlCenterApi } from '../../../../protocol/control-center';
import {
  isLocalEndpoint,
  type ProviderProfileStatus,
  type ProviderProfileSummary,
  type ProviderRole,
  providerDefinition,
  providerSupportsRole,
} from '../../../../protocol/providers';
import type { MessageKey } from '../../../../src/i18n';
import { useI18n } from '../../app/i18n';
import { BrainIcon, CredentialOkIcon, MicIcon, SpeakerIcon, WarningShieldIcon } from '../../kit/icons';
import { Pill, type PillTone } from '../../kit/Pill';
import { SavingSelect } from '../../kit/SavingSelect';
import type { Providers } from './use-providers';

/**
 * `RoleCard` indexes this by `ProviderRole`, so a role added to the protocol needs an icon here as
 * well.
 */
export const roleIcons = { text: BrainIcon, stt: MicIcon, tts: SpeakerIcon };

/**
 * The record covers every state of the protocol's type, so a new state does not compile until it
 * has a tone and a label. `RealtimeRow` reads the same table, but shows 'unsupported' as
 * 'disabled'.
 */
export const providerStates: Record<
  ProviderProfileStatus['state'],
  { tone: PillTone; labelKey: MessageKey }
> = {
  ready: { tone: 'green', labelKey: 'settings.providers.status.ready' },
  'missing-secret': { tone: 'yellow', labelKey: 'settings.providers.status.needsKey' },
  disabled: { tone: 'slate', labelKey: 'settings.providers.status.off' },
  unsupported: { tone: 'orange', labelKey: 'settings.providers.status.unsupported' },
  invalid: { tone: 'red', labelKey: 'settings.providers.status.invalid' },
};

/**
 * Nothing is kept here: the choice, the pill and the hints are worked out from the snapshot on
 * each render, so a new selection shows once the snapshot carries it.
 */
export function RoleCard(props: {
  role: ProviderRole;
  profiles: ProviderProfileSummary[];
  api: ControlCenterApi;
  providers: Providers;
  /**
   * Offered only while no profile fits the role; after that, the list of candidates takes its
   * place.
   */
  onAdd(): void;
  /**
   * Reached from the missing-key button, with the chosen profile.
   */
  onEdit(profile: ProviderProfileSummary): void;
  /** Who speaks, for people. */
  voiceNameOf(profile: ProviderProfileSummary): string;
}) {
  const { role, profiles, api, providers, onEdit } = props;
  const { t } = useI18n();
  const { snapshot, busyLabel, change } = providers;
  // The hook above has to stay before this return, so that each render calls the same hooks.
  if (!snapshot) return null;
  const isBusy = busyLabel !== '';
  const name = t(`settings.providers.role.${role}.name`);
  const candidates = profiles.filter(({ adapter }) => providerSupportsRole(adapter, role));
  // The search runs over the candidates, not over all profiles. A selected id that is gone, or
  // whose adapter cannot fill this role, therefore counts as no choice, and the list shows its
  // empty option.
  const chosen = candidates.find(({ id }) => id === snapshot.selections[role]);
  // Without one of a vendor's, answers are heard in the desktop's own voice.
  const hasDesktopVoice = role === 'tts' && !chosen;
  // For speech without a chosen profile the pill says ready, whatever `statuses.tts` holds,
  // because the desktop's voice steps in. The other roles show their status as it is.
  const state = providerStates[hasDesktopVoice ? 'ready' : snapshot.statuses[role].state];
  const Icon = roleIcons[role];

  // The empty option has the value '', which becomes null and so clears the role; the toast
  // follows the same test. The request has already begun when `change` receives its promise, along
  // with the busy text and the success text.
  const choose = (id: string) =>
    change(
      t('settings.providers.busy.selecting'),
      api.selectProviderProfile(role, id || null),
      t(id ? 'settings.providers.toast.profileActivated' : 'settings.providers.toast.roleDisabled'),
    );

  // What stands below the title depends on the candidates and the choice. Speech with no
  // candidates shows the desktop's line and the button to add one; text with two candidates and
  // none chosen shows the list and the hint to choose; a chosen profile brings its summary and the
  // state of its key.
  return (
    <section className="glass role" data-off={!chosen && !hasDesktopVoice}>
      <span className="role-icon">
        <Icon size={26} />
      </span>
      <div className="role-words">
        <h3>{name}</h3>
        <p>{t(`settings.providers.role.${role}.subtitle`)}</p>
      </div>
      <Pill tone={state.tone}>{t(state.labelKey)}</Pill>
      <div className="role-choice">
        {candidates.length > 0 && (
          <SavingSelect
            // Screen readers only ever hear of the options that a list began with.
            key={candidates.map(({ id }) => id).join()}
            aria-label={t('settings.providers.role.selectLabel', { role: name })}
            value={chosen?.id ?? ''}
            disabled={isBusy}
            onChoose={choose}
          >
            <option value="">
              {t(`settings.providers.role.${role === 'tts' ? 'systemNoKey' : 'selectNone'}`)}
            </option>
            {candidates.map(profile => {
              const { id, label, model } = profile;
              // A voice tells speech profiles apart better than a model, so it goes first. Label
              // 'Mine' with model 'm' and no voice name reads 'Mine (m)'; with neither, it is just
              // 'Mine'.
              const detail = props.voiceNameOf(profile) || model;
              return (
                <option key={id} value={id}>
                  {detail ? `${label} (${detail})` : label}
                </option>
              );
            })}
          </SavingSelect>
        )}
        {chosen && (
          <div className="role-summary">
            <Summary profile={chosen} voiceName={props.voiceNameOf(chosen)} />
            <Credential profile={chosen} onSet={() => onEdit(chosen)} isBusy={isBusy} />
          </div>
        )}
        {chosen && role === 'text' && <p className="hint what-goes">{t('providers.whatGoes')}</p>}
        {!chosen && !hasDesktopVoice && candidates.length > 0 && (
          <p className="hint">{t('settings.providers.role.choose')}</p>
        )}
        {hasDesktopVoice && candidates.length === 0 && <DesktopVoice />}
        {candidates.length === 0 && (
          <button type="button" className="text-button" disabled={isBusy} onClick={props.onAdd}>
            {t('settings.providers.role.addFirst', { role: name })}
          </button>
        )}
      </div>
    </section>
  );
}

/** What does it, in a line. */
function Summary({ profile, voiceName }: { profile: ProviderProfileSummary; voiceName: string }) {
  const { label, adapter, model, realtimeModel } = profile;
  const { t } = useI18n();
  // Missing parts stay in the array as empty values and are filtered out before joining, so no
  // stray spaces appear. Model 'm' with voice name 'alloy' and no realtime model gives 'm · ', the
  // translated word for voice, and 'alloy'.
  const parts =
    adapter === 'system-tts'
      ? [t('providers.systemVoice', { voice: voiceName || t('providers.defaultVoice') })]
      : [
          model || label,
          realtimeModel && `(${t('settings.providers.library.realtimeModel')} ${realtimeModel})`,
          voiceName && `· ${t('settings.providers.library.voice')} ${voiceName}`,
        ];
  const text = parts.filter(Boolean).join(' ');
  // The title repeats the line, so that it can be read in full on hovering even where the layout
  // cuts it short.
  return <p title={text}>{text}</p>;
}

/**
 * The order of the checks matters: a lacking key comes first and is the one case with a button,
 * then adapters that take no key, and last the wording for a stored, optional or absent key.
 */
function Credential(props: { profile: ProviderProfileSummary; onSet(): void; isBusy: boolean }) {
  const { adapter, baseUrl, hasCredential, lacksCredential } = props.profile;
  const { t } = useI18n();
  if (lacksCredential)
    return (
      <button type="button" className="text-button warned" disabled={props.isBusy} onClick={props.onSet}>
        <WarningShieldIcon /> {t('settings.providers.role.setKey')}
      </button>
    );
  if (providerDefinition(adapter).credentialPolicy === 'none') return <DesktopVoice />;
  const isLocal = isLocalEndpoint(baseUrl);
  const withoutKey = isLocal ? 'settings.providers.role.keyOptional' : 'providers.noKey';
  return (
    <p className="credential" data-state={hasCredential ? 'stored' : isLocal ? 'optional' : 'absent'}>
      {(hasCredential || isLocal) && <CredentialOkIcon />}
      {t(hasCredential ? 'settings.providers.role.keyStored' : withoutKey)}
    </p>
  );
}

/**
 * Shared by two cases: a speech role with no candidates, and a chosen profile whose adapter has
 * the credential policy 'none'.
 */
function DesktopVoice() {
  const { t } = useI18n();
  return (
    <p className="credential" data-state="optional">
      <CredentialOkIcon /> {t('settings.providers.role.systemNoKey')}
    </p>
  );
}
