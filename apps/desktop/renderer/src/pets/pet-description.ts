/*
 * Falls back from the description, even an empty one, to the built-in label or the id.
 */
import type { Translate } from '../../../src/i18n';
import type { PetGalleryEntry } from './gallery-entries';

export const petDescription = ({ id, builtIn, description }: PetGalleryEntry, t: Translate): string =>
  description || (builtIn ? t('common.builtInPet') : id);
