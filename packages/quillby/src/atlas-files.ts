/** Every atlas of the repository: where it lies, and who is on it in which clothes. */
import type { Species } from './figure';
import { type Outfit, outfits } from './outfits';
import { fernOutfits } from './outfits/fern';
import { mapleOutfits } from './outfits/maple';
import { marlowOutfits } from './outfits/marlow';
import { muffinOutfits } from './outfits/muffin';
import { pebbleOutfits } from './outfits/pebble';
import { coral } from './species/coral';
import { fern } from './species/fern';
import { lemon } from './species/lemon';
import { maple } from './species/maple';
import { marlow } from './species/marlow';
import { muffin } from './species/muffin';
import { nimbo } from './species/nimbo';
import { nori } from './species/nori';
import { otto } from './species/otto';
import { pebble } from './species/pebble';
import { quillby } from './species/quillby';
import { vela } from './species/vela';
import { volta } from './species/volta';

/**
 * The path counts from the root of the repository, since both the build and the tests join it to
 * that folder. Without an outfit the species is drawn as it is.
 */
export type AtlasFile = { path: string; species: Species; outfit?: Outfit };

/**
 * The key of each outfit becomes its file name, so renaming a key moves the picture to another
 * path. An empty wardrobe gives an empty list.
 */
const dressed = (folder: string, species: Species, wardrobe: Readonly<Record<string, Outfit>>): AtlasFile[] =>
  Object.entries(wardrobe).map(([id, outfit]) => ({ path: `${folder}/${id}.webp`, species, outfit }));

const assets = 'apps/desktop/assets';

/** The pets that people can choose, by the names of their folders. */
const samples: Readonly<Record<string, { species: Species; wardrobe?: Readonly<Record<string, Outfit>> }>> = {
  coral: { species: coral },
  fern: { species: fern, wardrobe: fernOutfits },
  lemon: { species: lemon },
  maple: { species: maple, wardrobe: mapleOutfits },
  marlow: { species: marlow, wardrobe: marlowOutfits },
  muffin: { species: muffin, wardrobe: muffinOutfits },
  nimbo: { species: nimbo },
  nori: { species: nori },
  otto: { species: otto },
  pebble: { species: pebble, wardrobe: pebbleOutfits },
  vela: { species: vela },
  volta: { species: volta },
};

/**
 * The default pet without an outfit has to stay first, because the tests take the first entry as
 * Quillby's. Marlow's plain sheet is listed twice, once as a sample pet and once for the sample
 * team, from the same species.
 */
export const atlasFiles: readonly AtlasFile[] = [
  { path: `${assets}/default-pet-spritesheet.webp`, species: quillby },
  ...dressed(`${assets}/default-pet-outfits`, quillby, outfits),
  ...Object.entries(samples).flatMap(([id, { species, wardrobe = {} }]) => {
    // For fern this gives packages/sample-pets/fern/spritesheet.webp, followed by one file for
    // each of its outfits in packages/sample-pets/fern/outfits. A pet without a wardrobe, such as
    // coral, adds just its spritesheet.
    const folder = `packages/sample-pets/${id}`;
    return [
      { path: `${folder}/spritesheet.webp`, species },
      ...dressed(`${folder}/outfits`, species, wardrobe),
    ];
  }),
  { path: 'packages/sample-team/marlow/spritesheet.webp', species: marlow },
];
