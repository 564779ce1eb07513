/** Which microphone pets hear with, and which speaker they are heard from. */
import { useEffect, useState } from 'react';
import type { VoiceDeviceSnapshot } from '../../../protocol/voice';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { useLatest } from '../app/use-latest';
import { Button } from '../kit/Button';
import { MicIcon, RefreshArrowsIcon, SpeakerIcon } from '../kit/icons';
import { Pill } from '../kit/Pill';
import { SavingSelect } from '../kit/SavingSelect';
import type { Settings } from './use-settings';

/**
 * Keeps the device snapshot for both rows. Loading, refreshing and choosing each replace it whole
 * with the host's answer, so the lists and the preferences shown belong together.
 */
export function VoiceDevices({ settings: { busyLabel, run } }: { settings: Settings }) {
  const { t } = useI18n();
  const [devices, setDevices] = useState<VoiceDeviceSnapshot>();
  // True from the first render, so the rows do not claim that devices are unavailable before
  // anyone has asked.
  const [isLoading, setLoading] = useState(true);
  const latest = useLatest();
  useEffect(() => {
    // Runs on success and on failure alike. After a failure devices stays undefined, and that
    // together with the ended loading is what the rows show as unavailable.
    const end = () => setLoading(false);
    latest(
      controlCenterApi.getVoiceDevices(),
      found => {
        setDevices(found);
        end();
      },
      end,
    );
  }, [latest]);

  // Also tells a refresh from other work: busyLabel is compared with this very text, for the
  // button and for the loading state of the rows.
  const refreshing = t('settings.voiceDevices.refreshing');
  const refresh = () =>
    run(refreshing, async () => {
      setDevices(await controlCenterApi.refreshVoiceDevices());
      return t('settings.voiceDevices.toast.refreshed');
    });
  // Called once per row while rendering to fix the side; the function it returns saves the choice.
  // The id null stands for the system default.
  const choose = (side: Side) => (id: string | null) =>
    run(t('settings.voiceDevices.busy.saving'), async () => {
      // The computed key limits the update to one side: for input only preferredInputDeviceId is
      // sent.
      setDevices(await controlCenterApi.saveVoiceDevicePreferences({ [preferences[side]]: id }));
      return t(`settings.voiceDevices.toast.${side}Saved`);
    });
  // Loading covers the first request and a refresh, while isLocked covers any labelled work, so a
  // device cannot be chosen while something else is being saved.
  const shared = { devices, isLoading: isLoading || busyLabel === refreshing, isLocked: busyLabel !== '' };

  return (
    <>
      <header className="devices-header">
        <div>
          <p className="eyebrow">{t('settings.voiceDevices.eyebrow')}</p>
          <h2>{t('settings.voiceDevices.title')}</h2>
        </div>
        <Button
          variant="secondary"
          size="compact"
          icon={<RefreshArrowsIcon />}
          disabled={busyLabel !== '' || isLoading}
          ariaLabel={t('settings.voiceDevices.refresh')}
          onClick={refresh}
        >
          {busyLabel === refreshing ? refreshing : t('settings.voiceDevices.refresh')}
        </Button>
      </header>
      <p className="settings-intro">{t('settings.voiceDevices.subtitle')}</p>
      <DeviceRow side="input" onChoose={choose('input')} {...shared} />
      <DeviceRow side="output" onChoose={choose('output')} {...shared} />
      <p className="hint devices-note">{t('settings.voiceDevices.footerNote')}</p>
    </>
  );
}

type Side = 'input' | 'output';

/**
 * These two tables lead from a side to its fields in the snapshot, so that one DeviceRow can serve
 * both sides.
 */
const preferences = { input: 'preferredInputDeviceId', output: 'preferredOutputDeviceId' } as const;
const resolutions = { input: 'inputResolution', output: 'outputResolution' } as const;
/**
 * Pill for each resolution, plus two for the time without one. The system default is deliberately
 * undefined: it is the normal case and shows no pill.
 */
