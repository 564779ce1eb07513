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
import { PlusIcon, RefreshArrowsIcon } from '../../kit/icons';
import { NothingYet } from '../../kit/NothingYet';
import { ProfileCard } from './ProfileCard';
import { ProfileEditor } from './ProfileEditor';
import { RealtimeRow } from './RealtimeRow';
import { RoleCard } from './RoleCard';
import { useProviders } from './use-providers';

/** A stored profile to change, or the template with which a new one begins. */
export type Editing = { stored: ProviderProfileSummary } | { templateId: string };

const firstTemplates: Record<ProviderRole, string> = {
  text: 'openrouter',
  stt: 'whisper',
  tts: 'system-tts',
};

export function ProvidersPanel({ api }: { api: ControlCenterApi }) {
  const { t } = useI18n();
  const providers = useProviders(api);
  const [editing, setEditing] = useState<Editing>();
  function edit(what: Editing | undefined): void {
    providers.forgetError();
    setEditing(what);
  }
  const { snapshot, busyLabel, error } = providers;
  const profiles = snapshot?.profiles ?? [];
  const add = (templateId = firstTemplates.text) => edit({ templateId });
  const shared = { api, providers, onEdit: (stored: ProviderProfileSummary) => edit({ stored }) };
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
      {snapshot && profiles.length === 0 && (
        <NothingYet title={t('settings.providers.library.empty.title')} text={t('providers.none')}>
          <Button icon={<PlusIcon />} disabled={busyLabel !== ''} onClick={() => add()}>
            {t('settings.providers.library.add')}
          </Button>
        </NothingYet>
      )}
      {profiles.length > 0 && (
        <div className="assistant">
          {providerRoles.map(role => (
            <RoleCard
              key={role}
              role={role}
              profiles={profiles}
              onAdd={() => add(firstTemplates[role])}
              {...shared}
            />
          ))}
          {snapshot && <RealtimeRow status={snapshot.statuses.realtime} />}
          <section className="library">
            <header>
              <div>
                <h3>{t('settings.providers.library.title', { count: profiles.length })}</h3>
                <p className="hint">{t('settings.providers.library.subtitle')}</p>
              </div>
              <Button size="compact" icon={<PlusIcon />} disabled={busyLabel !== ''} onClick={() => add()}>
                {t('settings.providers.library.add')}
              </Button>
            </header>
            <ul>
              {profiles.map(profile => (
                <ProfileCard key={profile.id} profile={profile} {...shared} />
              ))}
            </ul>
          </section>
        </div>
      )}
      {snapshot && editing && (
        <ProfileEditor api={api} providers={providers} editing={editing} onClose={() => edit(undefined)} />
      )}
    </>
  );
}
