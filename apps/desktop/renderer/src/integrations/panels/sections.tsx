/** What the panels are made of. */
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
import { DisclosureChevronIcon, InstallIcon, RefreshArrowsIcon, RemoveIcon } from '../../kit/icons';
import { Pill } from '../../kit/Pill';
import { statusTone } from '../agents';
import { CommandPathField } from '../CommandPathField';
import type { Integrations } from '../use-integrations';

export interface PanelProps {
  integrations: Integrations;
  snapshot: AgentSetupSnapshot;
}

export function Section(props: { eyebrow: MessageKey; title: MessageKey; children: ReactNode }) {
  const { t } = useI18n();
  return (
    <section className="integration-section">
      <div>
        <p className="eyebrow">{t(props.eyebrow)}</p>
        <h3>{t(props.title)}</h3>
      </div>
      {props.children}
    </section>
  );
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

export const StatusRow = (props: {
  status: { state: string; label: string; details: string };
  /** Instead of the bare word. */
  stateLabel?: string;
}) => {
  const { state, label, details } = props.status;
  return (
    <div className="status-row">
      <p>
        <b>{label}</b>
        <small>{details}</small>
      </p>
      <Pill tone={statusTone(state)}>{props.stateLabel ?? state}</Pill>
    </div>
  );
};

/** One choice for all agents. */
export function PetRouting({ integrations, snapshot }: PanelProps) {
  const { t } = useI18n();
  return (
    <label className="routing">
      <span className="eyebrow">{t('integrations.petRouting')}</span>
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
    </label>
  );
}

export const FactPath = ({ caption, path }: { caption: string; path: string }) => (
  <div className="fact">
    <span className="eyebrow">{caption}</span>
    <code>{path}</code>
  </div>
);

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
        <CommandPathField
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
    <details className="preview">
      <summary>
        <span>
          <span className="eyebrow">{t('integrations.advanced')}</span>
          <b>{t(title)}</b>
        </span>
        <DisclosureChevronIcon />
      </summary>
      {children}
    </details>
  );
}

export const Json = ({ value }: { value: unknown }) => <pre>{JSON.stringify(value, null, 2)}</pre>;
