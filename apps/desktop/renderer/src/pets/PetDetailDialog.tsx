/** One pet, close up: how it moves, what it wears, and what can be done with it. */
import { useCallback, useEffect } from 'react';
import type { MessageKey } from '../../../src/i18n';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { DetailDialog } from '../kit/DetailDialog';
import { ImportFileIcon, InstallIcon, RefreshArrowsIcon, RemoveIcon, StarIcon } from '../kit/icons';
import { Meadow } from '../kit/Meadow';
import { PetImage } from '../kit/PetImage';
import { PetSpriteFrame } from '../kit/PetSpriteFrame';
import { Pill } from '../kit/Pill';
import { logPetsEvent, redactImageUrl, safeSpriteImageUrl } from '../kit/pet-images';
import type { PetGalleryEntry } from './gallery-entries';
import { usePetActions } from './pet-actions';
import { petDescription } from './pet-description';
import type { Pets } from './use-pets';
import { usePictures } from './use-pictures';
import { PetWardrobePanel } from './wardrobe/WardrobePanel';
import './detail.css';

/**
 * Listed in the order in which they are shown. Each state is a key of `spriteStateAnimations`, and
 * `as const` keeps both strings literal, so that a misspelt state or message key fails to compile.
 */
const previews = [
  ['idle', 'pets.detail.preview.idle'],
  ['thinking', 'pets.detail.preview.thinking'],
  ['happy', 'pets.detail.preview.happy'],
  ['wave', 'pets.detail.preview.wave'],
] as const;

/**
 * Pictures come from `usePictures`: with a sheet, the header and the stage show sprites, without
 * one the still preview. The dialog doesn't hold whether it is open; closing selects the empty id
 * in `pets`. The wardrobe appears only for a pet that is installed and not broken.
 */
export function PetDetailDialog({ entry, pets }: { entry: PetGalleryEntry; pets: Pets }) {
  const { t } = useI18n();
  const { id, displayName: name } = entry;
  const { spritesheet, preview, spriteLayout, onBroken } = usePictures(entry);
  // Taken out of `pets` so that the hooks below depend on these two alone, not on the whole
  // object.
  const { reload, catalogPages } = pets;
  // Logs when the dialog opens, and again when the entry or the map of pages is replaced.
  useEffect(() => logSelected(entry, [...catalogPages.keys()]), [entry, catalogPages]);

  // Reloads only after the install has finished, since `hasMoreOutfits` is worked out from the
  // entry and needs fresh data. A failure of either call isn't caught here but reaches whoever
  // called this, in this case the wardrobe panel.
  const installCatalogOutfits = useCallback(async () => {
    await controlCenterApi.installPetWardrobe(id);
    await reload();
  }, [id, reload]);
  const { wardrobeZip, installedZip } = entry;
  // Both must be known and differ. If either is missing, or both are the same, the panel gets
  // undefined instead of the callback.
  const hasMoreOutfits = wardrobeZip && installedZip && wardrobeZip !== installedZip;

  return (
    <DetailDialog
      className="pet-detail"
      ariaLabel={t('pets.detail.ariaLabel', { name })}
      closeLabel={t('pets.detail.closeAria')}
      closeText={t('common.close')}
      onClose={() => pets.select('')}
      eyebrow={t('pets.detail.eyebrow')}
      title={name}
      picture={
        <div className="pet-tile">
          {spritesheet ? (
            <PetSpriteFrame
              src={spritesheet}
              label={t('pets.spriteLabel.thumb', { name })}
              spriteLayout={spriteLayout}
              size="thumb"
              onBroken={onBroken}
            />
          ) : (
            <PetImage src={preview} debugLabel={`${id}:thumb`} />
          )}
        </div>
      }
      actions={<DetailActions entry={entry} pets={pets} />}
    >
      <p>{petDescription(entry, t)}</p>
      <div className="stage">
        <Meadow />
        {spritesheet ? (
          <PetSpriteFrame
            src={spritesheet}
            label={t('pets.spriteLabel.animatedPreview', { name })}
            spriteLayout={spriteLayout}
            onBroken={onBroken}
          />
        ) : (
          <PetImage src={preview} debugLabel={`${id}:detail-fallback`} />
        )}
      </div>
      <div className="detail-side">
        <h3>{t('pets.detail.previewAnimations')}</h3>
        <ul className="previews">
          {previews.map(([state, labelKey]) => (
            <li key={state}>
              <PetSpriteFrame
                src={spritesheet}
                label={t('pets.spriteLabel.statePreview', { name, state: t(labelKey) })}
                spriteLayout={spriteLayout}
                state={state}
                size="mini"
              />
              {t(labelKey)}
            </li>
          ))}
        </ul>
      </div>
      <div className="detail-facts">
        <div className="badges">
          {entry.broken && <Pill tone="red">{t('pets.badge.broken')}</Pill>}
          {entry.installed && !entry.broken && <Pill tone="green">{t('pets.badge.ready')}</Pill>}
          {entry.builtIn && <Pill tone="orange">{t('pets.badge.originals')}</Pill>}
          {entry.original && !entry.builtIn && <Pill tone="yellow">{t('pets.badge.original')}</Pill>}
          {entry.featured && !entry.original && <Pill tone="purple">{t('pets.badge.featured')}</Pill>}
          {entry.spriteVersionNumber === 2 && <Pill>V2</Pill>}
        </div>
        <p className="detail-status">
          {(entry.broken && entry.brokenReason) || t(statusKey(entry, id === pets.defaultPetId))}
        </p>
      </div>
      {entry.installed && !entry.broken && (
        <PetWardrobePanel
          petId={id}
          spriteLayout={spriteLayout}
          load={controlCenterApi.getPetWardrobe}
          update={controlCenterApi.updatePetWardrobe}
          prepare={controlCenterApi.preparePetOutfit}
          installCatalogOutfits={hasMoreOutfits ? installCatalogOutfits : undefined}
        />
      )}
    </DetailDialog>
  );
}

