/*
 * Shows the program's version and update status, with buttons to check for updates, open the
 * release page and quit. Checking and opening go through the shared run with a busy label, and
 * that label in turn locks both buttons. A check stores its result in the shared settings, from
 * which updateStatusText picks the sentence to show.
 */
import type { UpdateStatus } from '../../../protocol/control-center';
import type { Translate } from '../../../src/i18n';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { RefreshArrowsIcon } from '../kit/icons';
import type { Settings } from './use-settings';

export function SystemFooter({ settings }: { settings: Settings }) {
  const { t } = useI18n();
  const { updateStatus: status, busyLabel, run } = settings;
  // True for any labelled work in the settings, not just for what was started here. The quit
  // button does not depend on it.
  const isBusy = busyLabel !== '';
  // Serves as label and as mark: comparing busyLabel with this text tells whether the work under
  // way is a check. Both sides must therefore come from the same message key.
  const checking = t('settings.busy.checking');
  // Returns undefined because there is no message to give: the outcome appears in the status line
  // through setUpdateStatus.
  const check = () =>
    run(checking, async () => {
      settings.setUpdateStatus(await controlCenterApi.checkForUpdates());
      return undefined;
    });
  const openRelease = () =>
    run(t('settings.busy.opening'), async () => {
      await controlCenterApi.openUpdateReleasePage();
      return undefined;
    });
  return (
    <footer className="glass system-footer">
      <RefreshArrowsIcon />
      <div className="setting-words">
        <b>
          {t('settings.general.systemStatus')} {/* Before the first check, the line below names it. */}
          {status?.state !== 'idle' && <code>{status?.currentVersion}</code>}
        </b>
        <small role="status">{updateStatusText(status, t)}</small>
        <small>{t('settings.online')}</small>
      </div>
      <div>
        {status?.state === 'available' && (
          <Button size="compact" disabled={isBusy} onClick={openRelease}>
            {t('settings.general.updateAvailable')}
          </Button>
        )}
        <Button
          variant="secondary"
          size="compact"
          disabled={isBusy || status?.state === 'checking'}
          onClick={check}
        >
          {t(busyLabel === checking ? 'settings.general.checking' : 'settings.general.checkForUpdates')}
        </Button>
        <Button variant="secondary" size="compact" onClick={() => controlCenterApi.quit()}>
          {t('tray.quit')}
        </Button>
      </div>
    </footer>
  );
}

/**
 * Turns each state into one sentence. There is no default case, so under strict type checking a
 * new state in UpdateStatus is reported here until it gets its own text.
 */
export function updateStatusText(status: UpdateStatus | undefined, t: Translate): string {
  switch (status?.state) {
    // No status has arrived yet, which differs from idle, where the version is already known.
    case undefined:
      return t('settings.update.notLoaded');
    case 'checking':
      return t('settings.update.checking');
    case 'available':
      return t('settings.update.available', { version: status.latestVersion ?? t('common.latest') });
    case 'current':
      return t('settings.update.current');
    case 'error':
      // Uses || and not ??, so that an empty error message also gives way to the general text.
      return status.error || t('settings.update.failed');
    case 'idle':
      return t('settings.update.version', { version: status.currentVersion });
  }
}
