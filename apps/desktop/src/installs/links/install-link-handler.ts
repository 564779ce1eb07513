/** Asks the user about an install link and installs its pet. One at a time: links that come meanwhile are dropped. */
import { explainFailure, type PetInstallLinkHandlerDeps, type PetInstallLinkParseResult } from '../../app';
import { messageOf } from '../../log';

type PetInstallLink = Extract<PetInstallLinkParseResult, { ok: true }>['link'];

export function createPetInstallLinkHandler(deps: PetInstallLinkHandlerDeps) {
  const { confirmInstall, installFromZipUrl, onInstalled, showError, log } = deps;
  let isBusy = false;

  return {
    async handle(result: PetInstallLinkParseResult): Promise<void> {
      if (!result.ok) {
        log('warn', 'pet install link rejected', { reason: result.reason });
        const message = "This Burrowly install link isn't valid.";
        return showError({ title: "Can't add pet", message, detail: result.reason });
      }
      if (isBusy) {
        const host = result.link.zipHost;
        return log('info', 'pet install link ignored while another is in progress', { host });
      }
      isBusy = true;
      try {
        await install(result.link);
      } finally {
        isBusy = false;
      }
    },
  };

  async function install({ zipUrl, zipHost: host, name }: PetInstallLink): Promise<void> {
    log('info', 'pet install link received', { host, named: Boolean(name) });
    const isWanted = await confirmInstall({
      title: 'Add pet to Burrowly',
      message: `Add ${name ? `“${name}”` : 'this pet'} to Burrowly?`,
      detail: `It will be downloaded from ${host}. Only install pets from sites you trust.`,
    });
    if (!isWanted) return log('info', 'pet install link cancelled', { host });

    let installed: Awaited<ReturnType<typeof installFromZipUrl>>;
    try {
      installed = await installFromZipUrl(zipUrl);
    } catch (error) {
      const reason = messageOf(error);
      log('error', 'pet install link failed', { host, reason: reason.slice(0, 200) });
      return showError({
        title: "Can't add pet",
        message: `${name ? `“${name}”` : 'This pet'} couldn't be added to Burrowly.`,
        detail: explainFailure(error),
      });
    }
    log('info', 'pet install link succeeded', { host, petId: installed.petId });
    onInstalled();
  }
}
