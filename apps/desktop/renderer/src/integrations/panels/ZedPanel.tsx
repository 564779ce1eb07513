import { useI18n } from '../../app/i18n';
import {
  CommandSource,
  FactPath,
  installAction,
  Json,
  Management,
  type PanelProps,
  PetRouting,
  Preview,
  removeAction,
  replaceAction,
  Section,
  StatusRow,
} from './sections';

export function ZedPanel(props: PanelProps) {
  const { t } = useI18n();
  const { zedStatus: status, zedPreview } = props.snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Section eyebrow="integrations.connection" title="integrations.globalMcp">
        {status && <StatusRow status={status} />}
        <PetRouting {...props} />
        {status && <FactPath caption={t('integrations.zed.settingsPath')} path={status.settingsPath} />}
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
