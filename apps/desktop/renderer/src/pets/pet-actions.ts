/** What can be done with one pet. What can't is absent. */
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import type { PetGalleryEntry } from './gallery-entries';
import type { Pets } from './use-pets';

export interface PetActions {
  install?: () => void;
  importCodex?: () => void;
  makeDefault?: () => void;
  remove?: () => void;
}

/**
 * A hook, so useI18n has to run before any early return. The actions go through pets.run, each
 * with its busy label, its call and its message for success.
 */
export function usePetActions(entry: PetGalleryEntry, pets: Pets): PetActions {
  const { t } = useI18n();
  const { id, installed, sourceKind, displayName: name } = entry;
  const api = controlCenterApi;
  const movedIn = () => t('pets.done.installed', { name });
  // Comes before the check for installed, or a pet that has left would be offered for installing.
  if (entry.isGone) return {};
  if (!installed)
    return sourceKind === 'codex'
      ? { importCodex: () => pets.run(t('pets.busy.importing'), () => api.importCodexPet(id), movedIn) }
      : { install: () => pets.run(t('pets.busy.installing'), () => api.installPet(id), movedIn) };
  // Spreading false adds no key, so what is forbidden is absent rather than undefined. A broken
  // pet can still be removed, and a built-in pet that is the default gets an empty object.
  return {
    ...(id !== pets.defaultPetId &&
      !entry.broken && {
        makeDefault: () =>
          pets.run(
            t('pets.busy.settingDefault'),
            () => api.setDefaultPet(id),
            () => t('pets.done.default', { name }),
          ),
      }),
    ...(!entry.builtIn &&
      !entry.protected &&
      entry.source?.kind !== 'team' && {
        remove: () =>
          pets.run(
            t('pets.busy.removing'),
            () => api.removePet(id),
            () => t('pets.done.removed', { name }),
          ),
      }),
  };
}
