/** Installs, removes, dresses and places pets for the page. */
import { realpath, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { CatalogUiState } from '../../protocol/catalog';
import { isRecord } from '../../protocol/check';
import type { PetWardrobeUpdate } from '../../protocol/wardrobe';
import type { Agents } from '../agents';
import { type AppStateStore, normalizePetPoolOrder, type Shell, websiteUrl } from '../app';
import type { DefaultPet, PinnedPets } from '../default-pet';
import { t } from '../i18n';
import type { Installs } from '../installs';
import { type Log, messageOf } from '../log';
import type { PetWindows } from '../pet-window';
import type { DesktopWindow, Dialogs } from '../platform';
import type { Handlers } from './handlers';
import { describePet, type Snapshots } from './snapshots';
import type { ControlCenterWindow } from './window';

export interface PetHandlerDeps {
  log: Log;
  dialogs: Dialogs;
  state: AppStateStore;
  shell: Pick<Shell, 'openExternalUrl'>;
  snapshots: Snapshots;
  installs: Installs;
  petWindows: Pick<PetWindows, 'wardrobe' | 'prepareOutfit' | 'refreshPetWindowsForPetId'>;
  defaultPet: DefaultPet;
  pinnedPets: PinnedPets;
  agents: Pick<Agents, 'releasePinnedPet'>;
  window: Pick<ControlCenterWindow, 'getControlCenterWindow' | 'broadcastDashboardRefresh'>;
}

/** The pet's page changes meanwhile, and may miss the first call. */
const secondRecoveryMs = 500;

/**
 * Every argument from the page is unknown here, so a handler narrows it before use. Failures are
 * thrown, and serveControlCenter turns them into the sentence that the page gets. Handlers that
 * change something mostly answer with a snapshot taken after the change, so the page needs no
 * second request.
 */
export function createPetHandlers(deps: PetHandlerDeps) {
  const { log, dialogs, state, snapshots, installs, petWindows, defaultPet, pinnedPets, window } = deps;
  const { getPetsStateSnapshot, getSettingsStateSnapshot } = snapshots;
  const openPage = (path: string) => deps.shell.openExternalUrl(new URL(path, websiteUrl).href);

  /** People only read that the catalog can't be reached. */
  async function noted<T extends { error?: string }>(request: Promise<T>): Promise<T> {
    // A catalog failure arrives as a field of a fulfilled answer, not as a rejection. It is logged
    // here and the answer goes on unchanged, so the page can still show whatever came with it.
    const answer = await request;
    if (answer.error) log.warn('ui', 'pet catalog failed', { reason: answer.error });
    return answer;
  }
  const described = async (request: Promise<CatalogUiState>): Promise<CatalogUiState> => {
    const answer = await noted(request);
    // Pets pass through describePet on their way to the page. The search answer skips this step
    // and is only noted.
    return { ...answer, pets: answer.pets.map(describePet) };
  };

  return {
    getPetsState: getPetsStateSnapshot,
    getCatalog: () => described(installs.getCatalogUiState()),
    getCatalogPage(page) {
      // Number.isInteger refuses strings, NaN and fractions without converting them, so "2" fails
      // while 0 and 2 pass. The Number call afterwards only satisfies the type checker.
      if (!Number.isInteger(page) || Number(page) < 0) throw new Error('Invalid catalog page.');
      return described(installs.getCatalogPageUiState(Number(page)));
    },
    getCatalogSearch: () => noted(installs.getCatalogSearchUiState()),
    getCodexPets: installs.getCodexPetsUiState,

    async setDefaultPet(petId) {
      // Awaited first: if the pet can't become the default, the rejection leaves the steps below
      // undone, and neither windows nor pins change.
      await installs.setDefaultInstalledPet(petIdFrom(petId));
      defaultPet.refresh();
      defaultPet.recoverDefaultPetMouseInterop('default-pet-changed');
      // unref keeps this timer from holding the process open when the app quits within the half
      // second.
      setTimeout(
        () => defaultPet.recoverDefaultPetMouseInterop('default-pet-changed+500ms'),
        secondRecoveryMs,
      ).unref();
      window.broadcastDashboardRefresh();
      // The default pet needs no pinned window; the one before it may want its own back.
      pinnedPets.syncPinnedPets();
      return getPetsStateSnapshot();
    },

    setPetPoolOrder(ids) {
      if (!Array.isArray(ids)) throw new Error('Invalid pet pool order: expected an array.');
      // If normalizing yields nothing, an empty order is stored instead of null or undefined.
      state.setPetPoolOrder(normalizePetPoolOrder(ids) ?? []);
      return getSettingsStateSnapshot();
    },

    setPetPinned(request) {
      if (!isRecord(request)) throw new Error('Invalid pin request: expected an object.');
      const { petId, pinned } = request;
      if (typeof petId !== 'string' || !petId) throw new Error('Invalid pin request: expected a pet id.');
      if (typeof pinned !== 'boolean') throw new Error('Invalid pin request: expected a pinned flag.');
      // The pin is stored before syncPinnedPets runs, because that call takes no arguments and has
      // to find out for itself which pets are pinned. Agents release the pet only when it is being
      // pinned, not when it is unpinned.
      state.setPetPinned(petId, pinned);
      if (pinned) deps.agents.releasePinnedPet(petId);
      pinnedPets.syncPinnedPets();
      return getSettingsStateSnapshot();
    },

    getPetWardrobe: petId => petWindows.wardrobe.getPetWardrobeSnapshot(petIdFrom(petId)),
    async updatePetWardrobe(request) {
      if (!isRecord(request)) throw new Error('Invalid wardrobe update: expected an object.');
      const { petId, patch } = request;
      if (typeof petId !== 'string') throw new Error('Invalid wardrobe update: expected a pet id.');
      const snapshot = await petWindows.wardrobe.updatePetWardrobe(petId, patch as PetWardrobeUpdate);
      // A missing snapshot becomes an error, so the page can't mistake it for a successful update.
      if (!snapshot) throw new Error('This pet has no wardrobe.');
      return snapshot;
    },
    async preparePetOutfit(request) {
      if (!isRecord(request)) throw new Error('Invalid outfit: expected an object.');
      const { petId, outfit } = request;
      if (typeof outfit !== 'string') throw new Error('Invalid outfit: expected its id.');
      await petWindows.prepareOutfit(petIdFrom(petId), outfit);
    },
    async installPetWardrobe(value) {
      const petId = petIdFrom(value);
      await installs.installPetWardrobe(petId);
      // Runs only after the installation has finished, so that windows showing this pet pick up
      // the new wardrobe. A failed installation leaves them as they are.
      petWindows.refreshPetWindowsForPetId(petId, 'wardrobe-install');
      return getPetsStateSnapshot();
    },

    async installPet(petId) {
      await installs.installPet(petIdFrom(petId));
      return getPetsStateSnapshot();
    },
    async installLocalPet() {
      // Cancelling either dialog gives no path. That isn't an error: nothing is installed and the
      // page gets the current state.
      const path = await chooseLocalPet(dialogs, window.getControlCenterWindow());
      if (path) await installFrom(path);
      return getPetsStateSnapshot();
    },
    async importCodexPet(petId) {
      await installs.importCodexPet(petIdFrom(petId));
      return getPetsStateSnapshot();
    },
    async removePet(petId) {
      await installs.removePet(petIdFrom(petId));
      return getPetsStateSnapshot();
    },

    openGallery: () => openPage('gallery'),
    openDavovi() {
      log.debug('ui', 'forgelet opened from pets page');
      return openPage('davovi?utm_source=burrowly-desktop&utm_medium=app&utm_campaign=pets-page');
    },
    resetDefaultPetPosition() {
      defaultPet.resetDefaultPetToInitialPosition();
      return getSettingsStateSnapshot();
    },
  } satisfies Partial<Handlers>;

  // Resolves links in the parent folder only and keeps the chosen name as it is. If /home/ann
  // leads to /data/ann, then /home/ann/cat.zip is installed from /data/ann/cat.zip.
  async function installFrom(chosen: string): Promise<void> {
    try {
      // Some people's homes lie behind a link, and an installation follows none.
      const path = join(await realpath(dirname(chosen)), basename(chosen));
      // What lies on the disk decides between folder and ZIP, not the button that was pressed, so
      // the two installers each get the kind they are named for.
      const isFolder = (await stat(path)).isDirectory();
      await (isFolder ? installs.installPetFromFolder(path) : installs.installPetFromZipFile(path));
      log.debug('ui', 'local pet import succeeded', { kind: isFolder ? 'folder' : 'zip' });
    } catch (error) {
      log.error('ui', 'local pet import failed', { error: messageOf(error) });
      // Logged here and thrown again, so that the page learns of the failure and the refresh below
      // is skipped.
      throw error;
    }
    // Reached only after a successful installation, which may have replaced the files of the pet
    // that is the default.
    defaultPet.refresh();
  }
}

/**
 * Checks the type and nothing else. A string that passes need not belong to an installed pet.
 */
function petIdFrom(value: unknown): string {
  if (typeof value !== 'string') throw new Error('Invalid pet id.');
  return value;
}

/** File dialogs show either files or folders, so the user is asked first. */
async function chooseLocalPet(
  dialogs: Dialogs,
  parent: DesktopWindow | undefined,
): Promise<string | undefined> {
  // Without a window this is undefined, and spreading undefined adds nothing, so the dialogs open
  // without a parent.
  const owner = parent && { parent };
  const kind = await dialogs.showMessage({
    type: 'question',
    title: t('pets.source.title'),
    message: t('pets.source.question'),
    detail: t('pets.source.hint'),
    buttons: [t('pets.source.zip'), t('pets.source.folder'), t('common.cancel')],
    defaultId: 0,
    cancelId: 2,
    ...owner,
  });
  // The answer is an index into the buttons above: 0 is ZIP, 1 is folder, 2 is cancel. Reordering
  // the buttons means changing this test, cancelId and the choice below together.
  if (kind !== 0 && kind !== 1) return undefined;
  const confirm = t('pets.detail.installPet');
  const paths = await dialogs.openFiles(
    kind === 0
      ? {
          title: t('pets.source.fromZip'),
          choose: 'file',
          confirm,
          filters: [{ name: 'Burrowly ZIP', extensions: ['zip'] }],
          ...owner,
        }
      : { title: t('pets.source.fromFolder'), choose: 'folder', confirm, ...owner },
  );
  // Only the first path counts. No paths, or an empty list, gives undefined, which the caller
  // takes as cancelled.
  return paths?.[0];
}