/**
 * Offers a button for each action that `usePetActions` returns, and one to refresh in any case.
 * While something is under way all are disabled, and those to install, import and make default
 * show the busy label instead of their own text.
 */
function DetailActions({ entry, pets }: { entry: PetGalleryEntry; pets: Pets }) {
  const { t } = useI18n();
  const actions = usePetActions(entry, pets);
  const { busyLabel } = pets;
  // The empty label means that nothing is under way. That is also why `busyLabel ||` below falls
  // through to a button's own text.
  const isBusy = busyLabel !== '';
  // Here the install button stays but is disabled and names the version needed, whereas `PetCard`
  // leaves the button out and shows a badge.
  const version = entry.requiresBurrowlyVersion;
  const installText = version ? t('pets.detail.needsUpdate', { version }) : t('pets.detail.installPet');
  return (
    <>
      {actions.install && (
        <Button
          fullWidth
          icon={<InstallIcon />}
          disabled={isBusy || Boolean(version)}
          onClick={actions.install}
        >
          {busyLabel || installText}
        </Button>
      )}
      {actions.importCodex && (
        <Button
          fullWidth
          variant="warning"
          icon={<ImportFileIcon />}
          disabled={isBusy}
          onClick={actions.importCodex}
        >
          {busyLabel || t('pets.detail.importCodexPet')}
        </Button>
      )}
      {actions.makeDefault && (
        <Button fullWidth icon={<StarIcon />} disabled={isBusy} onClick={actions.makeDefault}>
          {busyLabel || t('pets.detail.setDefaultPet')}
        </Button>
      )}
      {actions.remove && (
        <Button fullWidth variant="danger" icon={<RemoveIcon />} disabled={isBusy} onClick={actions.remove}>
          {t('pets.detail.remove')}
        </Button>
      )}
      <Button
        fullWidth
        variant="secondary"
        icon={<RefreshArrowsIcon />}
        disabled={isBusy}
        onClick={() => pets.reload().catch(pets.showError)}
      >
        {t('pets.detail.refresh')}
      </Button>
    </>
  );
}

/**
 * The first match wins, so the order matters: broken comes before default, and default before
 * installed. A broken default pet is thus called broken. The dialog asks for this text only if the
 * entry has no reason of its own for being broken.
 */
function statusKey(entry: PetGalleryEntry, isDefault: boolean): MessageKey {
  if (entry.broken) return 'pets.status.broken';
  // Whether a pet is protected is told only of the default one.
  if (isDefault) return entry.protected ? 'pets.status.defaultProtected' : 'pets.status.default';
  // Either mark is enough. An installed pet whose `source.kind` is 'codex' counts as coming from
  // there, whatever its `sourceKind` says.
  const isFromCodex = entry.sourceKind === 'codex' || entry.source?.kind === 'codex';
  if (entry.installed) return isFromCodex ? 'pets.status.installedCodex' : 'pets.status.installed';
  // Neither broken, default nor installed: what is left can only be available.
  return isFromCodex ? 'pets.status.availableCodex' : 'pets.status.availableCatalog';
}

/**
 * Writes down what was known of the pet when it was selected, with the keys of the catalog pages
 * held by then. Pages 0 and 1 are logged as '0,1'.
 */
function logSelected(entry: PetGalleryEntry, catalogPages: number[]): void {
  const { id, sourceKind, installed, builtIn, spriteLayout, preview, spritesheet } = entry;
  // Both picture addresses pass through `redactImageUrl` before they are logged. The two flags
  // tell whether `safeSpriteImageUrl` gave anything back for them, which helps to explain a
  // picture that doesn't appear. Without a layout, version and rows are undefined.
  logPetsEvent('selected-pet', {
    id,
    sourceKind,
    installed,
    builtIn,
    spriteVersion: spriteLayout?.version,
    spriteRows: spriteLayout?.rows,
    preview: redactImageUrl(preview),
    spritesheet: redactImageUrl(spritesheet),
    hasSafePreview: Boolean(safeSpriteImageUrl(preview)),
    hasSafeSpritesheet: Boolean(safeSpriteImageUrl(spritesheet)),
    catalogPages: catalogPages.join(),
  });
}
