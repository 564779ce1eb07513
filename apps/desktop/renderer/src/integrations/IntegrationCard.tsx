import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { IntegrationLogo } from '../kit/IntegrationLogo';
import { GearIcon, InstallIcon } from '../kit/icons';
import { Pill } from '../kit/Pill';
import { type IntegrationCardModel, statusTone } from './agents';
import type { Integrations } from './use-integrations';

export function IntegrationCard(props: {
  card: IntegrationCardModel;
  isOpen: boolean;
  integrations: Integrations;
  onOpen(): void;
}) {
  const { t } = useI18n();
  const { isOpen, integrations, onOpen } = props;
  const { id, nameKey, descriptionKey, status, install } = props.card;
  const name = t(nameKey);
  const isManual = id === 'pi';
  /** Editors lead with their settings. */
  const isEditor = id === 'zed' || id === 'devin';
  const quickInstall = install && (
    <Button
      key="install"
      size="compact"
      icon={<InstallIcon />}
      ariaLabel={`${t(install.labelKey)}: ${name}`}
      disabled={integrations.controlsDisabled}
      onClick={() => integrations.perform(install.action, t('integrations.busy.installing'), install.next)}
    >
      {t(install.labelKey)}
    </Button>
  );
  const configure = (
    <Button
      key="configure"
      variant="secondary"
      size="compact"
      icon={<GearIcon />}
      ariaLabel={`${t(isManual ? 'integrations.viewSetup' : 'integrations.configure')}: ${name}`}
      fullWidth={isManual}
      onClick={onOpen}
    >
      {t(isManual ? 'integrations.viewSetup' : 'integrations.configure')}
    </Button>
  );
  return (
    <li className="glass card integration" data-open={isOpen}>
      <IntegrationLogo id={id} />
      <div className="card-words">
        <h3>
          {name} {isManual && <Pill>{t('integrations.pi.status')}</Pill>}
          {status && <Pill tone={statusTone(status.state)}>{status.label}</Pill>}
          {!isManual && !status && <Pill tone="slate">{t('integrations.asking')}</Pill>}
        </h3>
        <p>{t(descriptionKey)}</p>
      </div>
      <div className="card-actions">{isEditor ? [configure, quickInstall] : [quickInstall, configure]}</div>
    </li>
  );
}
