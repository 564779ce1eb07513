/*
 * Lets the user choose the address and port where agents reach this computer, and switch the
 * listener on or off. The fields belong to the parent: a change goes up through onType and comes
 * back as typed, while snapshot tells what the host has in force. Switching on asks whyNoPlace
 * first; a problem sends the focus to the address, otherwise a warning must be acknowledged before
 * onConfigure(true) is called. Switching off calls onConfigure(false) without a question.
 */
import { useRef, useState } from 'react';
import type { RemoteSnapshot } from '../../../../protocol/remote-control';
import type { MessageKey } from '../../../../src/i18n';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { ConfirmDialog } from '../../kit/ConfirmDialog';
import { GlassCard } from '../../kit/GlassCard';
import { WarningShieldIcon } from '../../kit/icons';
import { Pill, type PillTone } from '../../kit/Pill';
import { SettingRow, ToggleRow } from '../../kit/rows';

/** As it stands in the fields. */
export interface Place {
  address: string;
  /**
   * Text and not a number, so that an empty field can be told from a port; the panel converts it
   * when it saves.
   */
  port: string;
}

/**
 * Filled in when an address chip is pressed while the port is empty; a port that was typed, such
 * as '9000', is kept.
 */
const usualPort = '18420';

/** Why nobody could listen there. */
export function whyNoPlace(
  { address, port }: Place,
  snapshot: RemoteSnapshot | undefined,
): MessageKey | undefined {
  // Comes before the check of the address, or empty fields would be reported as an address that is
  // not here. An address of blanks counts as empty.
  if (address.trim() === '' || port === '') return 'remote.placeFirst';
  // Until there is a snapshot, no address but one that starts with '127.' passes.
  return isOfThisComputer(address.trim(), snapshot) ? undefined : 'problem.addressNotHere';
}

const isOfThisComputer = (address: string, snapshot: RemoteSnapshot | undefined): boolean =>
  address.startsWith('127.') || snapshot?.addresses.includes(address) === true;

export function ListenerCard(props: {
  snapshot: RemoteSnapshot | undefined;
  isBusy: boolean;
  typed: Place;
  onType(place: Place): void;
  /**
   * True is used for switching on and also for saving another place while the listener is enabled.
   */
  onConfigure(enabled: boolean): void;
}) {
  const { snapshot, isBusy, typed, onType, onConfigure } = props;
  const { t } = useI18n();
  const [isWarning, setWarning] = useState(false);
  // Set by an attempt to switch on, so nobody is told of a missing place before they ask for one.
  // The hint also needs a current problem and so goes away once the fields are right.
  const [wantsPlace, setWantsPlace] = useState(false);
  const place = useRef<HTMLInputElement>(null);
  // What is typed before it is there would be lost.
  const isLocked = isBusy || !snapshot;
  // Follows the host and not the click: the switch moves when a snapshot says so.
  const isEnabled = snapshot?.config.enabled ?? false;
  const problem = whyNoPlace(typed, snapshot);
  /** It has to know where before anybody weighs whether. */
  function switchOn(): void {
    setWantsPlace(problem !== undefined);
    if (problem) place.current?.focus();
    else setWarning(true);
  }
  return (
    <GlassCard className="settings-card">
      <ToggleRow
        title={t('settings.remote.status.label')}
        status={<ListenerStatus config={snapshot?.config} />}
        description={t('settings.remote.enable.description')}
        checked={isEnabled}
        disabled={isLocked}
        onChange={enabled => (enabled ? switchOn() : onConfigure(false))}
      />
      <SettingRow
        title={t('settings.remote.bindAddress.label')}
        description={t('settings.remote.bindAddress.description')}
      >
        <div className="remote-place">
          <input
            ref={place}
            className="text-field code-field"
            aria-label={t('settings.remote.bindAddress.label')}
            placeholder={t('settings.remote.bindAddress.placeholder')}
            spellCheck={false}
            disabled={isLocked}
            value={typed.address}
            onChange={event => onType({ ...typed, address: event.target.value })}
          />
          <fieldset disabled={isLocked}>
            <span>{t('remote.addresses')}</span>
            {snapshot?.addresses.map(address => (
              <button
                key={address}
                type="button"
                className="chip"
                aria-pressed={address === typed.address}
                onClick={() => onType({ address, port: typed.port || usualPort })}
              >
                {address}
              </button>
            ))}
          </fieldset>
          {wantsPlace && problem && (
            <p className="setting-warning" role="status">
              {t(problem)}
            </p>
          )}
          {isElsewhere(snapshot) && <p className="setting-warning">{t('problem.addressNotHere')}</p>}
        </div>
      </SettingRow>
      <SettingRow title={t('settings.remote.port.label')} description={t('settings.remote.port.description')}>
        <div className="remote-place">
          <input
            className="text-field code-field"
            type="number"
            min={1}
            max={65_535}
            aria-label={t('settings.remote.port.label')}
            placeholder={t('settings.remote.port.placeholder')}
            disabled={isLocked}
            value={typed.port}
            onChange={event => onType({ ...typed, port: event.target.value })}
          />
          <Button
            variant="secondary"
            size="compact"
            disabled={isLocked || !isEnabled || problem === 'remote.placeFirst'}
            onClick={() => onConfigure(true)}
          >
            {t('settings.remote.saveConfig')}
          </Button>
        </div>
      </SettingRow>
      {isWarning && (
        <Warning
          onConfirm={() => {
            // Takes Warning off the screen, and its tick with it.
            setWarning(false);
            onConfigure(true);
          }}
          onClose={() => setWarning(false)}
        />
      )}
    </GlassCard>
  );
}

/** In another network, where nobody would find the listener. */
const isElsewhere = (snapshot: RemoteSnapshot | undefined): boolean =>
  snapshot?.config.enabled === true && !isOfThisComputer(snapshot.config.address, snapshot);

/**
 * Maps the stored configuration to a coloured pill; a snapshot that is still missing looks the
 * same as a listener switched off.
 */
function ListenerStatus({ config }: { config: RemoteSnapshot['config'] | undefined }) {
  const { t } = useI18n();
  // enabled is asked before listening, so red is left for the one case where the listener should
  // run and does not.
  const [tone, text]: [PillTone, string] = !config?.enabled
    ? ['slate', t('settings.remote.status.disabled')]
    : config.listening
      ? ['green', t('settings.remote.status.listening', { address: config.address, port: config.port })]
      : ['red', t('settings.remote.status.error')];
  return <Pill tone={tone}>{text}</Pill>;
}

/** Each time anew: the network may be another one. */
function Warning({ onConfirm, onClose }: { onConfirm(): void; onClose(): void }) {
  const { t } = useI18n();
  // Lives in this component, which exists only while the warning is open, so each opening starts
  // unticked and with its confirm button blocked.
  const [isAcknowledged, setAcknowledged] = useState(false);
  return (
    <ConfirmDialog
      sign={
        <span className="remote-sign remote-sign-warning">
          <WarningShieldIcon size={22} />
        </span>
      }
      question={t('settings.remote.warning.title')}
      text={t('settings.remote.warning.body')}
      action={t('settings.remote.warning.confirm')}
      variant="primary"
      isBlocked={!isAcknowledged}
      onConfirm={onConfirm}
      onClose={onClose}
    >
      <label className="note note-orange remote-choice">
        <input
          type="checkbox"
          checked={isAcknowledged}
          onChange={event => setAcknowledged(event.target.checked)}
        />
        {t('settings.remote.warning.ack')}
      </label>
    </ConfirmDialog>
  );
}
