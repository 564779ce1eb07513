/*
 * Draws Devin's panel: the connection with the path of its config, the management buttons, and a
 * section for hooks that are kept in two places, one for the CLI and one for the desktop app.
 * Status and previews are read from the shared snapshot, and each button passes a step to the
 * integrations object. The hook section has its own install and remove actions, apart from those
 * of the MCP entry.
 */
import type { DevinHookTarget } from '../../../../protocol/integrations';
import { useI18n } from '../../app/i18n';
import { RemoveIcon, UpIcon } from '../../kit/icons';
import { CodeFact, Section, StatusRow } from '../../kit/sections';
import { devinHookTone, keepsHooks } from '../agents';
import {
  ActionButton,
  CommandPaths,
  CommandSource,
  Connection,
  Json,
  Management,
  type PanelProps,
  Preview,
} from './sections';

export function DevinPanel(props: PanelProps) {
  const { t } = useI18n();
  const { integrations, snapshot } = props;
  // The status may be absent until Devin has answered. The hook section reads status.hooks without
  // a guard of its own, so it must stay inside the check for status. Installing and removing hooks
  // are offered by two independent flags, so both buttons, one or neither may show. The field for
  // node goes by the snapshot's command mode and is left out for 'published'.
  const { devinStatus: status, devinPreview, commandMode } = snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Connection
        {...props}
        of="devin"
        title="integrations.globalMcp"
        intro={<p className="hint">{t('integrations.devin.sharedConfig')}</p>}
      >
        {status && <CodeFact caption={t('integrations.devin.configPath')} value={status.configPath} />}
      </Connection>
      <Management
        {...props}
        of="devin"
        replace={status?.canReplace && 'devin-replace'}
        remove={status?.canRemove && 'devin-remove'}
      />
      {status && (
        <Section eyebrow="integrations.optional" title="integrations.devin.hooks">
          <p className="hint">{t('integrations.devin.hooksHelp')}</p>
          <p className="hint">{t('integrations.devin.untried')}</p>
          {keepsHooks('devin', snapshot) && <p className="hint">{t('integrations.hooksStay')}</p>}
          <HookTarget name={t('integrations.devin.cliHooks')} target={status.hooks.cli} />
          <HookTarget name={t('integrations.devin.desktopHooks')} target={status.hooks.desktop} />
          <div className="management">
            {status.hooks.canInstall && (
              <ActionButton
                integrations={integrations}
                step={{
                  actions: ['devin-install-hooks'],
                  labelKey: 'integrations.installHooks',
                  busyKey: 'integrations.busy.installingHooks',
                }}
                icon={<UpIcon />}
              />
            )}
            {status.hooks.canRemove && (
              <ActionButton
                integrations={integrations}
                step={{
                  actions: ['devin-remove-hooks'],
                  labelKey: 'integrations.removeHooks',
                  busyKey: 'integrations.busy.removingHooks',
                }}
                variant="danger"
                icon={<RemoveIcon />}
              />
            )}
          </div>
        </Section>
      )}
      {commandMode !== 'published' && <CommandPaths {...props} of={['node']} />}
      <Preview title="integrations.mcpEntryPreview">
        <Json value={{ mcpServers: { burrowly: devinPreview?.mcpEntry } }} />
      </Preview>
      <Preview title="integrations.devin.hookCommandPreview">
        <pre className="wrapped">{devinPreview?.hookCommand}</pre>
      </Preview>
    </>
  );
}

/**
 * One row for one place where hooks live. The label is shown as the host words it, while the
 * colour is derived from the state; details are added under the path for an error only.
 */
function HookTarget({ name, target }: { name: string; target: DevinHookTarget }) {
  return (
    <StatusRow
      title={name}
      details={
        <>
          <code>{target.path}</code>
          {target.state === 'error' && <small>{target.details}</small>}
        </>
      }
      status={target.label}
      tone={devinHookTone(target.state)}
    />
  );
}
