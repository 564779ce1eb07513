/** Who thinks for the pets: the models that the user has set up, and which of them does what. */
import { useState } from 'react';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import {
  type ProviderProfileSummary,
  type ProviderRole,
  providerRoles,
} from '../../../../protocol/providers';
import { useI18n } from '../../app/i18n';
import { Banners } from '../../kit/Banners';
import { Button } from '../../kit/Button';
import { CloudIcon, PlusIcon, RefreshArrowsIcon } from '../../kit/icons';
import { customTemplateId } from './offers';
import { ProfileCard } from './ProfileCard';
import { ProfileEditor } from './ProfileEditor';
import { RealtimeRow } from './RealtimeRow';
import { RoleCard } from './RoleCard';
import { useProviders } from './use-providers';
import { useSystemVoices } from './use-system-voices';
import { voiceNameOf } from './voices';

/** A stored profile to change. Without one, a new one begins with a template. */
export type Editing = { stored?: ProviderProfileSummary };

/**
 * These ids are looked up in the snapshot's presets by `add`, which falls back when one is not
 * offered. The text entry also seeds `templateId`, so a first plain "add" begins there.
 */
const firstTemplates: Record<ProviderRole, string> = {
  text: 'openrouter',
  stt: 'whisper',
  tts: 'system-tts',
};

/**
 * `useProviders` is called once here and its result handed down, so the role cards, the library
 * and the editor work on the same snapshot, busy label and error. Until there is a snapshot, only
 * the banners show, with a button to load again.
 */
export function ProvidersPanel({ api }: { api: ControlCenterApi }) {
  const { t } = useI18n();
  const providers = useProviders(api);
  // Undefined means that no editor is open, `{}` opens one for a new profile, and `{ stored }`
  // opens one for an existing profile.
  const [editing, setEditing] = useState<Editing>();
  /** Whoever adds several of a kind finds the last one chosen. */
  const [templateId, setTemplateId] = useState(firstTemplates.text);
  // The error is forgotten on opening and on closing alike. The panel's banner holds errors back
  // while the editor is open, so one left over from there would otherwise turn up on the panel
  // after closing.
  function edit(what: Editing | undefined): void {
    providers.forgetError();
    setEditing(what);
  }
  const { snapshot, busyLabel, error } = providers;
  const profiles = snapshot?.profiles ?? [];
  // Role cards pass their own template, while the library's button passes none and gets the last
  // one. After `add('system-tts')`, a plain `add()` begins with 'system-tts' again, unless another
  // was picked in the editor. An unknown id gives the first preset, and an empty list gives the
  // custom template.
  function add(wanted = templateId): void {
    const templates = snapshot?.presets ?? [];
    const template = templates.find(({ id }) => id === wanted) ?? templates[0];
    setTemplateId(template?.id ?? customTemplateId);
    edit({});
  }
  // A system profile without a voice does not count, since there is no name to look up for it.
  const isOfDesktop = ({ adapter, voice }: ProviderProfileSummary) =>
    adapter === 'system-tts' && Boolean(voice);
  // Hooks must run on every render, so the condition goes in as an argument instead of around the
  // call.
  const systemVoices = useSystemVoices(api, profiles.some(isOfDesktop));
  const shared = {
    api,
    providers,
    onEdit: (stored: ProviderProfileSummary) => edit({ stored }),
    // The desktop's own label wins. While the list is not there, or lacks the voice, the imported
    // `voiceNameOf` answers; inside this function the name means that import, not this property,
    // so nothing calls itself.
    voiceNameOf: (profile: ProviderProfileSummary) =>
      (isOfDesktop(profile) && systemVoices?.find(({ name }) => name === profile.voice)?.label) ||
      voiceNameOf(profile.adapter, profile.voice),
  };
  // The busy label loses its trailing full stops for the banner: 'Saving...' becomes 'Saving'.
  return (
    <>
      <Banners
        error={editing ? '' : error}
        success={providers.success}
        busy={busyLabel.replace(/\.+$/, '')}
        action={
          !snapshot && (
            <Button variant="secondary" size="compact" icon={<RefreshArrowsIcon />} onClick={providers.load}>
              {t('common.retry')}
            </Button>
          )
        }
      />
      {snapshot && (
        <div className="assistant">
          <header className="providers-head">
            <p className="eyebrow">{t('settings.providers.eyebrow')}</p>
            <h2>{t('settings.providers.title')}</h2>
            <p className="settings-intro">{t('settings.providers.intro')}</p>
          </header>
          {providerRoles.map(role => (
            <RoleCard
              key={role}
              role={role}
              profiles={profiles}
              onAdd={() => add(firstTemplates[role])}
              {...shared}
            />
          ))}
          <RealtimeRow status={snapshot.statuses.realtime} />
          <section className="library">
            <header>
              <div>
                <h3>{t('settings.providers.library.title', { count: profiles.length })}</h3>
                <p className="hint">{t('settings.providers.library.subtitle')}</p>
              </div>
              <Button
                variant={profiles.length > 0 ? 'primary' : 'secondary'}
                size="compact"
                icon={<PlusIcon />}
                disabled={busyLabel !== ''}
                onClick={() => add()}
              >
                {t('settings.providers.library.add')}
              </Button>
            </header>
            {profiles.length === 0 && (
              <div className="glass library-empty">
                <CloudIcon size={28} />
                <h4>{t('settings.providers.library.empty.title')}</h4>
                <p className="hint">{t('settings.providers.library.empty.body')}</p>
                <Button size="compact" disabled={busyLabel !== ''} onClick={() => add(firstTemplates.text)}>
                  {t('settings.providers.library.empty.cta')}
                </Button>
              </div>
            )}
            <ul>
              {profiles.map(profile => (
                <ProfileCard key={profile.id} profile={profile} {...shared} />
              ))}
            </ul>
          </section>
        </div>
      )}
      {snapshot && editing && (
        <ProfileEditor
          api={api}
          providers={providers}
          stored={editing.stored}
          templateId={templateId}
          onTemplate={setTemplateId}
          onClose={() => edit(undefined)}
        />
      )}
    </>
  );
}
