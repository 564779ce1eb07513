/*
 * Draws OpenClaw's panel, which has its own facts, notices and management buttons instead of the
 * ones that the other agents share. Status and preview come from the snapshot: the status decides
 * which notice and which buttons show, the preview supplies the target version and the commands to
 * read. A click passes a step to the integrations object, and the merged answer redraws
 * everything. The only state held here is which button waits for its confirming click.
 */
import { type ReactNode, useState } from 'react';
import type { MessageKey } from '../../../../src/i18n';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { InstallIcon, RefreshArrowsIcon, RemoveIcon } from '../../kit/icons';
import { Section } from '../../kit/sections';
import { CommandPaths, type PanelProps, Preview, RefreshStatus, StatusLine } from './sections';

export function OpenClawPanel(props: PanelProps) {
  const { t } = useI18n();
  const { openclawStatus: status, openclawPreview: preview } = props.snapshot;
  const note = (
    <p className="note">
      <b>{t('integrations.openclaw.localTitle')}</b>
      <br />
      {t('integrations.openclaw.localDescription')}
    </p>
  );
  // Below this line both values are known to be there, so they are read without guards. Hooks have
  // to stay above it, as React needs the same ones in the same order on each render.
  if (!status || !preview) return note;
  // An empty string must fall through to the replacement text as well, hence || and not ??. A
  // missing trackedSource becomes 'none', which completes the translation key.
  const facts = [
    ['integrations.openclaw.hostVersion', status.version || t('integrations.openclaw.notDetected')],
    [
      'integrations.openclaw.installedPlugin',
      status.installedVersion || t('integrations.openclaw.notInstalled'),
    ],
    [
      'integrations.openclaw.installationSource',
      t(`integrations.openclaw.source.${status.trackedSource || 'none'}`),
    ],
    ['integrations.openclaw.targetVersion', `v${preview.targetVersion}`],
  ] as const;
  // Each second item is a list of arguments without the program. It is put behind preview.command
  // and joined by spaces: 'openclaw' with ['a', 'b'] would read "openclaw a b". These lines are
  // for display; the buttons send named actions instead.
  const commands = [
    ['integrations.install', preview.install],
    ['integrations.openclaw.enable', preview.enable],
    ['integrations.openclaw.update', preview.update],
    ['integrations.openclaw.remove', preview.remove],
  ] as const;

  // When an update is possible the label is left undefined, and StatusLine then shows the host's
  // own label; otherwise the text is looked up by state.
  return (
    <>
      {note}
      <Section eyebrow="integrations.connection" title="integrations.statusRouting">
        <StatusLine
          status={status}
          label={status.canUpdate ? undefined : t(`integrations.openclaw.state.${status.state}`)}
        />
        {status.state === 'installed-enabled' && <p className="hint">{t('integrations.openclaw.chat')}</p>}
        <dl className="facts">
          {facts.map(([captionKey, value]) => (
            <div key={captionKey} className="well">
              <dt className="eyebrow">{t(captionKey)}</dt>
              <dd>
                <code>{value}</code>
              </dd>
            </div>
          ))}
        </dl>
        <Notice status={status} folder={preview.folder} />
      </Section>
      <OpenClawManagement integrations={props.integrations} status={status} />
      <CommandPaths {...props} of={['openclaw']} />
      <Preview title="integrations.openclaw.commandPreviews">
        <dl>
          {commands.map(([captionKey, args]) => (
            <div key={captionKey}>
              <dt className="eyebrow">{t(captionKey)}</dt>
              <dd>
                <code>{[preview.command, ...args].join(' ')}</code>
              </dd>
            </div>
          ))}
        </dl>
      </Preview>
    </>
  );
}

type Status = NonNullable<PanelProps['snapshot']['openclawStatus']>;

/**
 * Explains the states in which the user has to know more than the status line tells. At most one
 * note appears, as each branch returns.
 */
