/*
 * Shows one switch for each candidate pet and lets the user pin as many as the limit in the
 * settings state allows. A switch asks the host to pin or unpin, stores the state that comes back,
 * and then checks in it whether the wish was granted. Nothing is kept locally, so the switches
 * show what the host last reported.
 */
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { ToggleRow } from '../kit/rows';
import type { Settings } from './use-settings';

/** Pets that stay on the desktop whatever happens. */
export function PinnedPets({ settings }: { settings: Settings }) {
  const { t } = useI18n();
  const { state, isLocked } = settings;
  const candidates = state?.petPoolCandidates ?? [];
  const pinned = state?.preferences.pinnedPets ?? [];
  // Counts every pinned id, also one that has no row among the candidates. With a limit of 3 and
  // three ids pinned it is true; before the state has loaded it is false.
  const isFull = state !== undefined && pinned.length >= state.pinnedPetsLimit;

  const toggle = (petId: string, wanted: boolean) =>
    settings.run(t('settings.busy.saving'), async () => {
      const answer = await controlCenterApi.setPetPinned(petId, wanted);
      // Stored before the check below, so that a refused pin also brings the switches and the
      // limit notice up to date.
      settings.setState(answer);
      // Another window may have taken the last place meanwhile.
      if ((answer.preferences.pinnedPets ?? []).includes(petId) !== wanted)
        return t('settings.toast.pinnedPetsLimit');
      return t(wanted ? 'settings.toast.pinnedPetAdded' : 'settings.toast.pinnedPetRemoved');
    });

  return (
    <>
      <div className="setting">
        <div className="setting-words">
          <b>{t('settings.pinnedPets.label')}</b>
          <small>{t('settings.pinnedPets.description')}</small>
        </div>
      </div>
      {candidates.length === 0 && <p className="nothing">{t('settings.pinnedPets.empty')}</p>}
      {candidates.length > 0 && isFull && (
        <p className="setting-warning">{t('settings.pinnedPets.limitReached')}</p>
      )}
      <div className="pinned-pets">
        {candidates.map(({ id, displayName }) => {
          // A pinned pet stays switchable when all places are taken, since unpinning it is how a
          // place is freed here.
          const isPinned = pinned.includes(id);
          return (
            <ToggleRow
              key={id}
              title={displayName}
              // Only namesakes need more than their name.
              description={candidates.some(pet => pet.id !== id && pet.displayName === displayName) ? id : ''}
              automationId={`pinned-pet-${id}`}
              checked={isPinned}
              disabled={isLocked || (isFull && !isPinned)}
              onChange={wanted => toggle(id, wanted)}
            />
          );
        })}
      </div>
    </>
  );
}
