/*
 * Shows a pet's still picture, or the bundled default when `safeSpriteImageUrl` yields no address.
 * Catalog addresses are first exchanged for those of their still pictures. The failure handler
 * logs a redacted address before it calls `onBroken`.
 */
import defaultPetThumbnailUrl from '../../../assets/default-pet-thumbnail.png';
import { stillPictureUrl } from '../../../protocol/pet-clip';
import { isCatalogImageUrl, logPetsError, redactImageUrl, safeSpriteImageUrl } from './pet-images';
import { unlessBroken } from './unless-broken';

/** A still picture of a pet. */
export function PetImage(props: {
  src: string | undefined;
  alt?: string;
  debugLabel: string;
  onBroken?: (() => void) | undefined;
}) {
  const src = safeSpriteImageUrl(props.src) ?? defaultPetThumbnailUrl;
  const shown = isCatalogImageUrl(src) ? stillPictureUrl(src) : src;
  const failed = () => {
    logPetsError('image-failed', { label: props.debugLabel, src: redactImageUrl(shown) });
    props.onBroken?.();
  };
  return (
    <img
      className="pet-image"
      src={shown}
      alt={props.alt ?? ''}
      draggable={false}
      loading="lazy"
      {...unlessBroken(failed)}
    />
  );
}
