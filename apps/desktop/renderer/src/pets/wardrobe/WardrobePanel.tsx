/** What a pet wears: one outfit for good, or whatever its schedule says. */
import { useEffect, useState } from 'react';
import type { PetSpriteLayout } from '../../../../protocol/atlas';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { Pill } from '../../kit/Pill';
import { OutfitChoice } from './OutfitChoice';
import { outfitNames } from './outfits';
import { type Editing, ScheduleList } from './ScheduleList';
import { useWardrobe, type WardrobeProps } from './use-wardrobe';
import './wardrobe.css';

/**
 * Passes the same snapshot and saving flag to the outfits and the schedule, so a save in one locks
 * the other too. Both save through the same function, one sending an outfit and the other a
 * schedule.
 */
export function PetWardrobePanel(props: WardrobeProps & { spriteLayout: PetSpriteLayout | undefined }) {
  const { t } = useI18n();
  const wardrobe = useWardrobe(props);
  // Kept here rather than in the list, so that the effect below can close the editor when the
  // snapshot goes.
  const [editing, setEditing] = useState<Editing>();
  const { snapshot, saving, error } = wardrobe;
  // New outfits may bring another schedule, in which the edited rule has no place.
  useEffect(() => {
    // Just undefined closes the editor. A snapshot that replaces another, as after a save, leaves
    // it open.
    if (snapshot === undefined) setEditing(undefined);
  }, [snapshot]);
  // An empty error gives an empty string, which renders nothing.
  const alert = error && (
    <p className="banner banner-error" role="alert">
      {error}
    </p>
  );
  // Undefined shows nothing at all, not even an error. These returns must stay below the hooks,
  // which React needs in the same order at each render.
  if (snapshot === undefined) return null;
  // With `null` there are no outfits to show. Without a way to install them there is nothing to
  // offer either, so at most the error remains.
  if (snapshot === null && !props.installCatalogOutfits) return alert;

  // Shared by the offer and the full panel. The offer has no heading, as its snapshot is `null`.
  const head = (
    <div>
      <p className="eyebrow">{t('pets.wardrobe.eyebrow')}</p>
      {snapshot && <h3>{t('pets.wardrobe.title')}</h3>}
    </div>
  );
  if (snapshot === null)
    return (
      <section className="wardrobe wardrobe-offer" aria-label={t('pets.wardrobe.title')}>
        {head}
        <p>{t('pets.wardrobe.offer')}</p>
        <Button size="compact" disabled={saving} onClick={wardrobe.install}>
          {t(saving ? 'pets.wardrobe.gettingOutfits' : 'pets.wardrobe.getOutfits')}
        </Button>
        {alert}
      </section>
    );

  // From here on the snapshot is neither undefined nor `null`, so its names can be read.
  const nameOf = outfitNames(snapshot, t('pets.wardrobe.defaultOutfit'));
  return (
    <section className="wardrobe" aria-label={t('pets.wardrobe.title')}>
      <div className="wardrobe-head">
        {head}
        {props.installCatalogOutfits && (
          <Button variant="secondary" size="compact" disabled={saving} onClick={wardrobe.install}>
            {t('pets.wardrobe.updateOutfits')}
          </Button>
        )}
        <Pill tone="green">{t('pets.wardrobe.nowWearing', { outfit: nameOf(snapshot.wearing) })}</Pill>
      </div>
      <OutfitChoice
        snapshot={snapshot}
        spriteLayout={props.spriteLayout}
        nameOf={nameOf}
        saving={saving}
        onChoose={outfit => wardrobe.save({ outfit })}
        onReach={outfit => props.prepare({ petId: props.petId, outfit }).catch(() => {})}
      />
      <ScheduleList
        snapshot={snapshot}
        nameOf={nameOf}
        saving={saving}
        editing={editing}
        setEditing={setEditing}
        onSave={schedule => wardrobe.save({ schedule })}
      />
      {alert}
    </section>
  );
}
