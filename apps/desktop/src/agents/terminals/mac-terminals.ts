/**
 * macOS lets a program see or raise the windows of others only when its user has allowed it. Each permission is
 * explained once; after that the pets do without.
 */

import { t } from '../../i18n';
import { type Log, messageOf } from '../../log';
import type { Dialogs, Notifications } from '../../platform';
import { type RunCommand, runCommand } from './run-command';

export interface MacPermissions {
  /** Asks without showing anything. */
  isAccessibilityTrusted(): boolean;
  /** Such as "not-determined", "granted", "denied" or "restricted". */
  getScreenAccessStatus(): string;
  openPrivacySettings(section: 'accessibility' | 'screen-recording'): Promise<void>;
}

export interface MacTerminals {
  isFocusActionAvailable(): boolean;
  /** Brings a terminal to the front, and answers whether it could. */
  focusTerminalWindow(terminalPid: number): Promise<boolean>;
  /** Call it when a terminal can't be found: perhaps this program may not see it. */
  explainScreenPermission(leaseId: string): void;
}

export interface MacTerminalsDeps {
  permissions: MacPermissions;
  dialogs: Pick<Dialogs, 'showMessage'>;
  notifications: Notifications;
  log: Log;
  run?: RunCommand;
}

export function createMacTerminals(deps: MacTerminalsDeps): MacTerminals {
  const { permissions, dialogs, notifications, log, run = runCommand } = deps;
  let hasExplainedAccessibility = false;
  let hasExplainedScreenRecording = false;

  async function explainAccessibility(): Promise<void> {
    if (hasExplainedAccessibility) return;
    hasExplainedAccessibility = true;
    const button = await dialogs.showMessage({
      type: 'info',
      title: 'Accessibility Permission Required',
      message: 'Burrowly needs Accessibility access to focus your terminal window.',
      detail:
        'Open System Settings → Privacy & Security → Accessibility and enable Burrowly, then try again.',
      buttons: ['Open System Settings', 'Not Now'],
      defaultId: 0,
      cancelId: 1,
    });
    if (button === 0) await permissions.openPrivacySettings('accessibility');
  }

  return {
    isFocusActionAvailable: permissions.isAccessibilityTrusted,

    async focusTerminalWindow(terminalPid) {
      if (!permissions.isAccessibilityTrusted()) await explainAccessibility();
      if (!permissions.isAccessibilityTrusted()) return false;
      try {
        await run('osascript', ['-e', raiseScript(terminalPid)]);
        log.info('terminal-focus', 'focus dispatched', { terminalPid });
        return true;
      } catch (error) {
        log.error('terminal-focus', 'focus failed', error);
        return false;
      }
    },

    explainScreenPermission(leaseId) {
      const status = permissions.getScreenAccessStatus();
      // Undecided, the system asks by itself.
      if (hasExplainedScreenRecording || status === 'granted' || status === 'not-determined') return;
      hasExplainedScreenRecording = true;
      log.info('ipc', 'Screen Recording permission not granted — showing notification', { leaseId, status });
      notifications
        .show({
          title: t('confinement.screenPermission.title'),
          body: t('confinement.screenPermission.body'),
          clicked: () => void permissions.openPrivacySettings('screen-recording'),
        })
        .catch(error => log.debug('ipc', 'screen permission notice failed', { error: messageOf(error) }));
    },
  };
}

const raiseScript = (pid: number) => `tell application "System Events"
  set agentTerminal to first process whose unix id is ${Math.trunc(pid)}
  set frontmost of agentTerminal to true
  perform action "AXRaise" of window 1 of agentTerminal
end tell`;
