import { useState } from 'react';
import type { PetGalleryEntry, PetPictures } from './gallery-entries';

/** An installed pet turns to its pictures on the disk as soon as one from elsewhere has failed. */
export function usePictures(entry: PetGalleryEntry): PetPictures & { onBroken(): void } {
  const [hasFailed, setFailed] = useState(false);
  const { spritesheet, preview, spriteLayout } = (hasFailed && entry.onDisk) || entry;
  return { spritesheet, preview, spriteLayout, onBroken: () => setFailed(true) };
}
