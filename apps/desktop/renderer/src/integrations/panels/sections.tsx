/** What the panels of all agents have. */
import type { ReactNode } from 'react';
import {
  type AgentSetupAction,
  type AgentSetupCommandPaths,
  type AgentSetupSnapshot,
  type CommandMode,
  type ConnectableAgent,
  packagesArePublished,
} from '../../../../protocol/integrations';
import type { MessageKey } from '../../../../src/i18n';
import { useI18n } from '../../app/i18n';
import { Button, type ButtonVariant } from '../../kit/Button';
import { InstallIcon, RefreshArrowsIcon, RemoveIcon } from '../../kit/icons';
import { SavedTextField } from '../../kit/SavedTextField';
import { SavingSelect } from '../../kit/SavingSelect';
import { Disclosure, Field, Section, StatusRow } from '../../kit/sections';
import { type AgentStatus, type AgentStep, findNextStep, isPetChanged, statusOf, toneOf } from '../agents';
import type { Integrations } from '../use-integrations';

/**
 * The snapshot is required here, though the one inside integrations may be undefined: a panel can
 * be drawn only after a first answer.
 */
export interface PanelProps {
  integrations: Integrations;
  snapshot: AgentSetupSnapshot;
}

/** How the agent is doing, as its card says too, and which pet it has. */
export function Connection(
  props: PanelProps & { of: ConnectableAgent; title: MessageKey; intro?: ReactNode; children?: ReactNode },
) {
  const { of, title, intro, children, snapshot } = props;
  // Undefined while the agent has no status. The status line is then left out, but the pet can be
  // chosen already.
  const status = statusOf(of, snapshot);
  return (
    <Section eyebrow="integrations.connection" title={title}>
      {intro}
      {status && <StatusLine status={status} />}
      <PetRouting {...props} status={status} />
      {children}
    </Section>
  );
}

/**
 * A label replaces the words only; the colour still follows the status.
 */
export const StatusLine = ({ status, label }: { status: AgentStatus; label?: string | undefined }) => (
  <StatusRow details={status.details} status={label ?? status.label} tone={toneOf(status)} />
);

/** One choice for all agents, which "Update" writes. Until there is one, each panel shows the pet that its agent has. */
function PetRouting({ integrations, snapshot, status }: PanelProps & { status: AgentStatus | undefined }) {
  const { t } = useI18n();
  const { petOptions } = snapshot;
  // No pet of its own and the default pet are both the empty string from here on.
  const current = status?.petId ?? '';
  // An id that is no longer among the options still gets a text, one that names the id.
  const nameOf = (petId: string) =>
    petId
      ? (petOptions.find(({ id }) => id === petId)?.displayName ?? t('integrations.petGone', { pet: petId }))
      : t('integrations.defaultPet');
  // An empty choice is a choice too, namely the default pet. With chosenPet '' and current 'fox'
  // this gives '', where || would wrongly fall back on 'fox'.
  const chosen = integrations.chosenPet ?? current;
  // A chosen pet that isn't in the list gets an option of its own below, or the select would have
  // none that matches its value.
  const isListed = petOptions.some(({ id }) => id === chosen);
  return (
    <>
      <Field caption={t('integrations.petRouting')}>
        <SavingSelect
          value={chosen}
          disabled={integrations.controlsDisabled}
          onChoose={pet => integrations.load({ pet })}
        >
          <option value="">{t('integrations.defaultPet')}</option>
          {petOptions.map(({ id, displayName }) => (
            <option key={id} value={id}>
              {displayName}
            </option>
          ))}
          {chosen && !isListed && <option value={chosen}>{nameOf(chosen)}</option>}
        </SavingSelect>
      </Field>
      {integrations.chosenPet !== undefined && <p className="hint">{t('integrations.petForAll')}</p>}
      {status && isPetChanged(status, integrations.chosenPet) && (
        <p className="note note-orange">{t('integrations.petNow', { pet: nameOf(current) })}</p>
      )}
    </>
  );
}

/**
 * The order here is the order of the options. A new command mode without a label fails the type
 * check.
 */
const commandModeLabelKeys = {
  published: 'integrations.commandMode.published',
  bundled: 'integrations.commandMode.bundled',
  local: 'integrations.commandMode.local',
} as const satisfies Record<CommandMode, MessageKey>;

/** There is nothing to choose before our packages are published. */
export const CommandSource = (props: PanelProps) => packagesArePublished && <CommandModes {...props} />;

/**
 * Choosing a mode asks the agents anew with it and keeps the chosen pet, since load leaves alone
 * what it isn't given.
 */
