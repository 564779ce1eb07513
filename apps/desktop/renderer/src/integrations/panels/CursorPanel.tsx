/*
 * Draws Cursor's panel from its status and its preview in the snapshot, leaving all actions to the
 * shared sections.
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

export function CursorPanel(props: PanelProps) {
  // The preview carries a command mode of its own. Until it is there the mode is undefined, which
  // differs from 'published', so the field for node shows.
  const { cursorStatus: status, cursorPreview } = props.snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Connection {...props} of="cursor" title="integrations.globalMcp" />
      <Management
        {...props}
        of="cursor"
        replace={status?.canReplace && 'cursor-replace'}
        remove={status?.canRemove && 'cursor-remove'}
      />
      {cursorPreview?.commandMode !== 'published' && <CommandPaths {...props} of={['node']} />}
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
