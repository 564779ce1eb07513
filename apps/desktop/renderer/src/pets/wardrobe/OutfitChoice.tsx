import type { PetSpriteLayout } from '../../../../protocol/atlas';
import type { PetWardrobeSnapshot } from '../../../../protocol/wardrobe';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { PetSpriteFrame } from '../../kit/PetSpriteFrame';
import { installedSpritesheetUrl } from '../../kit/pet-images';
import { outfitIdsOf } from './outfits';

export function OutfitChoice(props: {
  snapshot: PetWardrobeSnapshot;
  spriteLayout: PetSpriteLayout | undefined;
  nameOf(outfit: string): string;
  saving: boolean;
  /** With `auto`, the schedule decides again. */
  onChoose(outfit: string): void;
}) {
  const { snapshot, nameOf, saving, onChoose } = props;
  const { t } = useI18n();
  const { petId, choice, wearing, scheduled } = snapshot;
  return (
    <>
      <div className="outfits" role="radiogroup" aria-label={t('pets.wardrobe.alwaysWearLabel')}>
        {outfitIdsOf(snapshot).map(id => {
          const outfit = nameOf(id);
          const isChosen = id === choice;
          return (
            // biome-ignore lint/a11y/useSemanticElements: a second click takes the choice back, which no input does.
            <button
              key={id}
              type="button"
              role="radio"
              aria-checked={isChosen}
              className="outfit"
              data-worn={id === wearing}
              disabled={saving}
              title={
                isChosen
                  ? t('pets.wardrobe.followScheduleHint')
                  : t('pets.wardrobe.alwaysWearHint', { outfit })
              }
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
