import type { DevinHookTarget } from '../../../../protocol/integrations';
import { useI18n } from '../../app/i18n';
import { RemoveIcon, UpIcon } from '../../kit/icons';
import { CodeFact, Section, StatusRow } from '../../kit/sections';
import { devinHookTone } from '../agents';
import {
  ActionButtons,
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
  replaceAction,
} from './sections';

export function DevinPanel(props: PanelProps) {
  const { t } = useI18n();
  const { integrations, snapshot } = props;
  const { devinStatus: status, devinPreview, commandMode } = snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Section eyebrow="integrations.connection" title="integrations.globalMcp">
        <p className="hint">{t('integrations.devin.sharedConfig')}</p>
        {status && <AgentStatus status={status} />}
        <PetRouting {...props} />
        {status && <CodeFact caption={t('integrations.devin.configPath')} value={status.configPath} />}
      </Section>
      {commandMode !== 'published' && <CommandPaths {...props} of={['node']} />}
      <Management
        integrations={integrations}
        actions={[
          installAction('devin-install', status?.canInstall ?? false),
          replaceAction('devin-replace', status?.canReplace ?? false),
          removeAction('devin-remove', status?.canRemove ?? false),
        ]}
      />
      {status && (
        <Section eyebrow="integrations.optional" title="integrations.devin.hooks">
          <p className="hint">{t('integrations.devin.hooksHelp')}</p>
          <p className="hint">{t('integrations.devin.untried')}</p>
          {status.state === 'needs_setup' && status.hooks.canRemove && (
            <p className="hint">{t('integrations.hooksStay')}</p>
          )}
          <HookTarget name={t('integrations.devin.cliHooks')} target={status.hooks.cli} />
          <HookTarget name={t('integrations.devin.desktopHooks')} target={status.hooks.desktop} />
          <div className="management">
            <ActionButtons
              integrations={integrations}
              actions={[
                {
                  ...installAction(
                    'devin-install-hooks',
                    status.hooks.canInstall,
                    'integrations.installHooks',
                  ),
                  busyKey: 'integrations.busy.installingHooks',
                  icon: <UpIcon />,
                },
                {
                  ...removeAction('devin-remove-hooks', status.hooks.canRemove, 'integrations.removeHooks'),
                  busyKey: 'integrations.busy.removingHooks',
                  icon: <RemoveIcon />,
                },
              ]}
            />
          </div>
        </Section>
      )}
      <Preview title="integrations.mcpEntryPreview">
        <Json value={{ mcpServers: { burrowly: devinPreview?.mcpEntry } }} />
      </Preview>
      <Preview title="integrations.devin.hookCommandPreview">
        <pre className="wrapped">{devinPreview?.hookCommand}</pre>
      </Preview>
    </>
  );
}

const HookTarget = ({ name, target }: { name: string; target: DevinHookTarget }) => (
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
