/** Whether people can talk freely with their pets. Nobody chooses that: it comes with the model that answers. */
import type { ProviderProfileStatus } from '../../../../protocol/providers';
import { useI18n } from '../../app/i18n';
import { WaveformIcon } from '../../kit/icons';
import { Pill } from '../../kit/Pill';
import { providerStates } from './RoleCard';

export function RealtimeRow({ status }: { status: ProviderProfileStatus }) {
  const { t } = useI18n();
  const isReady = status.state === 'ready';
  // Another kind of model is no mistake.
  const state = providerStates[status.state === 'unsupported' ? 'disabled' : status.state];
  return (
    <section className="role role-automatic" data-off={!isReady}>
      <span className="role-icon">
        <WaveformIcon size={26} />
      </span>
      <div className="role-words">
        <h3>
          {t('settings.providers.realtime.title')}
          <Pill tone="purple">{t('settings.providers.realtime.badge')}</Pill>
        </h3>
        <p>{t(isReady ? 'settings.providers.realtime.active' : 'settings.providers.realtime.hint')}</p>
      </div>
      <Pill tone={state.tone}>{t(state.labelKey)}</Pill>
    </section>
  );
}