function CommandModes({ integrations, snapshot }: PanelProps) {
  const { t } = useI18n();
  const { commandMode, localDevAvailable } = snapshot;
  return (
    <Section eyebrow="integrations.commandSource" title="integrations.cliMode">
      <SavingSelect
        aria-label={t('integrations.cliMode')}
        value={commandMode}
        disabled={integrations.controlsDisabled}
        onChoose={mode => integrations.load({ commandMode: mode as CommandMode })}
      >
        {Object.entries(commandModeLabelKeys).map(([mode, labelKey]) => {
          // The local mode stays in the list when it can't be used, disabled and with the reason
          // behind its name.
          const isMissing = mode === 'local' && !localDevAvailable;
          return (
            <option key={mode} value={mode} disabled={isMissing}>
              {t(labelKey) + (isMissing ? t('integrations.localUnavailable') : '')}
            </option>
          );
        })}
      </SavingSelect>
      <p className="hint">{t('integrations.commandModeHelp')}</p>
    </Section>
  );
}

type PathKey = keyof AgentSetupCommandPaths;

const pathLabelKeys = {
  claude: 'integrations.claudeCommand',
  node: 'integrations.nodeCommand',
  opencode: 'integrations.opencodeCommand',
  openclaw: 'integrations.openclaw.command',
} as const satisfies Record<PathKey, MessageKey>;

/**
 * Shows a field for each key in the given order, with the key itself as placeholder. Saving sends
 * that one path and then asks all agents again, as a changed path may change their answers.
 */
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

/** First what the agent's card offers too, then what else can be done to it. */
export function Management(
  props: PanelProps & {
    of: ConnectableAgent;
    installKey?: MessageKey;
    /**
     * False and undefined are allowed so that a panel can write status?.canReplace && 'replace':
     * it gives undefined without a status and false when the action isn't possible.
     */
    replace?: AgentSetupAction | false | undefined;
    /**
     * Unlike replace it can't be left out, so each panel has to say when removal is possible.
     */
    remove: AgentSetupAction | false | undefined;
    removeKey?: MessageKey;
  },
) {
  const { integrations, snapshot, of, replace, remove } = props;
  const { installKey = 'integrations.installMcp', removeKey = 'integrations.removeMcp' } = props;
  // The chosen pet takes part in this, so choosing another one can change which step is offered,
  // or whether there is one.
  const next = findNextStep(of, snapshot, integrations.chosenPet);
  // The label is what tells an update from an installation. An update keeps its own label, any
  // other step takes installKey. Replacing is hidden during an update, so the two never stand side
  // by side.
  const isUpdate = next?.labelKey === 'integrations.update';
  return (
    <Section eyebrow="integrations.actions" title="integrations.management">
      <div className="management">
        {next && (
          <ActionButton
            integrations={integrations}
            step={{ ...next, labelKey: isUpdate ? next.labelKey : installKey }}
            icon={isUpdate ? <RefreshArrowsIcon /> : <InstallIcon />}
          />
        )}
        {replace && !isUpdate && (
          <ActionButton
            integrations={integrations}
            step={{
              actions: [replace],
              labelKey: 'integrations.replaceMcp',
              busyKey: 'integrations.busy.replacing',
              connects: of,
            }}
            variant="warning"
            icon={<RefreshArrowsIcon />}
          />
        )}
        {remove && (
          <ActionButton
            integrations={integrations}
            step={{
              actions: [remove],
              labelKey: removeKey,
              busyKey: 'integrations.busy.removing',
              disconnects: of,
            }}
            variant="danger"
            icon={<RemoveIcon />}
          />
        )}
        <RefreshStatus integrations={integrations} />
      </div>
    </Section>
  );
}

/**
 * Turns a step into a button: the step supplies the label and goes to perform as it is, including
 * the agent that it connects or disconnects.
 */
export function ActionButton(
  props: Pick<PanelProps, 'integrations'> & {
    step: AgentStep;
    variant?: ButtonVariant;
    icon: ReactNode;
    disabled?: boolean;
  },
) {
  // The caller's disabled can only add to the common lock, not lift it: while something is being
  // done to an agent, the button stays off.
  const { integrations, step, variant = 'primary', icon, disabled = false } = props;
  const { t } = useI18n();
  return (
    <Button
      variant={variant}
      size="compact"
      icon={icon}
      disabled={integrations.controlsDisabled || disabled}
      onClick={() => integrations.perform(step)}
    >
      {t(step.labelKey)}
    </Button>
  );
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
        // The caller's handler comes first; OpenClaw's panel uses it to drop a pending
        // confirmation. The load without arguments then keeps the chosen pet and the command mode.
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

/**
 * Copes with previews that aren't there yet: undefined leaves the block empty, and a key whose
 * value is undefined is dropped, so { mcpServers: undefined } shows as {}.
 */
export const Json = ({ value }: { value: unknown }) => <pre>{JSON.stringify(value, null, 2)}</pre>;
