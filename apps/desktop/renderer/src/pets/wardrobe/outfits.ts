/*
 * Lists a snapshot's outfit ids with 'default' first, and looks up names, with the given default
 * name for ids not in it.
 */
import type { PetWardrobeSnapshot } from '../../../../protocol/wardrobe';

export const outfitIdsOf = ({ outfits }: PetWardrobeSnapshot): string[] => [
  'default',
  ...outfits.map(({ id }) => id),
];

export function outfitNames({ outfits }: PetWardrobeSnapshot, defaultName: string): (id: string) => string {
  const names = new Map(outfits.map(({ id, displayName }) => [id, displayName]));
  return id => names.get(id) ?? defaultName;
}
