/*
 * Draws OpenCode's panel from its status and preview, with its own wording for a global
 * installation.
 */
import {
  CommandPaths,
  CommandSource,
  Connection,
  Json,
  Management,
  type PanelProps,
  Preview,
} from './sections';

/**
 * No replace action is passed on, so Management offers just the next step, removal and a refresh.
 */
export function OpenCodePanel(props: PanelProps) {
  const { opencodeStatus: status, opencodePreview } = props.snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Connection {...props} of="opencode" title="integrations.globalSetup" />
      <Management
        {...props}
        of="opencode"
        installKey="integrations.installGlobal"
        remove={status?.canRemove && 'opencode-remove'}
        removeKey="integrations.removeGlobal"
      />
      <CommandPaths {...props} of={['opencode', 'node']} />
      <Preview title="integrations.configPreview">
        <Json value={opencodePreview?.configPreview} />
      </Preview>
    </>
  );
}
