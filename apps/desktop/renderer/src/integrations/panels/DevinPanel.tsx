import type { DevinHookTarget } from '../../../../protocol/integrations';
import { useI18n } from '../../app/i18n';
import { RemoveIcon, UpIcon } from '../../kit/icons';
import { Pill } from '../../kit/Pill';
import { devinHookTone } from '../agents';
import {
  ActionButtons,
  CommandPaths,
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

export function DevinPanel(props: PanelProps) {
  const { t } = useI18n();
  const { integrations, snapshot } = props;
  const { devinStatus: status, devinPreview, commandMode } = snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Section eyebrow="integrations.connection" title="integrations.globalMcp">
        <p className="hint">{t('integrations.devin.sharedConfig')}</p>
        {status && <StatusRow status={status} />}
        <PetRouting {...props} />
        {status && <FactPath caption={t('integrations.devin.configPath')} path={status.configPath} />}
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
          <p className="hint">
            {t('integrations.devin.hooksHelp')} {t('integrations.devin.untried')}
          </p>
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
  <div className="status-row">
    <p>
      <b>{name}</b>
      <code>{target.path}</code>
      {target.state === 'error' && <small>{target.details}</small>}
    </p>
    <Pill tone={devinHookTone(target.state)}>{target.label}</Pill>
  </div>
);
