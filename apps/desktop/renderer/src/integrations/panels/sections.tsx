/** What the panels of all agents have. */
import type { ReactNode } from 'react';
import type {
  AgentSetupAction,
  AgentSetupCommandPaths,
  AgentSetupSnapshot,
  CommandMode,
} from '../../../../protocol/integrations';
import type { MessageKey } from '../../../../src/i18n';
import { useI18n } from '../../app/i18n';
import { Button, type ButtonVariant } from '../../kit/Button';
import { InstallIcon, RefreshArrowsIcon, RemoveIcon } from '../../kit/icons';
import { SavedTextField } from '../../kit/SavedTextField';
import { Disclosure, Field, Section, StatusRow } from '../../kit/sections';
import { statusTone } from '../agents';
import type { Integrations } from '../use-integrations';

export interface PanelProps {
  integrations: Integrations;
  snapshot: AgentSetupSnapshot;
}

const commandModeLabelKeys = {
  published: 'integrations.commandMode.published',
  bundled: 'integrations.commandMode.bundled',
  local: 'integrations.commandMode.local',
} as const satisfies Record<CommandMode, MessageKey>;

export function CommandSource({ integrations, snapshot }: PanelProps) {
  const { t } = useI18n();
  const { commandMode, localDevAvailable } = snapshot;
  return (
    <Section eyebrow="integrations.commandSource" title="integrations.cliMode">
      <select
        aria-label={t('integrations.cliMode')}
        value={commandMode}
        disabled={integrations.controlsDisabled}
        onChange={event => integrations.load(undefined, event.target.value as CommandMode)}
      >
        {Object.entries(commandModeLabelKeys).map(([mode, labelKey]) => {
          const isMissing = mode === 'local' && !localDevAvailable;
          return (
            <option key={mode} value={mode} disabled={isMissing}>
              {t(labelKey) + (isMissing ? t('integrations.localUnavailable') : '')}
            </option>
          );
        })}
      </select>
      <p className="hint">{t('integrations.commandModeHelp')}</p>
    </Section>
  );
}

export const AgentStatus = (props: {
  status: { state: string; label: string; details: string };
  /** Instead of the bare word. */
  stateLabel?: string;
}) => {
  const { state, label, details } = props.status;
  return (
    <StatusRow
      title={label}
      details={<small>{details}</small>}
      status={props.stateLabel ?? state}
      tone={statusTone(state)}
    />
  );
};

/** One choice for all agents. */
export function PetRouting({ integrations, snapshot }: PanelProps) {
  const { t } = useI18n();
  return (
    <Field caption={t('integrations.petRouting')}>
      <select
        value={snapshot.selectedPetId ?? ''}
        disabled={integrations.controlsDisabled}
        onChange={event => integrations.load(event.target.value)}
      >
        <option value="">{t('integrations.defaultPet')}</option>
        {snapshot.petOptions.map(({ id, displayName }) => (
          <option key={id} value={id}>
            {displayName}
          </option>
        ))}
      </select>
    </Field>
  );
}

type PathKey = keyof AgentSetupCommandPaths;

const pathLabelKeys = {
  claude: 'integrations.claudeCommand',
  node: 'integrations.nodeCommand',
  opencode: 'integrations.opencodeCommand',
  openclaw: 'integrations.openclaw.command',
} as const satisfies Record<PathKey, MessageKey>;

export function CommandPaths({ integrations, snapshot, of }: PanelProps & { of: readonly PathKey[] }) {
  const { t } = useI18n();
  return (
    <Section eyebrow="integrations.configuration" title="integrations.commandPaths">
      {of.map(key => (
        <SavedTextField
          key={key}
          label={t(pathLabelKeys[key])}
          value={snapshot.commandPaths[key]}
          placeholder={key}
          disabled={integrations.controlsDisabled}
          onSave={path => integrations.saveCommandPath(key, path)}
        />
      ))}
    </Section>
  );
}

interface ManagementAction {
  action: AgentSetupAction;
  labelKey: MessageKey;
  busyKey: MessageKey;
  variant?: ButtonVariant;
  icon: ReactNode;
  isOffered: boolean;
}

export const installAction = (
  action: AgentSetupAction,
  isOffered: boolean,
  labelKey: MessageKey = 'integrations.installMcp',
): ManagementAction => ({
  action,
  labelKey,
  busyKey: 'integrations.busy.installing',
  icon: <InstallIcon />,
  isOffered,
});

export const replaceAction = (action: AgentSetupAction, isOffered: boolean): ManagementAction => ({
  action,
  labelKey: 'integrations.replaceMcp',
  busyKey: 'integrations.busy.replacing',
  variant: 'warning',
  icon: <RefreshArrowsIcon />,
  isOffered,
});

export const removeAction = (
  action: AgentSetupAction,
  isOffered: boolean,
  labelKey: MessageKey = 'integrations.removeMcp',
): ManagementAction => ({
  action,
  labelKey,
  busyKey: 'integrations.busy.removing',
  variant: 'danger',
  icon: <RemoveIcon />,
  isOffered,
});

export function Management({
  integrations,
  actions,
}: Pick<PanelProps, 'integrations'> & { actions: ManagementAction[] }) {
  return (
    <Section eyebrow="integrations.actions" title="integrations.management">
      <div className="management">
        <ActionButtons integrations={integrations} actions={actions} />
        <RefreshStatus integrations={integrations} />
      </div>
    </Section>
  );
}

export function ActionButtons({
  integrations,
  actions,
}: Pick<PanelProps, 'integrations'> & { actions: ManagementAction[] }) {
  const { t } = useI18n();
  return actions
    .filter(({ isOffered }) => isOffered)
    .map(({ action, labelKey, busyKey, variant = 'primary', icon }) => (
      <Button
        key={action}
        variant={variant}
        size="compact"
        icon={icon}
        disabled={integrations.controlsDisabled}
        onClick={() => integrations.perform(action, t(busyKey))}
      >
        {t(labelKey)}
      </Button>
    ));
}

/** Also while the host is busy with something that was begun elsewhere: how else would one learn of its end? */
export function RefreshStatus({
  integrations,
  onClick,
}: Pick<PanelProps, 'integrations'> & { onClick?(): void }) {
  const { t } = useI18n();
  return (
    <Button
      variant="secondary"
      size="compact"
      icon={<RefreshArrowsIcon />}
      disabled={integrations.isRunning}
      onClick={() => {
        onClick?.();
        integrations.load();
      }}
    >
      {t('integrations.refreshStatus')}
    </Button>
  );
}

export function Preview({ title, children }: { title: MessageKey; children: ReactNode }) {
  const { t } = useI18n();
  return (
    <Disclosure eyebrow={t('integrations.advanced')} title={t(title)}>
      {children}
    </Disclosure>
  );
}

export const Json = ({ value }: { value: unknown }) => <pre>{JSON.stringify(value, null, 2)}</pre>;
