/*
 * Draws one pet of the gallery as a list item with its picture, words, badges and the actions that
 * `usePetActions` offers for it. While the pointer is over the card, a waving pet is mounted
 * beside the thumbnail, and it reports back once it is shown. The card is memoized with its own
 * comparison, so it is drawn again from outside only when one of the compared parts changes.
 */
import { memo, useState } from 'react';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { EyeIcon, ImportFileIcon, InstallIcon, RemoveIcon, StarIcon } from '../kit/icons';
import { PetImage } from '../kit/PetImage';
import { AtlasFrames, PetSpriteFrame } from '../kit/PetSpriteFrame';
import { Pill } from '../kit/Pill';
import { selectSpriteFrames, spriteStateAnimations } from '../kit/sprites';
import type { PetGalleryEntry } from './gallery-entries';
import { usePetActions } from './pet-actions';
import { petDescription } from './pet-description';
import type { Pets } from './use-pets';
import { usePictures } from './use-pictures';

interface Props {
  entry: PetGalleryEntry;
  pets: Pets;
}

/** There may be a hundred of them, and each letter of a search asks all whether they have changed. */
export const PetCard = memo(Card, (before, now) => {
  // Whatever `Card` comes to show from `pets` must be listed here too, or it would go stale on the
  // page. Default and selected are compared as yes or no, not as ids: when the selection moves
  // from one pet to another, only those two cards are drawn again.
  const shown = ({ entry, pets }: Props) => [
    entry,
    pets.busyLabel,
    pets.defaultPetId === entry.id,
    pets.selected?.id === entry.id,
  ];
  const known = shown(before);
  // Returning true skips the render. `entry` is compared by identity, so one that is built anew
  // draws its card again even with equal contents.
  return shown(now).every((part, at) => part === known[at]);
});

function Card({ entry, pets }: Props) {
  const { t } = useI18n();
  // An action that is missing here gets no button below.
  const actions = usePetActions(entry, pets);
  // A required version withholds the install button and, as long as the pet isn't installed, adds
  // a badge that names the version.
  const { id, displayName: name, requiresBurrowlyVersion: version } = entry;
  const isDefault = id === pets.defaultPetId;
  // Shown in place of the description. A broken pet without a reason falls back to its
  // description.
  const trouble = entry.broken ? entry.brokenReason : undefined;
  const isBusy = pets.busyLabel !== '';
  // Shared by the buttons that change something, so they all wait while anything is under way. The
  // view button doesn't take it and stays usable then. `as const` keeps 'compact' a literal type
  // instead of any string.
  const button = { size: 'compact', disabled: isBusy } as const;
  // Goes from 'none' to 'awaited' when the pointer enters, and to 'shown' when `Greeting` reports
  // that it can be seen. Leaving sets it back to 'none' from either, which also unmounts the
  // greeting, so the next visit starts afresh.
  const [greeting, setGreeting] = useState<'none' | 'awaited' | 'shown'>('none');
  return (
    <li
      id={`pet-${id}`}
      className="glass card pet-card"
      data-selected={pets.selected?.id === id}
      data-gone={entry.isGone}
      onPointerEnter={() => setGreeting('awaited')}
      onPointerLeave={() => setGreeting('none')}
    >
      <div className="pet-tile" data-greeting={greeting}>
        <Thumbnail entry={entry} />
        {greeting !== 'none' && <Greeting entry={entry} onShown={() => setGreeting('shown')} />}
      </div>
      <div className="card-words of-one-size">
        <h3 title={name}>{name}</h3>
        <p title={trouble ?? entry.description}>{trouble ?? petDescription(entry, t)}</p>
      </div>
      <div className="badges">
        {entry.broken && <Pill tone="red">{t('pets.badge.broken')}</Pill>}
        {isDefault && <Pill tone="green">{t('pets.badge.default')}</Pill>}
        {entry.original || entry.builtIn ? (
          <Pill tone="yellow">{t('pets.badge.original')}</Pill>
        ) : (
          entry.featured && <Pill tone="purple">{t('pets.badge.featured')}</Pill>
        )}
        {entry.spriteVersionNumber === 2 && <Pill>V2</Pill>}
        {entry.installed && <Pill>{t('pets.badge.installed')}</Pill>}
        {entry.source?.kind === 'team' && <Pill>{t('teams.managed')}</Pill>}
        {entry.sourceKind === 'codex' && <Pill tone="orange">{t('pets.badge.codex')}</Pill>}
        {!entry.installed && version && <Pill tone="slate">{t('pets.badge.needsUpdate', { version })}</Pill>}
      </div>
      <div className="card-actions quiet">
        <Button
          variant="secondary"
          size="compact"
          icon={<EyeIcon />}
          ariaLabel={t('pets.aria.view', { name })}
          disabled={entry.isGone ?? false}
          onClick={() => pets.select(id)}
        >
          {t('pets.action.viewPet')}
        </Button>
        {actions.install && !version && (
          <Button
            {...button}
            icon={<InstallIcon />}
            ariaLabel={t('pets.aria.install', { name })}
            onClick={actions.install}
          >
            {t('pets.action.install')}
          </Button>
        )}
        {actions.importCodex && (
          <Button
            {...button}
            variant="warning"
            icon={<ImportFileIcon />}
            ariaLabel={t('pets.aria.import', { name })}
            onClick={actions.importCodex}
          >
            {t('pets.action.import')}
          </Button>
        )}
        {actions.makeDefault && (
          <Button
            {...button}
            icon={<StarIcon />}
            ariaLabel={t('pets.aria.setDefault', { name })}
            onClick={actions.makeDefault}
          >
            {t('pets.action.default')}
          </Button>
        )}
        {actions.remove && (
          <Button
            {...button}
            variant="danger"
            icon={<RemoveIcon />}
            ariaLabel={t('pets.aria.remove', { name })}
            title={t('pets.aria.remove', { name })}
            onClick={actions.remove}
          >
            {t('pets.action.remove')}
          </Button>
        )}
      </div>
    </li>
  );
}

