import { Section } from '../../kit/sections';
import {
  AgentStatus,
  CommandPaths,
  CommandSource,
  installAction,
  Json,
  Management,
  type PanelProps,
  PetRouting,
  Preview,
  removeAction,
} from './sections';

export function OpenCodePanel(props: PanelProps) {
  const { opencodeStatus: status, opencodePreview } = props.snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Section eyebrow="integrations.connection" title="integrations.globalSetup">
        {status && <AgentStatus status={status} />}
        <PetRouting {...props} />
      </Section>
      <CommandPaths {...props} of={['opencode', 'node']} />
      <Management
        integrations={props.integrations}
        actions={[
          installAction('opencode-install', status?.canInstall ?? false, 'integrations.installGlobal'),
          removeAction('opencode-remove', status?.canRemove ?? false, 'integrations.removeGlobal'),
        ]}
      />
      <Preview title="integrations.configPreview">
        <Json value={opencodePreview?.configPreview} />
      </Preview>
    </>
  );
}
