/** One agent, close up: where it stands, what it is told to run, and every change that can be made. */
import { useI18n } from '../app/i18n';
import { DetailDialog } from '../kit/DetailDialog';
import { IntegrationLogo } from '../kit/IntegrationLogo';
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

/**
 * One panel per agent, all called with the same two props. An `IntegrationId` without an entry
 * here makes the lookup by `id` fail to compile.
 */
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
  // Status and panel come from the shared `integrations` object, not from copies, so an open
  // dialog follows each new snapshot. While there is no snapshot, the dialog keeps its frame and
  // leaves the body empty.
  const { id, integrations, onClose } = props;
  const { t } = useI18n();
  // The capital letter is needed: JSX would take a lower-case name for an HTML element.
  const Panel = panels[id];
  // The pill covers only the time in which this agent's answer is awaited. The title's id contains
  // the agent's, so it differs from one dialog to the next.
  return (
    <DetailDialog
      picture={<IntegrationLogo id={id} />}
      eyebrow={t('integrations.detail')}
      status={
        integrations.awaited.some(agent => agent === id) && (
          <Pill tone="slate">{t('integrations.asking')}</Pill>
        )
      }
      title={t(`integrations.${id}.name`)}
      titleId={`integration-detail-title-${id}`}
      closeText={t('integrations.close')}
      closeLabel={t('integrations.closeAria')}
      onClose={onClose}
      className="integration-panel"
    >
      {integrations.snapshot && <Panel integrations={integrations} snapshot={integrations.snapshot} />}
    </DetailDialog>
  );
}