/** Whoever comes near is waved at. The pet at rest stands there until this one can be seen. */
function Greeting({ entry, onShown }: { entry: PetGalleryEntry; onShown(): void }) {
  const { spritesheet, spriteLayout } = usePictures(entry);
  // Takes the duration off, which leaves row 3 with 4 frames as the run. No neutral pose is asked
  // for, so the columns are 0 to 3.
  const { durationMs, ...run } = spriteStateAnimations.wave;
  // Without a sheet `onShown` isn't called, so the card stays at 'awaited' and the thumbnail
  // remains.
  if (!spritesheet) return null;
  return (
    <AtlasFrames
      src={spritesheet}
      label=""
      className="greeting"
      box={{ width: 59, height: 64 }}
      frames={selectSpriteFrames(spriteLayout, run)}
      durationMs={durationMs}
      edition={spriteLayout?.edition}
      onShown={onShown}
    />
  );
}

/**
 * Chooses between a still picture and one cut from the sprite sheet.
 */
function Thumbnail({ entry }: { entry: PetGalleryEntry }) {
  const { t } = useI18n();
  const { id, displayName: name } = entry;
  const { spritesheet, preview, spriteLayout, onBroken } = usePictures(entry);
  // A preview of its own is shown as it is. Where the preview is the sheet itself, a plain image
  // would show all its frames at once, so a single pet is cut from it below. The same goes for a
  // pet that has a sheet but no preview. Built-in pets use their preview in any case.
  if (entry.builtIn || !spritesheet || (preview && preview !== spritesheet))
    return <PetImage src={preview} debugLabel={`${id}:card`} onBroken={onBroken} />;
  return (
    <PetSpriteFrame
      src={spritesheet}
      label={t('pets.spriteLabel.thumbnail', { name })}
      spriteLayout={spriteLayout}
      size="thumb"
      onBroken={onBroken}
    />
  );
}
