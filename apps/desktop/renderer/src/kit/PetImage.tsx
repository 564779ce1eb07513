import defaultPetThumbnailUrl from '../../../assets/default-pet-thumbnail.png';
import { logPetsError, redactImageUrl, safeSpriteImageUrl } from './pet-images';

/** A still picture of a pet. */
export function PetImage({ src, alt = '', debugLabel }: { src?: string; alt?: string; debugLabel: string }) {
  const shown = safeSpriteImageUrl(src) ?? defaultPetThumbnailUrl;
  const failed = () => logPetsError('image-failed', { label: debugLabel, src: redactImageUrl(shown) });
  return (
    <img className="pet-image" src={shown} alt={alt} draggable={false} loading="lazy" onError={failed} />
  );
}
