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

export function usePetActions(entry: PetGalleryEntry, pets: Pets): PetActions {
  const { t } = useI18n();
  const { id, installed, sourceKind } = entry;
  const api = controlCenterApi;
  if (!installed)
    return sourceKind === 'codex'
      ? { importCodex: () => pets.run(t('pets.busy.importing'), () => api.importCodexPet(id)) }
      : { install: () => pets.run(t('pets.busy.installing'), () => api.installPet(id)) };
  return {
    ...(id !== pets.defaultPetId &&
      !entry.broken && {
        makeDefault: () => pets.run(t('pets.busy.settingDefault'), () => api.setDefaultPet(id)),
      }),
    ...(!entry.builtIn &&
      !entry.protected && {
        remove: () => pets.run(t('pets.busy.removing'), () => api.removePet(id)),
      }),
  };
}
