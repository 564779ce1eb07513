/** Every atlas of the repository: where it lies, and who is on it in which clothes. */
import type { Layout } from './atlas';
import type { Species } from './figure';
import { type Outfit, outfits } from './outfits';
import { fernOutfits } from './outfits/fern';
import { coral } from './species/coral';
import { fern } from './species/fern';
import { marlow } from './species/marlow';
import { muffin } from './species/muffin';
import { quillby } from './species/quillby';

export type AtlasFile = { path: string; species: Species; outfit?: Outfit; layout: Layout };

const dressed = (folder: string, species: Species, wardrobe: Readonly<Record<string, Outfit>>): AtlasFile[] =>
  Object.entries(wardrobe).map(([id, outfit]) => ({
    path: `${folder}/${id}.webp`,
    species,
    outfit,
    layout: 2,
  }));

const assets = 'apps/desktop/assets';
const samples = 'packages/sample-pets';

export const atlasFiles: readonly AtlasFile[] = [
  { path: `${assets}/default-pet-spritesheet.webp`, species: quillby, layout: 2 },
  ...dressed(`${assets}/default-pet-outfits`, quillby, outfits),
  { path: `${samples}/fern/spritesheet.webp`, species: fern, layout: 2 },
  ...dressed(`${samples}/fern/outfits`, fern, fernOutfits),
  { path: `${samples}/coral/spritesheet.webp`, species: coral, layout: 2 },
  { path: `${samples}/muffin/spritesheet.webp`, species: muffin, layout: 1 },
  { path: 'packages/sample-team/marlow/spritesheet.webp', species: marlow, layout: 2 },
];
