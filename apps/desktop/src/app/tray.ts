/** The tray icon and its menu: the one thing of the program that is always there. */

import type { UpdateStatus } from '../../protocol/control-center';
import { type ControlCenterRoute, hasScreen } from '../../protocol/control-center-route';
import type { AppState } from '../../protocol/state';
import { isTalkOn } from '../../protocol/talk';
import { t } from '../i18n';
import { type Log, messageOf } from '../log';
import type { MenuItem, Tray } from '../platform';
import { websiteUrl } from './addresses';
import type { OpenExternalUrl } from './external-url';
import type { Icons } from './icons';
import type { Services } from './services';
import { findDefaultPet } from './state/default-pet';

export interface AppTray {
  /**
   * A second call does nothing. Until the first one, refreshTrayMenu does nothing either, so other
   * code may call it at any time.
   */
  createAppTray(): void;
  /** Labels are made when the menu is: call this when one of them may have changed. */
  refreshTrayMenu(): void;
}

export interface AppTrayDeps {
  tray: Tray;
  icons: Icons;
  services: Services;
  log: Log;
  getAppStateSnapshot(): AppState;
  getUpdateStatus(): UpdateStatus;
  openUpdateReleasePage(): Promise<void>;
  openExternalUrl: OpenExternalUrl;
  openLogsFolder(): Promise<void>;
  quitBurrowly(): void;
}

/**
 * The services are looked up each time the menu is made, so one that is set later shows up at the
 * next refresh. The two subscriptions are made once, in createAppTray, so voice and talk have to
 * be there by then if their events are to refresh the menu.
 */
