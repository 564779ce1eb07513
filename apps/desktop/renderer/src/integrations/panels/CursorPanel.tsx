import { Section } from '../../kit/sections';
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

export function CursorPanel(props: PanelProps) {
  const { cursorStatus: status, cursorPreview } = props.snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Section eyebrow="integrations.connection" title="integrations.globalMcp">
        {status && <AgentStatus status={status} />}
        <PetRouting {...props} />
      </Section>
      <Management
        integrations={props.integrations}
        actions={[
          installAction('cursor-install', status?.canInstall ?? false),
          replaceAction('cursor-replace', status?.canReplace ?? false),
          removeAction('cursor-remove', status?.canRemove ?? false),
        ]}
      />
      <Preview title="integrations.mcpEntryPreview">
        <Json value={{ mcpServers: cursorPreview?.mcpEntry }} />
      </Preview>
      <Preview title="integrations.rulesPreview">
        <code>{cursorPreview?.rulesPath}</code>
        <pre>{cursorPreview?.rulesContent}</pre>
      </Preview>
    </>
  );
}
