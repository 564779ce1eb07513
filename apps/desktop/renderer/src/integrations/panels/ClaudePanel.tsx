import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { RemoveIcon, SquarePlusIcon, UpIcon } from '../../kit/icons';
import { Pill } from '../../kit/Pill';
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
  replaceAction,
} from './sections';

export function ClaudePanel(props: PanelProps) {
  const { t } = useI18n();
  const { integrations, snapshot } = props;
  const { status, hookStatus, memoryStatus, preview } = snapshot;
  const { controlsDisabled, perform } = integrations;
  return (
    <>
      <CommandSource {...props} />
      <Section eyebrow="integrations.connection" title="integrations.statusRouting">
        {status && <AgentStatus status={status} />}
        <PetRouting {...props} />
      </Section>
      <CommandPaths {...props} of={['claude', 'node']} />
      <div className="side-by-side">
        <Section eyebrow="integrations.optional" title="integrations.claudeHooks">
          {hookStatus && <InstalledPill word={hookStatus.status} />}
          {hookStatus?.status === 'error' && <p className="hint">{hookStatus.message}</p>}
          {status?.state === 'needs_setup' && hookStatus?.status === 'installed' && (
            <p className="hint">{t('integrations.hooksStay')}</p>
          )}
          <Button
            size="compact"
            icon={<UpIcon />}
            disabled={controlsDisabled}
            onClick={() => perform('install-hooks', t('integrations.busy.installingHooks'))}
          >
            {t('integrations.installHooks')}
          </Button>
          <Button
            variant="danger"
            size="compact"
            icon={<RemoveIcon />}
            disabled={controlsDisabled || hookStatus?.status === 'needs_setup'}
            onClick={() => perform('uninstall-hooks', t('integrations.busy.removingHooks'))}
          >
            {t('integrations.removeHooks')}
          </Button>
        </Section>
        <Section eyebrow="integrations.included" title="integrations.instructions">
          {memoryStatus && <InstalledPill word={memoryStatus.status} />}
          {memoryStatus?.status === 'error' && <p className="hint">{memoryStatus.message}</p>}
          <Button
            variant="secondary"
            size="compact"
            icon={<SquarePlusIcon />}
            disabled={controlsDisabled}
            onClick={() => perform('install-memory', t('integrations.busy.updatingInstructions'))}
          >
            {t('integrations.updateInstructions')}
          </Button>
        </Section>
      </div>
      <Management
        integrations={integrations}
        actions={[
          installAction('configure', status?.canConfigure ?? false),
          replaceAction('replace', status?.canReplace ?? false),
          removeAction('remove', status?.canRemove ?? false),
        ]}
      />
      <Preview title="integrations.mcpJsonPreview">
        <Json value={preview?.mcpJson} />
      </Preview>
    </>
  );
}

const InstalledPill = ({ word }: { word: string }) => (
  <Pill tone={word === 'installed' ? 'green' : 'blue'}>{word}</Pill>
);
