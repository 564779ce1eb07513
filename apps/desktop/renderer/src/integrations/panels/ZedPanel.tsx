/*
 * Draws Zed's panel from its status and preview. The path of the settings appears once the status
 * is there.
 */
import { useI18n } from '../../app/i18n';
import { CodeFact } from '../../kit/sections';
import { CommandSource, Connection, Json, Management, type PanelProps, Preview } from './sections';

/**
 * The preview wraps the entry in context_servers, under the name burrowly, while the panels of
 * Cursor and Devin wrap theirs in mcpServers.
 */
export function ZedPanel(props: PanelProps) {
  const { t } = useI18n();
  const { zedStatus: status, zedPreview } = props.snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Connection {...props} of="zed" title="integrations.globalMcp">
        {status && <CodeFact caption={t('integrations.zed.settingsPath')} value={status.settingsPath} />}
      </Connection>
      <Management
        {...props}
        of="zed"
        replace={status?.canReplace && 'zed-replace'}
        remove={status?.canRemove && 'zed-remove'}
      />
      <Preview title="integrations.zed.mcpEntryPreview">
        <Json value={{ context_servers: { burrowly: zedPreview?.mcpEntry } }} />
      </Preview>
    </>
  );
}
