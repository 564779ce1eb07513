/*
 * Shows a pet's outfits as a radio group, with a line below that says whether the schedule or a
 * fixed choice decides. Everything shown comes from the snapshot: a click just reports an outfit
 * id or `auto` to the parent, and the mark moves when a new snapshot arrives. Pointing at an
 * outfit or focusing it reports it through onReach beforehand. The arrow handler works on the
 * rendered buttons and changes the focus, not the choice.
 */
import type { KeyboardEvent } from 'react';
import type { PetSpriteLayout } from '../../../../protocol/atlas';
import type { PetWardrobeSnapshot } from '../../../../protocol/wardrobe';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { withRing } from '../../kit/focus-ring';
import { PetSpriteFrame } from '../../kit/PetSpriteFrame';
import { installedSpritesheetUrl } from '../../kit/pet-images';
import { rovingFocusIndex } from '../../kit/roving-focus';
import { outfitIdsOf } from './outfits';

export function OutfitChoice(props: {
  snapshot: PetWardrobeSnapshot;
  spriteLayout: PetSpriteLayout | undefined;
  nameOf(outfit: string): string;
  /**
   * Disables the outfits and the button that returns to the schedule, so no second choice is made
   * while one is being saved.
   */
  saving: boolean;
  /** With `auto`, the schedule decides again. */
  onChoose(outfit: string): void;
  /** Somebody is about to choose it. */
  onReach(outfit: string): void;
}) {
  const { snapshot, nameOf, saving, onChoose } = props;
  const { t } = useI18n();
  // `choice` is what the user fixed, or `auto`. `wearing` marks the outfit that is on now, and
  // `scheduled` is named below the group while the schedule decides.
  const { petId, choice, wearing, scheduled } = snapshot;
  const outfitIds = outfitIdsOf(snapshot);
  /** The group is one stop on the way through the dialog. */
  const reachable = choice === 'auto' ? outfitIds[0] : choice;
  return (
    <>
      <div
        className="outfits"
        role="radiogroup"
        aria-label={t('pets.wardrobe.alwaysWearLabel')}
        onKeyDown={walkWithArrows}
      >
        {outfitIds.map(id => {
          const outfit = nameOf(id);
          // A click on the chosen outfit sends `auto`, on another its own id. The chosen one is
          // tagged as permanent even while it is also worn, because isChosen is tested first.
          const isChosen = id === choice;
          return (
            // biome-ignore lint/a11y/useSemanticElements: a second click takes the choice back, which no input does.
            <button
              key={id}
              type="button"
              role="radio"
              aria-checked={isChosen}
              tabIndex={id === reachable ? 0 : -1}
              className="outfit"
              data-worn={id === wearing}
              disabled={saving}
              title={
                isChosen
                  ? t('pets.wardrobe.followScheduleHint')
                  : t('pets.wardrobe.alwaysWearHint', { outfit })
              }
              onPointerEnter={() => props.onReach(id)}
              onFocus={() => props.onReach(id)}
              onClick={() => onChoose(isChosen ? 'auto' : id)}
            >
              <span aria-hidden="true">
                <PetSpriteFrame
                  src={installedSpritesheetUrl(petId, id)}
                  label={outfit}
                  spriteLayout={props.spriteLayout}
                  size="mini"
                />
              </span>
              <span className="outfit-name">{outfit}</span>
              {(isChosen || id === wearing) && (
                <span className="outfit-tag">
                  {t(isChosen ? 'pets.wardrobe.always' : 'pets.wardrobe.wearing')}
                </span>
              )}
            </button>
          );
        })}
      </div>
      <div className="outfit-mode">
        {choice === 'auto' ? (
          <p>{t('pets.wardrobe.followingSchedule', { outfit: nameOf(scheduled) })}</p>
        ) : (
          <>
            <p>{t('pets.wardrobe.alwaysWearing', { outfit: nameOf(choice) })}</p>
            <Button variant="secondary" size="compact" disabled={saving} onClick={() => onChoose('auto')}>
              {t('pets.wardrobe.followSchedule')}
            </Button>
          </>
        )}
      </div>
    </>
  );
}

/** Only moves the focus: each choice dresses the pet on the desktop. */
function walkWithArrows(event: KeyboardEvent): void {
  // Queried in document order, which is the order of outfitIds, so the indexes follow what is
  // seen.
  const outfits = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="radio"]')];
  // Gives -1 when the focus is on none of the outfits.
  const at = outfits.indexOf(document.activeElement as HTMLElement);
  const next = rovingFocusIndex(event.key, at, outfits.length);
  // An unchanged index means that there is nowhere to move, so the key keeps its usual effect in
  // the browser.
  if (next === at) return;
  event.preventDefault();
  // Buttons with a tabIndex of -1 can still be focused from code. The focus also triggers onReach
  // for that outfit.
  outfits[next]?.focus(withRing);
}
