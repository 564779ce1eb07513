/** One agent, close up: where it stands, what it is told to run, and every change that can be made. */
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { IntegrationLogo } from '../kit/IntegrationLogo';
import { ClearIcon } from '../kit/icons';
import { ModalDialog } from '../kit/ModalDialog';
import { Pill } from '../kit/Pill';
import type { IntegrationId } from './agents';
import { ClaudePanel } from './panels/ClaudePanel';
import { CursorPanel } from './panels/CursorPanel';
import { DevinPanel } from './panels/DevinPanel';
import { OpenClawPanel } from './panels/OpenClawPanel';
import { OpenCodePanel } from './panels/OpenCodePanel';
import { PiPanel } from './panels/PiPanel';
import { ZedPanel } from './panels/ZedPanel';
import type { Integrations } from './use-integrations';

const panels = {
  claude: ClaudePanel,
  opencode: OpenCodePanel,
  cursor: CursorPanel,
  openclaw: OpenClawPanel,
  zed: ZedPanel,
  devin: DevinPanel,
  pi: PiPanel,
};

export function IntegrationDetailPanel(props: {
  id: IntegrationId;
  integrations: Integrations;
  onClose(): void;
}) {
  const { id, integrations, onClose } = props;
  const { t } = useI18n();
  const Panel = panels[id];
  const titleId = `integration-detail-title-${id}`;
  return (
    <ModalDialog
      isOpen
      onClose={onClose}
      titleId={titleId}
      closeLabel={t('integrations.closeAria')}
      // A path that is being typed would be lost.
      preventEscapeClose
      className="integration-panel"
    >
      <header className="detail-head">
        <IntegrationLogo id={id} />
        <div className="detail-name">
          <p className="eyebrow">{t('integrations.detail')}</p>
          <h2 id={titleId}>{t(`integrations.${id}.name`)}</h2>
        </div>
        {integrations.awaited.some(agent => agent === id) && (
          <Pill tone="slate">{t('integrations.asking')}</Pill>
        )}
        <Button variant="secondary" size="compact" icon={<ClearIcon />} onClick={onClose}>
          {t('integrations.close')}
        </Button>
      </header>
      <div className="integration-sections">
        {integrations.snapshot && <Panel integrations={integrations} snapshot={integrations.snapshot} />}
      </div>
    </ModalDialog>
  );
}