export function createTray(deps: AppTrayDeps): AppTray {
  const { tray, services, log } = deps;
  let created = false;

  return { createAppTray, refreshTrayMenu };

  function createAppTray(): void {
    if (created) return;
    // Set before the first refresh, which would otherwise return at once and leave the icon
    // without a menu.
    created = true;
    tray.setIcon(deps.icons.createTrayIcon(), 'Burrowly');
    services.voice?.subscribePluginVoiceOperation(refreshTrayMenu);
    services.talk?.onTalkEvent(refreshTrayMenu);
    refreshTrayMenu();
    log.info('tray', 'created');
    console.log('Burrowly tray created.');
  }

  function refreshTrayMenu(): void {
    if (!created) return;
    const separator: MenuItem = { kind: 'separator' };
    // The menu is always replaced whole. Helpers that return a list may add no line at all, while
    // those that return a single item keep their line and turn it grey when their service is
    // missing.
    tray.setMenu([
      { label: 'Burrowly', enabled: false },
      ...updateItems(),
      separator,
      ...talkItems(),
      chatItem(),
      ...cancelVoiceItems(),
      openItem(t('tray.defaultPet', { name: defaultPetName() }), 'pets'),
      visibilityItem(),
      pauseItem(),
      ...consequenceItem(),
      separator,
      openItem(t('tray.managePets'), 'pets'),
      openItem(t('tray.controlCenter')),
      openItem(t('tray.integrations'), 'integrations'),
      openItem(t('tray.plugins'), 'plugins'),
      openItem(t('tray.settings'), 'settings'),
      separator,
      {
        label: t('tray.website'),
        click: () => attempt('website open failed', () => deps.openExternalUrl(websiteUrl)),
      },
      { label: t('tray.openLogsFolder'), click: () => void deps.openLogsFolder() },
      separator,
      { label: t('tray.quit'), click: () => deps.quitBurrowly() },
    ]);
  }

  function updateItems(): MenuItem[] {
    const { state, latestVersion } = deps.getUpdateStatus();
    // Any other state of the update adds no line.
    if (state !== 'available') return [];
    return [
      {
        label: t('tray.updateAvailable', { version: latestVersion ?? t('common.latest') }),
        click: () => attempt('release page open failed', deps.openUpdateReleasePage),
      },
    ];
  }

  function talkItems(): MenuItem[] {
    const { talk } = services;
    if (!talk) return [];
    // Label and action come from the same snapshot, so a click does what the label says; talk
    // events make the menu again when that changes.
    const talks = isTalkOn(talk.getTalkSnapshot());
    return [
      {
        label: talks ? t('tray.endTalk') : t('tray.talk'),
        // The methods are passed on without their object, so they must work without `this`.
        click: () => attempt('Talk toggle failed', talks ? talk.endTalk : talk.toggleTalk),
      },
    ];
  }

  function chatItem(): MenuItem {
    const { defaultPetChat } = services;
    return {
      label: t('pet.menu.chat'),
      enabled: defaultPetChat?.canOpenDefaultPetChat() ?? false,
      // The answer of canOpenDefaultPetChat is as old as the menu, since it is asked only when the
      // menu is made.
      click: () => defaultPetChat?.setDefaultPetChatCompactOpen(true),
    };
  }

  function cancelVoiceItems(): MenuItem[] {
    const operation = services.voice?.getPluginVoiceOperation();
    if (!operation) return [];
    const label =
      operation.phase === 'transcribing'
        ? t('tray.cancelVoiceTranscription')
        : t('tray.cancelVoiceListening');
    // The async wrapper turns an error thrown by cancel into a rejection, which is the only kind
    // of failure that attempt catches.
    return [{ label, click: () => attempt('voice cancel failed', async () => operation.cancel()) }];
  }

  function defaultPetName(): string {
    return findDefaultPet(deps.getAppStateSnapshot())?.displayName ?? t('common.builtInPet');
  }

  function visibilityItem(): MenuItem {
    const { defaultPet } = services;
    return {
      label: defaultPet?.isDefaultPetVisible() ? t('tray.hideDefaultPet') : t('tray.showDefaultPet'),
      enabled: defaultPet !== undefined,
      click() {
        // Visibility is asked again at the click, so the pet is switched from how it is now, even
        // if the label is out of date. The refresh afterwards brings the label in line.
        if (defaultPet?.isDefaultPetVisible()) defaultPet.hideDefaultPet();
        else defaultPet?.showDefaultPet();
        refreshTrayMenu();
      },
    };
  }

  function pauseItem(): MenuItem {
    const { defaultPet } = services;
    const arePaused = defaultPet?.getDefaultPetPaused() ?? false;
    return {
      label: arePaused ? t('tray.resumeAllPets') : t('tray.pauseAllPets'),
      enabled: defaultPet !== undefined,
      click() {
        // Unlike the visibility item, this uses the value from when the menu was made. A label
        // that offers to resume sets paused to false, even if the pets were resumed elsewhere in
        // the meantime.
        const paused = !arePaused;
        defaultPet?.setDefaultPetPaused(paused);
        log.info('tray', 'pause toggled', { paused });
        console.log(paused ? 'Burrowly paused.' : 'Burrowly resumed.');
        refreshTrayMenu();
      },
    };
  }

  /** What a hidden pet means, below the two items that change it. */
  function consequenceItem(): MenuItem[] {
    const { defaultPet } = services;
    if (!defaultPet) return [];
    // This case goes first and hides the other: when nothing may appear, the seal on letters isn't
    // looked at. Sealed letters get their line only while the pets aren't paused, so pausing them
    // takes the line away.
    if (!defaultPet.mayAnythingAppear()) return [{ label: t('tray.cleanScreen'), enabled: false }];
    const isHidden = defaultPet.areLettersSealed() && !defaultPet.getDefaultPetPaused();
    return isHidden ? [{ label: t('tray.hiddenForNow'), enabled: false }] : [];
  }

  /** Grey until its screen is built, so that every line keeps its place. */
  function openItem(label: string, route: ControlCenterRoute = 'dashboard'): MenuItem {
    const { controlCenter } = services;
    return {
      label,
      enabled: controlCenter !== undefined && hasScreen(route),
      click: () => controlCenter?.openControlCenterWindow(route),
    };
  }

  /** Nobody waits for what a menu item began. */
  function attempt(failure: string, action: () => Promise<unknown>): void {
    // Only a rejected promise is caught and logged as a warning. An action that throws before it
    // returns its promise would throw out of the click handler.
    action().catch((error: unknown) => log.warn('tray', failure, { reason: messageOf(error) }));
  }
}