const states = {
  'system-default': undefined,
  preferred: { tone: 'green', name: 'custom' },
  'preferred-unavailable': { tone: 'yellow', name: 'disconnectedFallback' },
  loading: { tone: 'slate', name: 'loading' },
  unavailable: { tone: 'slate', name: 'unavailable' },
} as const;
const words = {
  input: {
    Icon: MicIcon,
    unnamed: 'settings.voiceDevices.microphone',
    none: 'settings.voiceDevices.inputEmpty',
    missing: 'settings.voiceDevices.inputDisconnectedNotice',
  },
  output: {
    Icon: SpeakerIcon,
    unnamed: 'settings.voiceDevices.speaker',
    none: 'settings.voiceDevices.outputEnumerationUnavailable',
    missing: 'settings.voiceDevices.outputDisconnectedNotice',
  },
} as const;

/**
 * One side's picker with its status and notices. It holds no state; the selection shown is the
 * preferred id from the snapshot.
 */
function DeviceRow(props: {
  side: Side;
  devices: VoiceDeviceSnapshot | undefined;
  isLoading: boolean;
  isLocked: boolean;
  onChoose(id: string | null): void;
}) {
  const { side, devices, isLoading, isLocked } = props;
  const { t } = useI18n();
  const { Icon, unnamed, none, missing } = words[side];
  const found = devices?.[side].devices ?? [];
  // The empty string is the value of the system default option. On choosing, it is turned back
  // into null.
  const preferred = devices?.[preferences[side]] ?? '';
  const resolution = devices?.[resolutions[side]];
  // The preferred device is then added as an extra option under its bare id. Without it the select
  // would have a value that matches none of its options.
  const isMissing = resolution === 'preferred-unavailable';
  // A known resolution wins even during a refresh, so the pill does not change until the new
  // snapshot is in. Without one, it says loading while a request runs and unavailable afterwards.
  const status = resolution ? states[resolution] : isLoading ? states.loading : states.unavailable;
  return (
    <div className="device">
      <span className="device-icon">
        <Icon size={20} />
      </span>
      <div className="setting-words">
        <b>
          {t(`settings.voiceDevices.${side}Title`)}
          {status && <Pill tone={status.tone}>{t(`settings.voiceDevices.status.${status.name}`)}</Pill>}
        </b>
        <small>{t(`settings.voiceDevices.${side}Subtitle`)}</small>
      </div>
      <SavingSelect
        id={`voice-device-${side}-select`}
        // Screen readers only ever hear of the options that a list began with.
        key={found.length}
        aria-label={t(`settings.voiceDevices.${side}Label`)}
        value={preferred}
        disabled={!devices || isLocked}
        onChoose={id => props.onChoose(id || null)}
      >
        <option value="">
          {t(
            devices || !isLoading
              ? 'settings.voiceDevices.systemDefaultOption'
              : `settings.voiceDevices.${side}Loading`,
          )}
        </option>
        {found.map(({ deviceId, label }, at) => (
          <option key={deviceId} value={deviceId}>
            {label.trim() ? label : `${t(unnamed)} ${at + 1}`}
          </option>
        ))}
        {isMissing && (
          <option value={preferred}>
            {`${preferred} (${t('settings.voiceDevices.disconnectedOption')})`}
          </option>
        )}
      </SavingSelect>
      {isMissing && <p className="device-notice">{t(missing)}</p>}
      {devices && !isMissing && found.length === 0 && <p className="device-notice">{t(none)}</p>}
      {!devices && !isLoading && (
        <p className="device-notice">
          <b>{t(`settings.voiceDevices.${side}UnavailableTitle`)}</b>{' '}
          {t(`settings.voiceDevices.${side}UnavailableBody`)}
        </p>
      )}
      <p className="hint device-note">{t(`settings.voiceDevices.${side}Note`)}</p>
    </div>
  );
}