function Notice({ status, folder }: { status: Status; folder: string | undefined }) {
  const { t } = useI18n();
  const { state, details } = status;
  // The folder changes both the wording and the ending: with one it is shown for copying, without
  // one the general description stands alone.
  if (state === 'management-disabled')
    return (
      <p className="note note-orange">
        <b>{t('integrations.openclaw.nixTitle')}</b>{' '}
        {t(folder ? 'integrations.openclaw.nixFolder' : 'integrations.openclaw.nixDescription')}
        {folder && <code className="to-copy">{folder}</code>}
      </p>
    );
  if (state === 'conflict')
    return (
      <p className="note note-red">
        <b>{t('integrations.openclaw.conflictTitle')}</b> {t('integrations.openclaw.conflictDescription')}
      </p>
    );
  // Both states share one text; the host's details between title and description tell them apart.
  if (state === 'indeterminate' || state === 'invalid')
    return (
      <p className="note note-orange">
        <b>{t('integrations.openclaw.unverifiedTitle')}</b> {details}{' '}
        {t('integrations.openclaw.unverifiedDescription')}
      </p>
    );
  return null;
}

/**
 * Everything in which the two buttons differ. The part under told is spread into the step: an
 * update is reported as connecting and a removal as disconnecting, which picks the success
 * message.
 */
const confirmed = {
  update: {
    action: 'openclaw-update',
    variant: 'warning',
    icon: <RefreshArrowsIcon />,
    labelKey: 'integrations.openclaw.update',
    confirmKey: 'integrations.openclaw.confirmUpdate',
    busyKey: 'integrations.openclaw.busy.updating',
    told: { connects: 'openclaw' },
  },
  remove: {
    action: 'openclaw-remove',
    variant: 'danger',
    icon: <RemoveIcon />,
    labelKey: 'integrations.openclaw.remove',
    confirmKey: 'integrations.openclaw.confirmRemove',
    busyKey: 'integrations.openclaw.busy.removing',
    told: { disconnects: 'openclaw' },
  },
} as const satisfies Record<string, { icon: ReactNode; labelKey: MessageKey; [more: string]: unknown }>;

/** Updating and removing want a second click. */
function OpenClawManagement({ integrations, status }: Pick<PanelProps, 'integrations'> & { status: Status }) {
  const { t } = useI18n();
  // One value serves both buttons, so arming one disarms the other. Undefined means that none is
  // armed, and it also hides the cancel button.
  const [pendingConfirmation, setPendingConfirmation] = useState<keyof typeof confirmed>();
  const { controlsDisabled, perform } = integrations;
  const { canInstall, canEnable, canUpdate, canRemove } = status;
  // Changes the words only: the same install action is sent either way. With canEnable alone the
  // button reads as enabling; with canInstall too it reads as installing.
  const onlyEnables = canEnable && !canInstall;
  // An update waits as long as an installation is offered, so canInstall and canUpdate together
  // show just the install button. Removing doesn't depend on the others.
  const offered = { update: canUpdate && !canInstall, remove: canRemove };

  return (
    <Section eyebrow="integrations.actions" title="integrations.management">
      <div className="management">
        {(canInstall || canEnable) && (
          <Button
            size="compact"
            icon={<InstallIcon />}
            disabled={controlsDisabled}
            onClick={() =>
              perform({
                actions: ['openclaw-install'],
                busyKey: `integrations.openclaw.busy.${onlyEnables ? 'enabling' : 'installing'}`,
                connects: 'openclaw',
              })
            }
          >
            {t(onlyEnables ? 'integrations.openclaw.enable' : 'integrations.openclaw.install')}
          </Button>
        )}
        {(['update', 'remove'] as const)
          .filter(name => offered[name])
          .map(name => {
            const { action, variant, icon, labelKey, confirmKey, busyKey, told } = confirmed[name];
            const isArmed = pendingConfirmation === name;
            return (
              <Button
                key={name}
                variant={variant}
                size="compact"
                icon={icon}
                disabled={controlsDisabled}
                onClick={() => {
                  // The value of isArmed belongs to this render, so setting the state here doesn't
                  // affect the check below. The first click finds false and merely arms; the
                  // second finds true, disarms and performs.
                  setPendingConfirmation(isArmed ? undefined : name);
                  if (isArmed) perform({ actions: [action], busyKey, ...told });
                }}
              >
                {t(isArmed ? confirmKey : labelKey)}
              </Button>
            );
          })}
        {pendingConfirmation && (
          <Button
            variant="secondary"
            size="compact"
            disabled={controlsDisabled}
            onClick={() => setPendingConfirmation(undefined)}
          >
            {t('common.cancel')}
          </Button>
        )}
        <RefreshStatus integrations={integrations} onClick={() => setPendingConfirmation(undefined)} />
      </div>
    </Section>
  );
}
