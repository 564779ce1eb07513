import { useI18n } from '../../app/i18n';
import { CodeFact, Section } from '../../kit/sections';
import {
  AgentStatus,
  CommandSource,
  installAction,
  Json,
  Management,
  type PanelProps,
  PetRouting,
  Preview,
  removeAction,
  replaceAction,
} from './sections';

export function ZedPanel(props: PanelProps) {
  const { t } = useI18n();
  const { zedStatus: status, zedPreview } = props.snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Section eyebrow="integrations.connection" title="integrations.globalMcp">
        {status && <AgentStatus status={status} />}
        <PetRouting {...props} />
        {status && <CodeFact caption={t('integrations.zed.settingsPath')} value={status.settingsPath} />}
      </Section>
      <Management
        integrations={props.integrations}
        actions={[
          installAction('zed-install', status?.canInstall ?? false),
          replaceAction('zed-replace', status?.canReplace ?? false),
          removeAction('zed-remove', status?.canRemove ?? false),
        ]}
      />
      <Preview title="integrations.zed.mcpEntryPreview">
        <Json value={{ context_servers: { burrowly: zedPreview?.mcpEntry } }} />
      </Preview>
    </>
  );
}
