/** Asks the user about an install link and installs its pet. One at a time: what comes meanwhile is only logged. */
import { explainFailure, type PetInstallLinkHandlerDeps, type PetInstallLinkParseResult } from '../../app';
import { t } from '../../i18n';
import { messageOf } from '../../log';

type PetInstallLink = Extract<PetInstallLinkParseResult, { ok: true }>['link'];

export function createPetInstallLinkHandler(deps: PetInstallLinkHandlerDeps) {
  const { confirmInstall, installFromZipUrl, onInstalled, showError, log } = deps;
  // Covers the question as well as the install. It is separate from `isExplaining`, so a bad link
  // can still be explained while an install is going on.
  let isBusy = false;
  let isExplaining = false;

  return {
    async handle(result: PetInstallLinkParseResult): Promise<void> {
      if (!result.ok) {
        log('warn', 'pet install link rejected', { reason: result.reason });
        // Several bad links in a row are all logged but open one message at a time.
        if (isExplaining) return;
        isExplaining = true;
        return showError({
          title: t('pets.link.failed'),
          message: t('pets.link.invalid'),
          detail: explainFailure(result.reason),
        }).finally(() => {
          isExplaining = false;
        });
      }
      if (isBusy) {
        const host = result.link.zipHost;
        return log('info', 'pet install link ignored while another is in progress', { host });
      }
      // Set before the first `await`, so a second link in the same turn already finds it. The
      // `finally` frees it after a refusal or an error too; otherwise no further link would be
      // taken until the next start.
      isBusy = true;
      try {
        await install(result.link);
      } finally {
        isBusy = false;
      }
    },
  };

  // The log gets the host and whether there was a name, not the full address or the name itself.
  async function install({ zipUrl, zipHost: host, name }: PetInstallLink): Promise<void> {
    log('info', 'pet install link received', { host, named: Boolean(name) });
    const isWanted = await confirmInstall({
      title: t('pets.link.title'),
      message: name ? t('pets.link.askNamed', { name }) : t('pets.link.ask'),
      detail: t('pets.link.detail', { host }),
    });
    if (!isWanted) return log('info', 'pet install link cancelled', { host });

    let installed: Awaited<ReturnType<typeof installFromZipUrl>>;
    try {
      installed = await installFromZipUrl(zipUrl);
    } catch (error) {
      const reason = messageOf(error);
      // The log keeps the first 200 characters of the reason, while the message to the user is
      // made from the whole error.
      log('error', 'pet install link failed', { host, reason: reason.slice(0, 200) });
      return showError({
        title: t('pets.link.failed'),
        message: name ? t('pets.link.notAddedNamed', { name }) : t('pets.link.notAdded'),
        detail: explainFailure(error),
      });
    }
    log('info', 'pet install link succeeded', { host, petId: installed.petId });
    onInstalled();
  }
}
