/** Brings `burrowly://` links to the service that they are for, also those that come before it is ready. */
import { t } from '../i18n';
import type { Log } from '../log';
import type { Dialogs } from '../platform';
import type { PetInstallLinkParseResult } from './pet-install-links';
import type { Services } from './services';

/** Half of what a pet that the user picks may have: any web page can offer such a link. */
const petInstallLinkMaxZipBytes = 25 * 1024 * 1024;

export interface DeepLinks {
  /** A link that the operating system hands over. */
  openUrl(url: string): void;
  /** One link of another launch's arguments: an enrolment in a team goes before a pet. False: there was none. */
  openArguments(args: readonly string[]): boolean;
  /** Opens what came so far, the program's own arguments among it, and from now on every link as it comes. */
  start(args: readonly string[]): void;
}

export interface DeepLinksDeps {
  services: Services;
  dialogs: Dialogs;
  log: Log;
}

export function createDeepLinks({ services, dialogs, log }: DeepLinksDeps): DeepLinks {
  let started = false;
  // Links that came before the start. It opens the newest of each kind.
  let pendingEnrollment: string | undefined;
  let pendingInstall: PetInstallLinkParseResult | undefined;
  let handler: { handle(link: PetInstallLinkParseResult): Promise<void> } | undefined;

  return {
    openUrl(url) {
      const enrollment = enrollmentLink(url);
      if (enrollment) return enroll(enrollment);
      const install = services.installs?.parsePetInstallLink(url);
      if (install) openInstall(install);
    },
    openArguments(args) {
      const enrollment = findEnrollmentLink(args);
      const install = enrollment ? undefined : services.installs?.findPetInstallLink(args);
      if (enrollment) enroll(enrollment);
      else if (install) openInstall(install);
      return Boolean(enrollment || install);
    },
    start(args) {
      started = true;
      handler = createDesktopPetInstallLinkHandler();
      for (const link of [findEnrollmentLink(args), pendingEnrollment]) if (link) enroll(link);
      const install = pendingInstall ?? services.installs?.findPetInstallLink(args);
      if (install) openInstall(install);
    },
  };

  /** However a link is written, the team service is handed this form, the only one that it reads. */
  function enrollmentLink(text: string): string | undefined {
    const link = services.teams?.parseTeamEnrollmentLink(text);
    if (link) return `burrowly://teams/enroll?intent=${encodeURIComponent(link.intentId)}`;
    // Whoever opens one that was cut off on its way shall hear of it.
    return /^burrowly:\/\/teams\b/i.test(text) ? text : undefined;
  }

  function findEnrollmentLink(args: readonly string[]): string | undefined {
    return args.map(enrollmentLink).find(link => link !== undefined);
  }

  function enroll(link: string): void {
    if (!started) {
      pendingEnrollment = link;
      return;
    }
    if (services.teams?.handleDeepLink(link) === false)
      services.controlCenter?.openControlCenterWindowTarget({ route: 'teams', invitation: 'broken' });
    else services.controlCenter?.openControlCenterWindow('teams');
  }

  /** Returns at once: the user may leave the dialogs open for long. */
  function openInstall(link: PetInstallLinkParseResult): void {
    if (!started) pendingInstall = link;
    handler?.handle(link).catch((error: unknown) =>
      log.error('pet.install', 'pet install link handling failed', {
        reason: error instanceof Error ? error.message.slice(0, 200) : 'unknown',
      }),
    );
  }

  function createDesktopPetInstallLinkHandler() {
    const { installs } = services;
    return installs?.createPetInstallLinkHandler({
      async confirmInstall(text) {
        const buttons = [t('pets.action.install'), t('common.cancel')];
        return (
          (await dialogs.showMessage({ type: 'question', ...text, buttons, defaultId: 0, cancelId: 1 })) === 0
        );
      },
      installFromZipUrl: url =>
        installs.installPetFromZipUrlWithResult(url, {
          maxBytes: petInstallLinkMaxZipBytes,
          validateUrl: installs.assertPetInstallZipUrl,
        }),
      onInstalled() {
        services.defaultPet?.refresh();
        services.pinnedPets?.syncPinnedPets();
        services.controlCenter?.broadcastDashboardRefresh();
        services.controlCenter?.openControlCenterWindow('pets');
      },
      async showError(text) {
        await dialogs.showMessage({ type: 'error', ...text, buttons: ['OK'] });
      },
      log: (level, message, fields) => log[level]('pet.install', message, fields),
    });
  }
}
