/** The coding agents: how each is doing, and one click to connect it. */
import { useState } from 'react';
import type { ControlCenterApi } from '../../../protocol/control-center';
import { useI18n } from '../app/i18n';
import { Banners } from '../kit/Banners';
import { Button } from '../kit/Button';
import { IntegrationLogo } from '../kit/IntegrationLogo';
import { Pill } from '../kit/Pill';
import { WaitingCard } from '../kit/WaitingCard';
import { type IntegrationId, integrationCards } from './agents';
import { IntegrationCard } from './IntegrationCard';
import { IntegrationDetailPanel } from './IntegrationDetailPanel';
import { useIntegrations } from './use-integrations';
import './integrations.css';

/**
 * Cards and dialog share the one `integrations` object, so a step begun in either shows its
 * progress and result in the same banners and locks the controls of both.
 */
export function IntegrationsScreen({ api }: { api: ControlCenterApi }) {
  const { t } = useI18n();
  const integrations = useIntegrations(api);
  // Only the id is kept, not the card, so the dialog can't hold on to an outdated status. The id
  // is also the dialog's key: another agent gets a freshly mounted panel, without the choices made
  // for the previous one.
  const [open, setOpen] = useState<IntegrationId>();
  const { snapshot, awaited, error } = integrations;

  // Before the first snapshot the error belongs to the waiting card; later the banners show it.
  // The arrow function keeps whatever the card passes to `onRetry` away from `load`.
  if (!snapshot)
    return <WaitingCard text={t('integrations.loading')} error={error} onRetry={() => integrations.load()} />;

  // Pi is let through the filter by name, because it never has a status. The last card isn't part
  // of the model: it is fixed, with a disabled button, and appears whatever the agents answer.
  return (
    <>
      <Banners error={error} success={integrations.success} busy={integrations.busyLabel} />
      <ul className="card-grid">
        {integrationCards(snapshot)
          // An agent that answers nothing can't be connected yet.
          .filter(({ id, status }) => id === 'pi' || status || awaited.includes(id))
          .map(card => (
            <IntegrationCard
              key={card.id}
              card={card}
              isOpen={card.id === open}
              integrations={integrations}
              onOpen={() => setOpen(card.id)}
            />
          ))}
        <li className="glass card integration integration-soon">
          <IntegrationLogo id="vscode" />
          <div className="card-words">
            <h3>
              {t('integrations.soon.vscode')} <Pill tone="slate">{t('integrations.soon.status')}</Pill>
            </h3>
            <p>{t('integrations.soon.description')}</p>
          </div>
          <div className="card-actions">
            <Button variant="secondary" size="compact" fullWidth disabled>
              {t('integrations.soon.button')}
            </Button>
          </div>
        </li>
      </ul>
      {open && (
        <IntegrationDetailPanel
          key={open}
          id={open}
          integrations={integrations}
          onClose={() => setOpen(undefined)}
        />
      )}
    </>
  );
}
