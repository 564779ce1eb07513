/** Quillby, who ships with the program: no package, no folder, a wardrobe of its own. */
import type { InstalledPet } from '../../protocol/state';
import { validatePetWardrobe } from './wardrobe-rules';

export const builtInPet: InstalledPet = Object.freeze({
  id: 'builtin',
  displayName: 'Quillby',
  builtIn: true,
  protected: true,
  installed: true,
});

/** Under which ids the pet catalog lists Quillby itself. */
export const builtInPetCatalogIds: ReadonlySet<string> = new Set(['quillby']);

/** Below `assets`. */
export const builtInPetOutfitsDirectory = 'default-pet-outfits';

const outfit = (id: string, displayName: string) => ({
  id,
  displayName,
  spritesheetPath: `outfits/${id}.webp`,
});

export const builtInPetWardrobe = validatePetWardrobe({
  outfits: [
    outfit('pajamas', 'Pajamas'),
    outfit('weekend', 'Weekend'),
    outfit('halloween', 'Halloween'),
    outfit('holidays', 'Winter Holidays'),
    outfit('summer', 'Summer'),
  ],
  schedule: [
    { outfit: 'holidays', when: { dates: { from: '12-15', to: '01-02' } } },
    { outfit: 'halloween', when: { dates: { from: '10-24', to: '11-01' } } },
    { outfit: 'pajamas', when: { time: { from: '22:00', to: '07:00' } } },
    { outfit: 'weekend', when: { days: ['sun', 'sat'] } },
    { outfit: 'summer', when: { dates: { from: '06-21', to: '08-31' } } },
  ],
});

/** An outfit's atlas below `assets`; none for the base atlas and for other pets' outfits. */
export const builtInPetOutfitFileName = (outfitId: string): string | undefined =>
  builtInPetWardrobe.outfits.some(({ id }) => id === outfitId)
    ? `${builtInPetOutfitsDirectory}/${outfitId}.webp`
    : undefined;
